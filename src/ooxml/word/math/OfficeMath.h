// Formulas in Office Math.
#pragma once

#include "ooxml/word/document/WordBuild.h"
#include "ooxml/word/math/MathText.h"

namespace qox::OOXML {

struct MathPlace {
  WordBuild& build;
  const RunProperties& text;  // of the paragraph
  uint32_t paper = 0;         // the colour below it
  bool is_alone = false;      // in its paragraph
};

math::Row ReadOfficeMath(const MathPlace& place, const XML::Node& formula);
std::string GetMathText(const XML::Node& formula);  // its letters in the order of the file

// How formulas stand in a paragraph that holds nothing else. Nothing for other paragraphs.
std::optional<Layout::Justification> FindFormulaPlace(const XML::Node& paragraph);

// Long formulas may go on in the next line in front of their operators.
// `text` is for those who can't see it.
void AddFormula(math::Row row, const std::string& text, Layout::Paragraph& into);

}  // namespace qox::OOXML
