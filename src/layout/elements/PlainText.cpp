#include "layout/elements/PlainText.h"

#include <algorithm>

#include "layout/elements/insets/Formula.h"
#include "layout/elements/insets/Insets.h"

namespace qox::Layout {
namespace {

void Replace(std::string& text, std::string_view old_part, std::string_view new_part) {
  for (size_t at = 0; (at = text.find(old_part, at)) != text.npos; at += new_part.size())
    text.replace(at, old_part.size(), new_part);
}

}  // namespace

std::string GetPlainText(const Paragraph& paragraph, StringRef kept) {
  std::string text;
  for (const Element* element = paragraph.First(); element; element = element->Next()) {
    if (const TextRun* run = As<TextRun>(element)) text += run->text;
    if (const Formula* formula = As<Formula>(element)) text += formula->text;
    if (As<LineBreak>(element)) text += ' ';
  }
  Replace(text, "\xEF\xBB\xBF", "");  // only lines care for this joiner
  Replace(text, "\r\n", "\n");
  Replace(text, "\n\r", "\n");
  std::ranges::replace_if(
      text, [=](char c) { return StringRef("\t\n\f\r").Contains(c) && !kept.Contains(c); }, ' ');
  return StringRef(text).Trim(" ").ToStdString();
}

}  // namespace qox::Layout
