// A segment: its number (32 bits), its type (8), how many segments it refers to (3) and flags (5), their numbers (8
// each), its page (8, 0 for what pages share), the length of its data (32), its data.
// The data of a region begin with its width, height, x and y (32 each) and how it is laid over the page (8, 0: or).
#include "io/images/jbig2enc/Jbig2Encoder.h"

#include <algorithm>
#include <bit>
#include <tuple>
#include <utility>

#include "base/core/Exception.h"
#include "io/images/jbig2enc/PixelCoder.h"

namespace qox::Filters {
namespace {

using namespace JBIG2;

enum SegmentType : uint8_t { e_symbol_dictionary = 0, e_text_region = 6, e_generic_region = 38, e_page = 48 };

template <class... Bytes>
void Append(Data& data, const Bytes&... bytes) {
  (data.insert(data.end(), std::begin(bytes), std::end(bytes)), ...);
}

void AppendNumber(Data& data, uint64_t value, int num_bytes) {
  while (num_bytes-- > 0) data.push_back(static_cast<unsigned char>(value >> 8 * num_bytes));
}

void AppendSegment(Data& data, uint32_t number, SegmentType type, const Data& content) {
  constexpr unsigned char kOneReference = 1 << 5, kDictionary = 0;
  AppendNumber(data, number, 4);
  data.push_back(type);
  if (type == e_text_region)
    Append(data, Data{kOneReference, kDictionary});
  else
    data.push_back(0);
  data.push_back(type == e_symbol_dictionary ? 0 : 1);
  AppendNumber(data, content.size(), 4);
  Append(data, content);
}

// Regions cover the whole page. Those without data are left out.
Data MakePage(uint32_t width, uint32_t height, std::initializer_list<std::pair<SegmentType, const Data&>> regions) {
  Data size, data;
  AppendNumber(size, width, 4);
  AppendNumber(size, height, 4);
  Data page = size;
  page.resize(page.size() + 11);  // no resolution (64 bits), white (8), no stripes (16)
  uint32_t number = 1;
  AppendSegment(data, number++, e_page, page);
  for (const auto& [type, region] : regions) {
    if (region.empty()) continue;
    Data content = size;
    content.resize(content.size() + 9);
    Append(content, region);
    AppendSegment(data, number++, type, content);
  }
  return data;
}

Data EncodeRegion(const Bitmap& bitmap) {
  ArithmeticEncoder out;
  PixelContexts contexts = MakePixelContexts();
  EncodePixels(out, contexts, bitmap);
  Data region{0};  // arithmetic coding, template 0
  Append(region, kMovablePixels, out.Finish());
  return region;
}

Bitmap ReadPage(FilterReader& rows, uint32_t width, uint32_t height) {
  QOX_REQUIRE(Jbig2Encoder::CanEncode(width, height), "An image of %u x %u pixels can't be compressed with JBIG2",
              width, height);
  Bitmap page(width, height);
  std::vector<unsigned char> row((size_t{width} + 7) / 8);
  for (uint32_t y = 0; y < height; ++y) {
    const size_t size = rows.Read(row.data(), row.size());
    uint32_t* words = page.GetRow(y);
    for (size_t i = 0; i < size; ++i) words[i / 4] |= uint32_t{row[i] ^ 0xFFu} << (24 - i % 4 * 8);
    if (width % 32) words[width / 32] &= ~(~0u >> width % 32);
    if (size < row.size()) break;
  }
  return page;
}

bool IsBlank(const Bitmap& bitmap) {
  const std::vector<uint32_t>& words = bitmap.GetWords();
  return std::all_of(words.begin(), words.end(), [](uint32_t word) { return word == 0; });
}

}  // namespace

bool Jbig2Encoder::CanEncode(uint32_t width, uint32_t height) {
  constexpr uint64_t kMaxBytes = 1 << 28;  // as the decoder has it
  return width && height && (uint64_t{width} + 63) / 64 * 8 <= kMaxBytes / height;
}

void Jbig2Encoder::AddPage(FilterReader& rows, uint32_t width, uint32_t height) {
  constexpr size_t kLeastShapeSize = 2;  // to place one takes about as much
  Bitmap page = ReadPage(rows, width, height);
  Data whole = EncodeRegion(page);
  std::vector<Placement> shapes = m_classifier.TakeShapes(page, whole.size() / kLeastShapeSize);
  Data rest = shapes.empty() || IsBlank(page) ? Data() : EncodeRegion(page);
  m_pages.push_back({width, height, std::move(shapes), std::move(rest), std::move(whole)});
}

// Symbols are sorted by height, then by width.
Data Jbig2Encoder::EncodeSymbolDictionary() {
  constexpr uint32_t kUnused = UINT32_MAX;
  m_symbols.assign(m_classifier.GetNumShapes(), kUnused);
  std::vector<uint32_t> shapes;
  for (const Page& page : m_pages) {
    for (const Placement& place : page.shapes) {
      if (std::exchange(m_symbols[place.shape], 0) == kUnused) shapes.push_back(place.shape);
    }
  }
  const auto size_of = [this](uint32_t shape) {
    const Bitmap& bitmap = m_classifier.GetShape(shape);
    return std::pair(bitmap.GetHeight(), bitmap.GetWidth());
  };
  std::stable_sort(shapes.begin(), shapes.end(), [&](uint32_t a, uint32_t b) { return size_of(a) < size_of(b); });

  ArithmeticEncoder out;
  NumberContexts heights{}, widths{}, exports{};
  PixelContexts pixels = MakePixelContexts();
  int64_t last_height = 0, last_width = 0;
  m_num_symbols = 0;
  for (const uint32_t shape : shapes) {
    const auto [height, width] = size_of(shape);
    if (height != last_height) {
      if (last_height) out.EncodeOutOfBand(widths);
      out.EncodeNumber(heights, height - std::exchange(last_height, height));
      last_width = 0;
    }
    out.EncodeNumber(widths, width - std::exchange(last_width, width));
    EncodePixels(out, pixels, m_classifier.GetShape(shape));
    m_symbols[shape] = m_num_symbols++;
  }
  if (last_height) out.EncodeOutOfBand(widths);
  out.EncodeNumber(exports, 0);  // so many are kept back
  out.EncodeNumber(exports, m_num_symbols);

  Data content, data;
  AppendNumber(content, 0, 2);  // arithmetic coding, template 0
  Append(content, kMovablePixels);
  AppendNumber(content, m_num_symbols, 4);
  AppendNumber(content, m_num_symbols, 4);
  Append(content, out.Finish());
  AppendSegment(data, 0, e_symbol_dictionary, content);
  return data;
}

Data Jbig2Encoder::EncodePage(size_t index) const {
  constexpr size_t kMostShapesPerByte = 16;  // decoders, ours too, take more for a trap
  const Page& page = m_pages.at(index);
  if (!page.shapes.empty()) {
    const Data text = EncodeText(page);
    if (page.shapes.size() <= kMostShapesPerByte * text.size() && text.size() + page.rest.size() < page.whole.size())
      return MakePage(page.width, page.height, {{e_generic_region, page.rest}, {e_text_region, text}});
  }
  return MakePage(page.width, page.height, {{e_generic_region, page.whole}});
}

// Shapes that stand on the same row follow each other from left to right, each by its lower left corner.
Data Jbig2Encoder::EncodeText(const Page& page) const {
  struct Corner {
    int32_t bottom, left, width;
    uint32_t symbol;
    bool operator<(const Corner& other) const { return std::tie(bottom, left) < std::tie(other.bottom, other.left); }
  };
  std::vector<Corner> corners;
  for (const Placement& place : page.shapes) {
    const Bitmap& shape = m_classifier.GetShape(place.shape);
    const int32_t height = shape.GetHeight(), width = shape.GetWidth();
    corners.push_back({place.y + height - 1, place.x, width, m_symbols.at(place.shape)});
  }
  std::sort(corners.begin(), corners.end());

  ArithmeticEncoder out;
  NumberContexts rows{}, firsts{}, steps{};
  const int symbol_bits = std::bit_width(std::max(m_num_symbols, 1u) - 1);
  std::vector<Context> symbols(size_t{1} << symbol_bits);
  int32_t row = -1, first = 0, last = 0;
  out.EncodeNumber(rows, 1);  // so far above the page they begin
  for (const Corner& corner : corners) {
    if (corner.bottom != row) {
      if (row >= 0) out.EncodeOutOfBand(steps);
      out.EncodeNumber(rows, corner.bottom - std::exchange(row, corner.bottom));
      out.EncodeNumber(firsts, corner.left - std::exchange(first, corner.left));
    } else {
      out.EncodeNumber(steps, corner.left - last);
    }
    out.EncodeId(symbols, corner.symbol, symbol_bits);
    last = corner.left + corner.width - 1;
  }
  out.EncodeOutOfBand(steps);

  Data region;
  AppendNumber(region, 0, 2);  // arithmetic coding, lower left corners, laid over each other by or
  AppendNumber(region, corners.size(), 4);
  Append(region, out.Finish());
  return region;
}

Data Jbig2EncodePage(FilterReader& rows, uint32_t width, uint32_t height) {
  return MakePage(width, height, {{e_generic_region, EncodeRegion(ReadPage(rows, width, height))}});
}

}  // namespace qox::Filters
