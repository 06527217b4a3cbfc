// Elements that callers may change while whoever made them goes on undisturbed: a shadow answers like the element that
// it lies over, but for what was set on it.
#pragma once

#include <optional>
#include <vector>

#include "pdf/content/Element.h"
#include "pdf/content/TextMetrics.h"

namespace qox::PDF {

// A graphics state that reads another one's values through m_now and gets its own copy with the
// first change. SetSource has to come before any call that asks m_source, which starts as null.
class GStateShadow final : public GState {
public:
  // The base is constructed before m_own, so at this point it may keep the address but not read
  // the values.
  GStateShadow() noexcept : GState(m_own) {}
  void SetSource(GState& state) noexcept;

  void ResetTransform() override;  // to that of the state below
  // Clears the transform in the shadow's own copy, which it makes if need be, so the source keeps
  // its transform. ResetTransform, in contrast, makes no copy.
  void ForgetTransform() override { Change(e_transform)->transform = {}; }
  void SetCTM(const Matrix2D& ctm) override;
  // Changes are recorded by the state below.
  bool IsChanged(Attribute attribute) const override { return m_source->IsChanged(attribute); }
  // This one reaches through to the source: its list is emptied, since the shadow has none.
  void ClearChangeList() override { m_source->ClearChangeList(); }

private:
  // Makes m_own current and returns it. The attribute plays no part, because the copy is always of
  // all values.
  Values* Change(Attribute attribute) override;

  // Not owned; it has to outlive the use of the shadow.
  GState* m_source = nullptr;
  // When m_now points here, the shadow has values of its own.
  Values m_own;  // from the first change on
};

// An element that answers from its optionals where they are set and from m_source where they are
// empty. One made by the default constructor needs SetElement before its getters can be used. The
// same shadow can serve many elements in turn.
class ShadowElement final : public Element {
public:
  ShadowElement() = default;
  explicit ShadowElement(Element& source) { SetElement(source); }
  void SetElement(Element& source);  // forgets what was set

  void SetImageInterpolate(bool interpolate) { m_interpolate = interpolate; }
  // Only HasTextMatrix is affected. GetTextMatrix still returns the matrix, and SetElement also
  // takes the denial back.
  void DenyTextMatrixOnce() { m_denies_text_matrix = true; }  // the next question for one

  Type GetType() const override { return m_source->GetType(); }
  // Callers get the shadow's state, so values they set don't reach the source's. The method is
  // const but hands out a changeable state, hence the mutable member.
  GState& GetGState() const override { return m_state; }
  SDF::Obj* GetParentStructElement() const override { return m_source->GetParentStructElement(); }
  int GetStructMCID() const override { return m_source->GetStructMCID(); }
  bool IsOCVisible() const override { return m_source->IsOCVisible(); }
  int GetOperatorIndex() const override { return m_source->GetOperatorIndex(); }

  // An optional that holds false counts as set: after SetPathClip(false) the answer is false even
  // when the source is a clipping path.
  bool IsClippingPath() const override { return m_clip ? *m_clip : m_source->IsClippingPath(); }
  bool IsStroked() const override { return m_stroke ? *m_stroke : m_source->IsStroked(); }
  bool IsFilled() const override { return m_fill ? *m_fill : m_source->IsFilled(); }
  bool IsWindingFill() const override { return m_winding_fill ? *m_winding_fill : m_source->IsWindingFill(); }
  bool IsClipWindingFill() const override { return m_clip_winding ? *m_clip_winding : m_source->IsClipWindingFill(); }
  std::span<const uint8_t> GetPathTypes() const override;
  std::span<const double> GetPathPoints() const override;
  void SetPathClip(bool clip) override { m_clip = clip; }
  void SetPathStroke(bool stroke) override { m_stroke = stroke; }
  void SetPathFill(bool fill) override { m_fill = fill; }
  void SetWindingFill(bool winding) override { m_winding_fill = winding; }
  void SetClipWindingFill(bool winding) override { m_clip_winding = winding; }
  // Codes and points are copied, so the caller's arrays needn't live on. An empty span is an
  // override too and hides the source's path.
  void SetPathTypes(std::span<const uint8_t> codes) override { m_codes.emplace(codes.begin(), codes.end()); }
  void SetPathPoints(std::span<const double> points) override { m_points.emplace(points.begin(), points.end()); }

  // Here null means not set, so unlike the optionals this can't hide an object of the source.
  SDF::Obj* GetXObject() const override { return m_object ? m_object : m_source->GetXObject(); }
  void SetXObject(SDF::Obj* object) override { m_object = object; }  // null: as before
  FormXObj GetFormXObj() const override { return m_source->GetFormXObj(); }
  Shading GetShading() const override;

  // The result may point into m_text, so it is good only until SetTextData, UpdateTextMetrics or
  // SetElement.
  StringRef GetTextData() const override { return m_text ? StringRef(*m_text) : m_source->GetTextData(); }
  const Matrix2D& GetTextMatrix() const override;
  bool HasTextMatrix() const override;
  CharIterator GetCharIterator() const override;
  // Like GetCharIterator and GetCurrentPoint, this follows new text, a new adjustment or a changed
  // state only after UpdateTextMetrics.
  double GetTextLength() const override { return m_metrics ? m_metrics->length : m_source->GetTextLength(); }
  double GetPosAdjustment() const override { return m_adjustment ? *m_adjustment : m_source->GetPosAdjustment(); }
  void GetNewTextLineOffset(double& dx, double& dy) const override;
  // The start can't be overridden; UpdateTextMetrics measures from the source's start point.
  void GetStartPoint(double& x, double& y) const override { m_source->GetStartPoint(x, y); }
  void GetCurrentPoint(double& x, double& y) const override;
  using Element::SetTextData;
  // Declaring this overload would hide the others of Element, which is why the using line above
  // brings them back.
  void SetTextData(StringRef text) override;
  void SetTextMatrix(const Matrix2D& matrix) override { m_text_matrix = matrix; }
  void SetPosAdjustment(double adjustment) override { m_adjustment = adjustment; }
  void SetNewTextLineOffset(double dx, double dy) override { m_line_offset = {dx, dy}; }
  void UpdateTextMetrics() override;

  SDF::Obj* GetMCPropertyDict() const override { return m_source->GetMCPropertyDict(); }
  SDF::Obj* GetMCTag() const override { return m_source->GetMCTag(); }

  // Image data and its description can't be set here, so apart from interpolation these questions
  // go straight to the source.
  std::unique_ptr<Filters::Filter> GetImageData() const override { return m_source->GetImageData(); }
  uint64_t GetImageDataSize() const override { return m_source->GetImageDataSize(); }
  ColorSpace GetImageColorSpace() const override { return m_source->GetImageColorSpace(); }
  int GetImageWidth() const override { return m_source->GetImageWidth(); }
  int GetImageHeight() const override { return m_source->GetImageHeight(); }
  SDF::Obj* GetDecodeArray() const override { return m_source->GetDecodeArray(); }
  int GetBitsPerComponent() const override { return m_source->GetBitsPerComponent(); }
  int GetComponentNum() const override { return m_source->GetComponentNum(); }
  bool IsImageMask() const override { return m_source->IsImageMask(); }
  bool IsImageInterpolate() const override { return m_interpolate ? *m_interpolate : m_source->IsImageInterpolate(); }
  SDF::Obj* GetMask() const override { return m_source->GetMask(); }
  RenderingIntent GetImageRenderingIntent() const override { return m_source->GetImageRenderingIntent(); }

private:
  // Not owned; the getters follow it without a check, so it has to be set and alive.
  Element* m_source = nullptr;
  mutable GStateShadow m_state;
  mutable bool m_denies_text_matrix = false;
  std::optional<bool> m_clip, m_stroke, m_fill, m_winding_fill, m_clip_winding, m_interpolate;
  std::optional<std::vector<uint8_t>> m_codes;
  std::optional<std::vector<double>> m_points;
  SDF::Obj* m_object = nullptr;
  // UpdateTextMetrics fills this as well, so a value doesn't prove that SetTextData was called.
  std::optional<std::string> m_text;
  std::optional<Matrix2D> m_text_matrix;
  std::optional<double> m_adjustment;
  std::optional<Point> m_line_offset;
  // Whenever this is set, m_text is too. SetTextData empties it, so that places never meet a text
  // they weren't measured from.
  std::optional<TextMetrics> m_metrics;
};

}  // namespace qox::PDF
