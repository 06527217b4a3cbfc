// Makes elements for writers. Each call returns the same object, which is good until the next one. The graphics state
// stays as it is from one element to the next.
#pragma once

#include <memory>

#include "pdf/content/ElementBuilderImpl.h"

namespace qox::PDF {

class ShapedText;

class ElementBuilder {
public:
  ElementBuilder() : m_own(std::make_unique<ElementBuilderImpl>()), m_builder(*m_own) {}
  explicit ElementBuilder(Element& element);  // fills that of a reader; an error for others
  void Reset(const GState* state = nullptr, const Matrix2D* ctm = nullptr);

  Element& CreateGroupBegin();
  Element& CreateGroupEnd();  // no element (e_null) without a group
  Element& CreateShading(SDF::Obj& shading);
  Element& CreateImage(SDF::Obj& image);
  Element& CreateImage(SDF::Obj& image, const Matrix2D& matrix);
  Element& CreateImage(SDF::Obj& image, double x, double y, double width, double height);
  Element& CreateForm(SDF::Obj& form) { return CreateImage(form); }

  Element& CreatePath(std::span<const double> points, std::span<const uint8_t> codes);
  Element& CreateRect(double x, double y, double width, double height);
  Element& CreateEllipse(double center_x, double center_y, double radius_x, double radius_y);
  // A path in steps
  void PathBegin() { m_builder.Prepare(); }
  ElementBuilderImpl& Path() noexcept { return m_builder; }
  Element& PathEnd();
  // The outline of a character of the state's font.
  Element& AppendGlyphPath(uint32_t code, Point place, const Matrix2D& matrix);

  Element& CreateTextBegin();
  Element& CreateTextBegin(const Font& font, double size);
  Element& CreateTextEnd();
  Element& CreateTextRun(StringRef text);  // the codes of the font
  Element& CreateTextRun(StringRef text, const Font& font, double size);
  Element& CreateUnicodeTextRun(std::u16string_view text);  // two bytes a unit
  // The text is written in the codes of the font, which must be the one that the state has.
  Element& CreateTextRunFromUString(const UString& text, const Font& font);
  Element& CreateShapedTextRun(const ShapedText& text);
  Element& CreateTextNewLine();
  Element& CreateTextNewLine(double dx, double dy);

  // The properties may be null; these ones stay the caller's.
  Element& CreateMarkedContentBegin(StringRef tag, SDF::Obj* properties = nullptr);
  Element& CreateMarkedContentBeginInlineProperties(StringRef tag, SDF::ObjHolder properties);
  Element& CreateMarkedContentPoint(StringRef tag, SDF::Obj* properties = nullptr);
  Element& CreateMarkedContentPointInlineProperties(StringRef tag);  // the caller fills them
  Element& CreateMarkedContentEnd();

private:
  std::unique_ptr<ElementBuilderImpl> m_own;
  ElementBuilderImpl& m_builder;
};

}  // namespace qox::PDF
