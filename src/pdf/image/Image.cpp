/*
 * Answers questions about an image from the dictionary of its stream, and changes its masks there.
 * Nothing is remembered between calls, and the answers build on each other: the filter affects the
 * bit depth and the source of the colour space, which gives the number of components and so the
 * size of the data. A handle that may be null or something else needs IsValid() first, because
 * most methods use the stream without a check.
 */
#include "pdf/image/Image.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "graphics/image/ImageFile.h"
#include "graphics/image/Reduction.h"
#include "io/images/ImageCodecs.h"
#include "pdf/colour/ColorSpace.h"
#include "pdf/content/GState.h"
#include "pdf/image/ImageAlpha.h"
#include "pdf/image/ImageCreation.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/streams/JPXColors.h"

namespace qox::PDF {
namespace {

using Filters::JPXDecode;

// The names stand in the order of Image::Compression, so the index found is the value. An unknown
// name ends behind the last one, at 7, which is e_none.
Image::Compression CompressionOf(const SDF::Obj& filter) {
  constexpr const char* kNames[] = {"JBIG2Decode", "CCITTFaxDecode", "DCTDecode",      "JPXDecode",
                                    "FlateDecode", "LZWDecode",      "RunLengthDecode"};
  const auto* const found =
      std::find_if(std::begin(kNames), std::end(kNames), [&](const char* name) { return filter.IsName(name); });
  return static_cast<Image::Compression>(found - std::begin(kNames));
}

// Numbers beyond the range of int end at its limits. Negative ones come through, so callers that
// need a size clamp it themselves.
int GetWhole(const SDF::Obj& image, SDF::Key key) { return ToInt32Saturated(image.Get(key).Value()->GetNumber()); }

bool IsSet(const SDF::Obj& image, SDF::Key key) {
  const SDF::Obj* const flag = image.FindObj(key);
  return flag && flag->GetBool();
}

double GetResolution(const SDF::Obj& image, SDF::Key key) {
  const SDF::Obj* const number = image.FindObj(key);
  return number ? number->GetNumber() : 96;
}

ColorSpace GetOwnSpace(const JPXDecode::ImageProperties& data) {
  const int components = JPXDecode::GetOwnComponentNum(data);
  return components == 1   ? ColorSpace::CreateDeviceGray()
         : components == 4 ? ColorSpace::CreateDeviceCMYK()
                           : ColorSpace::CreateDeviceRGB();
}

}  // namespace

bool Image::IsValid() const {
  return m_stream && !m_stream->IsFree() && m_stream->IsStream() && SDF::HasName(m_stream, "Subtype", "Image");
}

std::unique_ptr<Filters::Filter> Image::GetImageData() const { return m_stream->GetDecodedStream(); }

uint64_t Image::GetImageDataSize() const {
  const auto width = static_cast<uint64_t>(std::max(GetImageWidth(), 0));
  const auto height = static_cast<uint64_t>(std::max(GetImageHeight(), 0));
  const auto bits = static_cast<uint64_t>(std::clamp(GetBitsPerComponent(), 0, 16));
  // Rows are filled up to whole bytes: 10 pixels of one component with 1 bit take (10 + 7) / 8 = 2
  // bytes, and 3 such rows take 6. Negative sizes have become 0 before.
  return height * ((width * static_cast<uint64_t>(GetComponentNum()) * bits + 7) / 8);
}

ColorSpace Image::GetImageColorSpace() const {
  SDF::Obj* const object = m_stream->FindObj("ColorSpace");
  const ColorSpace stated = object ? ColorSpace(object) : ColorSpace();
  if (GetCompression() == e_jpx) {
    // The pairs of a Decode array belong to the components of the stated space, so the two are
    // kept together and the data aren't asked.
    if (stated && GetDecodeArray()) return stated;
    JPXDecode::ImageProperties data = {};
    const bool is_known = JPXDecode::GetImagePropertiesWithOffset(*m_stream->GetDecodedStream(true), 0, data);
    // Data whose properties can't be read leave the choice to the dictionary, and to RGB when that
    // is silent as well.
    if (!is_known) return stated ? stated : ColorSpace::CreateDeviceRGB();
    return SDF::UsesStatedColors(*m_stream, data) ? stated : GetOwnSpace(data);
  }
  if (stated) return stated;
  // Only images of 1 bit may lack a colour space. Stencils are among them, and so are images that
  // don't state their depth.
  QOX_REQUIRE(GetBitsPerComponent() == 1, "Bad cs");
  return ColorSpace::CreateDeviceGray();
}

int Image::GetImageWidth() const { return GetWhole(*m_stream, "Width"); }
int Image::GetImageHeight() const { return GetWhole(*m_stream, "Height"); }

SDF::Obj* Image::GetDecodeArray() const {
  // Looks at the entry itself and not at GetImageColorSpace(), which calls this method for JPEG
  // 2000 and would recur without end.
  if (GetCompression() == e_jpx && !IsImageMask() && !m_stream->FindObj("ColorSpace")) return nullptr;
  return m_stream->FindObj("Decode");
}

int Image::GetBitsPerComponent() const {
  // This has to come before the test for JPEG 2000, so that a stencil has 1 bit with any filter.
  if (IsImageMask()) return 1;
  if (GetCompression() == e_jpx) return 8;
  return m_stream->FindObj("BitsPerComponent") ? GetWhole(*m_stream, "BitsPerComponent") : 1;
}

int Image::GetComponentNum() const {
  const ColorSpace space = GetImageColorSpace();
  return space ? space.GetComponentNum() : 1;
}

bool Image::IsImageMask() const { return IsSet(*m_stream, "ImageMask"); }
bool Image::IsImageInterpolate() const { return IsSet(*m_stream, "Interpolate"); }
SDF::Obj* Image::GetMask() const { return m_stream->FindObj("Mask"); }

// Some files say that there is none: /SMask /None
SDF::Obj* Image::GetSoftMask() const {
  SDF::Obj* const mask = m_stream->FindObj("SMask");
  return mask && mask->IsStream() ? mask : nullptr;
}

RenderingIntent Image::GetImageRenderingIntent() const {
  const SDF::Obj* const intent = m_stream->FindObj("Intent");
  return intent ? GetRenderingIntentType(intent->GetName()) : RenderingIntent::relative_colorimetric;
}

double Image::GetHRes() const { return GetResolution(*m_stream, "HRes"); }
double Image::GetVRes() const { return GetResolution(*m_stream, "VRes"); }

Image::Compression Image::GetCompression() const {
  const SDF::Obj* const filters = m_stream ? m_stream->FindObj("Filter") : nullptr;
  if (!filters) return e_none;
  if (filters->IsName()) return CompressionOf(*filters);
  Compression last = e_none;
  for (size_t i = 0; filters->IsArray() && i < filters->Size(); ++i) {
    const Compression found = CompressionOf(*filters->GetAt(i));
    // Image codecs have the values below e_flate and end the search. A DCTDecode behind a
    // FlateDecode thus gives e_jpeg, while LZWDecode followed by FlateDecode gives e_flate.
    // Unknown filters don't replace what was found before them.
    if (found < e_flate) return found;
    if (found != e_none) last = found;
  }
  return last;
}

void Image::SetMask(const Image& image_mask) {
  QOX_REQUIRE_AS("!IsImageMask() && image_mask.IsImageMask()", !IsImageMask() && image_mask.IsImageMask(),
                 "Bad params");
  // A stencil and a colour key share this entry, so setting one replaces the other.
  m_stream->PutCopy("Mask", *image_mask.m_stream);
}

void Image::SetMask(SDF::Obj* mask) {
  QOX_REQUIRE_AS("!IsImageMask() && mask->IsArray()", !IsImageMask() && mask->IsArray(), "Bad params");
  m_stream->PutCopy("Mask", *mask);
}

void Image::SetSoftMask(const Image& soft_mask) {
  QOX_REQUIRE_AS("!IsImageMask()", !IsImageMask(), "Bad params");
  // This entry is separate from /Mask, which stays as it is.
  m_stream->PutCopy("SMask", *soft_mask.m_stream);
}

// Where the mask is opaque, the stencil paints: with 0, which stands for black.
void Image::SoftMaskToStencilMask() {
  const SDF::Obj* const soft_mask = GetSoftMask();
  if (!soft_mask) return;
  const Image mask(const_cast<SDF::Obj*>(soft_mask));
  const auto width = static_cast<uint32_t>(std::max(mask.GetImageWidth(), 0));
  const auto height = static_cast<uint32_t>(std::max(mask.GetImageHeight(), 0));
  // The sizes come from the dictionary and can be huge, so their product is taken in 64 bits and
  // checked before anything is allocated.
  Img::RequireMemoryFor(uint64_t{width} * height);
  std::vector<uint8_t> pixels(size_t{width} * height);
  // Reading the soft mask as if it were a stencil turns it over: an opaque 255 becomes 0, the
  // black that ToMonochrome() makes into bits that paint.
  ImageAlpha(*soft_mask, true, width, height).Read(pixels.data(), pixels.size());
  const std::vector<uint8_t> bits = Img::ToMonochrome({pixels.data(), width, height, width}, true);

  Filters::ExtBufInputFilter data(bits.data(), bits.size());
  Filters::FilterReader reader(data);
  SDF::Obj* const stencil =
      CreateImageMask(soft_mask->RequireDoc(), reader, mask.GetImageWidth(), mask.GetImageHeight());
  // The soft mask is read and asked for its document and size up to here, so its entry may not go
  // earlier.
  m_stream->Erase("SMask");
  m_stream->Put("Mask", stencil);
}

}  // namespace qox::PDF
