#include "lumosa/QOX_TextRun.h"

#include "api/layout/Elements.h"

using namespace qox;
using namespace qox::api;
using namespace qox::Layout;

namespace {

TextRun& Get(QOX_TextRun handle) {
  TextRun* run = As<TextRun>(ToElement(handle));
  QOX_REQUIRE(run, "self is not a text run");
  return *run;
}

// `change` gets the styles of an element and of all that stands in it, and whether it is a paragraph's.
template <class Change>
void ChangeText(Element& element, const Change& change) {
  if (TextRun* run = As<TextRun>(&element)) return change(Own(run->style), false);
  const ContentNode* node = AsNode(&element);
  for (Element* child = node ? node->First() : nullptr; child; child = child->Next()) ChangeText(*child, change);
  if (Paragraph* paragraph = As<Paragraph>(&element)) change(Own(paragraph->style), true);
}

template <class Change>
QOX_Exception ChangeStyle(QOX_TextStyledElement handle, Change change) {
  return Guard([&] {
    if (handle) ChangeText(*ToElement(handle), change);
  });
}
template <auto kProperty, class Value>
QOX_Exception Set(QOX_TextStyledElement handle, Value value) {
  return ChangeStyle(handle, [&](Style& style, bool) { style.Set<kProperty>(value); });
}
QOX_Exception SetFlag(QOX_TextStyledElement handle, TextFlags flag, bool value) {
  return ChangeStyle(handle, [&](Style& style, bool) { style.SetFlags(flag, value); });
}

const Style* FindStyle(QOX_TextStyledElement handle) {
  const TextRun* run = As<TextRun>(ToElement(handle));
  return run ? run->style.get() : nullptr;
}
QOX_Exception GetFlag(QOX_TextStyledElement handle, TextFlags flag, bool* result) {
  return Guard([&] {
    const Style* style = FindStyle(handle);
    *result = style && (style->GetFlags() & flag);
  });
}

}  // namespace

QOX_Exception QOX_TextRunSetText(QOX_TextRun run, QOX_UString text) {
  return Guard([&] { Get(run).text = ToDocumentText(text); });
}
QOX_Exception QOX_TextRunGetText(QOX_TextRun run, QOX_UString* result) {
  return Guard([&] {
    if (run) *result = NewHandle(UString(Get(run).text));
  });
}

QOX_Exception QOX_TextStyledElementSetFontFace(QOX_TextStyledElement element, QOX_UString name) {
  return Guard([&] {
    if (!element) return;
    const std::string font = ToDocumentText(name);
    QOX_REQUIRE(!font.empty(), "face.size()!=0");
    ChangeText(*ToElement(element), [&](Style& style, bool) { style.Set<&ResolvedFormat::font>(font); });
  });
}
QOX_Exception QOX_TextStyledElementSetFontSize(QOX_TextStyledElement element, double points) {
  return Set<&ResolvedFormat::size>(element, ToUnits({points}));
}
QOX_Exception QOX_TextStyledElementSetItalic(QOX_TextStyledElement element, bool italic) {
  return SetFlag(element, e_italic, italic);
}
QOX_Exception QOX_TextStyledElementSetBold(QOX_TextStyledElement element, bool bold) {
  return SetFlag(element, e_bold, bold);
}
QOX_Exception QOX_TextStyledElementSetTextColor(QOX_TextStyledElement element, uint8_t red, uint8_t green,
                                                uint8_t blue) {
  return Set<&ResolvedFormat::color>(element, MakeColor(red, green, blue));
}
// A paragraph gets it as a whole, a run behind its letters.
QOX_Exception QOX_TextStyledElementSetBackgroundColor(QOX_TextStyledElement element, uint8_t red, uint8_t green,
                                                      uint8_t blue) {
  return ChangeStyle(element, [&, color = MakeColor(red, green, blue)](Style& style, bool is_paragraph) {
    if (is_paragraph)
      style.Set<&ResolvedParagraph::background>(color);
    else
      style.Set<&ResolvedFormat::background>(color);
  });
}

QOX_Exception QOX_TextStyledElementGetFontFace(QOX_TextStyledElement element, QOX_UString* result) {
  return Guard([&] {
    const Style* style = FindStyle(element);
    *result = NewHandle(style ? UString(style->Get<&ResolvedFormat::font>()) : UString());
  });
}
QOX_Exception QOX_TextStyledElementGetFontSize(QOX_TextStyledElement element, double* result) {
  return Guard([&] {
    const Style* style = FindStyle(element);
    *result = style ? ToPoints(style->Get<&ResolvedFormat::size>()) : 0;
  });
}
QOX_Exception QOX_TextStyledElementIsItalic(QOX_TextStyledElement element, bool* result) {
  return GetFlag(element, e_italic, result);
}
QOX_Exception QOX_TextStyledElementIsBold(QOX_TextStyledElement element, bool* result) {
  return GetFlag(element, e_bold, result);
}
