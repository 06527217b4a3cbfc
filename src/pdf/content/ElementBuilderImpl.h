// The element that readers and builders fill: its operations are what the operators of content mean.
//
// Prepare begins the next element. What is then called either completes it, see IsReady, or only changes the state or
// the path that later elements have. A path that is being built survives the elements that come in between.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "pdf/content/Element.h"
#include "pdf/content/GStateStack.h"
#include "pdf/content/TextMetrics.h"

namespace qox::inline Geometry {
class BezierArc;
}

namespace qox::PDF {

enum class DeviceSpace : uint8_t { gray, rgb, cmyk };

struct InlineImage {
  int width = 0, height = 0;
  int bits_per_component = 0, components = 0;
  SDF::ObjHolder space;             // as it was written
  SDF::Obj* found_space = nullptr;  // what its name stands for
  SDF::ObjHolder decode;
  bool is_mask = false, interpolate = false;
  RenderingIntent intent = RenderingIntent::unknown;
  std::vector<unsigned char> samples;
};

class ElementBuilderImpl final : public Element {
public:
  ElementBuilderImpl();
  ElementBuilderImpl(const ElementBuilderImpl&) = delete;

  // A new start, with a copy of the state.
  void Reset(const GStateImpl& state = {});
  void Prepare();
  bool IsReady() const noexcept { return m_ready; }

  // Set by readers
  bool is_oc_visible = true;
  int operator_index = 0;
  SDF::Obj* struct_parents = nullptr;  // the elements of the logical structure by marked content, or null

  GStateImpl& State() const noexcept { return m_states.Top(); }
  void SaveState();     // "q"
  void RestoreState();  // "Q"; no element when nothing was saved
  void ConcatTransform(const Matrix2D& matrix);
  void ApplyExtGState(SDF::Obj& dictionary);

  // Colours. Spaces of the device are replaced by the default ones that the page has for them.
  void SetDefaultColorSpace(DeviceSpace device, const ColorSpace& space);
  const ColorSpace& GetDeviceSpace(DeviceSpace device) const noexcept { return m_device_spaces[size_t(device)]; }
  PatternColor MapToDefault(PatternColor pattern) const;  // the space of a shading
  void SetDeviceColor(bool fill, DeviceSpace device, const ColorPt& color);
  void SetColorSpace(bool fill, const ColorSpace& space, std::shared_ptr<SDF::Obj> definition = nullptr);

  // Paths
  void MoveTo(double x, double y);
  void LineTo(double x, double y);
  void CurveTo(double x1, double y1, double x2, double y2, double x3, double y3);
  void CurveToV(double x2, double y2, double x3, double y3) { CurveTo(m_path_end.x, m_path_end.y, x2, y2, x3, y3); }
  void CurveToY(double x1, double y1, double x3, double y3) { CurveTo(x1, y1, x3, y3, x3, y3); }
  void Rect(double x, double y, double width, double height);
  void ClosePath();
  void Ellipse(double center_x, double center_y, double radius_x, double radius_y);
  // A part of the ellipse that fills the rectangle; angles are in degrees.
  void ArcTo(double x, double y, double width, double height, double start, double extent);
  // An arc to a point, as SVG describes it; the rotation is in radians.
  void ArcTo(double radius_x, double radius_y, double rotation, bool large_arc, bool sweep, double x, double y);
  void Clip(bool winding);  // the path still waits for what else it is for
  void PaintPath(bool fill, bool stroke, bool winding);
  void EndPath();  // "n"
  void CompletePath() noexcept { m_ready = true; }

  // Text
  bool IsInText() const noexcept { return m_in_text; }
  void BeginText();
  void EndText();
  void SetFont(const Font& font, double size);
  void SetFontObj(SDF::Obj* dictionary, double size);
  void MoveTextTo(const Matrix2D& matrix);  // "Tm"
  void NewLine(double dx, double dy);
  void NewLine() { NewLine(0, -State().GetLeading()); }
  void ShowText(SDF::ObjHolder string);
  void ShowTextOnNewLine(SDF::ObjHolder string);  // two elements
  // One element for each string. Shaped text knows its length.
  void ShowTextArray(SDF::ObjHolder array, double length = 0);

  // Others
  void ShowImage(InlineImage image);
  void ShowShading(SDF::Obj& shading);
  void ShowXObject(SDF::Obj& object);      // no element for one that is neither an image nor a form
  void CompleteXObject(SDF::Obj& object);  // the same; one that doesn't say what it is learns it
  // The properties are the element's, or `owned_properties` are, or there are none.
  void BeginMarkedContent(SDF::ObjHolder tag, SDF::Obj* properties, SDF::ObjHolder owned_properties);
  void MarkPoint(SDF::ObjHolder tag, SDF::Obj* properties, SDF::ObjHolder owned_properties);
  void EndMarkedContent();

  // Element
  Type GetType() const override { return m_type; }
  GState& GetGState() const override { return State(); }
  SDF::Obj* GetParentStructElement() const override;
  int GetStructMCID() const override;
  bool IsOCVisible() const override { return is_oc_visible; }
  int GetOperatorIndex() const override { return operator_index; }

  bool IsClippingPath() const override;
  bool IsStroked() const override;
  bool IsFilled() const override;
  bool IsWindingFill() const override { return m_winding_fill; }
  bool IsClipWindingFill() const override { return m_clip_winding; }

  std::span<const uint8_t> GetPathTypes() const override;
  std::span<const double> GetPathPoints() const override;
  void SetPathClip(bool clip) override { m_clip = clip; }
  void SetPathStroke(bool stroke) override { m_stroke = stroke; }
  void SetPathFill(bool fill) override { m_fill = fill; }
  void SetWindingFill(bool winding) override { m_winding_fill = winding; }
  void SetClipWindingFill(bool winding) override { m_clip_winding = winding; }
  void SetPathTypes(std::span<const uint8_t> codes) override { m_codes.assign(codes.begin(), codes.end()); }
  void SetPathPoints(std::span<const double> points) override { m_points.assign(points.begin(), points.end()); }

  SDF::Obj* GetXObject() const override {
    return m_type == e_image || m_type == e_shading || m_type == e_form ? m_object : nullptr;
  }
  void SetXObject(SDF::Obj* object) override;
  FormXObj GetFormXObj() const override;
  Shading GetShading() const override;

  StringRef GetTextData() const override { return m_text_data; }
  const Matrix2D& GetTextMatrix() const override { return m_text_matrix; }
  bool HasTextMatrix() const override { return m_has_text_matrix; }
  CharIterator GetCharIterator() const override { return {m_metrics.places, m_metrics.code_sizes, m_text_data}; }
  double GetTextLength() const override { return m_shaped_length > 0 ? m_shaped_length : m_metrics.length; }
  double GetPosAdjustment() const override { return m_pos_adjustment; }
  const Point* GetTextArrayOffset() const override { return m_has_offset ? &m_offset : nullptr; }
  SDF::Obj* GetTextArrayString() const override { return m_has_offset ? m_offset_string : nullptr; }
  void GetNewTextLineOffset(double& dx, double& dy) const override { dx = m_line_offset.x, dy = m_line_offset.y; }
  void GetStartPoint(double& x, double& y) const override;
  void GetCurrentPoint(double& x, double& y) const override;
  using Element::SetTextData;
  void SetTextData(StringRef text) override;
  void SetTextMatrix(const Matrix2D& matrix) override;
  void SetPosAdjustment(double adjustment) override { m_pos_adjustment = adjustment; }
  void SetNewTextLineOffset(double dx, double dy) override { m_line_offset = {dx, dy}; }
  void SetPendingAdjustment(double adjustment) override { m_pending_adjustment = adjustment; }
  bool IsTextArrayRun() const override { return m_type == e_text && m_ready && m_is_array; }
  bool NextTextArrayRun() override;
  void UpdateTextMetrics() override;

  SDF::Obj* GetMCPropertyDict() const override { return m_properties; }
  SDF::Obj* GetMCTag() const override { return m_tag.get(); }

  std::unique_ptr<Filters::Filter> GetImageData() const override;
  uint64_t GetImageDataSize() const override;
  ColorSpace GetImageColorSpace() const override;
  int GetImageWidth() const override;
  int GetImageHeight() const override;
  SDF::Obj* GetDecodeArray() const override;
  int GetBitsPerComponent() const override;
  int GetComponentNum() const override;
  bool IsImageMask() const override;
  bool IsImageInterpolate() const override;
  RenderingIntent GetImageRenderingIntent() const override;

private:
  void Complete(Type type) noexcept { m_type = type, m_ready = true; }
  ColorSpace MapToDefault(const ColorSpace& space) const;

  void StartPath();
  void Append(PathCode code, std::initializer_list<double> points);
  void AppendArc(const BezierArc& arc, bool moves);

  void RescaleAdjustment(double new_size);
  void StartText(SDF::ObjHolder text);
  void StartRun(StringRef text);
  bool StartNextRun();
  void TakeOffset(const SDF::Obj& item);
  void MoveLineTo(Point place);
  void MarkContent(Type type, SDF::ObjHolder tag, SDF::Obj* properties, SDF::ObjHolder owned_properties);
  void ForgetMark();

  GStateStack m_states;
  Type m_type = e_null;
  bool m_ready = false;

  ColorSpace m_device_spaces[3];  // or what the page has for them
  bool m_has_defaults = false;

  std::vector<uint8_t> m_codes;
  std::vector<double> m_points;
  Point m_path_start{}, m_path_end{};
  bool m_clip = false, m_stroke = false, m_fill = false, m_winding_fill = false, m_clip_winding = false;

  // Places are relative to the text matrix.
  bool m_in_text = false;
  Matrix2D m_text_matrix;
  bool m_has_text_matrix = false;
  Point m_line{};            // where the line begins
  Point m_line_offset{};     // from the line before
  Point m_start{}, m_pen{};  // before and behind the run
  SDF::ObjHolder m_text;     // what is shown: a string or an array
  size_t m_next_item = 0;    // of the array
  bool m_is_array = false;
  double m_shaped_length = 0;
  bool m_shows_on_new_line = false;  // the text comes with the next element
  StringRef m_text_data;
  std::string m_whole_codes;  // the text, when it ends inside a code
  TextMetrics m_metrics;
  double m_pos_adjustment = 0;
  double m_trailing_adjustment = 0;  // what an array has behind its last string
  double m_pending_adjustment = 0;
  bool m_has_offset = false;
  Point m_offset{};
  SDF::Obj* m_offset_string = nullptr;

  SDF::Obj* m_object = nullptr;  // image, form or shading
  InlineImage m_image;
  SDF::ObjHolder m_tag;
  SDF::Obj* m_properties = nullptr;
  SDF::ObjHolder m_owned_properties;
};

}  // namespace qox::PDF
