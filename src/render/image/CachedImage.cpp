#include "render/image/CachedImage.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "io/images/ImageCodecs.h"
#include "pdf/content/ImageBase.h"
#include "render/image/SampleRows.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

namespace {

using SDF::N;

struct Range {
  double low, high;
  double At(double share) const { return low + share * (high - low); }
};

// What the smallest and the largest sample of a component stand for
Range GetDecode(const SDF::Obj* decode, size_t component, Range otherwise) {
  if (!decode || !decode->IsArray() || decode->Size() < 2 * component + 2) return otherwise;
  const SDF::Obj* const low = decode->GetAt(2 * component);
  const SDF::Obj* const high = decode->GetAt(2 * component + 1);
  return low->IsNumber() && high->IsNumber() ? Range{low->GetNumber(), high->GetNumber()} : otherwise;
}

uint8_t ToByte(double share) { return static_cast<uint8_t>(std::clamp(share, 0., 1.) * 255 + 0.5); }

int LargestSample(int bits) { return bits < 8 ? (1 << bits) - 1 : 255; }

template <class Convert>
void FillTable(SampleTable& table, int bits, Convert convert) {
  const int largest = LargestSample(bits);
  for (int sample = 0; sample < 256; ++sample)
    table.bytes[static_cast<size_t>(sample)] = convert(std::min(sample, largest) / static_cast<double>(largest));
}

bool IsIdentity(const SampleFormat& format) {
  return std::all_of(format.tables.begin(), format.tables.end(), [](const SampleTable& table) {
    for (size_t i = 0; i < 256; ++i)
      if (table.bytes[i] != i) return false;
    return true;
  });
}

void SetColorKey(const SDF::Obj& key, SampleFormat& format) {
  for (size_t k = 0; k < format.tables.size(); ++k) {
    const Range range = GetDecode(&key, k, {1, 0});
    const int shift = format.bits == 16 ? 8 : 0;
    const int low = ToInt32Saturated(range.low) >> shift, high = ToInt32Saturated(range.high) >> shift;
    if (low > high || high < 0 || low > 255) return;  // hides nothing
    format.tables[k].first_hidden = static_cast<uint8_t>(std::max(low, 0));
    format.tables[k].last_hidden = static_cast<uint8_t>(std::min(high, 255));
  }
  format.has_color_key = true;
}

uint32_t GetSize(int size) { return static_cast<uint32_t>(std::max(size, 0)); }

int GetWhole(const SDF::Obj& image, N key, int otherwise) {
  const SDF::Obj* const number = SDF::FindNumber(&image, key);
  return number ? ToInt32Saturated(number->GetNumber()) : otherwise;
}

bool IsFlagSet(const SDF::Obj& image, N key) {
  const SDF::Obj* const flag = SDF::FindLive(&image, key);
  return flag && flag->IsBool() && flag->GetBool();
}

void CheckDepth(int bits) {
  QOX_REQUIRE(bits == 1 || bits == 2 || bits == 4 || bits == 8 || bits == 16, "Disallowed bit depth");
}

}  // namespace

CachedImage::CachedImage(const ImageBase& image, int components, int inks)
    : m_width(GetSize(image.GetImageWidth())),
      m_height(GetSize(image.GetImageHeight())),
      m_is_stencil(image.IsImageMask()),
      m_is_interpolated(image.IsImageInterpolate()),
      m_data(image.GetImageData()) {
  QOX_REQUIRE(m_data, "Image does not have any source data");
  auto format = std::make_shared<SampleFormat>();
  format->width = m_width;
  format->components = inks ? inks : components;
  format->keeps_inks = inks > 0;
  if (m_is_stencil) {
    ReadStencil(image.GetDecodeArray(), *format);
  } else {
    format->bits = image.GetBitsPerComponent();
    CheckDepth(format->bits);
    ReadColors(image, *format);
  }
  format->keeps_bytes = IsIdentity(*format);
  m_bits = format->bits;
  m_format = std::move(format);
}

CachedImage::CachedImage(const SDF::Obj& mask)
    : m_width(GetSize(GetWhole(mask, N::Width, 0))),
      m_height(GetSize(GetWhole(mask, N::Height, 0))),
      m_is_stencil(true),
      m_is_interpolated(IsFlagSet(mask, N::Interpolate)),
      m_data(mask.GetDecodedStream()) {
  auto format = std::make_shared<SampleFormat>();
  format->width = m_width;
  const SDF::Obj* const decode = SDF::FindArray(&mask, N::Decode);
  if (IsFlagSet(mask, N::ImageMask)) {
    ReadStencil(decode, *format);
  } else {
    const bool is_jpx = m_data && std::strcmp(m_data->GetName(), "JPXDecode") == 0;
    format->bits = is_jpx ? 8 : GetWhole(mask, N::BitsPerComponent, 8);
    CheckDepth(format->bits);
    const Range range = GetDecode(decode, 0, {0, 1});
    FillTable(format->tables.emplace_back(), format->bits, [&](double share) { return ToByte(range.At(share)); });
  }
  format->keeps_bytes = IsIdentity(*format);
  m_bits = format->bits;
  m_format = std::move(format);
}

CachedImage CachedImage::Black() {
  static const uint8_t kBlack = 0;
  auto format = std::make_shared<SampleFormat>();
  format->width = 1;
  format->tables.resize(1);
  format->keeps_bytes = true;
  CachedImage image;
  image.m_width = image.m_height = 1;
  image.m_bits = format->bits;
  image.m_is_gray = true;
  image.m_space = ColorSpace::CreateDeviceGray();
  image.m_format = std::move(format);
  image.m_data = std::make_unique<Filters::ExtBufInputFilter>(&kBlack, 1);
  return image;
}

// A decoded 0 is painted, a 1 leaves the page alone.
void CachedImage::ReadStencil(const SDF::Obj* decode, SampleFormat& format) {
  const Range range = GetDecode(decode, 0, {0, 1});
  format.bits = 1;
  FillTable(format.tables.emplace_back(), 1, [&](double share) { return ToByte(1 - range.At(share)); });
}

void CachedImage::ReadColors(const ImageBase& image, SampleFormat& format) {
  m_space = image.GetImageColorSpace();
  // A grey JPEG stays grey, whatever colour space the dictionary names.
  if (auto* const jpeg = dynamic_cast<Filters::DCTDecode*>(m_data.get())) {
    if (!jpeg->IsInitialized()) jpeg->Initialize();
    if (jpeg->GetNumComponents() == 1 && m_space.GetComponentNum() != 1) m_space = ColorSpace::CreateDeviceGray();
  }
  const ColorSpace::Type type = m_space.GetType();
  const auto components = static_cast<size_t>(m_space.GetComponentNum());
  QOX_REQUIRE(components > 0, "Bad cs");
  m_is_invisible = (type == ColorSpace::e_separation || type == ColorSpace::e_device_n) && m_space.IsNone();
  format.tables.resize(components);

  const SDF::Obj* const decode = image.GetDecodeArray();
  const bool is_indexed = type == ColorSpace::e_indexed;
  if (is_indexed) {
    const int last = m_space.GetHighVal(), largest = LargestSample(format.bits);
    const Range range = GetDecode(decode, 0, {0, static_cast<double>(largest)});
    FillTable(format.tables[0], format.bits, [&](double share) {
      return static_cast<uint8_t>(std::clamp(ToInt32Saturated(range.At(share) + 0.5), 0, last));
    });
  } else {
    std::vector<double> low, size;
    m_space.InitComponentRanges(low, size);
    for (size_t k = 0; k < components; ++k) {
      const Range range = GetDecode(decode, k, {low[k], low[k] + size[k]});
      FillTable(format.tables[k], format.bits,
                [&](double share) { return ToByte((range.At(share) - low[k]) / size[k]); });
    }
  }

  const SDF::Obj* const key = image.GetSoftMask() ? nullptr : image.GetMask();
  if (key && key->IsArray()) SetColorKey(*key, format);

  const ColorSpace base = is_indexed ? m_space.GetBaseColorSpace() : m_space;
  const bool is_gray = base.GetType() == ColorSpace::e_device_gray || base.GetType() == ColorSpace::e_cal_gray;
  if (!is_gray || format.has_color_key) {
    format.space = m_space;
    return;
  }
  m_is_gray = true;
  if (is_indexed) {
    const uint8_t* const grays = m_space.GetLookupTable();
    for (uint8_t& byte : format.tables[0].bytes) byte = grays[byte];
    m_space = base;
  }
}

int CachedImage::SampleSize() const noexcept { return m_format->SampleSize(); }
bool CachedImage::HasAlpha() const noexcept { return m_format->has_color_key; }

std::unique_ptr<ImageRows> CachedImage::TakeRows() { return std::make_unique<SampleRows>(m_format, std::move(m_data)); }

}  // namespace qox::PDF
