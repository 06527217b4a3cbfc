#include "layout/elements/PlainText.h"

#include "layout/elements/insets/Formula.h"

namespace qox::Layout {

std::string GetPlainText(const Paragraph& paragraph) {
  std::string text;
  for (const Element* element = paragraph.First(); element; element = element->Next()) {
    if (const TextRun* run = As<TextRun>(element)) text += run->text;
    if (const Formula* formula = As<Formula>(element)) text += formula->text;
  }
  constexpr std::string_view kJoiner = "\xEF\xBB\xBF";  // only lines care for it
  for (size_t at = 0; (at = text.find(kJoiner, at)) != text.npos;) text.erase(at, kJoiner.size());
  return text;
}

}  // namespace qox::Layout
