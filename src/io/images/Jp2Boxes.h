// The boxes around JPEG 2000 codestreams (ISO/IEC 15444-1 annex I, 15444-2 annex M), as far as pictures need them.
//
// A box: length (32 bits; 1: a 64-bit length follows the type; 0: to the end), type, content. Numbers are big-endian.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "io/images/NumberReader.h"

namespace qox::Filters::JPX {

constexpr uint32_t BoxType(const char (&name)[5]) {
  return static_cast<uint32_t>(name[0]) << 24 | name[1] << 16 | name[2] << 8 | name[3];
}

struct Box {
  uint32_t type;
  Bytes content;  // what there is of it
};

class BoxReader {
public:
  explicit BoxReader(Bytes data) : m_data(data) {}
  std::optional<Box> Next();

private:
  Bytes m_data;
};

// Numbers that files state, and two of our own.
namespace ColorSpace {
enum : int64_t {
  e_unstated = -1,
  e_profile = -2,  // an ICC profile instead of a number
  e_bilevel = 0,
  e_ycbcr_1 = 1,
  e_ycbcr_2 = 3,
  e_ycbcr_3 = 4,
  e_cmy = 11,
  e_cmyk = 12,
  e_ycck = 13,
  e_lab = 14,
  e_bilevel_black_is_0 = 15,
  e_srgb = 16,
  e_slum = 17,
  e_sycc = 18,
};
}  // namespace ColorSpace

// The boxes that say what the components of a codestream mean. Those missing are empty.
struct Header {
  int64_t color_space = ColorSpace::e_unstated;
  Bytes profile;
  bool has_restricted_profile = false;  // one that every reader must understand
  Bytes palette;
  Bytes component_mapping;
  Bytes channel_definition;
  Bytes codestream_registration;

  int NumColors() const;  // 0 when no colour space is stated
};

struct File {
  bool has_boxes = false;  // else it is a bare codestream
  std::vector<Bytes> codestreams;
  Bytes composition;

  size_t NumLayers() const { return m_layers.empty() ? codestreams.size() : m_layers.size(); }
  size_t CodestreamOfLayer(size_t layer) const;
  Header HeaderOfLayer(size_t layer) const;

  Header m_defaults;
  std::vector<Header> m_codestream_headers;
  std::vector<Header> m_layers;
};

// Understands files that end early, as far as they go.
File ParseFile(Bytes data);

// What the main header of the codestream says
struct CodestreamSize {
  uint32_t width;  // of component 0
  uint32_t height;
  uint32_t num_components;
  uint32_t precision;  // of component 0
  uint64_t num_tiles;
  uint64_t tile_width;  // at most that of the image
  uint64_t tile_height;
};
std::optional<CodestreamSize> ReadSize(Bytes codestream);

}  // namespace qox::Filters::JPX
