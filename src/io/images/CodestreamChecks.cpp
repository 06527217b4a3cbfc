#include "io/images/CodestreamChecks.h"

#include <algorithm>

namespace qox::Filters::JPX {
namespace {

constexpr uint64_t kMaxTileComponents = 1 << 18;  // each takes about 1 KB
constexpr uint64_t kMaxBlocks = 1 << 20;          // half a KB

constexpr uint64_t CeilDivide(uint64_t a, uint64_t b) { return (a + b - 1) / b; }

uint64_t CountBlocks(const opj_tccp_info_t& component, uint64_t width, uint64_t height) {
  uint64_t blocks = 0;
  for (uint32_t i = 0; i < component.numresolutions; ++i) {
    const uint32_t halvings = component.numresolutions - 1 - i;
    const uint64_t w = CeilDivide(width, uint64_t{1} << halvings), h = CeilDivide(height, uint64_t{1} << halvings);
    const uint32_t block_width = std::min(component.cblkw, component.prcw[i]);
    const uint32_t block_height = std::min(component.cblkh, component.prch[i]);
    blocks += CeilDivide(w, uint64_t{1} << block_width) * CeilDivide(h, uint64_t{1} << block_height);
  }
  return blocks;
}

}  // namespace

bool HasModestHeader(Bytes codestream) {
  const auto size = ReadSize(codestream);
  return size && size->num_tiles * size->num_components <= kMaxTileComponents;
}

bool HasModestTiles(opj_codec_t* codec, const opj_image_t& image) {
  opj_codestream_info_v2_t* info = opj_get_cstr_info(codec);
  if (!info) return false;
  const uint32_t width = std::min(info->tdx, image.x1 - info->tx0);
  const uint32_t height = std::min(info->tdy, image.y1 - info->ty0);
  uint64_t blocks = 0;
  for (uint32_t i = 0; i < info->nbcomps; ++i) {
    blocks += CountBlocks(info->m_default_tile_info.tccp_info[i], width, height);
  }
  opj_destroy_cstr_info(&info);
  return blocks <= kMaxBlocks;
}

bool MendTileParts(Bytes codestream, std::vector<unsigned char>& mended) {
  // SOT: marker, its length, the tile's number (16 bits each), the tile-part's length from the marker on (32)
  constexpr size_t kMarker = 2, kLengthInSot = 6, kSot = 12;
  constexpr uint64_t kStartOfTilePart = 0xFF90, kEndOfCodestream = 0xFFD9;
  bool in_main_header = true;
  for (size_t at = kMarker; at + kSot <= codestream.size();) {
    NumberReader numbers(codestream.subspan(at));
    const uint64_t marker = numbers.Get(kMarker);
    if (marker == kEndOfCodestream) break;
    if (marker != kStartOfTilePart) {
      if (!in_main_header || marker < 0xFF00) return false;
      at += kMarker + numbers.Get(2);
      continue;
    }
    in_main_header = false;
    numbers.Skip(kLengthInSot - kMarker);
    const uint64_t length = numbers.Get(4);
    if (length == 0) break;  // to the end
    if (length < kSot) return false;
    const size_t rest = codestream.size() - at;
    if (length > rest) {
      mended.assign(codestream.begin(), codestream.end());
      for (int i = 0; i < 4; ++i) mended[at + kLengthInSot + i] = static_cast<unsigned char>(rest >> (24 - 8 * i));
      break;
    }
    at += length;
  }
  return true;
}

}  // namespace qox::Filters::JPX
