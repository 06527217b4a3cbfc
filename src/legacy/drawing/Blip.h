// The pictures of old office files, each stored once. What comes out are whole picture files.
//
//   store entry   0 and 1 kind, 2 identifier, 20 size, 24 number of uses, 28 place in the stream of pictures, 33 length
//                 of the name, 36 the name, then the picture's
//                 record, if it isn't in a stream of its own
//   bitmap        16 bytes identifier, with an odd instance another one, 1 byte, the file. Bitmaps of Windows lack the
//                 first 14 bytes of theirs
//   metafile      identifiers as above, then 0 full size, 4 bounds, 20 width and height in 1/12700 points, 28 stored
//                 size, 32 0: compressed, 34 the file. Old ones of
//                 Windows lack the 22 bytes that tell how large they are
#pragma once

#include "base/core/ByteSpan.h"
#include "legacy/drawing/OfficeRecord.h"

namespace qox::Legacy {

struct Blip {
  StringRef ending;  // of such files: "png"; empty: there is no picture
  ByteSpan file;
  int32_t width = 0, height = 0;  // of metafiles, in 1/12700 points
  uint8_t mark = 0xFF;            // of bitmaps: those of patterns have numbers from 196 on

  bool IsEmpty() const noexcept { return file.bytes.empty(); }
};

constexpr bool IsBlip(uint16_t record_type) noexcept {
  return record_type >= RecordType::first_blip && record_type <= RecordType::last_blip;
}

// Whole files from what documents store without its first bytes. A metafile of Windows needs its size for that.
ByteSpan MakeBitmapFile(Bytes bitmap);
ByteSpan MakePlaceableMetafile(const Blip& blip);

// `owner` keeps the bytes that the record lies in. An error for a metafile that unpacks to more than 256 MB.
Blip ReadBlip(const OfficeRecord& record, const std::shared_ptr<const void>& owner);

// The picture of an entry of the store, which lies in its record or in the stream of pictures.
Blip ReadStoredBlip(const OfficeRecord& entry, const std::shared_ptr<const void>& owner, const ByteSpan& pictures);
// The same without its file, which may be packed
Blip DescribeStoredBlip(const OfficeRecord& entry, const ByteSpan& pictures);

}  // namespace qox::Legacy
