// An element: one unit of what a page shows, such as a path, a run of text or an image.
//
// Readers and builders fill one object again and again: an element is good until the next call to whoever made it.
// Asked for what its kind doesn't have, an element answers with nothing: null, zero, an empty range.
#pragma once

#include <span>

#include "base/text/UString.h"
#include "base/values/Rect.h"
#include "graphics/vector/PathCodes.h"
#include "pdf/content/FormXObj.h"
#include "pdf/content/GState.h"
#include "pdf/content/ImageBase.h"
#include "pdf/content/TextIterator.h"

namespace qox::PDF {

class Element : public ImageBase {
public:
  enum Type : uint32_t {
    e_null,
    e_path,
    e_text_begin,
    e_text,
    e_text_new_line,
    e_text_end,
    e_image,
    e_inline_image,
    e_shading,
    e_form,
    e_group_begin,  // saves the graphics state
    e_group_end,    // restores it
    e_marked_content_begin,
    e_marked_content_end,
    e_marked_content_point
  };

  // Every kind
  virtual Type GetType() const = 0;
  virtual GState& GetGState() const = 0;  // of whoever made the element: changes hold for the next elements, too
  virtual const Matrix2D& GetCTM() const { return GetGState().GetCTM(); }
  bool GetBBox(Rect& box) const;
  virtual SDF::Obj* GetParentStructElement() const { return nullptr; }
  virtual int GetStructMCID() const { return -1; }
  virtual bool IsOCVisible() const { return true; }
  virtual int GetOperatorIndex() const { return 0; }  // of the operator that completed it, counted on its page

  // What a path, or text, is for
  virtual bool IsClippingPath() const { return false; }
  virtual bool IsStroked() const { return false; }
  virtual bool IsFilled() const { return false; }
  virtual bool IsWindingFill() const { return true; }  // else even-odd
  virtual bool IsClipWindingFill() const { return true; }

  // Paths
  virtual std::span<const uint8_t> GetPathTypes() const { return {}; }  // see PathCode
  virtual std::span<const double> GetPathPoints() const { return {}; }
  virtual void SetPathClip(bool) {}
  virtual void SetPathStroke(bool) {}
  virtual void SetPathFill(bool) {}
  virtual void SetWindingFill(bool) {}
  virtual void SetClipWindingFill(bool) {}
  virtual void SetPathTypes(std::span<const uint8_t>) {}
  virtual void SetPathPoints(std::span<const double>) {}

  // Images, forms and shadings
  virtual SDF::Obj* GetXObject() const { return nullptr; }  // null for an inline image, too
  virtual void SetXObject(SDF::Obj*) {}
  virtual FormXObj GetFormXObj() const;  // an error for other elements than forms
  virtual Shading GetShading() const;

  // Text
  virtual StringRef GetTextData() const { return {}; }
  UString GetTextString() const;
  virtual const Matrix2D& GetTextMatrix() const;
  virtual bool HasTextMatrix() const { return false; }  // it was set for this element
  virtual CharIterator GetCharIterator() const { return {}; }
  CharIterator GetCharIteratorEnd() const { return {}; }
  virtual double GetTextLength() const { return 0; }
  virtual double GetPosAdjustment() const { return 0; }  // in front of the text, in thousandths of the font size
  virtual const Point* GetTextArrayOffset() const { return nullptr; }
  virtual SDF::Obj* GetTextArrayString() const { return nullptr; }
  virtual void GetNewTextLineOffset(double& /*dx*/, double& /*dy*/) const {}
  // The pen before the text and behind it. Of a path: where its last part begins, and its end.
  virtual void GetStartPoint(double& /*x*/, double& /*y*/) const {}
  virtual void GetCurrentPoint(double& /*x*/, double& /*y*/) const {}
  virtual void SetTextData(StringRef) {}  // call UpdateTextMetrics before you ask for characters
  void SetTextData(const UString& text);  // two bytes a unit
  virtual void SetTextMatrix(const Matrix2D&) {}
  virtual void SetPosAdjustment(double) {}
  virtual void SetNewTextLineOffset(double /*dx*/, double /*dy*/) {}
  virtual void SetPendingAdjustment(double) {}  // for the next text
  virtual void UpdateTextMetrics() {}
  // Text that is shown in pieces is a run of elements: the next call makes this one the next of them.
  virtual bool IsTextArrayRun() const { return false; }
  virtual bool NextTextArrayRun() { return false; }

  // Marked content
  virtual SDF::Obj* GetMCPropertyDict() const { return nullptr; }
  virtual SDF::Obj* GetMCTag() const { return nullptr; }  // a name

  // Images
  std::unique_ptr<Filters::Filter> GetImageData() const override { return nullptr; }
  uint64_t GetImageDataSize() const override { return 0; }
  ColorSpace GetImageColorSpace() const override;
  int GetImageWidth() const override { return 0; }
  int GetImageHeight() const override { return 0; }
  SDF::Obj* GetDecodeArray() const override { return nullptr; }
  int GetBitsPerComponent() const override { return 0; }
  int GetComponentNum() const override { return 0; }
  bool IsImageMask() const override { return false; }
  bool IsImageInterpolate() const override { return false; }
  SDF::Obj* GetMask() const override;
  SDF::Obj* GetSoftMask() const override;
  SDF::Obj* GetSDFObj() const override { return GetXObject(); }
  RenderingIntent GetImageRenderingIntent() const override { return RenderingIntent::absolute_colorimetric; }
};

// Each unit as two bytes, the high one first.
std::string ToUnicodeBytes(std::u16string_view text);

bool IsPaintingElement(const Element& element);
bool IsClippingElement(const Element& element);

}  // namespace qox::PDF
