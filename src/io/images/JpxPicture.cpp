/*
 * Builds the picture that a parsed file describes and hands it out row by row. MakePicture reads
 * the first frame of the composition; without a usable one it returns a single layer, otherwise it
 * draws the frame's layers in order onto a canvas held in memory. A layer works on demand: each
 * row of a component goes through a SampleTable into bytes, these are interleaved by colour, and
 * the ColorConverter turns them into RGB, while opacity takes a separate path. Limits on canvas
 * size, instructions and drawn pixels bound the work that a small file can cause.
 */
#include "io/images/JpxPicture.h"

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"

namespace qox::Filters::JPX {
namespace {

// A canvas takes 4 bytes a pixel, so this allows up to 1 GiB.
constexpr uint64_t kMaxCanvas = 1 << 28;  // pixels
constexpr uint64_t kMaxDrawn = 1 << 28;   // pixels of layers: a few bytes can ask for any number of them
// Bounds the frame and also the linear search that ReadFirstFrame makes for each instruction.
constexpr size_t kMaxInstructions = 4096;
// Charged whenever a layer is made, so that after 256 of them the limit kMaxDrawn is passed,
// however small they are.
constexpr uint64_t kLeastLayer = 1 << 20;  // pixels that cost as much as a small layer with a large palette

struct Channel {
  uint32_t component;
  SampleTable table;
};

// pclr: the number of entries (16 bits) and of columns (8), the precision of each column (8: bits - 1, above them the
// sign), the entries row by row, each value in whole bytes.
std::vector<std::vector<unsigned char>> ReadPalette(Bytes box) {
  NumberReader numbers(box);
  const size_t num_entries = numbers.Get(2);
  std::vector<std::vector<unsigned char>> columns(numbers.Get(1), std::vector<unsigned char>(num_entries));
  std::vector<uint32_t> bits;
  // The mask drops the sign bit. The cap of 38 bits keeps a value within 5 bytes.
  for (size_t i = 0; i < columns.size(); ++i) bits.push_back(std::min<uint32_t>((numbers.Get(1) & 0x7F) + 1, 38));
  for (size_t entry = 0; entry < num_entries; ++entry) {
    for (size_t i = 0; i < columns.size(); ++i) {
      const uint64_t value = numbers.Get((bits[i] + 7) / 8);
      // Values end up as bytes: 10 of 4 bits becomes 10 * 255 / 15 = 170, while 0xABC of 12 bits
      // keeps its upper 8 bits, 0xAB.
      columns[i][entry] = bits[i] < 8 ? value * 255 / ((1 << bits[i]) - 1) : value >> (bits[i] - 8);
    }
  }
  return columns;
}

// cmap: for each channel the component (16 bits), whether it goes through the palette (8) and through which column (8).
std::vector<Channel> MakeChannels(const Header& header, const Codestream& codestream) {
  const auto direct = [&codestream](uint32_t i) { return Channel{i, SampleTable(codestream.Precision(i), 8, false)}; };
  std::vector<Channel> channels;
  const auto palette = ReadPalette(header.palette);
  for (NumberReader numbers(header.component_mapping); !numbers.AtEnd();) {
    const uint32_t component = numbers.Get(2);
    const bool is_mapped = numbers.Get(1) == 1;
    const uint32_t column = numbers.Get(1);
    // An entry for a component that doesn't exist adds no channel, so the channels after it move
    // down by one.
    if (component >= codestream.NumComponents()) continue;
    // A column that is missing or has no entries can't serve as a table: SampleTable::Apply needs
    // at least one value. The component's own samples are used instead.
    if (is_mapped && column < palette.size() && !palette[column].empty()) {
      channels.push_back({component, SampleTable(palette[column])});
    } else {
      channels.push_back(direct(component));
    }
  }
  // Without a mapping every component becomes a channel. When there is a mapping but none of its
  // entries was usable, the first condition adds component 0 alone, so there is at least one
  // channel.
  for (uint32_t i = 0; channels.empty() || (header.component_mapping.empty() && i < codestream.NumComponents()); ++i) {
    channels.push_back(direct(i));
  }
  return channels;
}

class Layer final : public Picture {
public:
  // The members are built in the order of their declaration, and each needs the ones before it:
  // the channels read the codestream, the converter counts the channels, and the row's size
  // follows from the converter's colours.
  Layer(const Header& header, Bytes codestream)
      : m_codestream(codestream),
        m_channels(MakeChannels(header, m_codestream)),
        m_converter(header, m_channels.size()),
        m_row(size_t{m_converter.NumColors()} * Width()) {
    // Until a channel definition says otherwise, colour i comes from channel i.
    for (size_t i = 0; i < m_converter.NumColors(); ++i) m_colors.push_back(i);
    AssignChannels(header.channel_definition);
  }

  uint32_t Width() const override { return m_codestream.Width(); }
  uint32_t Height() const override { return m_codestream.Height(); }

  void Row(uint32_t y, unsigned char* rgb, unsigned char* alpha) override {
    // Each channel fills every n-th byte, starting at its own colour, so the row ends up
    // interleaved as ToRGB expects it.
    for (size_t i = 0; i < m_colors.size(); ++i) ReadChannel(m_colors[i], y, m_row.data() + i, m_colors.size());
    m_converter.ToRGB(m_row.data(), Width(), rgb);
    if (!alpha) return;
    if (m_alpha < m_channels.size()) {
      ReadChannel(m_alpha, y, alpha, 1);
    } else {
      std::memset(alpha, 255, Width());
    }
  }

private:
  // cdef: the number of entries (16 bits), then for each the channel, what it is (0 a colour, 1 and 2 opacity) and the
  // colour that it belongs to, from 1 up (0: to all).
  void AssignChannels(Bytes box) {
    NumberReader numbers(box);
    numbers.Skip(2);
    while (!numbers.AtEnd()) {
      const size_t channel = numbers.Get(2);
      const uint64_t type = numbers.Get(2);
      const size_t color = numbers.Get(2);
      if (channel >= m_channels.size()) continue;
      // Colours count from 1 in the box. The entries (0, 0, 3) and (2, 0, 1) make channel 0 the
      // third colour and channel 2 the first, which turns a BGR file into RGB order.
      if (type == 0 && color >= 1 && color <= m_colors.size()) m_colors[color - 1] = channel;
      // Only opacity of the whole picture is used; that of a single colour is passed over.
      if ((type == 1 || type == 2) && color == 0) m_alpha = channel;
    }
  }

  void ReadChannel(size_t channel, uint32_t y, unsigned char* out, size_t step) {
    const Channel& from = m_channels[channel];
    from.table.Apply(m_codestream.Row(from.component, y), Width(), out, step);
  }

  Codestream m_codestream;
  std::vector<Channel> m_channels;
  ColorConverter m_converter;
  std::vector<unsigned char> m_row;
  std::vector<size_t> m_colors;  // their channels
  // SIZE_MAX is beyond any channel, so Row then fills in full opacity.
  size_t m_alpha = SIZE_MAX;
};

std::unique_ptr<Picture> MakeLayer(const File& file, size_t index) {
  const size_t codestream = file.CodestreamOfLayer(index);
  QOX_REQUIRE(codestream < file.codestreams.size(), "JPXDecode: An error occurred reading the image");
  return std::make_unique<Layer>(file.HeaderOfLayer(index), file.codestreams[codestream]);
}

struct Area {
  uint32_t x = 0, y = 0, width = 0, height = 0;
};

struct Instruction {
  size_t layer;
  Area source;  // without a size: all of the layer
  Area target;  // without a size: that of the source
};

// inst: which fields there are (16 bits), repetitions (16), the length of a tick (32), then the instructions, each
// with the fields chosen (32 bits each). The first frame ends with the first instruction that lasts.
std::vector<Instruction> ReadFirstFrame(Bytes composition) {
  enum { e_position = 1, e_size = 2, e_life = 4, e_crop = 32 };
  std::vector<Instruction> frame;
  std::vector<size_t> reused_by;  // the later instruction that shows an instruction's layer again
  size_t next_layer = 0;
  BoxReader boxes(composition);
  while (const auto box = boxes.Next()) {
    if (box->type != BoxType("inst")) continue;
    NumberReader numbers(box->content);
    const uint64_t fields = numbers.Get(2);
    numbers.Skip(6);
    // Without one of these fields an instruction would read no bytes, and the loop below would
    // never reach the end of the box.
    if (!(fields & (e_position | e_size | e_life | e_crop))) continue;
    while (!numbers.AtEnd()) {
      const auto number = [&numbers] { return static_cast<uint32_t>(numbers.Get(4)); };
      Instruction instruction{};
      if (fields & e_position) instruction.target.x = number(), instruction.target.y = number();
      if (fields & e_size) instruction.target.width = number(), instruction.target.height = number();
      // The top bit isn't part of the duration; with that bit alone, the instruction doesn't end
      // the frame.
      const uint32_t life = fields & e_life ? number() & INT32_MAX : 0;
      const uint32_t next_use = fields & e_life ? number() : 0;
      // Braces make the four reads happen from left to right, in the order of the file: x, y,
      // width, height.
      if (fields & e_crop) instruction.source = {number(), number(), number(), number()};

      const size_t index = frame.size();
      const auto earlier = std::find(reused_by.begin(), reused_by.end(), index);
      // An instruction either shows a layer again or takes the next new one. If instruction 0 has
      // a next use of 2, instruction 1 gets layer 1 and instruction 2 gets layer 0 again, without
      // advancing next_layer.
      instruction.layer = earlier == reused_by.end() ? next_layer++ : frame[earlier - reused_by.begin()].layer;
      reused_by.push_back(next_use ? index + next_use : SIZE_MAX);
      frame.push_back(instruction);
      if (life || frame.size() == kMaxInstructions) return frame;
    }
  }
  return frame;
}

class Canvas final : public Picture {
public:
  // Both buffers start as zeros: the canvas is transparent until something is drawn.
  Canvas(uint32_t width, uint32_t height)
      : m_width(width), m_height(height), m_rgb(size_t{3} * width * height), m_alpha(size_t{width} * height) {}

  uint32_t Width() const override { return m_width; }
  uint32_t Height() const override { return m_height; }

  void Row(uint32_t y, unsigned char* rgb, unsigned char* alpha) override {
    const size_t start = size_t{y} * m_width;
    std::copy_n(m_rgb.data() + 3 * start, size_t{3} * m_width, rgb);
    if (alpha) std::copy_n(m_alpha.data() + start, m_width, alpha);
  }

  void Draw(Picture& layer, Area source, Area target) {
    source.x = std::min(source.x, layer.Width() - 1);
    source.y = std::min(source.y, layer.Height() - 1);
    // A size of 0 turns into the largest number and is then cut to what the layer has right of x,
    // so "all of it" and "too much" end alike.
    source.width = std::min(source.width ? source.width : UINT32_MAX, layer.Width() - source.x);
    source.height = std::min(source.height ? source.height : UINT32_MAX, layer.Height() - source.y);
    if (!target.width) target.width = source.width;
    if (!target.height) target.height = source.height;

    std::vector<unsigned char> rgb(size_t{3} * layer.Width()), alpha(layer.Width());
    // The sums are in 64 bits because position and size can each be close to 2^32. What lies
    // outside the canvas is left out.
    for (uint64_t y = target.y; y < std::min<uint64_t>(m_height, uint64_t{target.y} + target.height); ++y) {
      // Picks the nearest earlier row without smoothing: with 100 source rows on 50 target rows,
      // row 10 shows source row 20. The quotient stays below source.height.
      layer.Row(source.y + (y - target.y) * source.height / target.height, rgb.data(), alpha.data());
      for (uint64_t x = target.x; x < std::min<uint64_t>(m_width, uint64_t{target.x} + target.width); ++x) {
        const size_t from = source.x + (x - target.x) * source.width / target.width;
        Blend(y * m_width + x, &rgb[3 * from], alpha[from]);
      }
    }
  }

private:
  void Blend(size_t pixel, const unsigned char* rgb, int alpha) {
    // What shows of the old pixel through the new one. Alpha 128 over an opaque pixel leaves 127,
    // so the sum is 255, and 200 over 100 gives (200 * 128 + 100 * 127) / 255 = 150. Colours are
    // stored without opacity multiplied in, hence the division by the sum, which must not be 0.
    const int below = m_alpha[pixel] * (255 - alpha) / 255;
    const int sum = alpha + below;
    if (sum == 0) return;
    for (int i = 0; i < 3; ++i) m_rgb[3 * pixel + i] = (rgb[i] * alpha + m_rgb[3 * pixel + i] * below) / sum;
    m_alpha[pixel] = sum;
  }

  uint32_t m_width;
  uint32_t m_height;
  std::vector<unsigned char> m_rgb;
  std::vector<unsigned char> m_alpha;
};

}  // namespace

// Samples of more than 8 bits lose their low bits first, so the table has at most 256 values: 12
// bits give a shift of 4. The initializer of m_values relies on m_shift being declared before it.
SampleTable::SampleTable(uint32_t from_bits, uint32_t to_bits, bool widen)
    : m_shift(from_bits - std::min(from_bits, 8u)), m_values(size_t{1} << (from_bits - m_shift)) {
  to_bits = std::clamp(to_bits, 1u, 8u);
  const uint32_t given_bits = from_bits - m_shift;
  const uint32_t max_given = (1u << given_bits) - 1, max = (1u << to_bits) - 1;
  for (uint32_t i = 0; i <= max_given; ++i) {
    // Going down to fewer bits drops the low ones; going up scales, so that the highest value
    // stays the highest: 10 of 4 bits becomes 170 of 8.
    const uint32_t value = given_bits > to_bits ? i >> (given_bits - to_bits) : i * max / max_given;
    m_values[i] = widen ? value * 255 / max : value;
  }
}

void SampleTable::Apply(const int32_t* row, uint32_t width, unsigned char* out, size_t step) const {
  // Samples beyond the table get its last value. That includes negative ones, which the cast makes
  // very large.
  const uint32_t last = static_cast<uint32_t>(m_values.size()) - 1;
  for (uint32_t x = 0; x < width; ++x, out += step) {
    *out = m_values[std::min(static_cast<uint32_t>(row[x]) >> m_shift, last)];
  }
}

std::unique_ptr<Picture> MakePicture(const File& file) {
  BoxReader boxes(file.composition);
  const auto options = boxes.Next();  // copt: height, width (32 bits each)
  const auto frame = ReadFirstFrame(file.composition);
  if (frame.empty() || !options) return MakeLayer(file, 0);
  NumberReader numbers(options->content);
  const uint32_t height = numbers.Get(4);
  const uint32_t width = numbers.Get(4);
  // A canvas that is empty or too large isn't made; the first layer stands in for the whole
  // composition.
  if (!width || !height || uint64_t{width} * height > kMaxCanvas) return MakeLayer(file, 0);
  auto canvas = std::make_unique<Canvas>(width, height);
  std::unique_ptr<Picture> layer;
  size_t number = 0;  // of the layer
  uint64_t num_drawn = 0;
  for (const Instruction& instruction : frame) {
    // Checked before each instruction, so the last one may go past the limit. The canvas is
    // returned with what has been drawn so far.
    if (num_drawn > kMaxDrawn) break;
    // Consecutive instructions for the same layer share one object; only the latest layer is kept.
    if (!layer || number != instruction.layer) {
      layer = MakeLayer(file, number = instruction.layer);
      num_drawn += kLeastLayer;
    }
    canvas->Draw(*layer, instruction.source, instruction.target);
    num_drawn += uint64_t{layer->Width()} * layer->Height() + uint64_t{width} * height;
  }
  return canvas;
}

}  // namespace qox::Filters::JPX
