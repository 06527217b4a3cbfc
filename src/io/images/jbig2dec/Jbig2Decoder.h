// JBIG2 (ITU-T T.88): a page is made of regions, which share symbols, patterns and tables with each other and with
// other pages. All of them come in segments:
//
//   number (32 bits)
//   flags (8): 6 of them the type, bit 6 for a long page number
//   the number of segments that it refers to (3 bits; 7: 29 more follow), a bit for each and one more
//   their numbers (8 bits each, 16 from segment 257 on, 32 from 65,537 on), its page (8, or 32), its length (32)
//   its data; those of regions begin with width, height, x, y (32 bits each) and flags (8)
#pragma once

#include <map>
#include <optional>

#include "io/images/jbig2dec/SymbolDecoder.h"

namespace qox::Filters::JBIG2 {

class Decoder {
public:
  // The picture's size, which limits what is done for it; the page need not tell its height.
  Decoder(uint32_t width, uint32_t height);

  // Segments that pages share come first. Raises an error for damaged data.
  void Read(Bytes data);
  const Bitmap* GetPage() const noexcept { return m_page ? &*m_page : nullptr; }

private:
  struct Segment {
    uint32_t type = 0;
    std::vector<uint32_t> referred;
    Bytes data;
    bool has_unknown_length = false;

    SymbolDictionary symbols;
    Symbols patterns;
    std::optional<HuffmanTable> table;
    std::optional<Bitmap> region;  // one that is only there to be refined
  };
  struct RegionHeader {
    explicit RegionHeader(NumberReader& data);
    uint32_t width, height, x, y;
    Operator how;
  };

  static Segment ReadHeader(NumberReader& data, uint32_t& number);
  void Decode(Segment& segment);
  void BeginPage(NumberReader data);
  void DecodeRegion(Segment& segment);
  Bitmap DecodePlain(const Segment& segment, RegionHeader& place, NumberReader data);
  Bitmap Refine(const Segment& segment, const RegionHeader& place, NumberReader data);
  Shared GetShared(const Segment& segment);

  uint32_t m_height;
  Budget m_budget;
  std::map<uint32_t, Segment> m_segments;
  std::optional<Bitmap> m_page;
  bool m_is_complete = false;
};

}  // namespace qox::Filters::JBIG2
