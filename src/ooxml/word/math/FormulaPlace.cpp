// Paragraphs that hold nothing but formulas
#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "ooxml/word/math/MathProperties.h"
#include "ooxml/word/math/OfficeMath.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace m = XML::m;
namespace tok = XML::tok;
using XML::Node;

// The order counts: LookFor keeps the greater of two results.
enum class Found : uint8_t { nothing, formula, text };

// Text ends the search at once, as nothing can outweigh it. Links, simple fields and insertions
// are searched like the paragraph itself, and other elements are passed over. `formulas` is the
// last m:oMathPara found, or stays as it was when there are only m:oMath.
Found LookFor(const Node& parent, const Node*& formulas) {
  Found found = Found::nothing;
  for (XML::Walk walk(parent); const Node* child = walk.Next();) {
    const XML::Name name = child->GetName();
    if (name == m::el::oMath || name == m::el::oMathPara) {
      found = Found::formula;
      if (name == m::el::oMathPara) formulas = child;
    } else if (name == w::el::r) {
      // Anything in a run counts as text, except for its properties and an empty w:t.
      for (XML::Walk run(*child); const Node* content = run.Next();)
        if (content->GetName() != w::el::rPr && (content->GetName() != w::el::t || !content->Text().empty()))
          return Found::text;
    } else if (name == w::el::hyperlink || name == w::el::fldSimple || name == w::el::ins) {
      const Found inner = LookFor(*child, formulas);
      if (inner == Found::text) return inner;
      found = std::max(found, inner);
    }
  }
  return found;
}

}  // namespace

// Empty when the paragraph has text or no formula. Otherwise a place other than left and right, or
// none at all, means the center.
std::optional<Layout::Justification> FindFormulaPlace(const Node& paragraph) {
  const Node* formulas = nullptr;
  if (LookFor(paragraph, formulas) != Found::formula) return {};
  const auto place = GetMathToken(Descend(formulas, m::el::oMathParaPr), m::el::jc);
  return place == tok::left    ? Layout::Justification::start
         : place == tok::right ? Layout::Justification::end
                               : Layout::Justification::center;
}

}  // namespace qox::OOXML
