// The two formats of Windows metafiles: enhanced ones, and the older ones of 16 bits.
#pragma once

#include "graphics/metafile/DeviceContext.h"

namespace qox::Meta {

struct MetafileFrame {
  double width = 0, height = 0;  // points
  Matrix2D device;               // from dots to the page, both seen from the upper left corner
  Point dot;                     // its size in millimetres
};

bool IsEnhanced(std::span<const uint8_t> file);
MetafileFrame FindEnhancedFrame(std::span<const uint8_t> file);
// A PDF file that its program stored as a comment; empty: there is none.
std::span<const uint8_t> FindDocumentInside(std::span<const uint8_t> file);
void PlayEnhanced(std::span<const uint8_t> file, DeviceContext& context);

// Parts of an enhanced player that need nothing but the record. False when it isn't theirs.
bool PlayEnhancedText(uint32_t kind, const ByteFields& record, DeviceContext& context);
bool PlayEnhancedPicture(uint32_t kind, const ByteFields& record, DeviceContext& context);
// The offsets are those in the record: of where the header and the pixels lie, and of what its colours are.
Picture ReadPicture(const ByteFields& record, size_t header, size_t usage, std::span<const uint32_t> palette);
bool InvertsByPicture(uint32_t kind, const ByteFields& record);  // or by a brush in its place; see TwinFinder
std::u32string ReadWideText(std::span<const uint8_t> text, std::vector<double>& steps);  // see Font::Decode

bool IsOld(std::span<const uint8_t> file);
MetafileFrame FindOldFrame(std::span<const uint8_t> file);
// Many hold the same picture as an enhanced metafile, in pieces. Empty: this one doesn't.
std::vector<uint8_t> FindEnhancedInside(std::span<const uint8_t> file);
void PlayOld(std::span<const uint8_t> file, DeviceContext& context);

Brush MakeBrush(uint32_t style, uint32_t color, uint32_t hatch);
Brush MakePatternBrush(const Picture& picture);  // white for one that can't be read

}  // namespace qox::Meta
