// A codestream is a main header, then tile-parts, each with a header of its own. Headers are marker segments: a marker
// (16 bits), the length of the rest (16 bits), the rest.
#include "io/images/CodestreamChecks.h"

#include <algorithm>

namespace qox::Filters::JPX {
namespace {

enum Marker : uint64_t {
  e_coding_style = 0xFF52,
  e_component_coding_style = 0xFF53,
  e_start_of_tile_part = 0xFF90,
  e_start_of_data = 0xFF93,
  e_end_of_codestream = 0xFFD9,
};

constexpr uint64_t kMaxTileTable = 1 << 19;  // in KB: 10 a tile and 1 for each of its components
constexpr uint64_t kMaxBlocks = 1 << 21;     // half a KB each

constexpr uint64_t Reduced(uint64_t n, uint64_t halvings) { return (n + (uint64_t{1} << halvings) - 1) >> halvings; }

struct Style {
  uint32_t halvings = 32;  // of the component that has the fewest
  bool has_header_ends = false;
};

// COD and COC: (COC: the component, 8 or 16 bits), flags (8, bit 0: there are precinct sizes; COD, bit 2: the headers
// of packets end with a marker), (COD: 32 bits), the number of decompositions, the exponents of the code-blocks' width
// and height less 2, two bytes, for each resolution the exponents of the precincts' width and height (4 bits each).
bool HasModestBlocks(uint64_t marker, Bytes segment, const CodestreamSize& size, Style& style) {
  NumberReader numbers(segment);
  if (marker == e_component_coding_style) numbers.Skip(size.num_components < 257 ? 1 : 2);
  const uint64_t flags = numbers.Get(1);
  const bool has_precincts = flags & 1;
  if (marker == e_coding_style) {
    style.has_header_ends = flags & 4;
    numbers.Skip(4);
  }
  const uint64_t decompositions = numbers.Get(1);
  const uint64_t block_width = (numbers.Get(1) & 15) + 2;
  const uint64_t block_height = (numbers.Get(1) & 15) + 2;
  numbers.Skip(2);
  if (decompositions > 32) return false;
  style.halvings = std::min(style.halvings, static_cast<uint32_t>(decompositions));
  uint64_t blocks = 0;
  for (uint64_t i = 0; i <= decompositions; ++i) {
    const uint64_t precinct = has_precincts ? numbers.Get(1) : 0xFF;
    const uint64_t width = Reduced(size.tile_width, decompositions - i);
    const uint64_t height = Reduced(size.tile_height, decompositions - i);
    blocks +=
        Reduced(width, std::min(block_width, precinct & 15)) * Reduced(height, std::min(block_height, precinct >> 4));
  }
  return blocks <= kMaxBlocks / size.num_components;
}

// Walks the marker segments from `at` on, to the first thing that is none. False when one asks for too much.
bool HasModestHeader(Bytes codestream, size_t& at, const CodestreamSize& size, Style& style) {
  while (at + 4 <= codestream.size()) {
    NumberReader numbers(codestream.subspan(at));
    const uint64_t marker = numbers.Get(2);
    const bool is_segment = marker >= 0xFF00 && marker != e_start_of_tile_part && marker != e_start_of_data &&
                            marker != e_end_of_codestream;
    if (!is_segment) return true;
    at += 2 + numbers.Get(2);
    const bool is_style = marker == e_coding_style || marker == e_component_coding_style;
    if (is_style && !HasModestBlocks(marker, numbers.Rest(), size, style)) return false;
  }
  return true;
}

}  // namespace

Inspection Inspect(Bytes codestream) {
  constexpr Inspection kTooMuch{false, {}}, kWhole{true, {}};
  const auto size = ReadSize(codestream);
  if (!size || size->num_tiles > kMaxTileTable / (10 + size->num_components)) return kTooMuch;
  size_t at = 2;
  Style style;
  if (!HasModestHeader(codestream, at, *size, style)) return kTooMuch;
  while (at < codestream.size()) {
    // SOT: marker, its length, the tile's number (16 bits each), the tile-part's length from the marker on (32), 16
    // bits
    NumberReader numbers(codestream.subspan(at));
    const uint64_t marker = numbers.Get(2);
    if (marker != e_start_of_tile_part) {
      if (marker != e_end_of_codestream && at + 4 > codestream.size()) break;
      return kWhole;  // the end, or what only OpenJPEG can judge
    }
    numbers.Skip(2);
    const uint32_t tile = static_cast<uint32_t>(numbers.Get(2));
    const uint64_t length = numbers.Get(4);
    size_t data = at + kTilePartStart;
    if (!HasModestHeader(codestream, data, *size, style)) return kTooMuch;
    const bool has_data = data + 2 <= codestream.size();
    const bool has_end = codestream.size() >= 2 && NumberReader(codestream.last(2)).Get(2) == e_end_of_codestream;
    if (length > codestream.size() - at || (length == 0 && !has_end)) {
      return {true, CutTilePart{at, tile, length, has_data, style.halvings, style.has_header_ends}};
    }
    if (length < kTilePartStart) return kWhole;
    at += length;
  }
  return {true, CutTilePart{std::min(at, codestream.size()), 0, 0, false, 0, false}};
}

}  // namespace qox::Filters::JPX
