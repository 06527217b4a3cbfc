#include "layout/elements/PlainText.h"

#include "layout/elements/insets/Formula.h"

namespace qox::Layout {

std::string GetPlainText(const Paragraph& paragraph) {
  std::string text;
  for (const Element* element = paragraph.First(); element; element = element->Next()) {
    if (const TextRun* run = As<TextRun>(element)) text += run->text;
    if (const Formula* formula = As<Formula>(element)) text += formula->text;
  }
  return text;
}

}  // namespace qox::Layout
