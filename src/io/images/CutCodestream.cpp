// OpenJPEG has a mode for data that end early, but it reads and writes beyond its memory in it. Its usual mode takes a
// tile whose last packets are missing, and refuses one that ends inside a packet. So that packet is filled up: with
// 0xFF, which tells the arithmetic decoder nothing new. How long it is, only OpenJPEG knows, and it says so in its
// message.
#include "io/images/CutCodestream.h"

#include <algorithm>
#include <cstdio>

#include "io/images/OpenJpeg.h"

namespace qox::Filters::JPX {
namespace {

using Data = std::vector<unsigned char>;
constexpr uint64_t kMaxFilling = 1 << 24;

Data FillUp(Bytes codestream, const CutTilePart& cut, size_t filling) {
  constexpr size_t kLengthInSot = 6;
  Data data;
  data.reserve(codestream.size() + filling + 2);
  data.assign(codestream.begin(), codestream.end());
  data.resize(data.size() + filling, 0xFF);
  const size_t length = data.size() - cut.start;
  for (int i = 0; i < 4; ++i) {
    data[cut.start + kLengthInSot + i] = static_cast<unsigned char>(length >> (24 - 8 * i));
  }
  data.insert(data.end(), {0xFF, 0xD9});
  return data;
}

// How many bytes the tile has from where the data of the packet begin that it ends in; -1 when it ends in none.
int64_t BytesOfCutPacket(const Data& data, const CutTilePart& cut) {
  int64_t bytes = -1;
  OpenedCodestream opened;
  if (!opened.Open(data)) return bytes;
  // All packets are read all the same when only the smallest picture is decoded that the data hold.
  if (!opj_set_decoded_resolution_factor(opened.codec.get(), cut.halvings)) return bytes;
  const auto note = [](const char* message, void* to) {
    unsigned max;
    if (std::sscanf(message, "%*s segment too long (%*d) with max (%u)", &max) == 1) *static_cast<int64_t*>(to) = max;
  };
  opj_set_error_handler(opened.codec.get(), note, &bytes);
  opj_get_decoded_tile(opened.codec.get(), opened.stream.get(), opened.image.get(), cut.tile);
  return bytes;
}

}  // namespace

Data Complete(Bytes codestream, const CutTilePart& cut) {
  if (!cut.has_data) {
    Data data(codestream.begin(), codestream.begin() + cut.start);
    data.insert(data.end(), {0xFF, 0xD9});
    return data;
  }
  const int64_t bytes = BytesOfCutPacket(FillUp(codestream, cut, 0), cut);
  if (bytes < 0) return FillUp(codestream, cut, 0);
  const uint64_t missing = cut.length ? cut.length - (codestream.size() - cut.start) : kMaxFilling;
  uint64_t too_short = 0, enough = std::min(missing, kMaxFilling);
  while (enough - too_short > 1) {
    const uint64_t middle = (too_short + enough) / 2;
    const bool ends_in_same =
        BytesOfCutPacket(FillUp(codestream, cut, middle), cut) == bytes + static_cast<int64_t>(middle);
    (ends_in_same ? too_short : enough) = middle;
  }
  return FillUp(codestream, cut, enough);
}

}  // namespace qox::Filters::JPX
