/*
 * Gives the answers of elements that lack what they are asked for, and tells which elements paint
 * and which clip.
 */
#include "pdf/content/Element.h"

#include "base/core/Exception.h"
#include "pdf/colour/Shading.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

// Ends in an error whatever the element is, so a kind that has a form must override it.
FormXObj Element::GetFormXObj() const { QOX_REQUIRE_AS("m_element_type == e_form", false, "Not an e_form"); }

Shading Element::GetShading() const { return {}; }
ColorSpace Element::GetImageColorSpace() const { return {}; }

const Matrix2D& Element::GetTextMatrix() const {
  // Static, because the caller gets a reference that must outlast the call.
  static constexpr Matrix2D kIdentity;
  return kIdentity;
}

std::string ToUnicodeBytes(std::u16string_view text) {
  std::string bytes;
  bytes.reserve(2 * text.size());
  // U+20AC becomes the bytes 20 AC; a surrogate pair is two units and so gives four bytes.
  for (const char16_t unit : text) {
    bytes += static_cast<char>(unit >> 8);
    bytes += static_cast<char>(unit);
  }
  return bytes;
}

// The bytes are a temporary that goes after this call, so an override that keeps them must copy
// them.
void Element::SetTextData(const UString& text) { SetTextData(StringRef(ToUnicodeBytes(text.Body()))); }

SDF::Obj* Element::GetMask() const { return SDF::FindLive(GetXObject(), SDF::N::Mask); }
SDF::Obj* Element::GetSoftMask() const { return SDF::FindLive(GetXObject(), SDF::N::SMask); }

bool IsPaintingElement(const Element& element) {
  switch (element.GetType()) {
    case Element::e_path:
      return element.IsStroked() || element.IsFilled();
    case Element::e_text: {
      const uint32_t mode = element.GetGState().GetTextRenderMode();
      // Mode 3 is invisible and 7 only clips, while 4 to 6 paint and clip.
      return mode != 3 && mode < 7;
    }
    case Element::e_image:
    case Element::e_inline_image:
    case Element::e_shading:
    case Element::e_form:
      return true;
    default:
      return false;
  }
}

bool IsClippingElement(const Element& element) {
  return (element.GetType() == Element::e_path || element.GetType() == Element::e_text) && element.IsClippingPath();
}

}  // namespace qox::PDF
