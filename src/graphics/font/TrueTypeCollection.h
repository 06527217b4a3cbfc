// TrueType collections: files that hold several fonts. And which character map of a font to read.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/core/UStringRef.h"

struct FT_FaceRec_;

namespace qox::FontSupport {

// One font of the collection as a file of its own: the one with this name, or without a name the one with this index.
// Raises an error when there is none.
std::vector<unsigned char> ExtractTtfFromTtc(std::span<const unsigned char> collection, UStringRef name,
                                             uint32_t index = 0);

// Whether fonts of the collection have Chinese names.
bool CheckTTCForExtendedUnicode(std::span<const unsigned char> collection);

enum class CharmapKind : uint32_t {
  kUnicodeFull,
  kSymbol,
  kUnicode,
  kWansung,
  kShiftJIS,
  kMacRoman,
  kPlatform0,
  kPRC,
  kBig5,
  kNone
};
struct CharmapChoice {
  int32_t index = 0;
  CharmapKind kind = CharmapKind::kNone;
};
CharmapChoice ChooseCharmap(const FT_FaceRec_& face);

}  // namespace qox::FontSupport
