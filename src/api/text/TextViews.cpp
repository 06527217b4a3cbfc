// The records of lines, words and styles that callers keep
#include <algorithm>
#include <string_view>

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "lumosa/QOX_TextExtractor.h"
#include "pdf/font/Font.h"
#include "sdf/objects/Lookup.h"
#include "text/page/TextExtractor.h"

using namespace qox;
using namespace qox::api;
using PDF::Text::LineView;
using PDF::Text::PageText;
using PDF::Text::Style;
using PDF::Text::WordView;

namespace {

// Points at the first 16-bit unit of the whole page's text, or is null for a record without a
// page.
const uint16_t* Units(const PageText* text) noexcept {
  return text ? reinterpret_cast<const uint16_t*>(text->units.data()) : nullptr;
}

// An invalid line becomes a record of zeros, which QOX_TextExtractorLineIsValid then answers with
// false. Of the fields, View reads back only the line data, the number and the store. The units,
// the count and the direction are there for the caller.
QOX_TextExtractorLine ToRecord(const LineView& line) {
  if (!line.IsValid()) return {};
  const int32_t count = static_cast<int32_t>(line.text->LineCount());
  return {line.line, Units(line.text), count, line.number, line.GetDirection(), line.text};
}
// Unlike for lines, the fields are copied whether or not the word is valid, which is why Units has
// to cope with a null text.
QOX_TextExtractorWord ToRecord(const WordView& word) noexcept {
  return {word.line, word.word, Units(word.text), word.count, word.number, word.text};
}
QOX_TextExtractorStyle ToRecord(const Style* style) noexcept { return {style}; }

// A record that may be empty, but not null
template <class Record>
const Record& Given(const Record* record) {
  return Unwrap<const Record>(record);
}

// Records own nothing: the store and the line data are bare pointers into a page's text. A record
// is therefore good only as long as that PageText lives and stays unchanged.
LineView View(const QOX_TextExtractorLine& line) noexcept {
  return {static_cast<const PageText*>(line.store), line.line_data, line.line_num};
}
WordView View(const QOX_TextExtractorWord& word) noexcept {
  return {static_cast<const PageText*>(word.store), word.line_data, word.word_data, word.word_count, word.word_num};
}
// A style has no neutral answer as lines and words do. A null pointer and an empty record both end
// in the same error.
const Style& View(const QOX_TextExtractorStyle* style) {
  const void* const mp_imp = style ? style->style : nullptr;
  QOX_REQUIRE_AS("mp_imp", mp_imp, "Style is empty");
  return *static_cast<const Style*>(mp_imp);
}

// Callers may ask on behind the last line or word: then all is empty or 0.
template <class Record, class Result, class Read>
QOX_Exception Answer(const Record* record, Result* result, Read read) {
  return Guard([&] {
    // The view is built from the record anew on each call. Since read runs only on a valid view,
    // the lambdas passed in need no check of their own. The view is also complete before the
    // result is written, so a caller may pass the same record as input and output to step forward.
    const auto view = View(Given(record));
    *result = view.IsValid() ? static_cast<Result>(read(view)) : Result{};
  });
}
// Overload resolution prefers this template for style records, as its first parameter is the more
// specialized. An empty style fails in View, before the result is touched.
template <class Result, class Read>
QOX_Exception Answer(const QOX_TextExtractorStyle* style, Result* result, Read read) {
  return Guard([&] { *result = static_cast<Result>(read(View(style))); });
}

// The caller's buffer must hold eight doubles, x before y for each of the four points. It is
// filled for an invalid record as well, from a default Quad, so old contents don't survive a
// successful call.
template <class Record, class Read>
QOX_Exception AnswerQuad(const Record* record, double* result, Read read) {
  return Guard([&] {
    const auto view = View(Given(record));
    const Quad quad = view.IsValid() ? read(view) : Quad();
    for (const Point& p : quad) *result++ = p.x, *result++ = p.y;
  });
}

}  // namespace

QOX_Exception QOX_TextExtractorGetFirstLine(QOX_TextExtractor extractor, QOX_TextExtractorLine* result) {
  return Guard([&] { *result = ToRecord(FirstLine(Unwrap<PDF::Text::TextExtractor>(extractor).GetText())); });
}
QOX_Exception QOX_TextExtractorLineCreate(QOX_TextExtractorLine* result) {
  return Guard([&] { *result = {}; });
}
// Looks at the record alone, without reading the page's text. A record fresh from
// QOX_TextExtractorLineCreate has neither data nor number and so answers false.
QOX_Exception QOX_TextExtractorLineIsValid(const QOX_TextExtractorLine* line, bool* result) {
  return Guard([&] { *result = Given(line).line_data || line->line_num; });
}
QOX_Exception QOX_TextExtractorLineCompare(const QOX_TextExtractorLine* a, const QOX_TextExtractorLine* b,
                                           bool* result) {
  // Compares identity, not content: two lines with the same words differ because their data lie at
  // different addresses, while two empty records are equal. Both pointers pass through Given
  // before they are used directly.
  return Guard([&] { *result = Given(a).line_data == Given(b).line_data && a->line_num == b->line_num; });
}
// Behind the last line this gives an empty record, and again an empty one when asked with that, so
// callers can loop until QOX_TextExtractorLineIsValid says false.
QOX_Exception QOX_TextExtractorLineGetNextLine(const QOX_TextExtractorLine* line, QOX_TextExtractorLine* result) {
  return Answer(line, result, [](const LineView& l) { return ToRecord(l.GetNext()); });
}
QOX_Exception QOX_TextExtractorLineGetNumWords(const QOX_TextExtractorLine* line, int32_t* result) {
  return Answer(line, result, [](const LineView& l) { return l.GetWordCount(); });
}
QOX_Exception QOX_TextExtractorLineIsSimpleLine(const QOX_TextExtractorLine* line, bool* result) {
  return Answer(line, result, [](const LineView& l) { return !l.IsTurned(); });
}
// Lends a pointer to the box within the line's own numbers, so the caller must not free it and can
// use it only while the page's text lives. The box of a word is copied instead.
QOX_Exception QOX_TextExtractorLineGetBBox(const QOX_TextExtractorLine* line, const double** result) {
  return Answer(line, result, [](const LineView& l) { return l.line + PDF::Text::e_line_box; });
}
QOX_Exception QOX_TextExtractorLineGetQuad(const QOX_TextExtractorLine* line, double* result) {
  return AnswerQuad(line, result, [](const LineView& l) { return l.GetQuad(); });
}
QOX_Exception QOX_TextExtractorLineGetFirstWord(const QOX_TextExtractorLine* line, QOX_TextExtractorWord* result) {
  return Answer(line, result, [](const LineView& l) { return ToRecord(l.GetFirstWord()); });
}
QOX_Exception QOX_TextExtractorLineGetWord(const QOX_TextExtractorLine* line, int32_t index,
                                           QOX_TextExtractorWord* result) {
  return Answer(line, result, [index](const LineView& l) {
    WordView word = l.GetFirstWord();
    // Words are reached only by stepping from the first, so the cost grows with the index, and
    // GetNextWord is cheaper for visiting them all. In a line of three words, index 2 takes two
    // steps to the third word, and index 5 stops after three steps, behind the last. A negative
    // index takes no step and gives the first word.
    for (int32_t i = 0; i < index && word.IsValid(); ++i) word = word.GetNext();
    return ToRecord(word);
  });
}
QOX_Exception QOX_TextExtractorLineGetCurrentNum(const QOX_TextExtractorLine* line, int32_t* result) {
  return Answer(line, result, [](const LineView& l) { return l.number; });
}
QOX_Exception QOX_TextExtractorLineGetStyle(const QOX_TextExtractorLine* line, QOX_TextExtractorStyle* result) {
  return Answer(line, result, [](const LineView& l) { return ToRecord(FindStyle(l)); });
}
QOX_Exception QOX_TextExtractorLineGetParagraphID(const QOX_TextExtractorLine* line, int32_t* result) {
  return Answer(line, result, [](const LineView& l) { return l.GetParagraph(); });
}
QOX_Exception QOX_TextExtractorLineGetFlowID(const QOX_TextExtractorLine* line, int32_t* result) {
  return Answer(line, result, [](const LineView& l) { return l.GetFlow(); });
}
QOX_Exception QOX_TextExtractorLineEndsWithHyphen(const QOX_TextExtractorLine* line, bool* result) {
  return Answer(line, result, [](const LineView& l) {
    // The flags are stored among the line's doubles, so they must become an integer before a bit
    // can be tested.
    return (static_cast<int>(l.line[PDF::Text::e_line_flags]) & PDF::Text::kEndsWithHyphen) != 0;
  });
}

QOX_Exception QOX_TextExtractorWordCreate(QOX_TextExtractorWord* result) {
  return Guard([&] { *result = {}; });
}
QOX_Exception QOX_TextExtractorWordIsValid(const QOX_TextExtractorWord* word, bool* result) {
  return Guard([&] { *result = Given(word).word_data || word->word_num; });
}
QOX_Exception QOX_TextExtractorWordCompare(const QOX_TextExtractorWord* a, const QOX_TextExtractorWord* b,
                                           bool* result) {
  // As with lines, this compares the place in the page's text and the number, not the letters.
  return Guard([&] { *result = Given(a).word_data == Given(b).word_data && a->word_num == b->word_num; });
}
QOX_Exception QOX_TextExtractorWordGetNextWord(const QOX_TextExtractorWord* word, QOX_TextExtractorWord* result) {
  return Answer(word, result, [](const WordView& w) { return ToRecord(w.GetNext()); });
}
QOX_Exception QOX_TextExtractorWordGetNumGlyphs(const QOX_TextExtractorWord* word, int32_t* result) {
  return Answer(word, result, [](const WordView& w) { return w.GetGlyphCount(); });
}
QOX_Exception QOX_TextExtractorWordGetBBox(const QOX_TextExtractorWord* word, double* result) {
  // Writes four doubles, the corners x1, y1 and x2, y2, into the caller's buffer. An invalid word
  // gives those of a default Rect.
  return Guard([&] {
    const WordView view = View(Given(word));
    const Rect box = view.IsValid() ? view.GetBox() : Rect();
    const double corners[] = {box.x1, box.y1, box.x2, box.y2};
    std::copy_n(corners, 4, result);
  });
}
QOX_Exception QOX_TextExtractorWordGetQuad(const QOX_TextExtractorWord* word, double* result) {
  return AnswerQuad(word, result, [](const WordView& w) { return w.GetQuad(); });
}
QOX_Exception QOX_TextExtractorWordGetGlyphQuad(const QOX_TextExtractorWord* word, int32_t glyph, double* result) {
  return AnswerQuad(word, result, [glyph](const WordView& w) {
    // Runs only for a valid word, so an empty record yields a default quad whatever the glyph is.
    // For a word of four glyphs, 0 to 3 are accepted and 4 is an error.
    QOX_REQUIRE(glyph >= 0 && glyph < w.GetGlyphCount(), "The word has no such glyph");
    return w.GetGlyphQuad(glyph);
  });
}
QOX_Exception QOX_TextExtractorWordGetCharStyle(const QOX_TextExtractorWord* word, int32_t unit,
                                                QOX_TextExtractorStyle* result) {
  return Answer(word, result, [unit](const WordView& w) {
    // The unit counts from the start of the word, but styles are looked up by place in the page.
    // For a word that begins at 120, unit 3 gives place 123, and style_of[123] is the index into
    // styles. A negative unit turns into a huge unsigned number, which with a 64-bit size_t lands
    // beyond the end and gives an empty style.
    const size_t place = static_cast<size_t>(w.word[PDF::Text::e_text_begin]) + static_cast<uint32_t>(unit);
    // The limit is the end of the page's text, not of the word, so callers should keep the unit
    // below QOX_TextExtractorWordGetStringLen.
    const bool exists = place < w.text->style_of.size();
    return ToRecord(exists ? &w.text->styles[w.text->style_of[place]] : nullptr);
  });
}
QOX_Exception QOX_TextExtractorWordGetStyle(const QOX_TextExtractorWord* word, QOX_TextExtractorStyle* result) {
  return Answer(word, result, [](const WordView& w) { return ToRecord(FindStyle(w)); });
}
QOX_Exception QOX_TextExtractorWordGetStringLen(const QOX_TextExtractorWord* word, int32_t* result) {
  return Answer(word, result, [](const WordView& w) { return w.GetText().size(); });
}
// The pointer marks only where the word begins. Its end has to come from
// QOX_TextExtractorWordGetStringLen.
QOX_Exception QOX_TextExtractorWordGetString(const QOX_TextExtractorWord* word, const uint16_t** result) {
  return Answer(word, result, [](const WordView& w) { return reinterpret_cast<const uint16_t*>(w.GetText().data()); });
}
QOX_Exception QOX_TextExtractorWordGetCurrentNum(const QOX_TextExtractorWord* word, int32_t* result) {
  return Answer(word, result, [](const WordView& w) { return w.number; });
}

QOX_Exception QOX_TextExtractorStyleCreate(QOX_TextExtractorStyle* result) {
  return Guard([&] { *result = {}; });
}
QOX_Exception QOX_TextExtractorStyleCopy(const QOX_TextExtractorStyle* style, QOX_TextExtractorStyle* result) {
  // Copies just the pointer to the style, so an empty style can be copied without an error, and
  // the copy depends on the same page's text.
  return Guard([&] { *result = Given(style); });
}
QOX_Exception QOX_TextExtractorStyleCompare(const QOX_TextExtractorStyle* a, const QOX_TextExtractorStyle* b,
                                            bool* result) {
  // Equal means the same Style object. Two styles with the same font, size and color stored in
  // different places are not equal, and two empty ones are.
  return Guard([&] { *result = Given(a).style == Given(b).style; });
}
QOX_Exception QOX_TextExtractorStyleGetFont(const QOX_TextExtractorStyle* style, QOX_Obj* result) {
  return Guard([&] { *result = Lend(View(style).font); });
}
// The name comes as a new string handle, which the caller has to destroy.
QOX_Exception QOX_TextExtractorStyleGetFontName(const QOX_TextExtractorStyle* style, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(UString(GetFontName(View(style)))); });
}
QOX_Exception QOX_TextExtractorStyleGetFontSize(const QOX_TextExtractorStyle* style, double* result) {
  return Answer(style, result, [](const Style& s) { return s.size; });
}
QOX_Exception QOX_TextExtractorStyleGetWeight(const QOX_TextExtractorStyle* style, int32_t* result) {
  return Answer(style, result, PDF::Text::GetWeight);
}
QOX_Exception QOX_TextExtractorStyleIsItalic(const QOX_TextExtractorStyle* style, bool* result) {
  return Answer(style, result, [](const Style& s) { return PDF::Font(s.font).IsItalic(); });
}
QOX_Exception QOX_TextExtractorStyleIsSerif(const QOX_TextExtractorStyle* style, bool* result) {
  return Answer(style, result, [](const Style& s) { return PDF::Font(s.font).IsSerif(); });
}
QOX_Exception QOX_TextExtractorStyleGetColor(const QOX_TextExtractorStyle* style, uint8_t rgb[3]) {
  return Guard([&] {
    // Fetched before any byte is written, so an empty style leaves the caller's array as it was.
    const Style& s = View(style);
    rgb[0] = s.red, rgb[1] = s.green, rgb[2] = s.blue;
  });
}
