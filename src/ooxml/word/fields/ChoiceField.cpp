// IF {PAGE} = 1 "this" "that". In headers each page decides anew; elsewhere the result that the file has stays.
#include <algorithm>
#include <compare>

#include "ooxml/word/fields/FieldKinds.h"

namespace qox::OOXML {

namespace {

using Layout::Field;

bool Holds(std::partial_ordering order, StringRef comparison) {
  if (comparison == "=") return order == 0;
  if (comparison == "<>") return order != 0;
  if (comparison == "<") return order < 0;
  if (comparison == ">") return order > 0;
  if (comparison == "<=") return order <= 0;
  if (comparison == ">=") return order >= 0;
  return true;
}

// Numbers go by their values, all else by its bytes.
std::partial_ordering Compare(StringRef left, StringRef right) {
  double a = 0, b = 0;
  if (left.Trim(" ").ParseDouble(&a) && right.Trim(" ").ParseDouble(&b)) return a <=> b;
  return left.View() <=> right.View();
}

class Choice {
public:
  explicit Choice(const OpenField& field) : m_words(SplitInstruction(field.instruction)), m_inner(field.inner) {
    m_words.resize(std::max<size_t>(m_words.size(), 6));
    if (!m_words[5].is_quoted && StringRef(m_words[5].text).StartsWith("\\")) m_words[5].text.clear();  // a switch
  }

  std::string operator()(const Field::Show& show) const {
    const bool holds = Holds(Compare(Fill(1, show, true), Fill(3, show, true)), m_words[2].text);
    return Fill(holds ? 4 : 5, show, false);
  }

private:
  std::string Fill(size_t word, const Field::Show& show, bool as_number) const {
    return FillInnerFields(m_words[word].text, m_inner, &show, as_number);
  }

  std::vector<FieldWord> m_words;  // the field's name, the left text, the comparison, the right text, both results
  std::vector<InnerField> m_inner;
};

}  // namespace

FieldContent ShowChoice(const FieldCall& call) {
  const std::vector<FieldWord> words = SplitInstruction(call.field.instruction);
  const bool compares = words.size() > 4 && !StringRef(words[2].text).StartsWith("\\");
  if (!call.story.is_repeated || !compares) return {.keeps_result = true};
  return {.page = PageField{.shows = Field::Shows::computed, .compute = Choice(call.field)}};
}

}  // namespace qox::OOXML
