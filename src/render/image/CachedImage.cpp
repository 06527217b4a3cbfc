/*
 * Settles at construction how an image is to be read, and later hands out its rows as bytes. Open
 * corrects the samples by what the data say and checks them; the constructors then choose between
 * grey, page colours, inks and opacities, and SetKey records what the result depends on. TakeRows
 * gives the samples away, so it works once: one-bit greys and masks go to BitRows, the others
 * through a colour filter into PixelRows.
 */
#include "render/image/CachedImage.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "graphics/cms/ColorManagement.h"
#include "io/images/ImageCodecs.h"
#include "pdf/image/Image.h"
#include "pdf/image/PixelFilters.h"
#include "render/image/BitRows.h"
#include "render/image/MixRows.h"
#include "render/image/PictureVersions.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

namespace {

constexpr uint32_t kMostJpegHalvings = 3;

// Null for data that are not JPEG. The decoder is initialized on first use, before anyone asks it
// for its width or components.
Filters::DCTDecode* AsJpeg(const ImageSamples& samples) {
  auto* const jpeg = dynamic_cast<Filters::DCTDecode*>(samples.data.get());
  if (jpeg && !jpeg->IsInitialized()) jpeg->Initialize();
  return jpeg;
}

// The data know better than the dictionary how wide they are and how many components they have.
void BelieveData(ImageSamples& samples) {
  if (const auto* jpx = dynamic_cast<const Filters::JPXDecode*>(samples.data.get())) {
    samples.width = jpx->GetWidth();
    samples.height = jpx->GetHeight();
  }
  const Filters::DCTDecode* const jpeg = AsJpeg(samples);
  if (!jpeg) return;
  samples.width = jpeg->GetWidth();
  const int components = jpeg->GetNumComponents();
  // With a palette, the first component chooses the colour.
  if (!samples.space || samples.space.GetComponentNum() == components ||
      samples.space.GetType() == ColorSpace::e_indexed)
    return;
  // A space that does not fit the data is replaced by the device space with as many components.
  // For other counts, such as 2, the space stays as it is.
  if (components == 1) samples.space = ColorSpace::CreateDeviceGray();
  if (components == 3) samples.space = ColorSpace::CreateDeviceRGB();
  if (components == 4) samples.space = ColorSpace::CreateDeviceCMYK();
}

// What the samples 0 and 1 stand for; false when that has to be computed.
bool FindPlainGrays(const ImageSamples& samples, uint8_t (&grays)[2]) {
  // With a palette, a sample is the number of an entry, so its grey has to be looked up.
  if (!samples.is_stencil && samples.space.GetType() == ColorSpace::e_indexed) return false;
  for (size_t i = 0; i < 2; ++i) {
    double gray = static_cast<double>(i);
    if (samples.decode) {
      if (!samples.decode->IsArray() || samples.decode->Size() != 2 || !samples.decode->GetAt(i)->IsNumber())
        return false;
      gray = samples.decode->GetAt(i)->GetNumber();
    }
    // Only the ends of the range are plain: a decode array of 1 and 0 gives 255 and 0, while 0 and
    // 0.5 have to be computed.
    if (gray != 0 && gray != 1) return false;
    grays[i] = gray == 0 ? 0 : 255;
  }
  return true;
}

// A colour space of the page may change without the picture.
uint64_t CountChanges(SDF::Obj& picture, const SDF::Obj* space) {
  // The picture's own count serves only if the picture is an indirect object and its colour space
  // is the one in its dictionary. Otherwise the count of the whole document is taken. The picture
  // must belong to a document, which SetKey checks first.
  SDF::Document& doc = *picture.GetDoc();
  PictureVersions* const versions = picture.IsIndirect() ? doc.FindPart<PictureVersions>() : nullptr;
  const bool has_own_space = !space || space == picture.FindObj(SDF::N::ColorSpace);
  return versions && has_own_space ? versions->Get(picture) : doc.invalidator.CountChanges();
}

}  // namespace

CachedImage::CachedImage() = default;
CachedImage::CachedImage(CachedImage&&) noexcept = default;
CachedImage::~CachedImage() = default;

CachedImage::CachedImage(const ImageBase& image, int components, int inks, SDF::Obj* transfer) {
  Open(image, std::make_unique<ImageSamples>(image));
  m_is_stencil = m_samples->is_stencil;
  // The key has no place for a transfer function. With a real one it stays without a document, so
  // that the rows are not kept and mistaken for those of another use.
  if (!transfer || transfer->IsName()) SetKey(image);
  if (m_is_stencil) return;

  ColorSpace& space = m_samples->space;
  const ColorSpace base = space.GetType() == ColorSpace::e_indexed ? space.GetBaseColorSpace() : space;
  const ColorSpace::Type type = base.GetType();
  m_is_invisible = (type == ColorSpace::e_separation || type == ColorSpace::e_device_n) && base.IsNone();
  // A soft mask overrides the colour key.
  const SDF::Obj* const mask = image.GetSoftMask() ? nullptr : image.GetMask();
  m_color_key = mask && mask->IsArray() ? mask : nullptr;
  // A colour key needs alpha beside the colour, so a grey picture that has one is treated like a
  // coloured one.
  m_is_gray = (type == ColorSpace::e_device_gray || type == ColorSpace::e_cal_gray) && !m_color_key;
  if (m_is_gray) {
    // The components stay 1 here and the key leaves out those of the page, so the same grey rows
    // serve every kind of page.
    m_gray_space = WithTransfer(base, transfer);
    return;
  }
  m_key.inks = m_inks = inks;
  m_key.components = m_components = inks ? inks : components;
  if (!inks) space = WithTransfer(space, transfer);
}

CachedImage::CachedImage(const Image& mask) {
  auto samples = std::make_unique<ImageSamples>();
  // A negative size becomes 0 here; cast directly, it would become a huge one.
  samples->width = static_cast<uint32_t>(std::max(mask.GetImageWidth(), 0));
  samples->height = static_cast<uint32_t>(std::max(mask.GetImageHeight(), 0));
  samples->bits = mask.IsImageMask() ? 1 : mask.GetBitsPerComponent();
  samples->is_stencil = true;  // its samples are grey, whatever it says
  samples->decode = mask.GetDecodeArray();
  samples->data = mask.GetImageData();
  Open(mask, std::move(samples));
  // The samples always count as a stencil here, but this member only for a true image mask:
  // TakeBits inverts those alone, and other masks keep their greys as opacities.
  m_is_stencil = mask.IsImageMask();
  SetKey(mask);
}

CachedImage CachedImage::Black() {
  // Static, because the rows are read after this function has returned.
  static const uint8_t kBlack = 0;
  CachedImage image;
  image.m_width = image.m_height = 1;
  image.m_is_gray = true;
  image.m_gray_space = ColorSpace::CreateDeviceGray();
  image.m_samples = std::make_unique<ImageSamples>();
  image.m_samples->width = image.m_samples->height = 1;
  image.m_samples->is_stencil = true;
  image.m_samples->data = std::make_unique<Filters::ExtBufInputFilter>(&kBlack, 1);
  return image;
}

void CachedImage::Open(const ImageBase& image, std::unique_ptr<ImageSamples> samples) {
  QOX_REQUIRE(samples->data, "Image does not have any source data");
  if (!image.IsImageMask()) BelieveData(*samples);
  const int bits = samples->bits;
  QOX_REQUIRE(bits == 1 || bits == 2 || bits == 4 || bits == 8 || bits == 16, "Disallowed bit depth");
  // The size is read after BelieveData, which may have corrected it.
  m_width = samples->width;
  m_height = samples->height;
  m_is_interpolated = image.IsImageInterpolate();
  m_samples = std::move(samples);
}

void CachedImage::SetKey(const ImageBase& image) {
  SDF::Obj* const object = image.GetSDFObj();
  SDF::Document* const doc = object ? object->GetDoc() : nullptr;
  // Without a document the key stays empty, and no rows are looked up or kept under it.
  if (!doc) return;
  m_key.document = doc;
  m_key.changes = CountChanges(*object, m_samples->space.GetSDFObj());
  m_key.image = object;
  m_key.space = m_samples->space.GetSDFObj();
  m_key.color_settings = Lumosa::CountColorSettings();
}

ColorSpace CachedImage::WithTransfer(const ColorSpace& space, SDF::Obj* transfer) {
  if (!transfer || transfer->IsName()) return space;  // the names stand for no change
  // The returned space refers to this dictionary, so the image must outlive the space. A second
  // call would free the first dictionary; each constructor makes at most one.
  m_transfer_key = std::make_unique<SDF::Dict>();
  return {space.GetSDFObj(), transfer, m_transfer_key.get()};
}

bool CachedImage::IsBilevel() const noexcept { return m_is_gray && m_samples->bits == 1; }

bool CachedImage::ComesAsBits() const noexcept { return (m_is_gray || m_samples->is_stencil) && m_samples->bits == 1; }

uint32_t CachedImage::MostHalvings() const {
  if (ComesAsBits()) return BitRows::kMostHalvings;
  const Filters::DCTDecode* const jpeg = AsJpeg(*m_samples);
  // Halving mixes neighbouring samples, which could then no longer be compared with a colour key.
  // The widths may differ for an image mask, whose size is not corrected by its data.
  return jpeg && jpeg->GetWidth() == m_width && !m_color_key ? kMostJpegHalvings : 0;
}

std::unique_ptr<ImageRows> CachedImage::TakeRows(uint32_t halvings) {
  if (ComesAsBits()) return TakeBits(halvings);
  if (halvings) {
    // More halvings than MostHalvings allows must not be asked for: without JPEG data there is no
    // decoder here. The samples take the halved size, as the filters behind it see only the
    // smaller picture.
    AsJpeg(*m_samples)->Halve(static_cast<int>(halvings));
    m_samples->width = Halved(m_width, halvings);
    m_samples->height = Halved(m_height, halvings);
  }
  return TakeColors();
}

std::unique_ptr<ImageRows> CachedImage::TakeBits(uint32_t halvings) {
  auto data = std::make_unique<FilledData>(std::move(m_samples->data));
  uint8_t grays[2];
  if (!FindPlainGrays(*m_samples, grays)) {
    // The bits 01 at the top of this byte make a picture of two pixels, 0 and 1. Sent through the
    // usual conversion, it tells what each value becomes, and the real data need only these two
    // results. They were moved out before, since the small picture takes their place in the
    // samples.
    static const uint8_t kZeroAndOne = 0x40;
    m_samples->width = 2;
    m_samples->height = 1;
    m_samples->data = std::make_unique<Filters::ExtBufInputFilter>(&kZeroAndOne, 1);
    Image2DeviceN converter(std::move(*m_samples), nullptr);
    Filters::FilterReader(converter).Read(grays, 2);
  }
  if (m_is_stencil)
    for (uint8_t& gray : grays) gray = static_cast<uint8_t>(~gray);
  return std::make_unique<BitRows>(std::move(data), m_width, m_height, grays[0], grays[1], halvings);
}

std::unique_ptr<ImageRows> CachedImage::TakeColors() {
  ImageSamples& samples = *m_samples;
  const uint32_t width = samples.width;
  const auto components = static_cast<uint64_t>(samples.is_stencil ? 1 : samples.space.GetComponentNum());
  // Rows are padded to whole bytes: 10 pixels of 3 components with 4 bits are 120 bits, or 15
  // bytes. The product is computed in 64 bits.
  const uint64_t data_row = (width * components * static_cast<uint64_t>(samples.bits) + 7) / 8;
  auto filled = std::make_unique<FilledData>(std::move(samples.data));
  // The reference stays good when the pointer moves into the samples and on into the colour
  // filter, because the object itself stays where it is.
  const FilledData& data = *filled;
  samples.data = std::move(filled);

  using Change = PixelRows::Change;
  Change change = m_color_key && (m_inks || m_components == 4) ? Change::clear_hidden : Change::none;
  int pixel_size = SampleSize();
  std::unique_ptr<Filters::Filter> pixels;
  if (m_is_gray || samples.is_stencil || m_inks) {
    // These keep the components of the image's own space, while the filters below convert to those
    // of the page.
    pixels = std::make_unique<Image2DeviceN>(std::move(samples), m_color_key);
  } else if (m_components == 4) {
    if (m_color_key)
      pixels = std::make_unique<Image2CMYKA>(std::move(samples), m_color_key);
    else
      pixels = std::make_unique<Image2CMYK>(std::move(samples));
  } else {
    if (m_color_key)
      pixels = std::make_unique<Image2RGBA>(std::move(samples), m_color_key);
    else
      pixels = std::make_unique<Image2RGB>(std::move(samples));
    // A grey page gets its greys from RGB, so a pixel has two bytes more before the change: 3
    // instead of 1, or 4 instead of 2 with alpha.
    if (m_components == 1) change = Change::gray_of_rgb, pixel_size += 2;
  }
  return std::make_unique<PixelRows>(std::move(pixels), data, data_row, width, pixel_size, change);
}

}  // namespace qox::PDF
