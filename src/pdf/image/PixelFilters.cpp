/*
 * Converts the samples of an image to rows of RGB, CMYK or its own colorants, with an alpha byte
 * per pixel where the layout or a colour key asks for one. The constructor settles everything that
 * stays the same: masks, the size of a pixel, whether samples can be copied, and lookup tables.
 * Process then takes a slice of pixels, derives alpha from the raw samples, converts the colours
 * and joins the two. Samples arrive as one byte per component, whatever their depth was.
 */
#include "pdf/image/PixelFilters.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "pdf/colour/ColorSpaceImpl.h"
#include "pdf/image/SampleFilters.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

constexpr size_t kSlicePixels = 4096;

uint32_t GetSize(int size) { return static_cast<uint32_t>(std::max(size, 0)); }

[[noreturn, gnu::cold]] void Fail(const char* filter, const char* function, const char* condition,
                                  const char* message) {
  const std::string name(filter);
  Common::Throw(condition, __LINE__, ("PDF/Image/" + name).c_str(), ("qox::PDF::" + name + "::" + function).c_str(),
                "%s", message);
}

uint8_t ToSample(double value) { return static_cast<uint8_t>(std::clamp(ToInt32Saturated(value), 0, 255)); }

// The largest value a sample can have: 15 for 4 bits. Deeper samples arrive as bytes, hence 255
// for 16 bits too.
int LargestSample(int bits) { return bits > 0 && bits < 8 ? (1 << bits) - 1 : 255; }

// At least one pixel, so that the buffers of an empty picture aren't empty. The product is formed
// in 64 bits because two 32-bit sizes can overflow.
size_t SliceOf(const ImageSamples& samples) {
  return static_cast<size_t>(std::clamp<uint64_t>(uint64_t{samples.width} * samples.height, 1, kSlicePixels));
}

using Pair = std::pair<double, double>;

// What a /Decode array says of a component. The array may be missing or too short.
Pair GetPair(const SDF::Obj* decode, size_t component, Pair otherwise) {
  // Component 2 needs entries 4 and 5, so at least six in all.
  if (!decode || !decode->IsArray() || decode->Size() < 2 * component + 2) return otherwise;
  return {decode->GetAt(2 * component)->GetNumber(), decode->GetAt(2 * component + 1)->GetNumber()};
}

// Calls `work` with a size that the compiler knows, where it is a usual one: small copies are then no calls.
template <class Work>
void WithSize(size_t size, Work work) {
  switch (size) {
    case 1:
      return work(std::integral_constant<size_t, 1>());
    case 3:
      return work(std::integral_constant<size_t, 3>());
    case 4:
      return work(std::integral_constant<size_t, 4>());
    default:
      return work(size);
  }
}

// The table holds `pixel_size` bytes for each sample value: with 3, sample 5 takes bytes 15 to 17.
// It isn't checked here that the table reaches that far.
void CopyPixels(const uint8_t* table, const uint8_t* samples, size_t pixels, size_t pixel_size, uint8_t* out) {
  WithSize(pixel_size, [=](auto size) {
    for (size_t i = 0; i < pixels; ++i) std::memcpy(out + i * size, table + samples[i] * size, size);
  });
}

void SwapRedAndBlue(uint8_t* colors, size_t pixels) {
  for (uint8_t* at = colors; at != colors + 3 * pixels; at += 3) std::swap(at[0], at[2]);
}

// The colour was mixed with black as far as the pixel is transparent.
void TakeBlackOut(uint8_t* color, size_t size, uint8_t alpha) {
  // Alpha must not be 0 here; AddAlpha sees to that. With alpha 128, a value of 100 becomes 199.
  // The limit catches colours brighter than their alpha allows.
  const float scale = 255.0f / alpha;
  for (size_t k = 0; k < size; ++k) color[k] = static_cast<uint8_t>(std::min(color[k] * scale + 0.5f, 255.0f));
}

}  // namespace

ImageSamples::ImageSamples(const ImageBase& image)
    : width(GetSize(image.GetImageWidth())),
      height(GetSize(image.GetImageHeight())),
      bits(image.GetBitsPerComponent()),
      is_stencil(image.IsImageMask()),
      space(is_stencil ? ColorSpace() : image.GetImageColorSpace()),
      decode(image.GetDecodeArray()),
      data(image.GetImageData()) {}

// The order matters. The masks are read first because a colour key decides on alpha for colorants,
// and alpha decides the size of a pixel. `m_copies` must be set before the tables, which are made
// with ConvertRow. The source is attached last, behind the normalizer if it needs one.
PixelFilter::PixelFilter(ImageSamples samples, const Layout& layout, const SDF::Obj* mask, const SDF::Obj* soft_mask)
    : PixelFilter(samples.is_stencil ? ColorSpace::CreateDeviceGray() : samples.space, samples, layout) {
  ReadMasks(mask, soft_mask, samples);
  if (m_layout.colors == e_colorants) m_layout.has_alpha = !m_color_key.empty();
  m_pixel_size = m_layout.red_only ? 1 : m_color_size + m_layout.has_alpha;
  const uint64_t pixels = uint64_t{samples.width} * samples.height;
  // Bytes still to be written; a picture whose size can't be expressed is cut at the largest one.
  m_left = pixels > SIZE_MAX / m_pixel_size ? SIZE_MAX : pixels * m_pixel_size;
  m_copies = CopiesSamples(samples);
  MakeTables(samples);
  if (samples.bits != 8)
    samples.data = std::make_unique<ImageByteNormalizer>(std::move(samples.data), samples.width,
                                                         static_cast<int>(m_components), samples.bits, false);
  AttachFilter(std::move(samples.data));
}

// Reserves a byte of alpha for each pixel, since it isn't known yet whether one is needed.
// ColorSize runs first and throws for a missing colour space, before its components are asked for.
PixelFilter::PixelFilter(ColorSpace space, ImageSamples& samples, const Layout& layout)
    : ReadingFilter(nullptr, SliceOf(samples) * (ColorSize(space, layout) + 1)),
      m_layout(layout),
      m_space(std::move(space)),
      m_components(static_cast<size_t>(m_space.GetComponentNum())),
      m_color_size(ColorSize(m_space, layout)),
      m_slice(SliceOf(samples)),
      m_samples(m_slice * m_components),
      m_alpha(m_slice) {}

size_t PixelFilter::ColorSize(const ColorSpace& space, const Layout& layout) {
  if (!space || space.GetComponentNum() <= 0) Fail(layout.name, "Init", "m_cs.IsNotNull()", "Bad cs");
  // The value of the colour model is also its number of bytes per pixel. Colorants take theirs
  // from the space, and an indexed one from its base, because indices are resolved.
  if (layout.colors != e_colorants) return layout.colors;
  return static_cast<size_t>(space.GetType() == ColorSpace::e_indexed ? space.GetBaseCompNum()
                                                                      : space.GetComponentNum());
}

void PixelFilter::ReadMasks(const SDF::Obj* mask, const SDF::Obj* soft_mask, const ImageSamples& samples) {
  // An array is a colour key, but a soft mask overrides it. Masks that are images are used for RGB
  // only.
  if (!soft_mask && mask && mask->IsArray()) return ReadColorKey(*mask, samples.bits);
  const SDF::Obj* const image = soft_mask ? soft_mask : mask;
  if (!image || !image->IsStream() || m_layout.colors != e_rgb) return;
  m_mask = std::make_unique<ImageAlpha>(*image, !soft_mask, samples.width, samples.height);
  m_has_black_matte = HasBlackMatte(*image);
}

void PixelFilter::ReadColorKey(const SDF::Obj& key, int bits) {
  // A key needs a low and a high value for each component; one of another length is ignored.
  if (key.Size() != 2 * m_components) return;
  // A bound of 0x1234 becomes 0x12, to be compared with the byte that is left of the sample.
  const int shift = bits == 16 ? 8 : 0;  // only the upper byte is read
  for (size_t k = 0; k < m_components; ++k)
    m_color_key.push_back({ToInt32Saturated(key.GetAt(2 * k)->GetNumber()) >> shift,
                           ToInt32Saturated(key.GetAt(2 * k + 1)->GetNumber()) >> shift});
}

bool PixelFilter::HasBlackMatte(const SDF::Obj& mask) const {
  const SDF::Obj* const matte = SDF::FindArray(&mask, "Matte");
  if (!matte || matte->Size() != m_components) return false;
  ColorPt color;
  color.SetColorantNum(static_cast<int>(m_components));
  for (size_t k = 0; k < m_components; ++k) color[static_cast<int>(k)] = matte->GetAt(k)->GetNumber();
  // Black is judged after the conversion, since zeros aren't black in every space: in CMYK they
  // are white.
  m_space.Convert2RGB(color, color);
  return color[0] == 0 && color[1] == 0 && color[2] == 0;
}

// Colours of the right model aren't converted for pixels with alpha, whatever profile they have.
bool PixelFilter::CopiesSamples(const ImageSamples& samples) const {
  if (m_layout.colors == e_colorants) return m_space.GetType() != ColorSpace::e_indexed;
  if (!m_layout.has_alpha || samples.decode) return false;
  const ColorSpace::Type target = m_layout.colors == e_rgb ? ColorSpace::e_device_rgb : ColorSpace::e_device_cmyk;
  // A profile is judged by its alternate space; without one of the right model the colours are
  // converted.
  if (m_space.GetType() != ColorSpace::e_icc) return m_space.GetType() == target;
  const ColorSpace alternate = m_space.GetAlternateColorSpace();
  return alternate && alternate.GetType() == target;
}

// The decoded samples are written as bytes over the whole range of their component.
void PixelFilter::MakeTables(const ImageSamples& samples) {
  // Indices get one table that keeps them within the palette. Other samples need tables only when
  // a /Decode array or fewer than 8 bits make their bytes differ from the full range; otherwise
  // `m_tables` stays empty.
  if (m_space.GetType() == ColorSpace::e_indexed) {
    m_tables.push_back(MakeIndexTable(samples));
  } else if (samples.decode || samples.bits < 8) {
    std::vector<double> lows, sizes;
    m_space.InitComponentRanges(lows, sizes);
    m_tables.resize(m_components);
    const int largest = LargestSample(samples.bits);
    for (size_t k = 0; k < m_components; ++k) {
      // A component without extent would cause a division by zero.
      const double size = sizes[k] != 0 ? sizes[k] : 1;
      const Pair decoded = GetPair(samples.decode, k, {lows[k], lows[k] + sizes[k]});
      for (int sample = 0; sample < 256; ++sample) {
        const int byte = std::min(sample, largest) * 255 / largest;
        // With 2 bits, sample 2 is byte 170. For a range of 0 to 1, /Decode [1 0] makes it 255 -
        // 170 = 85.
        m_tables[k][static_cast<size_t>(sample)] =
            ToSample((255 * (decoded.first - lows[k]) + byte * (decoded.second - decoded.first)) / size);
      }
    }
  }
  // One component has just 256 possible samples, so each is converted once here, with red and blue
  // already in their final order. Pixels are then mere copies from this table.
  if (m_components != 1) return;
  Table all;
  for (size_t i = 0; i < all.size(); ++i) all[i] = m_tables.empty() ? static_cast<uint8_t>(i) : m_tables[0][i];
  m_pixel_table.resize(all.size() * m_color_size);
  ConvertRow(all.data(), all.size(), m_pixel_table.data());
  if (m_layout.blue_first) SwapRedAndBlue(m_pixel_table.data(), all.size());
}

PixelFilter::Table PixelFilter::MakeIndexTable(const ImageSamples& samples) const {
  // An index may exceed neither the end of the palette nor what its bits can hold; the clamp below
  // relies on this.
  const int largest = LargestSample(samples.bits), last = std::min(m_space.GetHighVal(), largest);
  const Pair decoded = GetPair(samples.decode, 0, {0, 255});
  const bool is_plain = decoded == Pair{0, 255};
  const auto is_index = [](double value) { return value >= 0 && value < 256; };
  // Checking both ends is enough, as the decoded values lie between them.
  if (!is_plain && !(is_index(decoded.first) && is_index(decoded.second)))
    Fail(m_layout.name, "Init",
         "m_decode_low[0]>=0 && m_decode_low[0]<256 && m_decode_low[0] + m_decode_range[0] >=0 && m_decode_low[0] + "
         "m_decode_range[0] < 256",
         "Invalid image decode array");
  Table table;
  for (int sample = 0; sample < 256; ++sample) {
    // With 4 bits and /Decode [15 0], sample 3 becomes 3 * -15 / 15 + 15 = 12, before the half is
    // added for rounding.
    const double index = is_plain ? sample : sample * (decoded.second - decoded.first) / largest + decoded.first + 0.5;
    table[static_cast<size_t>(sample)] = static_cast<uint8_t>(std::clamp(ToInt32Saturated(index), 0, last));
  }
  return table;
}

size_t PixelFilter::Process() {
  // Rounded up, because a capped `m_left` need not be a multiple of the pixel size. When nothing
  // is left, this is 0 and the output ends.
  const size_t wanted = std::min(m_slice, m_left / m_pixel_size + (m_left % m_pixel_size != 0));
  const size_t pixels = m_reader.Read(m_samples.data(), wanted * m_components) / m_components;
  // Missing data is an error only for colorants that go through a table or a colour key. In the
  // other cases the output just ends early.
  if (pixels < wanted && m_layout.colors == e_colorants && !(m_copies && m_tables.empty() && m_color_key.empty()))
    Fail(m_layout.name, "ProcessHelper", "input != EOF", "Unexpected end of stream");
  if (m_layout.has_alpha) {
    m_colors.resize(m_slice * m_color_size);
    // Before the conversion, which may overwrite the samples that the colour key is compared with.
    ReadAlpha(pixels);
    ConvertColors(pixels, m_colors.data());
    AddAlpha(pixels);
  } else {
    ConvertColors(pixels, mp_buf_begin);
    // Closes up the red bytes in place; going forwards, no byte is overwritten before it is read.
    if (m_layout.red_only)
      for (size_t i = 0; i < pixels; ++i) mp_buf_begin[i] = mp_buf_begin[3 * i];
  }
  const size_t size = std::min(pixels * m_pixel_size, m_left);
  m_left -= size;
  return size;
}

void PixelFilter::ReadAlpha(size_t pixels) {
  if (m_mask) return m_mask->Read(m_alpha.data(), pixels);
  // Without a mask or key, a layout with alpha still gets its byte, fully opaque.
  if (m_color_key.empty()) return m_alpha.assign(m_slice, 255);
  const uint8_t* sample = m_samples.data();
  for (size_t i = 0; i < pixels; ++i) {
    bool is_hidden = true;
    for (const Range& range : m_color_key) {
      // Every component has to lie in its range, bounds included. The loop doesn't stop at the
      // first miss, because `sample` must reach the next pixel.
      is_hidden &= range.low <= *sample && *sample <= range.high;
      ++sample;
    }
    m_alpha[i] = is_hidden ? 0 : 255;
  }
}

void PixelFilter::ConvertColors(size_t pixels, uint8_t* colors) {
  if (!m_pixel_table.empty()) return CopyPixels(m_pixel_table.data(), m_samples.data(), pixels, m_color_size, colors);
  // Works in place, component by component; the raw samples are lost afterwards.
  for (size_t k = 0; k < m_tables.size(); ++k)
    for (size_t i = k; i < pixels * m_components; i += m_components) m_samples[i] = m_tables[k][m_samples[i]];
  ConvertRow(m_samples.data(), pixels, colors);
  if (m_layout.blue_first) SwapRedAndBlue(colors, pixels);
}

// Also called by the constructor to fill the table for one component, so it must not depend on the
// state of the reading.
void PixelFilter::ConvertRow(const uint8_t* samples, size_t pixels, uint8_t* colors) const {
  const size_t size = pixels * m_components;
  // The last case is left for indexed colorants alone, whose indices MakeIndexTable has limited to
  // the palette.
  if (m_copies)
    std::memcpy(colors, samples, size);
  else if (m_layout.colors == e_rgb)
    m_space.Convert2RGB(samples, size, colors);
  else if (m_layout.colors == e_cmyk)
    m_space.Convert2CMYK(samples, size, colors);
  else
    CopyPixels(m_space.GetLookupTable(), samples, pixels, m_color_size, colors);
}

void PixelFilter::AddAlpha(size_t pixels) {
  const uint8_t hidden = m_layout.colors == e_cmyk && !m_copies ? 255 : 0;
  WithSize(m_color_size, [&](auto size) {
    const uint8_t* color = m_colors.data();
    uint8_t* out = mp_buf_begin;
    for (size_t i = 0; i < pixels; ++i, color += size, out += size + 1) {
      const uint8_t alpha = m_alpha[i];
      // With a black matte, a hidden pixel has to be cleared whatever the layout says, because
      // TakeBlackOut would divide by its alpha of 0.
      if (alpha == 0 && (m_layout.clears_hidden || m_has_black_matte)) {
        std::memset(out, hidden, size);
      } else {
        std::memcpy(out, color, size);
        // Opaque pixels hold no black from the matte, so they are left as they are.
        if (m_has_black_matte && alpha != 255) TakeBlackOut(out, size, alpha);
      }
      out[size] = alpha;
    }
  });
}

}  // namespace qox::PDF
