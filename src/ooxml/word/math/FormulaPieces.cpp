// Formulas in the lines of a paragraph
#include "ooxml/word/math/OfficeMath.h"

namespace qox::OOXML {

namespace {

bool IsLineEnd(const math::Part& part) {
  const auto* text = std::get_if<math::Text>(&part.what);
  return text && text->text == kLineEnd;
}

}  // namespace

void AddFormula(math::Row row, const std::string& text, const std::string& link, Layout::Paragraph& into) {
  uint64_t whole = 0;
  math::Row piece;
  const auto end_piece = [&] {
    if (piece.empty()) return;
    auto& formula = into.Add<Layout::Formula>(std::exchange(piece, {}));
    if (!whole) formula.text = text;
    formula.link = link;
    whole = formula.whole = whole ? whole : formula.whole;
  };
  for (size_t i = 0; i < row.size(); ++i) {
    if (IsLineEnd(row[i])) {
      end_piece();
      into.Add<Layout::TextRun>(kLineEnd, row[i].style);
      continue;
    }
    if (math::IsOperator(row, i)) {
      end_piece();
      piece.push_back({row[i].style, math::Space()});  // it stands for what is in front of the operator
    }
    piece.push_back(row[i]);
  }
  end_piece();
}

}  // namespace qox::OOXML
