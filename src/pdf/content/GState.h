// The graphics state of an element: what the operators of its content have set.
//
// GStateImpl is the state that a reader, a builder or a writer works with. It also lists which attributes were set
// since the list was last cleared, so that a writer writes only these. Copies are cheap: they share what they hold,
// until one of them changes it.
#pragma once

#include <array>
#include <iterator>
#include <memory>
#include <span>
#include <vector>

#include "base/values/ColorPt.h"
#include "base/values/Matrix2D.h"
#include "pdf/colour/ColorSpace.h"
#include "pdf/content/PatternColor.h"
#include "pdf/content/SharedPart.h"
#include "pdf/content/SoftMask.h"
#include "pdf/font/Font.h"

namespace qox::PDF {

enum class BlendMode : int32_t {
  unknown = -1,
  compatible,
  normal,
  multiply,
  screen,
  difference,
  darken,
  lighten,
  color_dodge,
  color_burn,
  exclusion,
  hard_light,
  overlay,
  soft_light,
  luminosity,
  hue,
  saturation,
  color
};
BlendMode GetBlendModeFromName(StringRef name);
const char* GetBlendModeName(BlendMode mode);  // empty for one that has none

enum class RenderingIntent : uint32_t { absolute_colorimetric, relative_colorimetric, saturation, perceptual, unknown };
RenderingIntent GetRenderingIntentType(StringRef name);
const char* GetRenderingIntentName(RenderingIntent intent);  // relative for an unknown one

class GState {
public:
  enum Attribute : uint8_t {
    e_transform,
    e_rendering_intent,
    e_stroke_cs,
    e_stroke_color,
    e_fill_cs,
    e_fill_color,
    e_line_width,
    e_line_cap,
    e_line_join,
    e_flatness,
    e_miter_limit,
    e_dash_pattern,
    e_type3_glyph_metrics,
    e_char_spacing,
    e_word_spacing,
    e_horizontal_scale,
    e_leading,
    e_font,  // with its size
    e_text_render_mode = 19,
    e_text_rise,
    e_text_knockout,
    e_text_pos_adjustment,  // a number within shown text has moved it
    e_blend_mode,
    e_fill_opacity,
    e_stroke_opacity,
    e_ais_flag,
    e_soft_mask,
    e_smoothness,
    e_auto_stroke_adjust,
    e_stroke_overprint,
    e_fill_overprint,
    e_overprint_mode,
    e_transfer_funct,
    e_black_gen_funct,
    e_ucr_funct,
    e_halftone,
    e_end,      // behind the last listed one
    e_unlisted  // what follows one that is not listed
  };

  GState& operator=(const GState&) = delete;
  virtual ~GState() = default;

  const Matrix2D& GetCTM() const noexcept { return m_now->ctm; }
  // The part of the CTM that was set since the list of changes was cleared.
  const Matrix2D& GetTransform() const noexcept { return m_now->transform; }

  const ColorSpace& GetStrokeColorSpace() const noexcept { return m_now->stroke->space; }
  const ColorPt& GetStrokeColor() const noexcept { return m_now->stroke->color; }
  const PatternColor& GetStrokePattern() const noexcept { return m_now->stroke->pattern; }
  const ColorSpace& GetFillColorSpace() const noexcept { return m_now->fill->space; }
  const ColorPt& GetFillColor() const noexcept { return m_now->fill->color; }
  const PatternColor& GetFillPattern() const noexcept { return m_now->fill->pattern; }

  double GetLineWidth() const noexcept { return m_now->line->width; }
  uint32_t GetLineCap() const noexcept { return m_now->line->cap; }
  uint32_t GetLineJoin() const noexcept { return m_now->line->join; }
  double GetMiterLimit() const noexcept { return m_now->line->miter_limit; }
  std::span<const double> GetDashes() const noexcept;
  double GetPhase() const noexcept { return m_now->line->phase; }

  double GetCharSpacing() const noexcept { return m_now->text->char_spacing; }
  double GetWordSpacing() const noexcept { return m_now->text->word_spacing; }
  double GetHorizontalScale() const noexcept { return m_now->text->horizontal_scale; }  // in percent
  double GetLeading() const noexcept { return m_now->text->leading; }
  const Font& GetFont() const noexcept { return m_now->text->font; }       // empty when there is none that can be read
  SDF::Obj* GetFontObj() const noexcept { return m_now->text->font_obj; }  // its dictionary
  double GetFontSize() const noexcept { return m_now->text->font_size; }
  uint32_t GetTextRenderMode() const noexcept { return m_now->text->render_mode; }
  double GetTextRise() const noexcept { return m_now->text->rise; }
  bool IsTextKnockout() const noexcept { return m_now->text->knockout; }

  BlendMode GetBlendMode() const noexcept { return m_now->paint->blend_mode; }
  double GetFillOpacity() const noexcept { return m_now->paint->fill_opacity; }
  double GetStrokeOpacity() const noexcept { return m_now->paint->stroke_opacity; }
  bool GetAISFlag() const noexcept { return m_now->paint->alpha_is_shape; }
  const SoftMask* GetSoftMask() const noexcept;  // null when there is none
  const Matrix2D& GetSoftMaskTransform() const noexcept { return m_now->paint->soft_mask_transform; }

  RenderingIntent GetRenderingIntent() const noexcept { return m_now->device->intent; }
  double GetFlatness() const noexcept { return m_now->device->flatness; }
  bool GetStrokeOverprint() const noexcept { return m_now->device->stroke_overprint; }
  bool GetFillOverprint() const noexcept { return m_now->device->fill_overprint; }
  int32_t GetOverprintMode() const noexcept { return m_now->device->overprint_mode; }
  bool GetAutoStrokeAdjust() const noexcept { return m_now->device->auto_stroke_adjust; }
  double GetSmoothnessTolerance() const noexcept { return m_now->device->smoothness; }
  SDF::Obj* GetTransferFunct() const noexcept { return m_now->device->transfer; }
  SDF::Obj* GetBlackGenFunct() const noexcept { return m_now->device->black_generation; }
  SDF::Obj* GetUCRFunct() const noexcept { return m_now->device->undercolor_removal; }
  SDF::Obj* GetHalftone() const noexcept { return m_now->device->halftone; }
  // The operands of "d0" (two) or "d1" (six) of a Type 3 glyph, or nothing.
  std::span<const double> GetType3GlyphMetrics() const noexcept;

  // The CTM follows the first two.
  void SetTransform(const Matrix2D& transform);
  void Concat(const Matrix2D& matrix);
  virtual void ResetTransform() = 0;   // the CTM stays
  virtual void ForgetTransform() = 0;  // the same, and no change: what was set so far is done
  virtual void SetCTM(const Matrix2D& ctm) = 0;

  // A new colour space brings its initial colour, but not into a shadow.
  void SetStrokeColorSpace(const ColorSpace& space) { SetColorSpace(false, space); }
  void SetStrokeColor(const ColorPt& color) { SetColor(false, color); }
  void SetStrokeColor(const PatternColor& pattern) { SetPattern(false, pattern); }
  void SetStrokeColor(const PatternColor& pattern, const ColorPt& color);
  void SetFillColorSpace(const ColorSpace& space) { SetColorSpace(true, space); }
  void SetFillColor(const ColorPt& color) { SetColor(true, color); }
  void SetFillColor(const PatternColor& pattern) { SetPattern(true, pattern); }
  void SetFillColor(const PatternColor& pattern, const ColorPt& color);

  void SetLineWidth(double width);
  void SetLineCap(uint32_t cap);
  void SetLineJoin(uint32_t join);
  void SetMiterLimit(double limit);
  void SetDashPattern(std::span<const double> dashes, double phase);  // nothing happens when a dash is negative

  void SetCharSpacing(double spacing);
  void SetWordSpacing(double spacing);
  void SetHorizontalScale(double percent);
  void SetLeading(double leading);
  void SetFont(const Font& font, double size);
  void SetFontObj(SDF::Obj* dictionary, double size);  // one that can't be read
  void SetTextRenderMode(uint32_t mode);
  void SetTextRise(double rise);
  void SetTextKnockout(bool knockout);

  void SetBlendMode(BlendMode mode);
  void SetFillOpacity(double opacity);
  void SetStrokeOpacity(double opacity);
  void SetAISFlag(bool alpha_is_shape);
  void SetSoftMask(const SoftMask* mask);  // null for none

  void SetRenderingIntent(RenderingIntent intent);
  void SetFlatness(double flatness);
  void SetStrokeOverprint(bool overprint);
  void SetFillOverprint(bool overprint);
  void SetOverprintMode(int32_t mode);
  void SetAutoStrokeAdjust(bool adjust);
  void SetSmoothnessTolerance(double tolerance);
  void SetTransferFunct(SDF::Obj* function);
  void SetBlackGenFunct(SDF::Obj* function);
  void SetUCRFunct(SDF::Obj* function);
  void SetHalftone(SDF::Obj* halftone);
  void SetType3GlyphMetrics(std::span<const double> metrics);  // other than two or six numbers: none

  virtual bool IsChanged(Attribute attribute) const = 0;
  virtual void ClearChangeList() = 0;
  virtual bool IsGStateImpl() const noexcept { return false; }

protected:
  struct Colors {
    Colors();  // black, in DeviceGray
    ColorSpace space;
    ColorPt color;
    PatternColor pattern;
    std::shared_ptr<SDF::Obj> space_definition;  // of a space that is defined in no document
  };
  struct Line {
    double width = 1, miter_limit = 10, phase = 0;
    uint32_t cap = 0, join = 0;
    std::shared_ptr<const std::vector<double>> dashes;
  };
  struct Text {
    double char_spacing = 0, word_spacing = 0, horizontal_scale = 100, leading = 0, font_size = 0, rise = 0;
    SDF::Obj* font_obj = nullptr;
    Font font;
    uint32_t render_mode = 0;
    bool knockout = true;
  };
  struct Paint {
    BlendMode blend_mode = BlendMode::normal;
    double fill_opacity = 1, stroke_opacity = 1;
    bool alpha_is_shape = false;
    SoftMask soft_mask;
    Matrix2D soft_mask_transform = Matrix2D::ZeroMatrix();
  };
  struct Device {
    RenderingIntent intent = RenderingIntent::relative_colorimetric;
    int32_t overprint_mode = 0;
    double flatness = 1, smoothness = 0.1;
    bool stroke_overprint = false, fill_overprint = false, auto_stroke_adjust = false;
    SDF::Obj *transfer = nullptr, *black_generation = nullptr, *undercolor_removal = nullptr, *halftone = nullptr;
    std::array<double, 6> type3_metrics{};
    uint32_t type3_metrics_count = 0;
  };
  struct Values {
    Matrix2D ctm, transform;
    SharedPart<Colors> stroke, fill;
    SharedPart<Line> line;
    SharedPart<Text> text;
    SharedPart<Paint> paint;
    SharedPart<Device> device;
  };

  explicit GState(const Values& now) noexcept : m_now(&now) {}
  // Called before an attribute changes. The values to change, or null when this attribute is locked.
  virtual Values* Change(Attribute attribute) = 0;

  const Values* m_now;

private:
  friend class GStateImpl;
  friend class GStateShadow;
  void SetColorSpace(bool fill, const ColorSpace& space);
  void SetColor(bool fill, const ColorPt& color);
  void SetPattern(bool fill, const PatternColor& pattern);
};

// Attributes in a list through a table of links: the most recently added one comes first.
class ChangeList {
public:
  ChangeList() noexcept { Clear(); }
  bool Contains(GState::Attribute attribute) const noexcept { return m_next[attribute] != GState::e_unlisted; }
  void Add(GState::Attribute attribute) noexcept;
  void Clear() noexcept;

  class Iterator {
  public:
    using iterator_category = std::forward_iterator_tag;
    using value_type = GState::Attribute;
    using difference_type = ptrdiff_t;
    using pointer = const GState::Attribute*;
    using reference = GState::Attribute;

    Iterator() noexcept = default;
    GState::Attribute operator*() const noexcept { return m_at; }
    Iterator& operator++() noexcept {
      m_at = m_next[m_at];
      return *this;
    }
    Iterator operator++(int) noexcept {
      const Iterator before = *this;
      ++*this;
      return before;
    }
    friend bool operator==(const Iterator&, const Iterator&) noexcept = default;

  private:
    friend class ChangeList;
    Iterator(const GState::Attribute* next, GState::Attribute at) noexcept : m_next(next), m_at(at) {}
    const GState::Attribute* m_next = nullptr;
    GState::Attribute m_at = GState::e_transform;
  };
  Iterator begin() const noexcept { return {m_next, m_head}; }
  Iterator end() const noexcept { return {m_next, GState::e_end}; }

private:
  GState::Attribute m_next[GState::e_end];
  GState::Attribute m_head;
};

class GStateImpl final : public GState {
public:
  GStateImpl() noexcept : GState(m_own) {}
  GStateImpl(const GStateImpl& other) noexcept;
  explicit GStateImpl(const GState& other) noexcept;
  GStateImpl& operator=(const GStateImpl& other) noexcept;

  void ResetTransform() override;
  void SetCTM(const Matrix2D& ctm) override { m_own.ctm = ctm; }
  bool IsChanged(Attribute attribute) const override { return m_changes.Contains(attribute); }
  void ClearChangeList() override;
  bool IsGStateImpl() const noexcept override { return true; }

  const ChangeList& GetChanges() const noexcept { return m_changes; }
  void MarkChanged(Attribute attribute) noexcept { m_changes.Add(attribute); }
  void ForgetTransform() noexcept override { m_own.transform = {}; }
  // Becomes the later state, with the changes of both.
  void MergeChanges(const GStateImpl& later);
  // From then on, operators don't change colours: the glyph has none of its own.
  void LockColors() noexcept { m_colors_locked = true; }
  void SetSoftMask(const SoftMask* mask, const Matrix2D& transform);
  void SetColorSpace(bool fill, const ColorSpace& space, std::shared_ptr<SDF::Obj> definition);
  using GState::SetSoftMask;

private:
  Values* Change(Attribute attribute) override;

  Values m_own;
  ChangeList m_changes;
  bool m_colors_locked = false;
};

}  // namespace qox::PDF
