// Formulas: parts that stand beside, over and in each other. Only the page knows how large their text is, so they say
// how they lie to each other, and have no lengths but for those that a file asks for.
#pragma once

#include <string>
#include <variant>
#include <vector>

#include "layout/elements/insets/Insets.h"
#include "layout/model/LayoutElement.h"
#include "layout/styles/Style.h"
#include "layout/values/Alignment.h"

namespace qox::Layout {

namespace math {

struct Part;
using Row = std::vector<Part>;  // on one baseline, from left to right

struct Text {
  std::string text;
  bool is_large = false;     // a sum or an integral in a formula that stands alone
  bool is_operator = false;  // has space on both sides, where something stands in front
};
struct Space {
  double ems = 0;  // parts of the font size; below 0 the next part moves back
  bool has_line = false;
};
struct Fraction {
  Row above, below;
  bool has_line = true;
  bool is_skewed = false;  // a slash between both, which stand higher and lower
};
struct Root {
  Row radicand, degree;
};
struct Brackets {  // as tall as what they hold; signs that can't grow stay letters
  std::vector<Row> parts;
  std::string opening, closing, separator;
};
struct Scripts {
  Row base, below, above;
  bool are_in_front = false;
};
struct Limits {  // in the middle over and under the base
  Row base, below, above;
};
struct Accent {
  Row base;
  std::string sign;
};
struct Cover {  // a brace or an arrow as wide as its base
  Row base;
  std::string sign;
  bool is_above = false;
};
struct Frame {
  Row content;
  Sides<bool> lines;
  bool has_room = false;  // between the lines and the content
  bool rises = false, falls = false;
};
struct Grid {
  std::vector<Row> cells;                // row by row
  std::vector<Alignment> columns;        // how many there are, and where their cells stand
  Alignment down = Alignment::middle;    // which row stands on the baseline; middle: the grid has its middle there
  double row_ems = 1.2, column_ems = 1;  // at least from baseline to baseline, and between columns
};
struct Pile {  // all on one place
  std::vector<Row> layers;
  Alignment across = Alignment::middle;
};
struct Raised {
  Row content;
  Unit raise = 0, more_above = 0, more_below = 0;
};
struct Phantom {  // takes room
  Row content;
  bool is_seen = false;
  bool has_width = true, has_ascent = true, has_descent = true;
};

struct PageText {  // as a Field shows it
  Field::Shows shows = Field::Shows::page;
  NumberFormat format = NumberFormat::none;
  std::string anchor, otherwise;
};

struct Part {
  std::shared_ptr<Style> style;  // of its text and its own signs; never null
  std::variant<Text, Space, Fraction, Root, Brackets, Scripts, Limits, Accent, Cover, Frame, Grid, Pile, Raised,
               Phantom, PageText>
      what;
};

// A sign behind another one, or at the beginning, is none between two values.
inline bool IsOperator(const Row& row, size_t index) {
  const auto is_sign = [&](size_t i) {
    const Text* text = std::get_if<Text>(&row[i].what);
    return text && text->is_operator;
  };
  return is_sign(index) && index > 0 && !is_sign(index - 1);
}

}  // namespace math

// Stands on the baseline like a letter. Lines can't end in it, so a long formula is several of these in a row.
class Formula final : public Element {
public:
  static constexpr Kind kKind = Kind::formula;
  explicit Formula(math::Row row) : Element(kKind), parts(std::move(row)) {}

  math::Row parts;
  std::string link;               // where it leads to; empty: nowhere
  std::string text;               // for those who can't see it; of several pieces the first one has it
  uint64_t whole = MakeSerial();  // the same number for all pieces of one formula
  bool has_page_text = false;     // see PageText
};

}  // namespace qox::Layout
