/*
 * Reads one picture record into a Layout::Picture, walking through optional fields that lie behind
 * a fixed head in a set order. Each flag that is set moves the read position on, even where the
 * field itself isn't used, because the file's bytes are found only by counting past all before
 * them. Damaged values throw BadRecord, while a picture that would show nothing gives an empty
 * result.
 */
#include "convert/records/RecordedPicture.h"

#include <algorithm>
#include <cmath>

#include "base/values/FourLaneHasher.h"
#include "io/streams/MemoryFilter.h"

namespace qox::PDF {

// A head, and then what its flags tell.
std::optional<Layout::Picture> ReadRecordedPicture(const DrawingRecord& record) {
  enum Flags { crop = 1, rotation = 2, flip_down = 4, flip_across = 8, opacity = 0x10, package = 0x20, name = 0x40 };
  enum MoreFlags { own_bytes = 0x80, rotation_in_space = 0x100, tiles = 0x200, own_rotation = 0x400 };
  const auto size = record.Get<uint32_t>(8), flags = record.Get<uint32_t>(12);
  if (!(flags & own_bytes) || flags & package) throw BadRecord();  // they lie in the memory of the writer
  const Layout::Vec area = record.GetOffset(16);
  Layout::Picture picture;
  picture.area = {0, 0, area.x, area.y};
  size_t next = 24;
  const auto get_number = [&] {
    const auto value = record.Get<double>(next);
    next += 8;
    if (!std::isfinite(value)) throw BadRecord();
    return value;
  };
  if (flags & crop)
    for (double& side : picture.crop.of) {
      side = record.Get<float>(next);
      // NaN fails this test too. Negative sides are allowed.
      if (!(side > -1000 && side < 1)) throw BadRecord();
      next += 4;
    }
  if (flags & rotation) picture.rotation = get_number();
  if (flags & rotation_in_space) next += 24;
  if (flags & opacity) picture.opacity = std::clamp(get_number(), 0.0, 1.0);
  // Four bytes of length and the name, filled up to a multiple of 8: a length of 5 takes 16 bytes,
  // and 4 takes 8.
  if (flags & name) next += (record.Get<uint32_t>(next) + size_t{11}) / 8 * 8;
  const StringRef bytes = record.GetBytes(next, size);
  // The file is filled up in the same way, so 13 bytes take 16.
  next += (size_t{size} + 7) / 8 * 8;
  if (flags & tiles) {
    picture.tiles_across = std::clamp(record.Get<int32_t>(next), -10000, 10000);
    picture.tiles_down = std::clamp(record.Get<int32_t>(next + 4), -10000, 10000);
  }
  const bool is_seen = area.x > 0 && area.y > 0 && picture.tiles_across != 0 && picture.tiles_down != 0;
  if (bytes.empty() || !is_seen) return {};
  picture.flips_across = flags & flip_across;
  picture.flips_down = flags & flip_down;
  const auto open = [bytes] {  // a copy, which may live longer than the record
    auto file = std::make_unique<Filters::MemoryFilter>(bytes.size(), true);
    std::memcpy(file->GetBuffer(), bytes.data(), bytes.size());
    return file;
  };
  // Equal files get equal digests, and so the same name for their source.
  const auto digest = Common::FourLaneHasher().Update(bytes).Digest();
  picture.source = std::make_shared<Layout::ImageSource>(std::string(digest.begin(), digest.end()), open);
  return picture;
}

}  // namespace qox::PDF
