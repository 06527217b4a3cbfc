/*
 * Rewrites the glyph records of a compact font as TrueType outlines. RebuildGlyphs calls
 * GlyphBuilder once for each glyph, and the three streams are read strictly forward, so a glyph
 * that took too much or too little would spoil those after it. ReadPoint and AppendPoints go from
 * one point encoding to the other by way of distances. ReadPushes and AppendPushes turn the
 * separately stored numbers into the push instructions that precede the rest of a glyph's code.
 */
#include "io/packages/CompactGlyphs.h"

#include <algorithm>

namespace qox::Filters {
namespace {

// kSameX and kSameY have two meanings: with the short flag they mark a positive distance, without
// it a distance of zero that takes no bytes.
enum PointFlags { kOnCurve = 1, kShortX = 2, kShortY = 4, kRepeat = 8, kSameX = 16, kSameY = 32 };
enum PartFlags { kWords = 1, kScale = 8, kMoreParts = 32, kTwoScales = 64, kMatrix = 128, kInstructions = 256 };

struct Point {
  int16_t dx;  // from the point before
  int16_t dy;
  bool is_on_curve;
};

struct Box {
  int16_t min_x = 0, min_y = 0, max_x = 0, max_y = 0;
};

Box ReadBox(FontReader& in) {
  Box box;
  for (int16_t* side : {&box.min_x, &box.min_y, &box.max_x, &box.max_y}) *side = in.S16();
  return box;
}

void AppendBox(FontBytes& out, const Box& box) {
  for (const int16_t side : {box.min_x, box.min_y, box.max_x, box.max_y}) Append16(out, static_cast<uint16_t>(side));
}

Box BoxOf(const std::vector<Point>& points) {
  Box box;
  int16_t x = 0, y = 0;
  for (const Point& point : points) {
    x = static_cast<int16_t>(x + point.dx);
    y = static_cast<int16_t>(y + point.dy);
    // Starts at the first point. Starting at the origin would stretch the box to 0, 0 for glyphs
    // that lie away from it.
    if (&point == &points.front()) box = {x, y, x, y};
    box = {std::min(box.min_x, x), std::min(box.min_y, y), std::max(box.max_x, x), std::max(box.max_y, y)};
  }
  return box;
}

// The flag tells how many bytes the distances take and what has to be added to them.
Point ReadPoint(uint8_t flag, FontReader& in) {
  const int code = flag & 0x7F;
  // A set bit means a positive distance. Bit 0 holds the sign of the only or the x distance, bit 1
  // that of y when both are stored.
  const auto signed_by = [code](int bit, int value) { return static_cast<int16_t>(code >> bit & 1 ? value : -value); };
  const bool is_on_curve = !(flag & 0x80);
  // Codes 0 to 9 move along y only: code 3 with byte 5 gives 256 + 5 = 261.
  if (code < 10) return {0, signed_by(0, ((code & 14) << 7) + in.U8()), is_on_curve};
  // Codes 10 to 19 do the same along x: code 12 with byte 5 gives -261.
  if (code < 20) return {signed_by(0, (((code - 10) & 14) << 7) + in.U8()), 0, is_on_curve};
  int x, y;
  if (code < 84) {
    // One byte holds four bits for each axis. Code 57 has base 37, so byte 0x3A gives x = 1 + 32 +
    // 3 = 36 and y = 1 + 16 + 10 = 27; bit 1 of the code is clear, which makes it 36, -27.
    const int base = code - 20, b = in.U8();
    x = 1 + (base & 0x30) + (b >> 4);
    y = 1 + ((base & 0x0C) << 2) + (b & 15);
  } else if (code < 120) {
    // A byte for each axis, and the base picks multiples of 256: code 100 has base 16, so bytes 9
    // and 20 give 1 + 256 + 9 = 266 and 1 + 256 + 20 = 277, both negative.
    const int base = code - 84;
    x = 1 + (base / 12 << 8) + in.U8();
    y = 1 + (base % 12 >> 2 << 8) + in.U8();
  } else if (code < 124) {
    // Twelve bits for each axis: 0x12, 0x34, 0x56 give 0x123 and 0x456.
    const auto b = in.Take(3);
    x = (b[0] << 4) + (b[1] >> 4);
    y = ((b[1] & 15) << 8) + b[2];
  } else {
    x = in.U16();
    y = in.U16();
  }
  return {signed_by(0, x), signed_by(1, y), is_on_curve};
}

// The distance along one axis, in as few bytes as it takes; returns the flags that tell so.
int AppendDistance(FontBytes& out, int16_t distance, int short_flag, int same_flag) {
  // 0 takes no byte, 5 and -5 take the byte 5 and differ in same_flag, and 300 takes two bytes
  // with neither flag.
  if (distance == 0) return same_flag;
  if (const int size = std::abs(distance); size < 256) {
    out.push_back(static_cast<unsigned char>(size));
    return short_flag | (distance > 0 ? same_flag : 0);
  }
  Append16(out, static_cast<uint16_t>(distance));
  return 0;
}

void AppendPoints(FontBytes& out, const std::vector<Point>& points) {
  // Collected separately because TrueType stores all flags, then all x and then all y distances.
  FontBytes flags, x, y;
  for (const Point& point : points) {
    flags.push_back(static_cast<unsigned char>((point.is_on_curve ? kOnCurve : 0) |
                                               AppendDistance(x, point.dx, kShortX, kSameX) |
                                               AppendDistance(y, point.dy, kShortY, kSameY)));
  }
  for (auto at = flags.begin(); at != flags.end();) {
    // A run is at most 256 points long, since the repeat count behind the flag must fit a byte.
    // Five equal flags become the flag with kRepeat and a 4.
    const auto limit = at + std::min<ptrdiff_t>(256, flags.end() - at);
    const auto next = std::find_if(at, limit, [at](unsigned char flag) { return flag != *at; });
    const ptrdiff_t repeats = next - at - 1;
    out.push_back(static_cast<unsigned char>(*at | (repeats ? kRepeat : 0)));
    if (repeats) out.push_back(static_cast<unsigned char>(repeats));
    at = next;
  }
  Append(out, x);
  Append(out, y);
}

// Codes 251 and 252 stand for three and five numbers, of which every second one is the last but one before them.
std::vector<int16_t> ReadPushes(FontReader& in, uint32_t count) {
  std::vector<int16_t> numbers;
  while (numbers.size() < count) {
    const uint8_t code = in.Peek();
    // The code is only peeked at, because ShortSigned has to read it again as part of the number.
    if (code != 251 && code != 252) {
      numbers.push_back(in.ShortSigned());
      continue;
    }
    in.U8();
    QOX_REQUIRE(numbers.size() >= 2, "There is no number to repeat");
    // After 7, 9 the code 251 followed by 4 appends 7, 4, 7. Code 252 goes round the loop twice
    // and appends five numbers.
    const int16_t repeated = numbers[numbers.size() - 2];
    numbers.push_back(repeated);
    for (int i = 251; i <= code; ++i) {
      numbers.push_back(in.ShortSigned());
      numbers.push_back(repeated);
    }
  }
  // A repeat code appends several numbers at once and so may run past the count.
  QOX_REQUIRE(numbers.size() == count, "There are more numbers than announced");
  return numbers;
}

// Pushes as bytes what fits, but for one or two numbers between larger ones: there an instruction more costs as much.
std::vector<bool> ChooseWords(const std::vector<int16_t>& numbers) {
  std::vector<bool> words(numbers.size());
  size_t after_last = 0;  // the place behind the last large number
  for (size_t i = 0; i < numbers.size(); ++i) {
    if (numbers[i] >= 0 && numbers[i] < 256) continue;
    // In 300, 5, 6, 400 the two small numbers become words too, while three between them would
    // stay bytes. Small numbers before the first large one stay bytes, as after_last is still 0.
    const size_t from = after_last && i - after_last <= 2 ? after_last : i;
    std::fill(words.begin() + from, words.begin() + i + 1, true);
    after_last = i + 1;
  }
  return words;
}

void AppendPushes(FontBytes& out, const std::vector<int16_t>& numbers) {
  const std::vector<bool> words = ChooseWords(numbers);
  for (size_t i = 0; i < numbers.size();) {
    const bool is_word = words[i];
    // A run ends where the width changes or at 255 numbers, the most that the count byte can
    // state.
    size_t end = i + 1;
    while (end < numbers.size() && end - i < 255 && words[end] == is_word) ++end;
    const size_t count = end - i;
    // Up to eight numbers have their count in the instruction itself: three bytes begin with 0xB2.
    // Ten words begin with 0x41 and 10.
    if (count <= 8) {
      out.push_back(static_cast<unsigned char>((is_word ? 0xB8 : 0xB0) + count - 1));
    } else {
      out.push_back(is_word ? 0x41 : 0x40);
      out.push_back(static_cast<unsigned char>(count));
    }
    for (; i < end; ++i) {
      if (is_word) out.push_back(static_cast<unsigned char>(numbers[i] >> 8));
      out.push_back(static_cast<unsigned char>(numbers[i]));
    }
  }
}

class GlyphBuilder {
public:
  GlyphBuilder(FontReader records, FontReader pushes, FontReader code)
      : m_records(records), m_pushes(pushes), m_code(code) {}

  // Appends one glyph. For 0 contours nothing is written, so the glyph begins and ends at the same
  // offset.
  void Add() {
    int contours = m_records.S16();
    if (contours < 0) {
      AddComposite();
    } else if (contours == 0x7FFF) {
      contours = m_records.U16();
      const Box box = ReadBox(m_records);
      AddSimple(contours, &box);
    } else if (contours > 0) {
      AddSimple(contours, nullptr);
    }
    // An even size is needed by the short form of loca, which stores halved offsets.
    if (m_out.size() % 2) m_out.push_back(0);
  }
  FontBytes& Data() { return m_out; }

private:
  void AddSimple(int contours, const Box* given_box) {
    std::vector<uint16_t> ends;
    // The first number is one less than the count, so the sums are indexes of last points: 3 and 4
    // give 3 and 7, which makes eight points.
    uint32_t end = m_records.ShortUnsigned();
    ends.push_back(static_cast<uint16_t>(end));
    for (int i = 1; i < contours; ++i) {
      end += m_records.ShortUnsigned();
      QOX_REQUIRE(end <= 0xFFFF, "A glyph has too many points");
      ends.push_back(static_cast<uint16_t>(end));
    }
    std::vector<Point> points;
    // All flags are taken before the first distance is read, as the distances lie behind them.
    for (const unsigned char flag : m_records.Take(end + 1)) points.push_back(ReadPoint(flag, m_records));

    Append16(m_out, contours);
    AppendBox(m_out, given_box ? *given_box : BoxOf(points));
    for (const uint16_t last : ends) Append16(m_out, last);
    // The instruction counts follow the points in the record but go before them in the output,
    // which is why the points are collected first.
    AppendInstructions();
    AppendPoints(m_out, points);
  }

  void AddComposite() {
    Append16(m_out, 0xFFFF);
    AppendBox(m_out, ReadBox(m_records));
    bool has_instructions = false;
    // Starting with kMoreParts makes the loop read at least one part.
    for (uint16_t flags = kMoreParts; flags & kMoreParts;) {
      flags = m_records.U16();
      has_instructions |= (flags & kInstructions) != 0;
      const int scale = flags & kScale ? 2 : flags & kTwoScales ? 4 : flags & kMatrix ? 8 : 0;
      Append16(m_out, flags);
      // A glyph index, two offsets as words or bytes, and the scale: kWords with kScale makes 2 +
      // 4 + 2 = 8 bytes.
      Append(m_out, m_records.Take(2 + (flags & kWords ? 4 : 2) + scale));
    }
    // Instructions stand once behind the last part, if at least one part announced them.
    if (has_instructions) AppendInstructions();
  }

  void AppendInstructions() {
    const uint32_t num_pushes = m_records.ShortUnsigned();
    const uint32_t code_size = m_records.ShortUnsigned();
    // The pushes go to a buffer first because the size field in front of them depends on how they
    // are encoded.
    FontBytes pushes;
    AppendPushes(pushes, ReadPushes(m_pushes, num_pushes));
    const size_t size = pushes.size() + code_size;
    QOX_REQUIRE(size <= 0xFFFF, "A glyph has too many instructions");
    Append16(m_out, static_cast<uint32_t>(size));
    Append(m_out, pushes);
    Append(m_out, m_code.Take(code_size));
  }

  FontReader m_records;
  FontReader m_pushes;
  FontReader m_code;
  FontBytes m_out;
};

}  // namespace

GlyphTable RebuildGlyphs(FontReader records, FontReader pushes, FontReader code, uint32_t num_glyphs) {
  GlyphBuilder builder(records, pushes, code);
  // The leading 0 gives one offset more than glyphs, so glyph i reaches from offsets[i] to
  // offsets[i + 1].
  GlyphTable table{{}, {0}};
  for (uint32_t i = 0; i < num_glyphs; ++i) {
    builder.Add();
    table.offsets.push_back(static_cast<uint32_t>(builder.Data().size()));
  }
  table.data = std::move(builder.Data());
  return table;
}

}  // namespace qox::Filters
