// Formulas in Office Math.
#pragma once

#include <functional>

#include "layout/elements/Paragraph.h"
#include "ooxml/word/document/WordField.h"
#include "ooxml/word/format/Authors.h"
#include "ooxml/word/math/MathText.h"

namespace qox::OOXML {

struct WordBuild;

// What formulas need of the document around them
struct MathHome {
  const FormatContext& context;
  const OfficeOptions& options;
  RunStyles& styles;
  Authors& authors;
  bool has_one_size = false;  // whatever the text says, as up to Word 2010
};

MathHome GetMathHome(WordBuild& build);

struct MathPlace {
  const MathHome& home;
  const RunProperties& text;          // of the paragraph
  uint32_t paper = 0;                 // the colour below it
  bool is_alone = false;              // in its paragraph
  const XML::Node* change = nullptr;  // that the formula belongs to
  // True for what belongs to a field; `shown` is what that shows in its place, once it has ended.
  std::function<bool(const XML::Node& child, FieldContent& shown)> take_for_field = [](const XML::Node&,
                                                                                       FieldContent&) { return false; };
};

struct MathContent {
  math::Row row;
  std::vector<std::unique_ptr<Layout::Field>> fields;  // where the row has kPageField, one after the other
  bool has_page_text = false;                          // inside of fractions and the like
};
MathContent ReadOfficeMath(const MathPlace& place, const XML::Node& formula);

// How formulas stand in a paragraph that holds nothing else. Nothing for other paragraphs.
std::optional<Layout::Justification> FindFormulaPlace(const XML::Node& paragraph);

// Long formulas may go on in the next line in front of their operators.
// `text` is for those who can't see it.
void AddFormula(MathContent formula, const std::string& text, const std::string& link, Layout::Paragraph& into);
// To text of a shape, which has this format.
void AddShapeFormula(const MathHome& home, const XML::Node& formula, const Layout::ResolvedFormat& text,
                     Layout::Paragraph& into);

}  // namespace qox::OOXML
