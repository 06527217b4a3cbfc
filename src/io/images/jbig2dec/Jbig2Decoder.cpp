/*
 * Turns a row of segments into the bitmap of one page. Read goes through them in order: ReadHeader
 * splits header and data, Decode treats the data by type, and the result stays in m_segments under
 * its number, where later segments find it. Regions are drawn onto m_page or kept until a
 * refinement takes them. A segment therefore has to come after those it refers to, and a visible
 * region after the start of its page. All steps draw on m_budget, which raises an error once the
 * data ask for too much.
 */
#include "io/images/jbig2dec/Jbig2Decoder.h"

#include <algorithm>
#include <array>

#include "io/images/jbig2dec/Halftone.h"

namespace qox::Filters::JBIG2 {
namespace {

constexpr uint32_t kUnknown = 0xFFFFFFFF;  // a length, or a height

enum Type : uint32_t {
  e_symbols = 0,
  e_patterns = 16,
  e_page = 48,
  e_end_of_page = 49,
  e_table = 53,
  // Regions: one that is only there to be refined; the next two or three types are for the page.
  e_text = 4,
  e_halftone = 20,
  e_plain = 36,
  e_refinement = 40
};

// Lets through some numbers that are no type either, such as 8; DecodeRegion drops those by their
// kind.
bool IsRegion(uint32_t type) {
  return type < e_page && type != e_symbols && type != e_patterns && (type & 3) != 1;  // 1 is no type
}

// Two bytes that depend on the coding, then the number of rows (32 bits).
size_t FindEndOfRegion(Bytes data) {
  // Width, height, x, y and flags of the region take 17 bytes, so byte 17 holds the flags of the
  // coding, whose lowest bit tells fax data from arithmetic ones.
  constexpr size_t kPlace = 17;
  static constexpr unsigned char kFax[] = {0, 0}, kArithmetic[] = {0xFF, 0xAC};
  if (data.size() <= kPlace) return data.size();
  const Bytes mark = data[kPlace] & 1 ? Bytes(kFax) : Bytes(kArithmetic);
  const auto found = std::search(data.begin() + kPlace + 1, data.end(), mark.begin(), mark.end());
  // The mark (2 bytes) and the number of rows (4) belong to the data: a mark at byte 100 gives a
  // length of 106. Without a mark, `found` is the end, and the limit yields all that is left.
  return std::min<size_t>(static_cast<size_t>(found - data.begin()) + 6, data.size());
}

// Files begin with a mark, flags and, unless bit 1 is set, the number of their pages. Data in documents don't, mostly.
Bytes SkipFileHeader(Bytes data) {
  static constexpr unsigned char kMark[] = {0x97, 'J', 'B', '2', 13, 10, 26, 10};
  // 13 bytes are the longest header, so the comparison and both cuts below stay within the data.
  if (data.size() < 13 || !std::equal(std::begin(kMark), std::end(kMark), data.begin())) return data;
  return data.subspan(data[8] & 2 ? 9 : 13);
}

}  // namespace

Decoder::Decoder(uint32_t width, uint32_t height)
    : m_height(height), m_budget((uint64_t{1} << 24) + 16 * (uint64_t{width} + 64) * height) {}

Decoder::RegionHeader::RegionHeader(NumberReader& data) {
  for (uint32_t* const number : {&width, &height, &x, &y}) *number = static_cast<uint32_t>(data.Get(4));
  // Three bits allow 5 to 7, which aren't in Operator; Compose treats them like `replace`.
  how = static_cast<Operator>(data.Get(1) & 7);
}

Decoder::Segment Decoder::ReadHeader(NumberReader& data, uint32_t& number) {
  Segment segment;
  number = static_cast<uint32_t>(data.Get(4));
  const uint64_t flags = data.Get(1);
  segment.type = flags & 0x3F;
  const Bytes from_count = data.Rest();
  uint64_t num_referred = data.Get(1) >> 5;
  if (num_referred == 7) {
    // The long form has its count in the same place, so reading starts again at the byte just
    // taken. The bits behind it fill whole bytes: 9 segments have 10 bits, and 9 / 8 + 1 = 2
    // bytes.
    data = NumberReader(from_count);
    num_referred = data.Get(4) & 0x1FFFFFFF;
    data.Skip(num_referred / 8 + 1);
  }
  const size_t size = number <= 256 ? 1 : number <= 65536 ? 2 : 4;
  // Stops a damaged count, which can reach 2^29 - 1, before the list grows to that size.
  QOX_REQUIRE(num_referred * size <= data.Rest().size(), "Bad JBIG2 data");
  for (; num_referred > 0; --num_referred) segment.referred.push_back(static_cast<uint32_t>(data.Get(size)));
  // The number of the page is passed over; Decode relies on the order of the segments instead.
  data.Skip(flags & 0x40 ? 4 : 1);
  uint64_t length = data.Get(4);
  segment.has_unknown_length = length == kUnknown;
  if (segment.has_unknown_length) length = FindEndOfRegion(data.Rest());
  // Data that end too early are cut short, not refused.
  segment.data = data.Rest().first(std::min<uint64_t>(length, data.Rest().size()));
  data.Skip(segment.data.size());
  return segment;
}

void Decoder::Read(Bytes bytes) {
  constexpr uint64_t kPixelsPerByte = 512;
  // Each call adds to what is left, so work grows with the data and not only with the size of the
  // picture.
  m_budget.Add(kPixelsPerByte * bytes.size());
  for (NumberReader data(SkipFileHeader(bytes)); !data.AtEnd() && !m_is_complete;) {
    uint32_t number;
    Segment segment = ReadHeader(data, number);
    m_budget.Spend(1 << 12);
    Decode(segment);
    // The bytes belong to the caller and may be gone at the next call, while the segment stays in
    // the map.
    segment.data = {};
    // Stored only after decoding, so a segment can't find itself among its references. A number
    // that comes again replaces the older segment.
    m_segments.insert_or_assign(number, std::move(segment));
  }
}

void Decoder::Decode(Segment& segment) {
  if (segment.type == e_symbols) {
    segment.symbols = DecodeSymbols(segment.data, GetShared(segment), m_budget);
  } else if (segment.type == e_patterns) {
    segment.patterns = DecodePatterns(segment.data, m_budget);
  } else if (segment.type == e_table) {
    segment.table.emplace(segment.data);
  } else if (segment.type == e_page) {
    m_is_complete = m_page.has_value();  // only the first page counts
    if (!m_is_complete) BeginPage(NumberReader(segment.data));
  } else if (segment.type == e_end_of_page) {
    // An end before any page is ignored; otherwise reading would stop before the page came.
    m_is_complete = m_page.has_value();
  } else if (IsRegion(segment.type)) {
    DecodeRegion(segment);
  }
}

// Width, height, two resolutions (32 bits each), flags (8): bit 2 for a black page
void Decoder::BeginPage(NumberReader data) {
  const uint64_t width = data.Get(4), height = data.Get(4);
  data.Skip(8);
  m_page = m_budget.MakeBitmap(width, height == kUnknown ? m_height : height);
  if (data.Get(1) & 4) Fill(*m_page);
}

// The result points into m_segments, so it must be used up before the map changes; Decode does so
// before Read stores the segment. Numbers that aren't found are left out, tables keep the order of
// the references, and the contexts are those of the last symbol segment.
Shared Decoder::GetShared(const Segment& segment) {
  Shared shared;
  for (const uint32_t number : segment.referred) {
    const auto found = m_segments.find(number);
    if (found == m_segments.end()) continue;
    const Segment& referred = found->second;
    if (referred.table) shared.tables.push_back(&*referred.table);
    if (referred.type != e_symbols) continue;
    const Symbols& symbols = referred.symbols.symbols;
    // A few bytes can refer to the same large dictionary again and again, so copying its list has
    // a price too.
    m_budget.Spend(16 * symbols.size());
    shared.symbols.insert(shared.symbols.end(), symbols.begin(), symbols.end());
    shared.contexts = &referred.symbols.contexts;
  }
  return shared;
}

void Decoder::DecodeRegion(Segment& segment) {
  NumberReader data(segment.data);
  RegionHeader place(data);
  // Clears the two low bits: 36, 38 and 39 all become 36. Only 36 equals its kind, which below
  // means that the region is kept and not drawn.
  const uint32_t kind = segment.type & ~3u;
  std::optional<Bitmap> region;
  if (kind == e_text) {
    region = DecodeText(data.Rest(), GetShared(segment), place.width, place.height, m_budget);
  } else if (kind == e_halftone) {
    const auto patterns = segment.referred.empty() ? m_segments.end() : m_segments.find(segment.referred[0]);
    QOX_REQUIRE(patterns != m_segments.end(), "Bad JBIG2 data");
    region = DecodeHalftone(data.Rest(), patterns->second.patterns, place.width, place.height, m_budget);
  } else if (kind == e_plain) {
    region = DecodePlain(segment, place, data);
  } else if (kind == e_refinement) {
    region = Refine(segment, place, data);
  } else {
    return;
  }
  if (segment.type == kind) {
    // Kept even without a page; a visible region without one is decoded and then dropped.
    segment.region = std::move(region);
  } else if (m_page) {
    Compose(*m_page, *region, place.x, place.y, place.how, m_budget);
  }
}

// Flags (8 bits): a fax, 2 for the template, repeated rows
Bitmap Decoder::DecodePlain(const Segment& segment, RegionHeader& place, NumberReader data) {
  // The height in the header is only a limit here, as the rows are counted at the end of the data:
  // 1000 in the header and 640 behind the mark make 640.
  if (segment.has_unknown_length && segment.data.size() >= 4)
    place.height = std::min(place.height, static_cast<uint32_t>(NumberReader(segment.data.last(4)).Get(4)));
  const auto flags = static_cast<uint32_t>(data.Get(1));
  Bitmap region = m_budget.MakeBitmap(place.width, place.height);
  if (flags & 1) {
    DecodeFax(data.Rest(), region);
    return region;
  }
  QOX_REQUIRE(!(flags & 0x10), "Bad JBIG2 data");  // a template of another edition, which nobody writes
  // Takes the places of the movable pixels from `data`, so it must come before data.Rest() below.
  PixelTemplate pixels(flags >> 1 & 3, data);
  pixels.repeats_rows = flags & 8;
  ArithmeticDecoder coded(data.Rest());
  PixelContexts contexts = MakePixelContexts();
  DecodePixels(coded, contexts, pixels, region);
  return region;
}

// Flags (8 bits): the template, kept areas. What is refined is another region, or that part of the page.
Bitmap Decoder::Refine(const Segment& segment, const RegionHeader& place, NumberReader data) {
  const auto flags = static_cast<uint32_t>(data.Get(1));
  RefinementTemplate pixels(flags & 1, data);
  pixels.keeps_areas = flags & 2;
  std::optional<Bitmap> reference;
  for (const uint32_t number : segment.referred) {
    const auto found = m_segments.find(number);
    // Moves the region out, so it serves one refinement and its memory is freed afterwards. With
    // several, the last one counts, and the others are lost as well.
    if (found != m_segments.end() && found->second.region) reference = std::exchange(found->second.region, {});
  }
  if (!reference) {
    QOX_REQUIRE_AS("m_page", m_page, "Bad JBIG2 data");
    reference = Cut(*m_page, place.x, place.y, place.width, place.height, m_budget);
  }
  Bitmap region = m_budget.MakeBitmap(place.width, place.height);
  ArithmeticDecoder coded(data.Rest());
  PixelContexts contexts = MakeRefinementContexts();
  DecodeRefinement(coded, contexts, pixels, *reference, {0, 0}, region);
  return region;
}

}  // namespace qox::Filters::JBIG2
