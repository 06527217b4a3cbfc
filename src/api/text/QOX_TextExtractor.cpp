#include "lumosa/QOX_TextExtractor.h"

#include <algorithm>

#include "api/frame/Frame.h"
#include "api/frame/SameValues.h"
#include "api/values/Matrix.h"
#include "api/values/RectHandle.h"
#include "base/text/XmlEscape.h"
#include "text/page/TextExtractor.h"
#include "text/search/Highlights.h"

using namespace qox;
using namespace qox::api;
using PDF::Text::PageText;
using PDF::Text::TextExtractor;

static_assert(SameValues({QOX_TextExtractorKeepLigatures, QOX_TextExtractorKeepDuplicateText,
                          QOX_TextExtractorBreakAtPunctuation, QOX_TextExtractorDropHiddenText,
                          QOX_TextExtractorDropInvisibleText, QOX_TextExtractorRawCharacterCodes,
                          QOX_TextExtractorDropWatermarks, QOX_TextExtractorContentOrderOnly,
                          QOX_TextExtractorIgnorePositionAdjustment},
                         {PDF::Text::e_keep_ligatures, PDF::Text::e_keep_duplicates, PDF::Text::e_break_at_punctuation,
                          PDF::Text::e_drop_hidden, PDF::Text::e_drop_invisible, PDF::Text::e_raw_codes,
                          PDF::Text::e_drop_watermarks, PDF::Text::e_content_order, PDF::Text::e_ignore_adjustment}));
static_assert(SameValues({QOX_TextExtractorWordElements, QOX_TextExtractorWithBoxes, QOX_TextExtractorWithStyles,
                          QOX_TextExtractorUtf16Output},
                         {PDF::Text::e_words, PDF::Text::e_boxes, PDF::Text::e_styles, PDF::Text::e_ascii}));

namespace {

TextExtractor& Extractor(QOX_TextExtractor handle) { return Unwrap<TextExtractor>(handle); }

template <class Read>
QOX_Exception Answer(QOX_TextExtractor extractor, Read read) {
  return Guard([&] { read(Extractor(extractor)); });
}

// `out` and `count` may be null: who wants to know the size asks for the count alone.
template <class Value>
void HandOut(const std::vector<Value>& values, Value* out, int32_t* count) {
  QOX_REQUIRE(values.size() <= INT32_MAX, "The page has too much text for this function");
  if (out) std::copy(values.begin(), values.end(), out);
  if (count) *count = static_cast<int32_t>(values.size());
}

void Append(std::vector<double>& out, const Matrix2D& matrix, double x, double y) {
  matrix.Mult(&x, &y);
  out.insert(out.end(), {x, y});
}

void Append(std::vector<double>& out, const Matrix2D& matrix, const Quad& quad) {
  for (const Point& p : quad) Append(out, matrix, p.x, p.y);
}

void Append(std::vector<double>& out, const Matrix2D& matrix, const PDF::Text::WordView& word) {
  out.insert(out.end(), word.word, word.word + 3);
  if (word.IsTurned()) return Append(out, matrix, word.GetQuad());
  const Rect box = word.GetBox();
  out.insert(out.end(), {matrix.m_a * box.x1 + matrix.m_c * box.y1 + matrix.m_h,
                         matrix.m_a * box.x2 + matrix.m_c * box.y1 + matrix.m_h});
}

std::vector<double> GetOutline(const PageText& text, const Matrix2D& matrix) {
  std::vector<double> out{static_cast<double>(text.LineCount())};
  for (PDF::Text::LineView line = FirstLine(text); line.IsValid(); line = line.GetNext()) {
    const size_t begin = out.size();
    out.insert(out.end(), {line.line[0], 0});
    if (line.IsTurned()) {
      Append(out, matrix, line.GetQuad());
    } else {
      const Rect box = line.GetBox();
      Append(out, matrix, box.x1, box.y1);
      Append(out, matrix, box.x2, box.y2);
    }
    for (PDF::Text::WordView word = line.GetFirstWord(); word.IsValid(); word = word.GetNext())
      Append(out, matrix, word);
    out[begin + 1] = static_cast<double>(out.size() - begin);
  }
  return out;
}

}  // namespace

QOX_Exception QOX_TextExtractorCreate(QOX_TextExtractor* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_TextExtractor>(new TextExtractor); });
}
QOX_Exception QOX_TextExtractorDestroy(QOX_TextExtractor extractor) {
  return Guard([&] { Take<TextExtractor>(extractor); });
}
QOX_Exception QOX_TextExtractorSetOCGContext(QOX_TextExtractor extractor, QOX_OCGContext context) {
  return Answer(extractor, [&](TextExtractor& e) { e.SetLayers(reinterpret_cast<PDF::OCG::Context*>(context)); });
}
QOX_Exception QOX_TextExtractorSetRightToLeftLanguage(QOX_TextExtractor extractor, bool right_to_left) {
  return Answer(extractor, [&](TextExtractor& e) { e.right_to_left = right_to_left; });
}
QOX_Exception QOX_TextExtractorGetRightToLeftLanguage(QOX_TextExtractor extractor, bool* result) {
  return Answer(extractor, [&](TextExtractor& e) { *result = e.right_to_left; });
}
QOX_Exception QOX_TextExtractorBegin(QOX_TextExtractor extractor, QOX_Page page, const QOX_Rect* clip, uint32_t flags) {
  return Answer(extractor,
                [&](TextExtractor& e) { e.Begin(PDF::Page(ObjectOf(page)), clip ? &Value(clip) : nullptr, flags); });
}

QOX_Exception QOX_TextExtractorGetAsText(QOX_TextExtractor extractor, bool dehyphen, QOX_UString result) {
  return Answer(extractor, [&](TextExtractor& e) { Text(result).Body() = e.GetAsText(dehyphen).Body(); });
}
QOX_Exception QOX_TextExtractorGetTextUnderAnnot(QOX_TextExtractor extractor, QOX_Annot annot, QOX_UString result) {
  return Answer(extractor,
                [&](TextExtractor& e) { Text(result).Body() = e.GetTextUnderAnnot(Unwrap<SDF::Obj>(annot)).Body(); });
}
QOX_Exception QOX_TextExtractorGetAsXML(QOX_TextExtractor extractor, uint32_t flags, QOX_UString result) {
  return Answer(extractor, [&](TextExtractor& e) { Text(result).Body() = WriteXML(e, flags).Body(); });
}

QOX_Exception QOX_TextExtractorGetAsTextWithOffsets(QOX_TextExtractor extractor, QOX_UString result, int32_t* offsets,
                                                    int32_t* count) {
  return Answer(extractor, [&](TextExtractor& e) {
    HandOut(e.GetText().positions, offsets, count);
    Text(result).Body() = e.GetText().units;
  });
}

QOX_Exception QOX_TextExtractorGetHighlights(QOX_TextExtractor extractor, const int32_t* ranges, uint64_t count,
                                             QOX_Highlights highlights) {
  return Answer(extractor, [&](TextExtractor& e) {
    auto& result = Unwrap<PDF::Text::Highlights>(highlights);
    result.Clear();
    const std::span<const int32_t> numbers = Values(ranges, count);
    const std::vector<int32_t>& positions = e.GetText().positions;
    const PDF::Text::LogicalText text(e.ShareText(), e.right_to_left);
    const auto page = static_cast<int32_t>(e.GetPage().GetSDFObj() ? e.GetPage().GetIndex() : 0);
    for (size_t i = 0; i + 1 < numbers.size(); i += 2) {
      const int64_t begin = numbers[i], end = begin + numbers[i + 1];
      if (begin >= 0 && end <= static_cast<int64_t>(positions.size()) && begin < end)
        result.Add(page, text, {positions.begin() + begin, positions.begin() + end});
    }
  });
}

QOX_Exception QOX_TextExtractorGetQuads(QOX_TextExtractor extractor, const QOX_Matrix2D* matrix, double* out,
                                        int32_t* count) {
  return Answer(extractor, [&](TextExtractor& e) {
    const Matrix2D m = Value(matrix);
    std::vector<double> corners;
    for (const Quad& quad : e.GetText().quads)
      for (const Point& p : quad) Append(corners, m, p.x, p.y);
    HandOut(corners, out, count);
  });
}
QOX_Exception QOX_TextExtractorCmptSemanticInfo(QOX_TextExtractor extractor, const QOX_Matrix2D* matrix, double* out,
                                                int32_t* count) {
  return Answer(extractor, [&](TextExtractor& e) { HandOut(GetOutline(e.GetText(), Value(matrix)), out, count); });
}

QOX_Exception QOX_TextExtractorGetWordCount(QOX_TextExtractor extractor, int32_t* result) {
  return Answer(extractor, [&](TextExtractor& e) { *result = static_cast<int32_t>(e.GetText().word_count); });
}
QOX_Exception QOX_TextExtractorGetNumLines(QOX_TextExtractor extractor, int32_t* result) {
  return Answer(extractor, [&](TextExtractor& e) {
    QOX_REQUIRE(!e.GetText().lines.empty(), "No page was read yet: call QOX_TextExtractorBegin");
    *result = static_cast<int32_t>(e.GetText().LineCount());
  });
}
