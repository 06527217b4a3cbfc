#include "render/image/CachedImage.h"

#include "base/core/Exception.h"
#include "io/images/ImageCodecs.h"
#include "pdf/image/Image.h"
#include "pdf/image/PixelFilters.h"
#include "render/image/BitRows.h"

namespace qox::PDF {

namespace {

using Change = PixelRows::Change;

struct OpenData {
  explicit OpenData(ImageSamples& samples, int components)
      : row((uint64_t{samples.width} * static_cast<uint64_t>(components) * static_cast<uint64_t>(samples.bits) + 7) /
            8) {
    auto filled = std::make_unique<FilledData>(std::move(samples.data));
    data = filled.get();
    samples.data = std::move(filled);
  }
  const FilledData* data;
  uint64_t row;  // in bytes
};

void CheckSamples(const ImageSamples& samples) {
  QOX_REQUIRE(samples.data, "Image does not have any source data");
  const int bits = samples.bits;
  QOX_REQUIRE(bits == 1 || bits == 2 || bits == 4 || bits == 8 || bits == 16, "Disallowed bit depth");
}

ColorSpace WithoutPalette(const ColorSpace& space) {
  return space.GetType() == ColorSpace::e_indexed ? space.GetBaseColorSpace() : space;
}

}  // namespace

CachedImage::CachedImage(const ImageBase& image, int components, int inks, SDF::Obj* transfer) {
  ReadSize(image);
  ImageSamples samples(image);
  CheckSamples(samples);
  if (samples.is_stencil) {
    OpenGray(std::move(samples), true);
    return;
  }

  // A grey JPEG stays grey, whatever colour space the dictionary names.
  if (auto* const jpeg = dynamic_cast<Filters::DCTDecode*>(samples.data.get())) {
    if (!jpeg->IsInitialized()) jpeg->Initialize();
    if (jpeg->GetNumComponents() == 1 && samples.space.GetComponentNum() != 1)
      samples.space = ColorSpace::CreateDeviceGray();
  }
  const ColorSpace base = WithoutPalette(samples.space);
  const ColorSpace::Type type = base.GetType();
  m_is_invisible = (type == ColorSpace::e_separation || type == ColorSpace::e_device_n) && base.IsNone();

  const SDF::Obj* const mask = image.GetSoftMask() ? nullptr : image.GetMask();
  const SDF::Obj* const color_key = mask && mask->IsArray() ? mask : nullptr;
  if ((type == ColorSpace::e_device_gray || type == ColorSpace::e_cal_gray) && !color_key) {
    m_is_gray = true;
    m_gray_space = WithTransfer(base, transfer);
    OpenGray(std::move(samples), false);
  } else {
    if (!inks) samples.space = WithTransfer(samples.space, transfer);
    OpenColors(std::move(samples), color_key, components, inks);
  }
}

ColorSpace CachedImage::WithTransfer(const ColorSpace& space, SDF::Obj* transfer) {
  if (!transfer || transfer->IsName()) return space;  // the names stand for no change
  m_transfer_key = std::make_unique<SDF::Dict>();
  return {space.GetSDFObj(), transfer, m_transfer_key.get()};
}

CachedImage::CachedImage(const Image& mask) {
  ReadSize(mask);
  ImageSamples samples;
  samples.width = m_width;
  samples.height = m_height;
  samples.bits = mask.IsImageMask() ? 1 : mask.GetBitsPerComponent();
  samples.is_stencil = true;  // it is grey, whatever it says
  samples.decode = mask.GetDecodeArray();
  samples.data = mask.GetImageData();
  CheckSamples(samples);
  OpenGray(std::move(samples), mask.IsImageMask());
}

CachedImage::CachedImage(CachedImage&&) noexcept = default;
CachedImage::~CachedImage() = default;

CachedImage CachedImage::Black() {
  static const uint8_t kBlack = 0;
  ImageSamples samples;
  samples.width = samples.height = 1;
  samples.is_stencil = true;
  samples.data = std::make_unique<Filters::ExtBufInputFilter>(&kBlack, 1);
  CachedImage image;
  image.m_width = image.m_height = 1;
  image.m_is_gray = true;
  image.m_gray_space = ColorSpace::CreateDeviceGray();
  image.OpenGray(std::move(samples), false);
  return image;
}

void CachedImage::ReadSize(const ImageBase& image) {
  m_width = static_cast<uint32_t>(std::max(image.GetImageWidth(), 0));
  m_height = static_cast<uint32_t>(std::max(image.GetImageHeight(), 0));
  m_is_interpolated = image.IsImageInterpolate();
}

void CachedImage::OpenGray(ImageSamples samples, bool is_inverted) {
  m_bits = samples.bits;
  if (m_bits == 1) {
    m_data = std::make_unique<FilledData>(std::move(samples.data));
    static const uint8_t kZeroAndOne = 0x40;
    samples.width = 2;
    samples.height = 1;
    samples.data = std::make_unique<Filters::ExtBufInputFilter>(&kZeroAndOne, 1);
    uint8_t grays[2] = {};
    Image2DeviceN converter(std::move(samples), nullptr);
    Filters::FilterReader(converter).Read(grays, 2);
    m_zero = is_inverted ? static_cast<uint8_t>(~grays[0]) : grays[0];
    m_one = is_inverted ? static_cast<uint8_t>(~grays[1]) : grays[1];
    return;
  }
  const OpenData opened(samples, 1);
  m_rows = std::make_unique<PixelRows>(std::make_unique<Image2DeviceN>(std::move(samples), nullptr), *opened.data,
                                       opened.row, m_width, 1, Change::none);
}

uint32_t CachedImage::MostHalvings() const noexcept { return m_data ? BitRows::kMostHalvings : 0; }

std::unique_ptr<ImageRows> CachedImage::TakeRows(uint32_t halvings) {
  if (!m_data) return std::move(m_rows);
  return std::make_unique<BitRows>(std::move(m_data), m_width, m_height, m_zero, m_one, halvings);
}

void CachedImage::OpenColors(ImageSamples samples, const SDF::Obj* color_key, int components, int inks) {
  m_bits = samples.bits;
  m_has_alpha = color_key;
  m_components = inks ? inks : components;
  const OpenData opened(samples, samples.space.GetComponentNum());
  std::unique_ptr<Filters::Filter> pixels;
  Change change = Change::none;
  int pixel_size = SampleSize();
  if (inks) {
    pixels = std::make_unique<Image2DeviceN>(std::move(samples), color_key);
  } else if (components == 4) {
    if (color_key)
      pixels = std::make_unique<Image2CMYKA>(std::move(samples), color_key);
    else
      pixels = std::make_unique<Image2CMYK>(std::move(samples));
  } else {
    if (color_key)
      pixels = std::make_unique<Image2RGBA>(std::move(samples), color_key);
    else
      pixels = std::make_unique<Image2RGB>(std::move(samples));
    if (components == 1) change = Change::gray_of_rgb, pixel_size += 2;
  }
  if (color_key && (inks || components == 4)) change = Change::clear_hidden;
  m_rows = std::make_unique<PixelRows>(std::move(pixels), *opened.data, opened.row, m_width, pixel_size, change);
}

}  // namespace qox::PDF
