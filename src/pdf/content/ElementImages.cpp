// Images of elements: objects of the document, and inline images, which lie in the element.
#include <cmath>

#include "base/core/Exception.h"
#include "io/streams/ExtBufInputFilter.h"
#include "pdf/content/ElementBuilderImpl.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

using SDF::N;

// Fractions are cut off. A number that int can't hold, such as 3e9, gives `otherwise`, since
// casting it would be undefined.
int GetWhole(const SDF::Obj* image, N key, int otherwise) {
  const SDF::Obj* number = SDF::FindNumber(image, key);
  return number && std::abs(number->GetNumber()) <= INT32_MAX ? static_cast<int>(number->GetNumber()) : otherwise;
}

bool GetFlag(const SDF::Obj* image, N key) {
  const SDF::Obj* flag = SDF::FindLive(image, key);
  return flag && flag->IsBool() && flag->GetBool();
}

bool IsJPX(const SDF::Obj* image) {
  const SDF::Obj* filter = SDF::FindLive(image, N::Filter);
  // In a chain the last filter yields the samples: with FlateDecode and then JPXDecode, the data
  // are JPEG 2000 inside Flate. An empty array means no filter.
  if (filter && filter->IsArray()) filter = filter->Size() ? filter->GetAt(filter->Size() - 1) : nullptr;
  return filter && filter->IsName(N::JPXDecode);
}

}  // namespace

// The samples are moved in and stay until Prepare goes on from this element.
void ElementBuilderImpl::ShowImage(InlineImage image) {
  m_image = std::move(image);
  Complete(e_inline_image);
}

std::unique_ptr<Filters::Filter> ElementBuilderImpl::GetImageData() const {
  if (m_type == e_image) return m_object->GetDecodedStream();
  if (m_type != e_inline_image) return nullptr;
  return std::make_unique<Filters::ExtBufInputFilter>(m_image.samples.data(), m_image.samples.size());
}

uint64_t ElementBuilderImpl::GetImageDataSize() const {
  if (m_type == e_inline_image) return m_image.samples.size();
  if (m_type != e_image) return 0;
  // Negative numbers count as 0, because the cast would turn -1 into a huge one.
  const auto positive = [](int value) { return static_cast<uint64_t>(std::max(value, 0)); };
  const uint64_t bits = positive(GetImageWidth()) * positive(GetComponentNum()) * positive(GetBitsPerComponent());
  // Each row is filled up to whole bytes: 10 pixels of 3 components with 1 bit are 30 bits, so (30
  // + 7) / 8 = 4 bytes, and 5 rows take 20.
  return positive(GetImageHeight()) * ((bits + 7) / 8);
}

ColorSpace ElementBuilderImpl::GetImageColorSpace() const {
  if (m_type != e_image && m_type != e_inline_image) return {};
  // What the name stands for goes before the name itself.
  SDF::Obj* written = m_image.found_space ? m_image.found_space : m_image.space.get();
  const ColorSpace space(m_type == e_image ? SDF::FindLive(m_object, N::ColorSpace) : written);
  if (space) return MapToDefault(space);
  // Only samples of one bit, masks among them, can do without a space. JPEG 2000 counts as 8 bits,
  // so without a ColorSpace it fails here too, unless it is a mask.
  if (GetBitsPerComponent() != 1) QOX_FAIL("Bad cs");
  return GetDeviceSpace(DeviceSpace::gray);
}

int ElementBuilderImpl::GetImageWidth() const {
  // For elements that are no image at all, m_image is empty and the answer is 0.
  return m_type == e_image ? GetWhole(m_object, N::Width, 0) : m_image.width;
}

int ElementBuilderImpl::GetImageHeight() const {
  return m_type == e_image ? GetWhole(m_object, N::Height, 0) : m_image.height;
}

// JPEG 2000 data bring their own colours, which an array for other ones must not change.
SDF::Obj* ElementBuilderImpl::GetDecodeArray() const {
  if (m_type != e_image) return m_image.decode.get();
  // A mask keeps its array, which tells the samples that paint. So does an image whose dictionary
  // names a space, since that one goes before the colours in the data.
  if (!IsImageMask() && !SDF::FindLive(m_object, N::ColorSpace) && IsJPX(m_object)) return nullptr;
  return SDF::FindLive(m_object, N::Decode);
}

int ElementBuilderImpl::GetBitsPerComponent() const {
  // Asked first, as a mask has one bit whatever its BitsPerComponent says.
  if (IsImageMask()) return 1;
  if (m_type != e_image) return m_image.bits_per_component;
  return IsJPX(m_object) ? 8 : GetWhole(m_object, N::BitsPerComponent, 1);
}

int ElementBuilderImpl::GetComponentNum() const {
  if (m_type != e_image) return m_image.components;
  const ColorSpace space(SDF::FindLive(m_object, N::ColorSpace));
  // One component suits masks and gray, which may lack a space.
  return space ? space.GetComponentNum() : 1;
}

bool ElementBuilderImpl::IsImageMask() const {
  return m_type == e_image ? GetFlag(m_object, N::ImageMask) : m_image.is_mask;
}

bool ElementBuilderImpl::IsImageInterpolate() const {
  return m_type == e_image ? GetFlag(m_object, N::Interpolate) : m_image.interpolate;
}

RenderingIntent ElementBuilderImpl::GetImageRenderingIntent() const {
  if (m_type != e_image) return m_image.intent;
  const SDF::Obj* intent = SDF::FindName(m_object, N::Intent);
  // Only images of the document fall back on the graphics state here; an inline image answers with
  // what it was given.
  return intent ? GetRenderingIntentType(intent->GetName()) : State().GetRenderingIntent();
}

}  // namespace qox::PDF
