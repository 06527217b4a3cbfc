#include "layout/elements/PlainText.h"

#include <algorithm>

#include "layout/elements/insets/Formula.h"

namespace qox::Layout {

std::string GetPlainText(const Paragraph& paragraph, StringRef kept) {
  std::string text;
  for (const Element* element = paragraph.First(); element; element = element->Next()) {
    if (const TextRun* run = As<TextRun>(element)) text += run->text;
    if (const Formula* formula = As<Formula>(element)) text += formula->text;
  }
  constexpr std::string_view kJoiner = "\xEF\xBB\xBF";  // only lines care for it
  for (size_t at = 0; (at = text.find(kJoiner, at)) != text.npos;) text.erase(at, kJoiner.size());
  std::ranges::replace_if(
      text, [=](char c) { return StringRef("\t\n\f\r").Contains(c) && !kept.Contains(c); }, ' ');
  return StringRef(text).Trim(" ").ToStdString();
}

}  // namespace qox::Layout
