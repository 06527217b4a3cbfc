// The text of formulas, cut into letters, digits and operators, which differ in their look.
#pragma once

#include "layout/elements/insets/Formula.h"
#include "ooxml/office/OfficeOptions.h"
#include "ooxml/word/format/RunFormat.h"

namespace qox::OOXML {

namespace math = Layout::math;

constexpr const char kAlignmentPoint[] = "&";  // in the rows of an equation array
constexpr const char kLineEnd[] = "\n", kPageEnd[] = "\f", kColumnEnd[] = "\r";
constexpr const char kPageField[] = "\x01";  // what only the page tells; no file has this character

struct MathLook {
  bool is_bold = false, is_italic = true;  // letters only
  uint8_t alphabet = 0;                    // of Layout::MathAlphabet; 0: that of the font
  bool is_normal_text = false;             // looks as its format says
  bool has_operators = true;
};

// The letters of a formula in the order of the file, without removed ones that the document doesn't show
std::string GetMathText(const XML::Node& formula, const OfficeOptions& options);

// `format` is that of the whole text.
void AddMathText(StringRef text, const Layout::ResolvedFormat& format, const MathLook& look, RunStyles& styles,
                 math::Row& into);

void Append(math::Row parts, math::Row& into);

}  // namespace qox::OOXML
