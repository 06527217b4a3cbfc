#include "text/page/FlowWriter.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <cmath>
#include <limits>

#include "text/zones/ZoneFit.h"

namespace qox::PDF::Text {
namespace {

// In font sizes
constexpr double kNear = 0.1;
constexpr double kEastAsianGap = 0.4;

// Accents and vowels that stand above or below letters. European ones are told without ICU, which takes time to load.
bool IsMark(char16_t u) noexcept {
  if (u < 0x590) return u >= 0x300 && u < 0x370;
  return u < 0x2000 && u_charType(u) == U_NON_SPACING_MARK;
}

// Chinese and Japanese have no blanks between words, but some room beside Latin letters and digits.
bool IsEastAsian(char16_t u) noexcept {
  return (u >= 0x2E80 && u < 0xA000) || (u >= 0xF900 && u < 0xFB00) || (u >= 0xFF00 && u < 0xFFF0);
}

bool HasOnlyMarks(const Run& run) {
  return std::all_of(run.fragments.begin(), run.fragments.end(), [](const Fragment& fragment) {
    return std::all_of(fragment.glyphs.begin(), fragment.glyphs.end(),
                       [](const Glyph& glyph) { return IsMark(glyph.unit); });
  });
}

}  // namespace

FlowWriter::FlowWriter(PageTextWriter& out, const Direction& direction, const GlyphIntake& intake, bool right_to_left)
    : m_out(out),
      m_direction(direction),
      m_intake(intake),
      m_word_gap(right_to_left ? 0.35 : 0.15),
      m_is_turned(direction.code != 0 || direction.to_frame.m_b != 0) {}

void FlowWriter::Write(const Block& block) {
  if (block.IsParagraph()) m_out.BeginParagraph();
  for (const Line& line : block.lines) Write(line);
  m_out.EndParagraph();
}

void FlowWriter::Write(const Line& line) {
  m_out.BeginLine(ToQuad(line.box, m_direction.to_frame.Inverse()), m_is_turned);
  const Run* before = nullptr;
  m_letter_gap = FindLetterGap(line);
  for (const RunPtr& run : line.runs) {
    // A mark in front of its letter stands somewhere above it.
    const bool has_letter = &run != &line.runs.back() && HasOnlyMarks(*run);
    const double begin = has_letter ? std::min(run->box.x1, (&run)[1]->box.x1) : run->box.x1;
    if (before && HasGap(*before, *run, begin)) m_out.EndWord();
    for (const Fragment& fragment : run->fragments) {
      if (&fragment != &run->fragments.front()) m_out.EndWord();
      for (const Glyph& glyph : fragment.glyphs) {
        if (!IsCovered(*run, glyph)) m_out.Add(glyph, run->style);
      }
    }
    if (!before || run->box.x2 >= before->box.x2) before = run.get();
  }
  m_out.EndLine();
}

// Letters may stand apart to fill a line or to please, each a run of its own. Where blanks leave more room than that,
// words are what lies between blanks. 0: the letters stand as usual
double FlowWriter::FindLetterGap(const Line& line) const {
  constexpr int kFewest = 4;
  int count = 0;
  double widest = 0, least_blank = std::numeric_limits<double>::infinity();
  for (size_t i = 1; i < line.runs.size(); ++i) {
    const Run &a = *line.runs[i - 1], &b = *line.runs[i];
    if (a.glyph_count != 1 || b.glyph_count != 1 || IsZone(a) || IsZone(b)) continue;
    const double gap = b.box.x1 - a.box.x2;
    if (HasBlank(a, b)) {
      least_blank = std::min(least_blank, gap);
    } else {
      widest = std::max(widest, gap);
      ++count;
    }
  }
  return count >= kFewest && std::isfinite(least_blank) && least_blank > 1.8 * widest ? widest : 0;
}

bool FlowWriter::HasBlank(const Run& a, const Run& b) {
  const bool are_neighbours = b.previous == a.number || a.previous == b.number;
  return b.fragments.front().after_blank || (are_neighbours && a.fragments.back().before_blank);
}

bool FlowWriter::HasGap(const Run& a, const Run& b, double begin) const {
  if (IsZone(a) || HasBlank(a, b)) return true;
  const double gap = begin - a.box.x2;
  if (gap <= std::max(0.03 * b.size, m_letter_gap)) return false;
  if (m_intake.HasBlank(m_direction.code, b.baseline, a.box.x2 - kNear * b.size, begin + kNear * b.size)) return true;
  const bool is_east_asian =
      IsEastAsian(a.fragments.back().glyphs.back().unit) || IsEastAsian(b.fragments.front().glyphs.front().unit);
  return gap > (is_east_asian ? kEastAsianGap : m_word_gap) * std::max(a.size, b.size);
}

bool FlowWriter::IsCovered(const Run& run, const Glyph& glyph) const {
  const std::vector<GlyphIntake::Cover>& covers = m_intake.GetCovers();
  const auto later = std::lower_bound(covers.begin(), covers.end(), run.number,
                                      [](const GlyphIntake::Cover& c, uint32_t number) { return c.last_run < number; });
  return later != covers.end() && std::any_of(later, covers.end(), [&glyph](const GlyphIntake::Cover& cover) {
           return cover.box.ContainsRect(BoxOf(glyph.quad));
         });
}

}  // namespace qox::PDF::Text
