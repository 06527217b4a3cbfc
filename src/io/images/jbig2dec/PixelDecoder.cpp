/*
 * Decodes bitmaps pixel by pixel from arithmetic coding, or row by row from fax data. DecodePixels
 * and DecodeRefinement have FindNeighbours list the pixels around the current one; their order
 * gives the bits of the context, which picks the statistics for the arithmetic decoder. RowDecoder
 * keeps that context up to date along a row, and RowsBehindData ends the work when the data have
 * run out. Rows must be decoded from the top down, as contexts look at earlier ones, and the
 * bitmap must start out white, as pixels are only ever added with OR.
 */
#include "io/images/jbig2dec/PixelDecoder.h"

#include <algorithm>

#include "io/codecs/Codecs.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::Filters::JBIG2 {
namespace {

// A pixel of the context, seen from the one that is decoded.
struct Neighbour {
  const Bitmap* source;
  int32_t x, y;
};

// From one pixel to the next, most of the context moves up a bit; only what enters a row of neighbours is looked up.
class RowDecoder {
public:
  // From the lowest bit of the context up. The pixel to the left is among them.
  RowDecoder(ArithmeticDecoder& data, PixelContexts& contexts, std::vector<Neighbour> neighbours, Bitmap& bitmap)
      : m_data(data), m_contexts(contexts), m_neighbours(std::move(neighbours)), m_bitmap(bitmap) {
    // Sorts the bits by how they get their next value: from the bit below, from the pixel just
    // decoded, or by a lookup. Template 0 with its default places has 16 neighbours, of which 14
    // move up, bit 0 is the pixel to the left, and only...
    for (size_t i = 0; i < m_neighbours.size(); ++i) {
      const Neighbour& pixel = m_neighbours[i];
      // One step to the right, this neighbour stands where the previous one in the list stood, so
      // its bit is the previous bit shifted up.
      const bool moves_up = i > 0 && pixel.source == m_neighbours[i - 1].source && pixel.y == m_neighbours[i - 1].y &&
                            pixel.x + 1 == m_neighbours[i - 1].x;
      const bool is_in_row = pixel.source == &bitmap && pixel.y == 0;
      if (moves_up) {
        m_moving |= 1u << i;
      } else if (is_in_row && pixel.x == -1 && m_left_bit < 0) {
        m_left_bit = static_cast<int>(i);
      } else {
        (is_in_row ? m_late : m_entering).push_back({pixel, static_cast<int>(i), 0});
      }
    }
  }

  // `predict` gives the value of a pixel that isn't coded, or -1.
  template <class Predict>
  void Decode(uint32_t y, Predict predict) {
    if (m_entering.size() == 2 && m_late.empty())
      DecodeRow<true>(static_cast<int32_t>(y), predict);
    else
      DecodeRow<false>(static_cast<int32_t>(y), predict);
  }

private:
  struct Entering {
    Neighbour pixel;
    int bit;
    uint32_t coming;  // the next 32 of them
  };

  template <bool is_plain, class Predict>
  void DecodeRow(int32_t y, Predict predict) {
    uint32_t context = 0;
    for (size_t i = 0; i < m_neighbours.size(); ++i) context |= Look(m_neighbours[i], 0, y) << i;
    uint32_t* word = m_bitmap.GetRow(static_cast<uint32_t>(y));
    const auto width = static_cast<int32_t>(m_bitmap.GetWidth());
    for (int32_t first = 0; first < width; first += 32, ++word) {
      for (Entering& entering : m_entering)
        entering.coming = entering.pixel.source->GetPixels(first + 1 + entering.pixel.x, y + entering.pixel.y);
      const int32_t count = std::min(width - first, 32);
      for (int32_t i = 0; i < count; ++i) {
        const int predicted = predict(first + i);
        const uint32_t pixel = predicted < 0 ? m_data.Decode(m_contexts[context]) : static_cast<uint32_t>(predicted);
        *word |= pixel << (31 - i);
        context = (context << 1 & m_moving) | pixel << m_left_bit;
        if constexpr (is_plain) {
          context |= (m_entering[0].coming >> (31 - i) & 1) << m_entering[0].bit |
                     (m_entering[1].coming >> (31 - i) & 1) << m_entering[1].bit;
        } else {
          for (const Entering& entering : m_entering) context |= (entering.coming >> (31 - i) & 1) << entering.bit;
          for (const Entering& late : m_late) context |= Look(late.pixel, first + i + 1, y) << late.bit;
        }
      }
    }
  }

  static uint32_t Look(const Neighbour& pixel, int32_t x, int32_t y) {
    return pixel.source->GetPixels(x + pixel.x, y + pixel.y) >> 31;
  }

  ArithmeticDecoder& m_data;
  PixelContexts& m_contexts;
  const std::vector<Neighbour> m_neighbours;
  Bitmap& m_bitmap;
  uint32_t m_moving = 0;
  int m_left_bit = -1;
  std::vector<Entering> m_entering, m_late;  // from complete rows, and from the row that is decoded
};

// Pixels may be coded by what is left out behind the data, but not endlessly many: those who claim more get none.
class RowsBehindData {
public:
  RowsBehindData(const ArithmeticDecoder& data, const Bitmap& bitmap) : m_data(data), m_width(bitmap.GetWidth()) {}
  bool HasNext() {
    if (m_data.HasEnded()) m_pixels += m_width;
    return m_pixels <= kMostPixels;
  }

private:
  static constexpr uint64_t kMostPixels = 1 << 24;
  const ArithmeticDecoder& m_data;
  const uint32_t m_width;
  uint64_t m_pixels = 0;
};

Offset ReadOffset(NumberReader& data) {
  const auto x = static_cast<int8_t>(data.Get(1));
  return {x, static_cast<int8_t>(data.Get(1))};
}

constexpr Offset kDefaultPlaces[4][4] = {{{3, -1}, {-3, -1}, {2, -2}, {-2, -2}}, {{3, -1}}, {{2, -1}}, {{2, -1}}};

std::vector<Neighbour> FindNeighbours(const PixelTemplate& pixels, const Bitmap& bitmap) {
  std::vector<Neighbour> result;
  const auto add_row = [&](int32_t right, int32_t left, int32_t y) {
    for (int32_t x = right; x >= left; --x) result.push_back({&bitmap, x, y});
  };
  const auto add_movable = [&](int i) { result.push_back({&bitmap, pixels.movable[i].x, pixels.movable[i].y}); };
  struct Reach {
    int32_t left_in_row, right_above, left_above, right_upper, left_upper;
  };
  constexpr Reach kReach[4] = {{-4, 2, -2, 1, -1}, {-3, 2, -2, 2, -1}, {-2, 1, -2, 1, -1}, {-4, 1, -3, 0, 1}};
  const Reach& reach = kReach[pixels.number];
  add_row(-1, reach.left_in_row, 0);
  add_movable(0);
  add_row(reach.right_above, reach.left_above, -1);
  if (pixels.number == 0) add_movable(1), add_movable(2);
  add_row(reach.right_upper, reach.left_upper, -2);
  if (pixels.number == 0) add_movable(3);
  return result;
}

std::vector<Neighbour> FindNeighbours(const RefinementTemplate& pixels, const Bitmap& reference, Offset place,
                                      const Bitmap& bitmap) {
  std::vector<Neighbour> result;
  const auto add = [&](std::initializer_list<Offset> offsets) {
    for (const Offset& at : offsets) result.push_back({&reference, at.x - place.x, at.y - place.y});
  };
  if (pixels.number == 0) {
    add({{1, 1}, {0, 1}, {-1, 1}, {1, 0}, {0, 0}, {-1, 0}, {1, -1}, {0, -1}, pixels.movable[1]});
  } else {
    add({{1, 1}, {0, 1}, {1, 0}, {0, 0}, {-1, 0}, {0, -1}});
  }
  result.push_back({&bitmap, -1, 0});
  result.push_back({&bitmap, 1, -1});
  result.push_back({&bitmap, 0, -1});
  if (pixels.number == 0) {
    result.push_back({&bitmap, pixels.movable[0].x, pixels.movable[0].y});
  } else {
    result.push_back({&bitmap, -1, -1});
  }
  return result;
}

}  // namespace

PixelTemplate::PixelTemplate(uint32_t number, NumberReader& data) : PixelTemplate(number, Offset{}) {
  for (int i = 0; i < (number == 0 ? 4 : 1); ++i) movable[i] = ReadOffset(data);
}

PixelTemplate::PixelTemplate(uint32_t number, Offset first) noexcept : number(number) {
  std::copy_n(kDefaultPlaces[number], 4, movable.begin());
  movable[0] = first;
}

RefinementTemplate::RefinementTemplate(uint32_t number, NumberReader& data) : number(number) {
  if (number == 0)
    for (Offset& place : movable) place = ReadOffset(data);
}

void DecodePixels(ArithmeticDecoder& data, PixelContexts& contexts, const PixelTemplate& pixels, Bitmap& bitmap) {
  constexpr uint32_t kRepeats[4] = {0x9B25, 0x0795, 0x00E5, 0x0195};  // the contexts of the bit before each row
  RowDecoder rows(data, contexts, FindNeighbours(pixels, bitmap), bitmap);
  RowsBehindData behind(data, bitmap);
  bool repeats = false;
  for (uint32_t y = 0; y < bitmap.GetHeight() && behind.HasNext(); ++y) {
    if (pixels.repeats_rows && data.Decode(contexts[kRepeats[pixels.number]])) repeats = !repeats;
    if (repeats) {
      if (y > 0) std::copy_n(bitmap.GetRow(y - 1), bitmap.GetRowWords(), bitmap.GetRow(y));
    } else if (pixels.skip) {
      rows.Decode(y, [&](int32_t x) { return pixels.skip->GetPixels(x, static_cast<int32_t>(y)) >> 31 ? 0 : -1; });
    } else {
      rows.Decode(y, [](int32_t) { return -1; });
    }
  }
}

void DecodeRefinement(ArithmeticDecoder& data, PixelContexts& contexts, const RefinementTemplate& pixels,
                      const Bitmap& reference, Offset place, Bitmap& bitmap) {
  constexpr uint32_t kKeeps[2] = {0x0010, 0x0008};
  RowDecoder rows(data, contexts, FindNeighbours(pixels, reference, place, bitmap), bitmap);
  RowsBehindData behind(data, bitmap);
  bool keeps = false;
  for (uint32_t y = 0; y < bitmap.GetHeight() && behind.HasNext(); ++y) {
    if (pixels.keeps_areas && data.Decode(contexts[kKeeps[pixels.number]])) keeps = !keeps;
    if (!keeps) {
      rows.Decode(y, [](int32_t) { return -1; });
      continue;
    }
    rows.Decode(y, [&](int32_t x) {
      const int32_t left = x - place.x - 1, middle = static_cast<int32_t>(y) - place.y;
      const uint32_t three = reference.GetPixels(left, middle) >> 29;
      const bool is_area = (three == 0 || three == 7) && reference.GetPixels(left, middle - 1) >> 29 == three &&
                           reference.GetPixels(left, middle + 1) >> 29 == three;
      return is_area ? static_cast<int>(three & 1) : -1;
    });
  }
}

void DecodeFax(Bytes data, Bitmap& bitmap) {
  const auto width = static_cast<int>(bitmap.GetWidth()), height = static_cast<int>(bitmap.GetHeight());
  if (width == 0 || height == 0) return;
  CCITTFaxDecode fax(std::make_unique<ExtBufInputFilter>(data.data(), data.size()), -1, false, false, width, height,
                     true, true, 0);
  FilterReader rows(fax);
  std::vector<unsigned char> row((bitmap.GetWidth() + 7) / 8);
  for (uint32_t y = 0; y < bitmap.GetHeight() && rows.Read(row.data(), row.size()) == row.size(); ++y) {
    uint32_t* const words = bitmap.GetRow(y);
    for (size_t i = 0; i < row.size(); ++i) words[i / 4] |= uint32_t{row[i]} << (24 - i % 4 * 8);
  }
}

}  // namespace qox::Filters::JBIG2
