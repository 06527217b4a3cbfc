// The records of enhanced metafiles that write text. Most describe a string like this, its offsets counted from the
// beginning of the record:
//
//    0  where it stands
//    8  the number of characters
//   12  their offset
//   16  options
//   20  a rectangle
//   36  the offset of the steps between the letters, or 0
#include "graphics/metafile/MetafilePlayer.h"

namespace qox::Meta {

namespace {

enum Kind : uint32_t {
  write_bytes = 83,
  write_text = 84,
  write_many_bytes = 96,
  write_many_texts = 97,
  write_short_text = 108,
};
enum Option : uint32_t {
  opaque = 2,
  clipped = 4,
  glyphs = 0x10,
  no_rectangle = 0x100,
  small_letters = 0x200,
  steps_downwards = 0x2000,
};

void Write(Point place, uint32_t options, const DeviceContext::Rectangle& area, const std::u32string& text,
           std::span<const double> steps, DeviceContext& context) {
  if (options & opaque) context.FillRectangle(area[0], area[1] - area[0], context.paper_color);
  // A rectangle whose corners are the same doesn't cut, or nothing of the text would be left.
  const bool is_cut = options & clipped && area[0] != area[1];
  // The clip is copied before it is narrowed and put back at the end, so that the rectangle
  // applies to this string alone.
  const ClipChain kept = context.clip;
  if (is_cut) context.ClipRectangle(area, DeviceContext::Clip::inside);
  context.Write(place, text, steps);
  if (is_cut) context.clip = kept;
}

void WriteString(const ByteFields& r, size_t at, bool is_wide, DeviceContext& context) {
  // No string has more characters than its record has bytes, so a damaged count can't make the
  // sizes and loops below run away.
  const auto count = std::min<size_t>(r.Get<uint32_t>(at + 8), r.GetSize());
  const auto options = r.Get<uint32_t>(at + 16);
  if (options & glyphs) return;  // of a font that isn't here
  const std::span<const uint8_t> bytes = r.GetPart(r.Get<uint32_t>(at + 12), count * (is_wide ? 2 : 1));
  std::vector<double> steps;
  // With steps_downwards each step is a pair of numbers, of which only the first is used. Steps
  // that would reach past the end are left out: 92 in a record of 100 bytes has room for two of 4
  // bytes.
  const size_t offset = r.Get<uint32_t>(at + 36), size = options & steps_downwards ? 8 : 4;
  for (size_t i = 0; offset && i < count && offset + (i + 1) * size <= r.GetSize(); ++i)
    steps.push_back(r.Get<int32_t>(offset + i * size));
  const std::u32string text = is_wide ? ReadWideText(bytes, steps) : context.font.Decode(bytes, steps);
  Write(r.GetPoint<int32_t>(at), options, {r.GetPoint<int32_t>(at + 20), r.GetPoint<int32_t>(at + 28)}, text, steps,
        context);
}

void WriteShortText(const ByteFields& r, DeviceContext& context) {
  const auto options = r.Get<uint32_t>(20);
  if (options & glyphs) return;
  const bool is_wide = !(options & small_letters), has_area = !(options & no_rectangle);
  const auto count = std::min<size_t>(r.Get<uint32_t>(16), r.GetSize());
  // The text follows the rectangle, which takes the 16 bytes from 36 to 52, or stands in its place
  // when there is none.
  const std::span<const uint8_t> bytes = r.GetPart(has_area ? 52 : 36, count * (is_wide ? 2 : 1));
  std::vector<double> none;
  const std::u32string text = is_wide ? ReadWideText(bytes, none) : context.font.Decode(bytes, none);
  DeviceContext::Rectangle area;
  if (has_area) area = {r.GetPoint<int32_t>(36), r.GetPoint<int32_t>(44)};
  // Without a rectangle there is nothing to fill, so `opaque` is dropped.
  Write(r.GetPoint<int32_t>(8), has_area ? options : options & ~uint32_t{opaque}, area, text, {}, context);
}

}  // namespace

std::u32string ReadWideText(std::span<const uint8_t> text, std::vector<double>& steps) {
  std::u32string letters;
  const ByteFields record(text);
  for (size_t i = 0; i + 1 < text.size(); i += 2) {
    char32_t letter = record.Get<uint16_t>(i);
    double step = i / 2 < steps.size() ? steps[i / 2] : 0;
    // Two units can form one letter: 0xD83D and 0xDE00 give 0x10000 + (0x3D << 10 | 0x200) =
    // 0x1F600. Reading the second one moves `i` along, so that it isn't read again as a letter. A
    // half without its partner stays as it is.
    if (letter >> 10 == 0x36 && record.Get<uint16_t>(i + 2) >> 10 == 0x37) {
      letter = 0x10000 + ((letter & 0x3FF) << 10 | (record.Get<uint16_t>(i += 2) & 0x3FF));
      if (i / 2 < steps.size()) step += steps[i / 2];
    }
    // Steps are rewritten in place, one for each letter, which works because letters never
    // outnumber the units read. When a pair comes first, 5, 6, 7 turns into 11, 7, 7, and the last
    // one is surplus.
    if (letters.size() < steps.size()) steps[letters.size()] = step;
    letters += letter;
  }
  return letters;
}

bool PlayEnhancedText(uint32_t kind, const ByteFields& r, DeviceContext& context) {
  constexpr size_t kOnly = 36, kFirst = 40, kSize = 40;
  switch (kind) {
    case write_bytes:
    case write_text:
      WriteString(r, kOnly, kind == write_text, context);
      return true;
    case write_many_bytes:
    case write_many_texts: {
      const size_t count = r.Get<uint32_t>(36);
      // The descriptions follow each other every 40 bytes, while the offsets in them still count
      // from the beginning of the record. The loop ends with the record, however large the count.
      for (size_t i = 0, at = kFirst; i < count && at + kSize <= r.GetSize(); ++i, at += kSize)
        WriteString(r, at, kind == write_many_texts, context);
      return true;
    }
    case write_short_text:
      WriteShortText(r, context);
      return true;
    default:
      return false;
  }
}

}  // namespace qox::Meta
