/*
 * Gathers the text of a paragraph or of one element and turns its tabs and breaks into spaces.
 * Elements other than text runs, formulas and line breaks add nothing.
 */
#include "layout/elements/PlainText.h"

#include <algorithm>

#include "layout/elements/insets/Formula.h"
#include "layout/elements/insets/Insets.h"

namespace qox::Layout {
namespace {

// Goes on behind what it has put in, so that this isn't replaced again. The old part must not be
// empty, or the search would never end.
void Replace(std::string& text, std::string_view old_part, std::string_view new_part) {
  for (size_t at = 0; (at = text.find(old_part, at)) != text.npos; at += new_part.size())
    text.replace(at, old_part.size(), new_part);
}

std::string ReadText(const Element& element) {
  if (const TextRun* run = As<TextRun>(&element)) return run->text;
  if (const Formula* formula = As<Formula>(&element)) return formula->text;
  return As<LineBreak>(&element) ? " " : "";
}

std::string SetInOneLine(std::string text, StringRef kept) {
  Replace(text, "\xEF\xBB\xBF", "");  // only lines care for this joiner
  // Pairs become one break first; else each would leave two spaces.
  Replace(text, "\r\n", "\n");
  Replace(text, "\n\r", "\n");
  std::ranges::replace_if(
      text, [=](char c) { return StringRef("\t\n\f\r").Contains(c) && !kept.Contains(c); }, ' ');
  return text;
}

}  // namespace

std::string GetPlainText(const Paragraph& paragraph) {
  std::string text;
  // The pieces are joined before breaks are replaced, so that "a\r" and "\nb" in two runs give "a
  // b" with one space.
  for (const Element* element = paragraph.First(); element; element = element->Next()) text += ReadText(*element);
  return StringRef(SetInOneLine(std::move(text), {})).Trim(" ").ToStdString();
}

std::string GetPieceOfText(const Element& element, StringRef kept) { return SetInOneLine(ReadText(element), kept); }

}  // namespace qox::Layout
