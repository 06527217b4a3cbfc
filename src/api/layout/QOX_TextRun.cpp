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

// The formats that text in and below an element has; `change` gets each once. Of paragraphs, it gets also the
// paragraph.
template <class Change>
void ChangeText(Element& element, const Change& change) {
  if (TextRun* run = As<TextRun>(&element)) {
    if (!run->format) run->format = CopyTextFormat(*As<Paragraph>(run->Parent()));
    return change(Own(run->format), nullptr);
  }
  for (Element* child = AsNode(&element)->First(); child; child = child->Next()) ChangeText(*child, change);
  if (Paragraph* paragraph = As<Paragraph>(&element)) {
    ResolvedParagraph& format = Own(paragraph->format);
    change(format.text, &format);
  }
}

template <class Change>
QOX_Exception Set(QOX_TextStyledElement handle, Change change) {
  return Guard([&] {
    if (handle) ChangeText(*ToElement(handle), change);
  });
}
QOX_Exception SetFlag(QOX_TextStyledElement handle, TextFlags flag, bool value) {
  return Set(handle, [&](ResolvedFormat& format, ResolvedParagraph*) {
    format.flags = value ? format.flags | flag : format.flags & ~flag;
  });
}

const ResolvedFormat* FindFormat(QOX_TextStyledElement handle) {
  const TextRun* run = As<TextRun>(ToElement(handle));
  return run ? run->format ? run->format.get() : &As<Paragraph>(run->Parent())->format->text : nullptr;
}
QOX_Exception GetFlag(QOX_TextStyledElement handle, TextFlags flag, bool* result) {
  return Guard([&] {
    const ResolvedFormat* format = FindFormat(handle);
    *result = format && (format->flags & flag);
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
    QOX_REQUIRE(!font.empty(), "face.size() != 0");
    ChangeText(*ToElement(element), [&](ResolvedFormat& format, ResolvedParagraph*) { format.font = font; });
  });
}
QOX_Exception QOX_TextStyledElementSetFontSize(QOX_TextStyledElement element, double points) {
  return Set(element, [&](ResolvedFormat& format, ResolvedParagraph*) { format.size = ToUnits({points}); });
}
QOX_Exception QOX_TextStyledElementSetItalic(QOX_TextStyledElement element, bool italic) {
  return SetFlag(element, e_italic, italic);
}
QOX_Exception QOX_TextStyledElementSetBold(QOX_TextStyledElement element, bool bold) {
  return SetFlag(element, e_bold, bold);
}
QOX_Exception QOX_TextStyledElementSetTextColor(QOX_TextStyledElement element, uint8_t red, uint8_t green,
                                                uint8_t blue) {
  return Set(element, [&](ResolvedFormat& format, ResolvedParagraph*) { format.color = MakeColor(red, green, blue); });
}
// A paragraph gets it as a whole, a run behind its letters.
QOX_Exception QOX_TextStyledElementSetBackgroundColor(QOX_TextStyledElement element, uint8_t red, uint8_t green,
                                                      uint8_t blue) {
  return Set(element, [&](ResolvedFormat& format, ResolvedParagraph* paragraph) {
    (paragraph ? paragraph->background : format.background) = MakeColor(red, green, blue);
  });
}

QOX_Exception QOX_TextStyledElementGetFontFace(QOX_TextStyledElement element, QOX_UString* result) {
  return Guard([&] {
    const ResolvedFormat* format = FindFormat(element);
    *result = NewHandle(format ? UString(format->font) : UString());
  });
}
QOX_Exception QOX_TextStyledElementGetFontSize(QOX_TextStyledElement element, double* result) {
  return Guard([&] {
    const ResolvedFormat* format = FindFormat(element);
    *result = format ? ToPoints(format->size) : 0;
  });
}
QOX_Exception QOX_TextStyledElementIsItalic(QOX_TextStyledElement element, bool* result) {
  return GetFlag(element, e_italic, result);
}
QOX_Exception QOX_TextStyledElementIsBold(QOX_TextStyledElement element, bool* result) {
  return GetFlag(element, e_bold, result);
}
