/*
 * Collects pieces of text as characters with places in ems, measured from the first one, and
 * builds new text runs from them. Add takes a piece if it continues the line in the same style,
 * else it returns false and changes nothing, so the caller can empty the collection through Next
 * and add the piece again. The first call of Next measures the gaps and splits the characters into
 * runs; the calls after it give out the runs and then the end of the text object. State, places
 * and character codes are shared by these steps, so nothing may be added while runs are being
 * handed out.
 */
#include "text/runs/TextOptimizer.h"

#include <algorithm>
#include <cmath>

namespace qox::PDF::Text {
namespace {

// The offsets are left out, as pieces of one line differ in them; GoesOn checks the place by
// itself.
bool AreParallel(const Matrix2D& a, const Matrix2D& b) noexcept {
  return AlmostEqual(a.m_a, b.m_a) && AlmostEqual(a.m_b, b.m_b) && AlmostEqual(a.m_c, b.m_c) &&
         AlmostEqual(a.m_d, b.m_d);
}

bool AreEqual(const ColorPt& a, const ColorPt& b, int count) {
  for (int i = 0; i < count; ++i) {
    if (a[i] != b[i]) return false;
  }
  return true;
}

const SDF::Obj* MaskOf(const GState& state) { return state.GetSoftMask() ? state.GetSoftMask()->GetSDFObj() : nullptr; }

// Colour spaces, patterns and masks are compared by identity, so equal ones from different objects
// split the text. The spaces come first: once they are the same, the component count of `a` fits
// the colours of `b` too. Character spacing isn't compared, because the places contain it and
// MakeRun sets its own.
bool HaveSamePaint(const GState& a, const GState& b) {
  const auto space_of = [](const ColorSpace& space) { return space ? &space.GetImpl() : nullptr; };
  return space_of(a.GetFillColorSpace()) == space_of(b.GetFillColorSpace()) &&
         space_of(a.GetStrokeColorSpace()) == space_of(b.GetStrokeColorSpace()) &&
         a.GetFillPattern().GetSDFObj() == b.GetFillPattern().GetSDFObj() &&
         a.GetStrokePattern().GetSDFObj() == b.GetStrokePattern().GetSDFObj() &&
         AreEqual(a.GetFillColor(), b.GetFillColor(), a.GetFillColorSpace().GetComponentNum()) &&
         AreEqual(a.GetStrokeColor(), b.GetStrokeColor(), a.GetStrokeColorSpace().GetComponentNum()) &&
         a.GetBlendMode() == b.GetBlendMode() && a.GetFillOpacity() == b.GetFillOpacity() &&
         a.GetStrokeOpacity() == b.GetStrokeOpacity() && MaskOf(a) == MaskOf(b) &&
         a.GetTextRenderMode() == b.GetTextRenderMode() && AlmostEqual(a.GetWordSpacing(), b.GetWordSpacing());
}

}  // namespace

void TextOptimizer::Begin(const Element& text) {
  const GState& state = text.GetGState();
  m_state = GStateImpl(state);
  m_size = state.GetFontSize();
  m_wide = m_size * state.GetHorizontalScale() / 100;
  const CharIterator first = text.GetCharIterator();
  // Moves the origin to the first character, so that its place is (0, 0).
  m_text_matrix = text.GetTextMatrix() * Matrix2D(1, 0, 0, 1, first->x, first->y);
  m_to_page = text.GetCTM() * m_text_matrix;
  m_codes.clear();
  m_characters.clear();
}

// A piece may start anywhere from the start of the last one on, even with a wide gap. At size 10,
// a step from 50 back to 10 gives x = -4 and is refused; a step up by 1 gives y = 0.1, far above
// kLevel.
bool TextOptimizer::GoesOn(const Element& text, Point start) const {
  constexpr double kLevel = 1e-4;  // in ems
  const GState& state = text.GetGState();
  return state.GetFontObj() == m_state.GetFontObj() && state.GetFontSize() == m_size &&
         state.GetHorizontalScale() == m_state.GetHorizontalScale() &&
         AreParallel(text.GetCTM() * text.GetTextMatrix(), m_to_page) && std::abs(start.y) < kLevel &&
         !DefinitelyLessThan(start.x, m_last_start) && HaveSamePaint(state, m_state);
}

// Needs at least one character and a font size other than 0, since it reads the first character
// and divides by the size.
bool TextOptimizer::Add(const Element& text) {
  const CharIterator end = text.GetCharIteratorEnd();
  CharIterator c = text.GetCharIterator();
  const bool is_new = m_characters.empty();
  if (is_new) Begin(text);
  // From the text space of this piece over the page into that of the first piece, which makes
  // places from different text objects comparable.
  const Matrix2D from_text = m_to_page.Inverse() * text.GetCTM() * text.GetTextMatrix();
  const auto place = [&](const CharData& character) {
    Point p{character.x, character.y};
    from_text.Mult(&p.x, &p.y);
    return Point{p.x / m_wide, p.y / m_size};
  };
  const Point start = place(*c);
  if (!is_new && !GoesOn(text, start)) return false;
  m_last_start = start.x;
  const Font& font = m_state.GetFont();
  // Widths of Type 3 fonts are in the units of their own font matrix, others in thousandths of an
  // em.
  const double unit = font.GetType() == Font::e_Type3 ? std::abs(font.GetType3FontMatrix().m_a) : 0.001;
  for (; c != end; c.Next()) {
    m_codes.append(reinterpret_cast<const char*>(c->char_data), static_cast<size_t>(c->bytes));
    // The end is taken after the bytes were appended, so a character's bytes start where those of
    // the one before it end. Word spacing applies to the single byte 32 only, not to a longer code
    // with that value.
    m_characters.push_back({place(*c).x, font.GetWidth(c->char_code) * unit, 0, m_codes.size(),
                            c->bytes == 1 && c->char_code == ' ', false});
  }
  m_characters.back().ends_piece = true;
  return true;
}

void TextOptimizer::Measure() {
  // Divided by the size without the horizontal scale: that scales word spacing as well, and places
  // are already free of it. Letters 0.6 wide at steps of 0.8 have gaps of 0.2.
  const double word_spacing = m_state.GetWordSpacing() / m_size;
  for (size_t i = 0; i + 1 < m_characters.size(); ++i) {
    Character& c = m_characters[i];
    c.gap = m_characters[i + 1].x - c.x - c.advance - (c.is_space ? word_spacing : 0);
  }
}

// A run ends where the gaps begin to differ from those before them. When that finds no more order than the pieces had,
// these are the runs.
std::vector<size_t> TextOptimizer::FindRuns() const {
  const size_t count = m_characters.size();
  double width = 0;
  for (const Character& c : m_characters) width += c.advance;
  std::vector<size_t> ends;
  size_t first = 0;
  double sum = m_characters[0].gap, least = sum, most = sum;
  for (size_t i = 1; i + 1 < count; ++i) {
    const double gap = m_characters[i].gap;
    sum += gap;
    least = std::min(least, gap);
    most = std::max(most, gap);
    const double mean = sum / static_cast<double>(i - first + 1);
    // A tenth of the mean advance is tolerated. For "abcd" and "efgh" 60 apart at size 10, the
    // gaps are 0, 0, 0, 3.6: the mean is 0.9, and 3.6 - 0.9 is far more than 0.06. The run ends
    // before the wide gap, which then belongs to neither run.
    if (std::max(mean - least, most - mean) < 0.1 * width / static_cast<double>(count)) continue;
    ends.push_back(i + 1);
    first = i + 1;
    sum = least = most = m_characters[first].gap;
    // The gap of the new run's first character is in the sum already.
    ++i;
  }
  const auto pieces = static_cast<size_t>(
      std::count_if(m_characters.begin(), m_characters.end(), [](const Character& c) { return c.ends_piece; }));
  if (ends.size() >= 2 && ends.size() + 1 >= pieces) {
    ends.clear();
    for (size_t i = 0; i + 1 < count; ++i) {
      if (m_characters[i].ends_piece) ends.push_back(i + 1);
    }
  }
  // Neither loop adds the end of the last run. Next relies on it to get to the last character.
  if (ends.empty() || ends.back() != count) ends.push_back(count);
  return ends;
}

Element& TextOptimizer::MakeRun(size_t first, size_t end) {
  const size_t begin = first ? m_characters[first - 1].end : 0;
  double spacing = 0;
  for (size_t i = first; i + 1 < end; ++i) spacing += m_characters[i].gap;
  if (end > first + 1) spacing /= static_cast<double>(end - first - 1);
  // Ems become text space units here, again without the horizontal scale. The mean gap replaces
  // the single ones, so letters may move by a little within a run.
  m_builder.Path().State().SetCharSpacing(spacing * m_size);
  Element& run = m_builder.CreateTextRun(StringRef(m_codes.data() + begin, m_characters[end - 1].end - begin));
  if (first == 0) {
    run.SetTextMatrix(m_text_matrix);
  } else {
    // Counts like a number in a TJ array: negative moves to the right. With the pen at 2.4 behind
    // "abcd" and "efgh" at 6, it is -3600.
    run.SetPosAdjustment((m_pen - m_characters[first].x) * 1000);
  }
  run.UpdateTextMetrics();
  // Starts from the measured place, so that small errors of one run don't add up in the next.
  m_pen = m_characters[first].x;
  for (size_t i = first; i < end; ++i)
    m_pen += m_characters[i].advance + spacing + (m_characters[i].is_space ? m_state.GetWordSpacing() / m_size : 0);
  return run;
}

Element* TextOptimizer::Next() {
  switch (m_output) {
    case Output::none:
      if (m_characters.empty()) return nullptr;
      Measure();
      m_runs = FindRuns();
      m_next_run = 0;
      m_pen = 0;
      m_output = Output::runs;
      m_state.SetTextRise(0);  // places have it
      m_builder.Reset(&m_state);
      return &m_builder.CreateTextBegin();
    case Output::runs: {
      const size_t first = m_next_run ? m_runs[m_next_run - 1] : 0, end = m_runs[m_next_run];
      if (++m_next_run == m_runs.size()) m_output = Output::end;
      return &MakeRun(first, end);
    }
    case Output::end:
      break;
  }
  m_output = Output::none;
  // Makes IsEmpty true before the end is handed out; the next call then returns null.
  m_characters.clear();
  return &m_builder.CreateTextEnd();
}

}  // namespace qox::PDF::Text
