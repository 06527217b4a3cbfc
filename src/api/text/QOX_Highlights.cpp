#include "lumosa/QOX_Highlights.h"

#include "api/pdfdoc/Doc.h"
#include "api/text/Quads.h"

using namespace qox;
using namespace qox::api;
using PDF::Text::Highlights;
using PDF::Text::TextRange;

namespace {

template <class Use>
QOX_Exception Answer(QOX_Highlights highlights, Use use) {
  return Guard([&] { use(Unwrap<Highlights>(highlights)); });
}

}  // namespace

QOX_Exception QOX_HighlightsCreate(QOX_Highlights* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_Highlights>(new Highlights); });
}
QOX_Exception QOX_HighlightsCopyCtor(QOX_Highlights source, QOX_Highlights* result) {
  return Answer(source, [&](Highlights& h) { *result = reinterpret_cast<QOX_Highlights>(new Highlights(h)); });
}
QOX_Exception QOX_HighlightsAssign(QOX_Highlights target, QOX_Highlights source) {
  return Answer(target, [&](Highlights& h) { h = Unwrap<Highlights>(source); });
}
QOX_Exception QOX_HighlightsAdd(QOX_Highlights target, QOX_Highlights source) {
  return Answer(target, [&](Highlights& h) { h.Add(Unwrap<Highlights>(source)); });
}
QOX_Exception QOX_HighlightsDestroy(QOX_Highlights highlights) {
  return Guard([&] { Take<Highlights>(highlights); });
}

QOX_Exception QOX_HighlightsLoad(QOX_Highlights highlights, QOX_UString file_or_text) {
  return Answer(highlights, [&](Highlights& h) { h.Load(Text(file_or_text)); });
}
QOX_Exception QOX_HighlightsSave(QOX_Highlights highlights, QOX_UString file) {
  return Answer(highlights, [&](Highlights& h) { h.Save(Text(file)); });
}
QOX_Exception QOX_HighlightsSaveToString(QOX_Highlights highlights, QOX_UString* result) {
  return Answer(highlights, [&](Highlights& h) { *result = NewHandle(h.SaveToString()); });
}
QOX_Exception QOX_HighlightsClear(QOX_Highlights highlights) {
  return Answer(highlights, [](Highlights& h) { h.Clear(); });
}

QOX_Exception QOX_HighlightsBegin(QOX_Highlights highlights, QOX_PDFDoc doc) {
  return Answer(highlights, [&](Highlights& h) { h.Begin(Doc(doc)); });
}
QOX_Exception QOX_HighlightsHasNext(QOX_Highlights highlights, bool* result) {
  return Answer(highlights, [&](Highlights& h) { *result = h.HasNext(); });
}
QOX_Exception QOX_HighlightsNext(QOX_Highlights highlights) {
  return Answer(highlights, [](Highlights& h) { h.Next(); });
}
QOX_Exception QOX_HighlightsGetCurrentPageNumber(QOX_Highlights highlights, int32_t* result) {
  return Answer(highlights, [&](Highlights& h) { *result = h.GetCurrentPageNumber(); });
}
QOX_Exception QOX_HighlightsGetCurrentQuads(QOX_Highlights highlights, const double** quads, uint32_t* count) {
  return Answer(highlights, [&](Highlights& h) { LendQuads(h.GetCurrentQuads(), quads, count); });
}
QOX_Exception QOX_HighlightsGetCurrentTextRange(QOX_Highlights highlights, QOX_TextRange* result) {
  return Answer(highlights, [&](Highlights& h) {
    *result = reinterpret_cast<QOX_TextRange>(new TextRange(h.GetCurrentTextRange()));
  });
}
