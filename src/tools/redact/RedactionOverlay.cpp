/*
 * Covers the redacted places of a page with coloured boxes and texts. The areas are first turned
 * into the space of the displayed page, where all drawing happens. With positive areas alone, each
 * gets a box. As soon as there is a negative area, which is one that stays, everything outside
 * such areas is covered, and positive ones get boxes only where they meet them. Draw ends the
 * writer that the constructor began, so an Overlay serves for one call.
 */
#include "tools/redact/RedactionOverlay.h"

#include <algorithm>
#include <cmath>

#include "annots/text/AppearanceText.h"
#include "pdf/content/ElementBuilder.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

using Fill = PolygonBooleanOp::Fill;
using Operation = PolygonBooleanOp::Operation;

constexpr double kBorder = 0.8;

// Under the non-zero rule a place that two boxes of the same direction cover is still inside, so
// overlapping areas count as one. The even-odd rule would make a hole there.
PathStorage Subtract(PathStorage area, PathStorage other) {
  PolygonBooleanOp rest(area, other, Operation::a_minus_b, Fill::non_zero, Fill::non_zero);
  PathStorage result;
  result.ConcatPath(rest);
  return result;
}

PathStorage ToPath(const Rect& r) {
  PathStorage path;
  AddQuad(ToQuad(r, {}), path);
  return path;
}

// Works on the page as it is displayed, so that text always stands upright.
class Overlay {
public:
  Overlay(const Page& page, const Regions& regions, const Redactor::Appearance& look)
      : m_doc(page.GetSDFObj()->RequireDoc()), m_look(look), m_to_display(page.GetDefaultMatrix()) {
    for (const Redactor::Redaction& redaction : regions.GetPositive()) m_positive.push_back(ToDisplay(redaction));
    for (const Redactor::Redaction& redaction : regions.GetNegative()) m_negative.push_back(ToDisplay(redaction));
    m_page = Rect(0, 0, page.GetPageWidth(), page.GetPageHeight());
    m_out.Begin(page, ContentPlacement::overlay);
  }

  void Draw(const std::vector<Quad>& removed) {
    m_out.WriteElement(m_builder.CreateGroupBegin());
    if (m_negative.empty()) {
      for (const Redactor::Redaction& redaction : m_positive) DrawBox(redaction.rect, redaction.text);
    } else {
      DrawOutside(removed);
      // Before the clip below, which would cut the strips away, since they lie outside the areas
      // that stay.
      for (const Redactor::Redaction& redaction : m_negative) DrawStrip(redaction);
      const PathStorage inside = MakeArea(m_negative);
      WritePath(inside, {.clips = true, .has_border = m_look.border});
      for (const Redactor::Redaction& redaction : m_positive) {
        // An area that crosses two that stay gets a box with its text in each: x from 0 to 100
        // over 0 to 40 and 60 to 100 gives two boxes, each 40 wide.
        for (const Redactor::Redaction& other : m_negative) {
          if (Rect both; both.IntersectRect(redaction.rect, other.rect)) DrawBox(both, redaction.text);
        }
      }
    }
    m_out.WriteElement(m_builder.CreateGroupEnd());
    m_out.End();
  }

private:
  struct Paint {
    // Null leaves the path unfilled, so that it only clips or gets a border.
    const ColorPt* color = nullptr;
    bool clips = false, has_border = false;
  };

  Redactor::Redaction ToDisplay(Redactor::Redaction redaction) const {
    redaction.rect = redaction.rect.Transform(m_to_display);
    return redaction;
  }

  void WritePath(const PathStorage& path, const Paint& paint) {
    const PathParts parts = ToParts(path);
    Element& element = m_builder.CreatePath(parts.points, parts.codes);
    element.SetPathFill(paint.color);
    element.SetPathStroke(paint.has_border);
    // Holds for what is written later, up to the end of the group, so whoever clips opens a group
    // first.
    element.SetPathClip(paint.clips);
    GState& state = element.GetGState();
    if (paint.color) {
      state.SetFillColorSpace(ColorSpace::CreateDeviceRGB());
      state.SetFillColor(*paint.color);
    }
    if (paint.has_border) {
      state.SetStrokeColorSpace(ColorSpace::CreateDeviceRGB());
      state.SetStrokeColor(ColorPt(0, 0, 0));
      state.SetLineWidth(kBorder);
    }
    m_out.WriteElement(element);
  }

  void DrawOutside(const std::vector<Quad>& removed) {
    constexpr double kMargin = 100;
    Rect all = m_page;
    all.Inflate(kMargin, kMargin);
    WritePath(Subtract(ToPath(all), MakeArea(m_negative)), {.color = &m_look.negative_overlay_color});
    if (!m_look.show_redacted_content_regions || removed.empty()) return;
    PathStorage places;
    // These quads are still in the page's own space, unlike the areas.
    for (const Quad& quad : removed) AddQuad(ToQuad(BoxOf(quad).Transform(m_to_display), {}), places);
    WritePath(Subtract(std::move(places), MakeArea(m_negative)), {.color = &m_look.redacted_content_color});
  }

  void DrawBox(const Rect& box, const UString& text) {
    m_out.WriteElement(m_builder.CreateGroupBegin());
    WritePath(ToPath(box), {.color = &m_look.positive_overlay_color, .clips = true, .has_border = m_look.border});
    DrawText(text, box, m_look.vert_text_alignment);
    m_out.WriteElement(m_builder.CreateGroupEnd());
  }

  // The text of an area that stays stands beside it, on white.
  void DrawStrip(const Redactor::Redaction& redaction) {
    if (!m_look.use_overlay_text || redaction.text.Empty()) return;
    // For a size of 12 the strip is 16 high. Beside an area from y 100 to 120 it goes from 120 to
    // 136 when above, else from 84 to 100.
    const double height = m_look.max_font_size + 4;
    const Rect& r = redaction.rect;
    const bool is_above = m_look.vert_text_alignment > 0;
    const Rect strip = is_above ? Rect(r.x1, r.y2, r.x2, r.y2 + height) : Rect(r.x1, r.y1 - height, r.x2, r.y1);
    const ColorPt white(1, 1, 1);
    m_out.WriteElement(m_builder.CreateGroupBegin());
    WritePath(Subtract(ToPath(strip), MakeArea(m_negative)), {.color = &white, .clips = true});
    // The sign is turned so that the text stands next to its area: at the bottom of a strip above,
    // at the top of one below. Zero stays in the middle.
    DrawText(redaction.text, strip, -m_look.vert_text_alignment);
    m_out.WriteElement(m_builder.CreateGroupEnd());
  }

  void DrawText(const UString& text, Rect box, int32_t vertical) {
    if (!m_look.use_overlay_text || text.Empty()) return;
    const Font font = m_look.font ? m_look.font : FindTextFont(m_doc, "Helvetica", text);
    constexpr double kMargin = 1;
    box = Rect(box.x1 + kMargin, box.y1 + kMargin, box.x2 - kMargin, box.y2 - kMargin);
    const auto [least, most] = std::minmax(m_look.min_font_size, m_look.max_font_size);
    double size = most;
    if (!m_look.wrap_overlay_text && least < most) {
      // Measured at size 1, so the quotients are the largest sizes that fit. An inner box of 100
      // by 20 and an extent of 8 by 1.25 give 12.5 and 16, so 12.5 is taken if the limits allow
      // it. The 1e-6 is for text without width.
      const TextExtent extent = MeasureText(text, font, 1);
      size = std::clamp(std::min((box.x2 - box.x1) / std::max(extent.width, 1e-6), (box.y2 - box.y1) / extent.height),
                        least, most);
    }
    // A line that is too long goes on beyond the box, where the clip cuts it.
    const TextExtent extent = MeasureText(text, font, size);
    if (!m_look.wrap_overlay_text) box.x2 = std::max(box.x2, box.x1 + extent.width + 1);
    const double free = std::max(
        box.y2 - box.y1 - (m_look.wrap_overlay_text ? GetWrappedHeight(text, font, size, box) : extent.height), 0.0);
    // y2 is the upper edge, from which the text goes down. With 8 free it drops by 0, 4 or 8. Text
    // that is too high has nothing free and starts at the top, so its first lines show.
    box.y2 -= vertical > 0 ? 0 : vertical == 0 ? free / 2 : free;
    const int align = m_look.horiz_text_alignment < 0 ? 0 : m_look.horiz_text_alignment == 0 ? 1 : 2;
    m_out.WriteElement(m_builder.CreateTextBegin());
    GState& state = m_builder.Path().State();
    state.SetFillColorSpace(ColorSpace::CreateDeviceRGB());
    state.SetFillColor(m_look.text_color);
    WriteText(text, {box, font, size, align}, m_builder, m_out);
    m_out.WriteElement(m_builder.CreateTextEnd());
  }

  // By writing it to nowhere
  double GetWrappedHeight(const UString& text, const Font& font, double size, const Rect& box) {
    // Separate from m_builder and m_out, so that the page gets nothing of this trial.
    ElementBuilder builder;
    ElementWriter nowhere;
    nowhere.Begin(m_doc);
    nowhere.WriteElement(builder.CreateTextBegin());
    return box.y2 - WriteText(text, {box, font, size, 0}, builder, nowhere).bottom;
  }

  SDF::Document& m_doc;
  const Redactor::Appearance& m_look;
  Matrix2D m_to_display;
  std::vector<Redactor::Redaction> m_positive, m_negative;
  Rect m_page;
  ElementBuilder m_builder;
  ElementWriter m_out;
};

}  // namespace

void DrawRedactionOverlay(const Page& page, const Regions& regions, const std::vector<Quad>& removed,
                          const Redactor::Appearance& appearance) {
  Overlay(page, regions, appearance).Draw(removed);
}

}  // namespace qox::PDF
