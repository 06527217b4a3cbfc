/*
 * Drives a TextSearch object through a C handle. Begin gives it a document, a pattern, mode flags
 * and a page range, and each Run then reports one result code with the page, texts and offsets
 * that go with it. Flags and codes cross the interface as plain integers, which the assertions
 * below make possible. How much surrounding text comes with a match is set by four counts kept in
 * the search object.
 */
#include "lumosa/QOX_TextSearch.h"

#include "api/frame/SameValues.h"
#include "api/pdfdoc/Doc.h"
#include "text/search/TextSearch.h"

using namespace qox;
using namespace qox::api;
using PDF::Text::Highlights;
using PDF::Text::TextSearch;

// Begin and SetMode pass the caller's flags on without translation, so each C flag must equal the
// library flag at the same place in the second list. Renumbering one side stops the build here. A
// new flag is covered only once it stands in both lists.
static_assert(SameValues({QOX_TextSearchRegExpression, QOX_TextSearchCaseSensitive, QOX_TextSearchWholeWord,
                          QOX_TextSearchSearchUp, QOX_TextSearchPageStop, QOX_TextSearchHighlight,
                          QOX_TextSearchAmbientString, QOX_TextSearchRawText, QOX_TextSearchContentOrder},
                         {PDF::Text::e_expression, PDF::Text::e_match_case, PDF::Text::e_whole_words,
                          PDF::Text::e_backward, PDF::Text::e_stop_at_page_end, PDF::Text::e_highlights,
                          PDF::Text::e_surroundings, PDF::Text::e_raw_text, PDF::Text::e_in_content_order}));
// The result code leaves Run as a bare cast, so these values must agree pair by pair too.
static_assert(SameValues({QOX_TextSearchDone, QOX_TextSearchPage, QOX_TextSearchFound, QOX_TextSearchCancelled},
                         {TextSearch::Result::done, TextSearch::Result::page_end, TextSearch::Result::found,
                          TextSearch::Result::cancelled}));

namespace {

template <class Use>
QOX_Exception Answer(QOX_TextSearch search, Use use) {
  return Guard([&] { use(Unwrap<TextSearch>(search)); });
}

}  // namespace

QOX_Exception QOX_TextSearchCreate(QOX_TextSearch* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_TextSearch>(new TextSearch); });
}
QOX_Exception QOX_TextSearchDestroy(QOX_TextSearch search) {
  return Guard([&] { Take<TextSearch>(search); });
}

QOX_Exception QOX_TextSearchBegin(QOX_TextSearch search, QOX_PDFDoc doc, QOX_UString pattern, uint32_t mode,
                                  int32_t start_page, int32_t end_page, bool* result) {
  return Answer(search, [&](TextSearch& s) { *result = s.Begin(Doc(doc), Text(pattern), mode, start_page, end_page); });
}
QOX_Exception QOX_TextSearchRun(QOX_TextSearch search, int32_t* page, QOX_UString text, QOX_UString ambient,
                                QOX_Highlights highlights, int32_t* code) {
  // The longer call writes both offsets without asking, so it needs real targets even though they
  // are dropped here.
  int32_t first, last;
  return QOX_TextSearchRunWithOffsetsWithinAmbientText(search, page, text, ambient, &first, &last, highlights, code);
}
QOX_Exception QOX_TextSearchRunWithOffsetsWithinAmbientText(QOX_TextSearch search, int32_t* page, QOX_UString text,
                                                            QOX_UString ambient, int32_t* first, int32_t* last,
                                                            QOX_Highlights highlights, int32_t* code) {
  return Answer(search, [&](TextSearch& s) {
    // A fresh match for each run keeps values of an earlier one out. The outputs below are written
    // whatever the code is, so callers should look at the code before they use the rest.
    TextSearch::Match match;
    *code = static_cast<int32_t>(s.Run(match, Unwrap<Highlights>(highlights)));
    *page = match.page;
    // Swapping puts the text into strings the caller already made, without a copy, and their old
    // contents go away with the match. The two handles must be different ones: with the same
    // handle twice, the second swap would replace the matched text with its surroundings.
    Text(text).Body().swap(match.text.Body());
    Text(ambient).Body().swap(match.surroundings.Body());
    *first = match.first;
    *last = match.last;
  });
}

QOX_Exception QOX_TextSearchSetPattern(QOX_TextSearch search, QOX_UString pattern, bool* result) {
  return Answer(search, [&](TextSearch& s) { *result = s.SetPattern(Text(pattern)); });
}
QOX_Exception QOX_TextSearchGetMode(QOX_TextSearch search, uint32_t* result) {
  return Answer(search, [&](TextSearch& s) { *result = s.GetMode(); });
}
QOX_Exception QOX_TextSearchSetMode(QOX_TextSearch search, uint32_t mode) {
  return Answer(search, [&](TextSearch& s) { s.SetMode(mode); });
}
QOX_Exception QOX_TextSearchGetCurrentPage(QOX_TextSearch search, int32_t* result) {
  return Answer(search, [&](TextSearch& s) { *result = s.GetCurrentPage(); });
}
QOX_Exception QOX_TextSearchSetRightToLeftLanguage(QOX_TextSearch search, bool right_to_left) {
  return Answer(search, [&](TextSearch& s) { s.SetRightToLeftLanguage(right_to_left); });
}
// The handle is cast, not unwrapped, so a null context arrives as a null pointer.
QOX_Exception QOX_TextSearchSetOCGContext(QOX_TextSearch search, QOX_OCGContext context) {
  return Answer(search, [&](TextSearch& s) { s.SetLayers(reinterpret_cast<PDF::OCG::Context*>(context)); });
}
// Each of these four setters changes one count and leaves the other three alone, so their order
// doesn't matter.
QOX_Exception QOX_TextSearchSetAmbientLettersBefore(QOX_TextSearch search, int32_t count) {
  return Answer(search, [&](TextSearch& s) { s.reach.letters_before = count; });
}
QOX_Exception QOX_TextSearchSetAmbientLettersAfter(QOX_TextSearch search, int32_t count) {
  return Answer(search, [&](TextSearch& s) { s.reach.letters_after = count; });
}
QOX_Exception QOX_TextSearchSetAmbientWordsBefore(QOX_TextSearch search, int32_t count) {
  return Answer(search, [&](TextSearch& s) { s.reach.words_before = count; });
}
QOX_Exception QOX_TextSearchSetAmbientWordsAfter(QOX_TextSearch search, int32_t count) {
  return Answer(search, [&](TextSearch& s) { s.reach.words_after = count; });
}
