/*
 * Makes elements for callers who write content, one at a time and all in the same object. A
 * creating method has the builder prepare itself, then passes on what the new element consists of
 * and returns the builder as an Element, so the element of the call before is gone. The graphics
 * state lives in the builder too, and groups save and restore it. Text runs with a font of their
 * own need a text begin first.
 */
#include "pdf/content/ElementBuilder.h"

#include "base/core/Exception.h"

namespace qox::PDF {
namespace {

constexpr char kNoTextBegin[] = "Text needs a beginning: create a text begin element first";
constexpr char kFinishedFont[] =
    "The font is gone: a save has embedded the letters that were used until then. Create it again for more text";

ElementBuilderImpl& ToBuilder(Element& element) {
  // Callers hold a plain Element; one that is of another class than ElementBuilderImpl cannot be
  // filled and is refused.
  auto* const m_builder = dynamic_cast<ElementBuilderImpl*>(&element);
  QOX_REQUIRE_AS("m_builder", m_builder, "Cannot use existing Element");
  return *m_builder;
}

SDF::ObjHolder MakeName(StringRef text) { return SDF::ObjHolder(new SDF::Name(text)); }

}  // namespace

ElementBuilder::ElementBuilder(Element& element) : m_builder(ToBuilder(element)) {}

// Works on a copy, so the caller's state keeps its own CTM when another one is given. Without a
// state, a default one is the start.
void ElementBuilder::Reset(const GState* state, const Matrix2D* ctm) {
  GStateImpl first = state ? GStateImpl(*state) : GStateImpl();
  if (ctm) first.SetCTM(*ctm);
  m_builder.Reset(first);
}

Element& ElementBuilder::CreateGroupBegin() {
  m_builder.Prepare();
  m_builder.SaveState();
  return m_builder;
}

Element& ElementBuilder::CreateGroupEnd() {
  m_builder.Prepare();
  m_builder.RestoreState();
  return m_builder;
}

Element& ElementBuilder::CreateShading(SDF::Obj& shading) {
  m_builder.Prepare();
  m_builder.ShowShading(shading);
  return m_builder;
}

Element& ElementBuilder::CreateImage(SDF::Obj& image) {
  m_builder.Prepare();
  m_builder.CompleteXObject(image);
  return m_builder;
}

Element& ElementBuilder::CreateImage(SDF::Obj& image, const Matrix2D& matrix) {
  m_builder.Prepare();
  m_builder.ConcatTransform(matrix);
  m_builder.CompleteXObject(image);
  return m_builder;
}

Element& ElementBuilder::CreateImage(SDF::Obj& image, double x, double y, double width, double height) {
  // The matrix stretches the unit square of the image: 200 by 100 at (50, 60) takes its corner (1,
  // 1) to (250, 160).
  return CreateImage(image, {width, 0, 0, height, x, y});
}

// The arrays have to match: a move or a line takes two numbers from the points, a rectangle four.
Element& ElementBuilder::CreatePath(std::span<const double> points, std::span<const uint8_t> codes) {
  m_builder.Prepare();
  m_builder.MoveTo(0, 0);
  m_builder.SetPathPoints(points);
  m_builder.SetPathTypes(codes);
  return PathEnd();
}

Element& ElementBuilder::CreateRect(double x, double y, double width, double height) {
  m_builder.Prepare();
  m_builder.Rect(x, y, width, height);
  return PathEnd();
}

Element& ElementBuilder::CreateEllipse(double center_x, double center_y, double radius_x, double radius_y) {
  m_builder.Prepare();
  // The arc starts at angle 0, which is the rightmost point, and is described by the box around
  // the ellipse. For centre (50, 40) and radii 20 and 10, it starts at (70, 40) in a box at (30,
  // 30) of 40 by 20.
  m_builder.MoveTo(center_x + radius_x, center_y);
  m_builder.ArcTo(center_x - radius_x, center_y - radius_y, 2 * radius_x, 2 * radius_y, 0, 360);
  m_builder.ClosePath();
  return PathEnd();
}

// The common last step of the path methods, which have called Prepare and added their points
// before.
Element& ElementBuilder::PathEnd() {
  m_builder.CompletePath();
  return m_builder;
}

Element& ElementBuilder::CreateTextBegin() {
  m_builder.Prepare();
  m_builder.BeginText();
  return m_builder;
}

Element& ElementBuilder::CreateTextBegin(const Font& font, double size) {
  // Checked before anything is begun, so that a refused font leaves the builder as it was.
  QOX_REQUIRE_AS("font", font, kFinishedFont);
  CreateTextBegin();
  m_builder.SetFont(font, size);
  return m_builder;
}

Element& ElementBuilder::CreateTextEnd() {
  m_builder.Prepare();
  m_builder.EndText();
  return m_builder;
}

Element& ElementBuilder::CreateTextRun(StringRef text) {
  m_builder.Prepare();
  // The beginning is demanded once the state has a font; without one, the run is let through.
  QOX_REQUIRE(m_builder.IsInText() || !m_builder.State().GetFontObj(), kNoTextBegin);
  m_builder.ShowText(SDF::ObjHolder(new SDF::Str(text)));
  return m_builder;
}

Element& ElementBuilder::CreateTextRun(StringRef text, const Font& font, double size) {
  QOX_REQUIRE_AS("font", font, kFinishedFont);
  // Both checks stand before Prepare, so a refused call leaves the last element in place.
  QOX_REQUIRE(m_builder.IsInText(), kNoTextBegin);
  m_builder.Prepare();
  m_builder.SetFont(font, size);
  m_builder.ShowText(SDF::ObjHolder(new SDF::Str(text)));
  return m_builder;
}

Element& ElementBuilder::CreateUnicodeTextRun(std::u16string_view text) { return CreateTextRun(ToUnicodeBytes(text)); }

// Simple fonts have codes of their own.
Element& ElementBuilder::CreateTextRunFromUString(const UString& text, const Font& font) {
  // Other than simple fonts get two bytes for each unit. The font serves only to choose the codes:
  // the run is shown in the font of the state, so this should be the same one.
  if (!font.IsSimple()) return CreateUnicodeTextRun(text.Body());
  const bool has_unit_codes = font.GetStandardType1FontType() == Font::e_zapf_dingbats;
  std::string codes;
  for (const char16_t unit : text.Body()) {
    uint32_t code = unit;
    // A unit that the font has no code for becomes 0 and is not dropped, so there is one byte for
    // each unit.
    if (!has_unit_codes && !font.MapToCharcode(unit, code)) code = 0;
    codes += static_cast<char>(code);
  }
  return CreateTextRun(codes);
}

Element& ElementBuilder::AppendGlyphPath(uint32_t code, Point place, const Matrix2D& matrix) {
  const GState& state = m_builder.State();
  const Font& font = state.GetFont();
  // From units of the font to those of the page: size 12 with 1000 units per em gives 0.012, and a
  // horizontal scale of 50 makes that 0.006 across. The minus below turns the outline over
  // vertically.
  const double unit = state.GetFontSize() / font.GetUnitsPerEm();
  Matrix2D to_page = matrix;
  to_page.Concat(unit * state.GetHorizontalScale() / 100, 0, 0, -unit, place.x, place.y);
  GlyphOutline outline;
  font.GetGlyphPath(code, outline, true, &to_page);
  if (!outline.codes.empty()) return CreatePath(outline.points, outline.codes);
  // A glyph without an outline, such as a blank, still yields a path element. Its single move
  // draws nothing, and GetBBox finds no box for it.
  m_builder.Prepare();
  m_builder.MoveTo(0, 0);
  return PathEnd();
}

Element& ElementBuilder::CreateTextNewLine() {
  m_builder.Prepare();
  m_builder.NewLine();
  return m_builder;
}

Element& ElementBuilder::CreateTextNewLine(double dx, double dy) {
  m_builder.Prepare();
  m_builder.NewLine(dx, dy);
  return m_builder;
}

Element& ElementBuilder::CreateMarkedContentBegin(StringRef tag, SDF::Obj* properties) {
  m_builder.Prepare();
  // Properties come in one of two ways: as a pointer to an object, as here, or in a holder that
  // hands over its ownership, as in the inline variant.
  m_builder.BeginMarkedContent(MakeName(tag), properties, nullptr);
  return m_builder;
}

Element& ElementBuilder::CreateMarkedContentBeginInlineProperties(StringRef tag, SDF::ObjHolder properties) {
  m_builder.Prepare();
  m_builder.BeginMarkedContent(MakeName(tag), nullptr, std::move(properties));
  return m_builder;
}

Element& ElementBuilder::CreateMarkedContentPoint(StringRef tag, SDF::Obj* properties) {
  m_builder.Prepare();
  m_builder.MarkPoint(MakeName(tag), properties, nullptr);
  return m_builder;
}

Element& ElementBuilder::CreateMarkedContentPointInlineProperties(StringRef tag) {
  m_builder.Prepare();
  // This variant takes no properties from the caller, so the point gets a new, empty dictionary.
  m_builder.MarkPoint(MakeName(tag), nullptr, SDF::ObjHolder(new SDF::Dict));
  return m_builder;
}

// Belongs to a marked content begin; a marked content point stands alone and needs no end.
Element& ElementBuilder::CreateMarkedContentEnd() {
  m_builder.Prepare();
  m_builder.EndMarkedContent();
  return m_builder;
}

}  // namespace qox::PDF
