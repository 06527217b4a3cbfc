/*
 * Works out where each character of a shown text stands and where the pen ends. ComputeTextMetrics
 * clears the metrics, moves the pen by the adjustment and calls MeasureBytes for fonts with codes
 * of one byte, or MeasureCodes where the font has to split the text into codes. Both add to the
 * same TextMetrics, which feeds the iterators and tells whether the text must be padded.
 */
#include "pdf/content/TextMetrics.h"

#include <algorithm>

#include "pdf/content/ElementBuilderImpl.h"
#include "pdf/font/FontImpl.h"

namespace qox::PDF {
namespace {

// What decides on advances beside the widths of the characters
struct Spacing {
  // Widths count in thousandths of the font size, so 500 at size 12 gives 6. A Type 3 font brings
  // its own factor in its matrix.
  double scale;  // of widths
  double character, word, horizontal;

  Spacing(const GState& state, const FontImpl& font)
      : scale(state.GetFontSize() * (font.GetType() == Font::e_Type3 ? font.GetType3FontMatrix().m_a : 0.001)),
        character(state.GetCharSpacing()),
        word(state.GetWordSpacing()),
        horizontal(state.GetHorizontalScale() / 100) {}

  // Horizontal scaling is left to the callers, since only horizontal text takes it: a width of 500
  // at size 12 with a character spacing of 1 gives 7, and 3.5 at 50 percent.
  double Advance(double width, bool is_space) const noexcept {
    return width * scale + character + (is_space ? word : 0);
  }
};

// Leaves code_sizes empty, which tells CharIterator that each code is one byte.
void MeasureBytes(const FontImpl& font, StringRef text, const Spacing& spacing, double rise, TextMetrics& metrics) {
  metrics.places.reserve(text.size());
  Point pen = metrics.end;
  for (const char c : text) {
    // Where char is signed, bytes above 127 would otherwise become negative codes.
    const auto code = static_cast<unsigned char>(c);
    const double advance = spacing.Advance(font.GetWidth(code), code == ' ') * spacing.horizontal;
    metrics.places.push_back({pen.x, pen.y + rise});
    metrics.length += advance;
    pen.x += advance;
  }
  metrics.end = pen;
  metrics.bytes = text.size();
}

void MeasureCodes(const FontImpl& font, StringRef text, const Spacing& spacing, double rise, TextMetrics& metrics) {
  const bool is_horizontal = font.IsHorizontalMode();
  Point pen = metrics.end;
  while (metrics.bytes < text.size()) {
    uint32_t code = 0, cid = 0;
    // At least one byte is taken, or the loop would never end on bytes the font can't map.
    const int32_t size = std::max(font.MapToCID(text.SubView(static_cast<int32_t>(metrics.bytes)), code, cid), 1);
    // Word spacing goes to the single byte 32 only, not to a longer code of the same value.
    const bool is_space = code == ' ' && size == 1;
    if (is_horizontal) {
      const double advance = spacing.Advance(font.GetWidth(code), is_space) * spacing.horizontal;
      metrics.places.push_back({pen.x, pen.y + rise});
      metrics.length += advance;
      pen.x += advance;
    } else {
      double x = 0, y = 0;
      const double advance = spacing.Advance(font.GetVerticalAdvance(code, x, y), is_space);
      metrics.places.push_back({pen.x - x * spacing.scale, pen.y - y * spacing.scale});
      metrics.length += advance;
      pen.y += advance;
    }
    metrics.code_sizes.push_back(static_cast<uint8_t>(size));
    // A code cut off by the end of the text can take bytes beyond text.size(); callers see from
    // this that padding is needed.
    metrics.bytes += static_cast<uint32_t>(size);
  }
  metrics.end = pen;
}

}  // namespace

// Clearing keeps the capacity of the vectors, so metrics that are used again seldom allocate.
void TextMetrics::Clear(Point start) noexcept {
  places.clear();
  code_sizes.clear();
  end = start;
  length = 0;
  bytes = 0;
}

void ComputeTextMetrics(const GState& state, StringRef text, double adjustment, Point start, TextMetrics& metrics) {
  metrics.Clear(start);
  const FontImpl& font = state.GetFont().GetImpl();
  const Spacing spacing(state, font);
  // A positive adjustment moves the pen back: 200 at size 10 takes off 2, before horizontal
  // scaling.
  const double distance = adjustment * 0.001 * state.GetFontSize();
  if (font.IsHorizontalMode())
    metrics.end.x -= distance * spacing.horizontal;
  else
    metrics.end.y -= distance;
  const bool has_long_codes = font.GetType() == Font::e_Type0 || font.GetType() == Font::e_GBKTrueType;
  (has_long_codes ? MeasureCodes : MeasureBytes)(font, text, spacing, state.GetTextRise(), metrics);
}

void ElementBuilderImpl::UpdateTextMetrics() {
  ComputeTextMetrics(State(), m_text_data, m_pos_adjustment, m_start, m_metrics);
  m_pen = m_metrics.end;
  if (m_metrics.bytes <= m_text_data.size()) return;
  // Kept in a member, so that the padded bytes outlive this call. With two-byte codes, a text of 3
  // bytes grows to 4.
  m_whole_codes = m_text_data.ToStdString();  // the bytes that the last code lacks are zeros
  m_whole_codes.resize(m_metrics.bytes);
  m_text_data = m_whole_codes;
}

UString Element::GetTextString() const {
  UString text;
  const Font& font = GetGState().GetFont();
  for (CharIterator character = GetCharIterator(); character != GetCharIteratorEnd(); character.Next()) {
    char16_t units[10];
    int32_t count = 0;
    font.MapToUnicode(character->char_code, units, count);
    text.Body().append(units, static_cast<size_t>(count));
  }
  return text;
}

}  // namespace qox::PDF
