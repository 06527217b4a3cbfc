// OpenJPEG has a mode for data that end early, but it reads and writes beyond its memory in it. Its usual mode takes a
// tile whose last packets are missing, and refuses one that ends inside a packet. So that packet is filled up: with
// 0xFF, which tells the arithmetic decoder nothing new. How long it is, only OpenJPEG knows, and it says so in its
// message. A packet that ends in its header, which is short, is left out.
//
// Where packets have a marker at the end of their headers, OpenJPEG wants it of those that are missing, too.
#include "io/images/CutCodestream.h"

#include <algorithm>
#include <cstdio>
#include <optional>

#include "io/images/OpenJpeg.h"

namespace qox::Filters::JPX {
namespace {

using Data = std::vector<unsigned char>;
constexpr uint64_t kMaxFilling = 1 << 24;
constexpr size_t kLongestHeader = 1 << 12;  // of a packet

Data FillUp(Bytes codestream, const CutTilePart& cut, size_t filling) {
  constexpr size_t kLengthInSot = 6;
  constexpr size_t kMostPackets = 1 << 16;
  constexpr unsigned char kEmptyPacket[] = {0, 0xFF, 0x92};  // its header, and the marker
  Data data;
  data.reserve(codestream.size() + filling + (cut.has_header_ends ? kMostPackets * sizeof kEmptyPacket : 0) + 2);
  data.assign(codestream.begin(), codestream.end());
  data.resize(data.size() + filling, 0xFF);
  for (size_t i = 0; cut.has_header_ends && i < kMostPackets; ++i)
    data.insert(data.end(), std::begin(kEmptyPacket), std::end(kEmptyPacket));
  const size_t length = data.size() - cut.start;
  for (int i = 0; i < 4; ++i) {
    data[cut.start + kLengthInSot + i] = static_cast<unsigned char>(length >> (24 - 8 * i));
  }
  data.insert(data.end(), {0xFF, 0xD9});
  return data;
}

struct Trial {
  bool is_good = false;
  int64_t bytes = -1;  // that the tile has from where the data of the packet begin that it ends in; -1: it ends in none
};

Trial TryTile(const Data& data, const CutTilePart& cut) {
  Trial trial;
  OpenedCodestream opened;
  if (!opened.Open(data)) return trial;
  // All packets are read all the same when only the smallest picture is decoded that the data hold.
  if (!opj_set_decoded_resolution_factor(opened.codec.get(), cut.halvings)) return trial;
  const auto note = [](const char* message, void* to) {
    unsigned max;
    if (std::sscanf(message, "%*s segment too long (%*d) with max (%u)", &max) == 1) *static_cast<int64_t*>(to) = max;
  };
  opj_set_error_handler(opened.codec.get(), note, &trial.bytes);
  trial.is_good = opj_get_decoded_tile(opened.codec.get(), opened.stream.get(), opened.image.get(), cut.tile);
  return trial;
}

// Nothing when the data end in the header of a packet, or when the packet is longer than it can be.
std::optional<Data> FillLastPacket(Bytes codestream, const CutTilePart& cut) {
  CutTilePart bare = cut;
  bare.has_header_ends = false;  // they would pass for data of the packet
  const int64_t bytes = TryTile(FillUp(codestream, bare, 0), cut).bytes;
  if (bytes == 0) return {};
  size_t filling = 0;
  if (bytes > 0) {
    const uint64_t missing = cut.length ? cut.length - (codestream.size() - cut.start) : kMaxFilling;
    uint64_t too_short = 0, enough = std::min(missing, kMaxFilling);
    const auto ends_in_same = [&](uint64_t added) {
      return TryTile(FillUp(codestream, bare, added), cut).bytes == bytes + static_cast<int64_t>(added);
    };
    if (ends_in_same(enough)) return {};
    while (enough - too_short > 1) {
      const uint64_t middle = (too_short + enough) / 2;
      (ends_in_same(middle) ? too_short : enough) = middle;
    }
    filling = enough;
  }
  Data data = FillUp(codestream, cut, filling);
  return TryTile(data, cut).is_good ? std::optional(std::move(data)) : std::nullopt;
}

}  // namespace

Data Complete(Bytes codestream, const CutTilePart& cut) {
  const size_t size = cut.has_data ? codestream.size() - cut.start - kTilePartStart : 0;
  for (size_t left_out = 0; left_out < std::min(size, kLongestHeader); left_out += 1 + left_out / 4)
    if (auto data = FillLastPacket(codestream.first(codestream.size() - left_out), cut)) return std::move(*data);
  Data data(codestream.begin(), codestream.begin() + cut.start);  // without the tile-part
  data.insert(data.end(), {0xFF, 0xD9});
  return data;
}

}  // namespace qox::Filters::JPX
