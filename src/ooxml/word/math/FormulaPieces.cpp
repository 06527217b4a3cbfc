// Formulas in the lines of a paragraph
#include <algorithm>

#include "ooxml/word/math/OfficeMath.h"

namespace qox::OOXML {

namespace {

bool Is(const math::Part& part, std::initializer_list<StringRef> marks) {
  const auto* text = std::get_if<math::Text>(&part.what);
  return text && std::ranges::find(marks, StringRef(text->text)) != marks.end();
}

}  // namespace

// Cuts the row in front of its operators, so a=b becomes the pieces "a" and "=b", and takes breaks
// and page fields out as elements of their own. The fields have to be in the order of their marks
// in the row, since each mark takes the next one.
void AddFormula(MathContent content, const std::string& text, const std::string& link, Layout::Paragraph& into) {
  const math::Row& row = content.row;
  auto field = content.fields.begin();
  uint64_t whole = 0;
  math::Row piece;
  const auto end_piece = [&] {
    if (piece.empty()) return;
    auto& formula = into.Add<Layout::Formula>(std::exchange(piece, {}));
    // Only the first piece has the text, so that it isn't there twice. Its `whole` is handed on to
    // the later pieces and ties them together.
    if (!whole) formula.text = text;
    formula.link = link;
    formula.has_page_text = content.has_page_text;
    whole = formula.whole = whole ? whole : formula.whole;
  };
  for (size_t i = 0; i < row.size(); ++i) {
    if (Is(row[i], {kLineEnd, kPageEnd, kColumnEnd})) {
      end_piece();
      into.Add<Layout::TextRun>(std::get<math::Text>(row[i].what).text, row[i].style);
      continue;
    }
    if (Is(row[i], {kPageField})) {
      end_piece();
      into.Insert(std::move(*field++));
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
