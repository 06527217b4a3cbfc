/*
 * Takes JPEG 2000 files apart into headers and codestreams without decoding any pixels. ParseFile
 * walks the outer boxes with BoxReader and files them as defaults, headers of codestreams or
 * headers of layers; a movie is reduced to one picture. CodestreamOfLayer and HeaderOfLayer then
 * combine these for one layer, the more specific header taking precedence. ReadSize works on a
 * codestream alone. The results are spans into the data given, so those must outlive them.
 */
#include "io/images/Jp2Boxes.h"

#include <lcms2.h>

#include <utility>

namespace qox::Filters::JPX {
namespace {

constexpr uint32_t kSocAndSiz = 0xFF4FFF51;  // the markers that begin a codestream

void ReadColor(Bytes content, Header& header) {
  if (header.color_space != ColorSpace::e_unstated) return;  // the first one that can be used counts
  NumberReader numbers(content);
  const uint32_t method = numbers.Get(1);
  // Precedence and approximation, which play no part in the choice.
  numbers.Skip(2);
  if (method == 1) {
    header.color_space = numbers.Get(4);
  } else if (method == 2 || method == 3) {
    // Both kinds of profile are kept as raw bytes, but only method 2 marks it as restricted, which
    // lets a reader treat three colours as RGB. Other methods leave the space unstated, so a later
    // box can still supply it.
    header.color_space = ColorSpace::e_profile;
    header.profile = numbers.Rest();
    header.has_restricted_profile = method == 2;
  }
}

// Only the colour is interpreted here; the other boxes are kept raw. If one of those is repeated,
// the last counts, while for colours it is the first usable one.
void ReadHeader(Bytes content, Header& header) {
  BoxReader boxes(content);
  while (const auto box = boxes.Next()) {
    switch (box->type) {
      case BoxType("colr"):
        ReadColor(box->content, header);
        break;
      case BoxType("cgrp"):  // holds nothing else
        for (BoxReader colors(box->content); const auto color = colors.Next();)
          if (color->type == BoxType("colr")) ReadColor(color->content, header);
        break;
      case BoxType("pclr"):
        header.palette = box->content;
        break;
      case BoxType("cmap"):
        header.component_mapping = box->content;
        break;
      case BoxType("cdef"):
        header.channel_definition = box->content;
        break;
      case BoxType("creg"):
        header.codestream_registration = box->content;
        break;
    }
  }
}

Header MakeHeader(Bytes content) {
  Header header;
  ReadHeader(content, header);
  return header;
}

// Gives the first box of the type, or nothing. Searching in nothing gives nothing again, so calls
// can be nested without checks between them.
Bytes Find(Bytes content, uint32_t type) {
  BoxReader boxes(content);
  while (const auto box = boxes.Next()) {
    if (box->type == type) return box->content;
  }
  return {};
}

// Motion JPEG 2000 (ISO/IEC 15444-3): the first picture of the first track of pictures.
void ReadMovie(Bytes data, Bytes movie, File& file) {
  constexpr size_t kSampleEntryFields = 78;
  // Tracks can stand in any order, so the first one is that with the lowest number.
  uint32_t lowest_id = UINT32_MAX;
  Bytes picture;
  BoxReader boxes(movie);
  while (const auto track = boxes.Next()) {
    if (track->type != BoxType("trak")) continue;
    NumberReader track_header(Find(track->content, BoxType("tkhd")));
    // The top byte is the version: any but 0 has two 64-bit times before the track number, 16
    // bytes instead of 8.
    track_header.Skip(track_header.Get(4) >> 24 ? 16 : 8);
    const uint32_t id = track_header.Get(4);
    const Bytes table = Find(Find(Find(track->content, BoxType("mdia")), BoxType("minf")), BoxType("stbl"));
    NumberReader description(Find(table, BoxType("stsd")));
    // Passes the version with its flags and the count of entries; boxes follow.
    description.Skip(8);
    NumberReader entry(Find(description.Rest(), BoxType("mjp2")));
    entry.Skip(kSampleEntryFields);

    const Bytes offsets = Find(table, BoxType("stco"));
    // Chunk offsets have 32 bits in one table and 64 in the other. Both begin with 8 bytes of
    // version, flags and count, and the first offset is that of the first picture.
    NumberReader offset(offsets.empty() ? Find(table, BoxType("co64")) : offsets);
    offset.Skip(8);
    const size_t start = offset.Get(offsets.empty() ? 8 : 4);
    // Tracks without a picture entry, such as sound, are passed over, as are offsets beyond the
    // data.
    if (entry.AtEnd() || start >= data.size() || id >= lowest_id) continue;
    lowest_id = id;
    file.m_defaults = MakeHeader(Find(entry.Rest(), BoxType("jp2h")));
    // Offsets count from the start of the file, not of the movie box, which is why the whole data
    // are handed in.
    picture = data.subspan(start);
  }
  if (!picture.empty()) file.codestreams = {Find(picture, BoxType("jp2c"))};
}

}  // namespace

std::optional<Box> BoxReader::Next() {
  if (m_data.size() < 8) return std::nullopt;
  NumberReader numbers(m_data);
  uint64_t length = numbers.Get(4);
  const uint32_t type = numbers.Get(4);
  // A length of 1 announces a 64-bit one after the type; 0 means that the box runs to the end of
  // the data.
  if (length == 1) length = numbers.Get(8);
  if (length == 0) length = m_data.size();
  const size_t header = m_data.size() - numbers.Rest().size();
  // A length smaller than the header itself ends the walk; the subtraction below would otherwise
  // wrap around.
  if (length < header) return std::nullopt;
  // A box that claims more than is left is cut to the rest, so truncated files still give up their
  // last box.
  const size_t content = std::min<uint64_t>(length - header, numbers.Rest().size());
  m_data = numbers.Rest().subspan(content);
  return Box{type, numbers.Rest().first(content)};
}

// Gives 0 for an unstated space, so callers can tell it from a real count.
int Header::NumColors() const {
  switch (color_space) {
    case ColorSpace::e_unstated:
      return 0;
    case ColorSpace::e_bilevel:
    case ColorSpace::e_bilevel_black_is_0:
    case ColorSpace::e_slum:
      return 1;
    case ColorSpace::e_cmyk:
    case ColorSpace::e_ycck:
      return 4;
    case ColorSpace::e_profile: {
      NumberReader numbers(profile);
      // The header of an ICC profile names its colour space at byte 16.
      numbers.Skip(16);
      return cmsChannelsOf(static_cast<cmsColorSpaceSignature>(numbers.Get(4)));
    }
    default:
      return 3;
  }
}

// Without a registration, layers and codestreams pair up by position. The result can lie beyond
// the list of codestreams, so it must be checked before use, as GetProperties does.
size_t File::CodestreamOfLayer(size_t layer) const {
  if (layer >= m_layers.size() || m_layers[layer].codestream_registration.empty()) return layer;
  NumberReader numbers(m_layers[layer].codestream_registration);
  // Two 16-bit grid sizes come before the first entry, whose codestream number is the one taken.
  numbers.Skip(4);
  return numbers.Get(2);
}

Header File::HeaderOfLayer(size_t layer) const {
  Header header = m_defaults;
  const size_t codestream = CodestreamOfLayer(layer);
  // The mapping refers to columns of the palette, so both are replaced together or not at all.
  if (codestream < m_codestream_headers.size() && !m_codestream_headers[codestream].component_mapping.empty()) {
    header.palette = m_codestream_headers[codestream].palette;
    header.component_mapping = m_codestream_headers[codestream].component_mapping;
  }
  if (layer < m_layers.size()) {
    const Header& own = m_layers[layer];
    // The colour space and its profile also change together, so the profile of the defaults cannot
    // end up under another space.
    if (own.color_space != ColorSpace::e_unstated) {
      header.color_space = own.color_space;
      header.profile = own.profile;
      header.has_restricted_profile = own.has_restricted_profile;
    }
    if (!own.channel_definition.empty()) header.channel_definition = own.channel_definition;
  }
  return header;
}

File ParseFile(Bytes data) {
  File file;
  // The type of the first box decides; without the signature the whole data are taken as one
  // codestream.
  file.has_boxes = data.size() >= 8 && NumberReader(data.subspan(4)).Get(4) == BoxType("jP  ");
  if (!file.has_boxes) {
    file.codestreams = {data};
    return file;
  }
  BoxReader boxes(data);
  while (const auto box = boxes.Next()) {
    switch (box->type) {
      case BoxType("jp2h"):
        file.m_defaults = MakeHeader(box->content);
        break;
      case BoxType("jpch"):
        file.m_codestream_headers.push_back(MakeHeader(box->content));
        break;
      case BoxType("jplh"):
        file.m_layers.push_back(MakeHeader(box->content));
        break;
      case BoxType("comp"):
        file.composition = box->content;
        break;
      case BoxType("jp2c"):
        file.codestreams.push_back(box->content);
        break;
      case BoxType("moov"):
        ReadMovie(data, box->content, file);
        break;
    }
  }
  return file;
}

std::optional<CodestreamSize> ReadSize(Bytes codestream) {
  // The fixed part holds both markers, the segment length, capabilities, eight 32-bit sizes and
  // the number of components: 4 + 2 + 2 + 32 + 2 = 42 bytes.
  constexpr size_t kFixedPart = 42, kPerComponent = 3;
  NumberReader numbers(codestream);
  if (numbers.Get(4) != kSocAndSiz) return std::nullopt;
  numbers.Skip(4);
  // Kept in 64 bits, so that the sums for rounding up below cannot overflow.
  uint64_t end[2], begin[2];
  for (uint64_t& n : end) n = numbers.Get(4);
  for (uint64_t& n : begin) n = numbers.Get(4);
  uint64_t tile_size[2], tiles_begin[2];
  for (uint64_t& n : tile_size) n = numbers.Get(4);
  for (uint64_t& n : tiles_begin) n = numbers.Get(4);
  const uint32_t num_components = numbers.Get(2);
  if (codestream.size() < kFixedPart + kPerComponent * num_components || num_components == 0) return std::nullopt;
  // The top bit marks signed samples, and the others hold the depth less one: 7 means 8 bits, 0x8F
  // signed 16. Depth and steps are those of the first component.
  const uint32_t precision = (numbers.Get(1) & 0x7F) + 1;
  uint32_t size[2];
  uint64_t num_tiles = 1;
  for (int i = 0; i < 2; ++i) {
    const uint64_t step = numbers.Get(1);
    // Rules out divisions by zero and differences that would wrap around.
    if (step == 0 || end[i] <= begin[i] || tile_size[i] == 0 || tiles_begin[i] > begin[i]) return std::nullopt;
    // Rounds up: 1000 columns in tiles of 256 make 4 tiles across.
    num_tiles *= (end[i] - tiles_begin[i] + tile_size[i] - 1) / tile_size[i];
    // Counts the grid positions that are multiples of the step: from 1 up to 101 with step 2, 51 -
    // 1 = 50 samples.
    size[i] = (end[i] + step - 1) / step - (begin[i] + step - 1) / step;
  }
  // A tile can be declared larger than the image, so its size is limited to the extent of the
  // image.
  return CodestreamSize{size[0],
                        size[1],
                        num_components,
                        precision,
                        num_tiles,
                        std::min(tile_size[0], end[0] - begin[0]),
                        std::min(tile_size[1], end[1] - begin[1])};
}

}  // namespace qox::Filters::JPX
