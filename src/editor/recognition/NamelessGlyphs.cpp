/*
 * Collects the visible glyphs of a page that have no usable Unicode value, and adds them as
 * letters to the lines of a story. Read() runs first, text by text in content order, and notes for
 * each glyph its place, its width and the letters before and behind it. These notes carry over
 * from one call to the next, so a neighbour may come from another text. PutInto() then finds the
 * line through such a neighbour, and Put() rebuilds its letters.
 */
#include "editor/recognition/NamelessGlyphs.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace qox::PDF::Editor {
namespace {

bool IsNameless(const Font& font, uint32_t code) {
  char16_t units[4];
  int32_t count = 0;
  // A mapping to a control character counts as no name.
  const auto is_control = [](char16_t unit) { return unit < ' ' || (unit >= 0x7F && unit < 0xA0); };
  const bool has_name = font.MapToUnicode(code, units, count) && count > 0 && !is_control(units[0]);
  return !has_name && font.IsVisible(code);
}

bool StandsOn(const TextLine& line, Point place, double width) {
  constexpr double kAbove = 0.6, kBelow = 0.1;  // the lower edge of its letters, of their size
  const double off = Cross(line.along, place) - line.y, x = Dot(line.along, place);
  // With a size of 10, a glyph may stand up to 6 above the line or 1 below it, and up to 10 beyond
  // either end.
  return !line.runs_from_right && off < kAbove * line.size && off > -kBelow * line.size &&
         x + width > line.begin - line.size && x < line.end + line.size;
}

// In the order of the line. Where the text had a gap, there may be blanks beside a glyph, or none. At the ends of the
// line, it had none in any case.
void Put(TextLine& line, const std::vector<std::pair<Letter, double>>& glyphs) {
  constexpr double kLeastGap = 0.15;  // of the size
  const std::vector<Letter> old = std::move(line.letters);
  std::vector<Letter>& letters = line.letters;
  letters.clear();
  // Each glyph adds itself and, on balance, one blank at most.
  letters.reserve(old.size() + 2 * glyphs.size());
  auto next = old.begin();
  for (auto [glyph, width] : glyphs) {
    while (next != old.end() && (next->IsBlank() || next->x <= glyph.x)) letters.push_back(*next++);
    const size_t count = letters.size();
    double gap_begin = letters.empty() || next != old.end() ? glyph.x : std::min(glyph.x, line.end);
    // Blanks around the glyph are dropped here and measured anew, as it may cover part of them.
    for (; !letters.empty() && letters.back().IsBlank(); letters.pop_back()) gap_begin = letters.back().x;
    const bool had_blank = letters.size() < count || letters.empty() || next == old.end();
    if (letters.empty()) {
      line.begin = std::min(line.begin, glyph.x);
    } else {
      // With a size of 10, a blank from 50 to a glyph at 52 stays. With the glyph at 51, the
      // letter before reaches up to it instead.
      const bool has_gap = had_blank && glyph.x - gap_begin > kLeastGap * line.size;
      letters.back().advance = (has_gap ? gap_begin : glyph.x) - letters.back().x;
      if (has_gap) letters.push_back({.x = gap_begin, .advance = glyph.x - gap_begin});
    }
    const double end = glyph.x + width;
    const bool is_last = next == old.end(), has_gap = !is_last && had_blank && next->x - end > kLeastGap * line.size;
    glyph.advance = !is_last && !has_gap ? next->x - glyph.x : width;
    letters.push_back(glyph);
    if (has_gap) letters.push_back({.x = end, .advance = next->x - end});
    if (is_last) line.end = std::max(line.end, end);
  }
  letters.insert(letters.end(), next, old.end());
}

}  // namespace

void NamelessGlyphs::Read(const Element& text, int32_t position, const std::vector<bool>& are_letters) {
  const GState& state = text.GetGState();
  const Font& font = state.GetFont();
  if (!font || !font.IsHorizontalMode()) return;
  const Matrix2D place = text.GetCTM() * text.GetTextMatrix();
  const double size =
      std::hypot(place.m_a, place.m_b) * std::abs(state.GetFontSize() * state.GetHorizontalScale()) / 100;
  // Widths are in thousandths of the size, but those of Type 3 fonts are scaled by their own
  // matrix.
  const double unit = size * (font.GetType() == Font::e_Type3 ? std::abs(font.GetType3FontMatrix().m_a) : 0.001);
  for (CharIterator code = text.GetCharIterator(); code != text.GetCharIteratorEnd(); code.Next()) {
    const auto number = static_cast<size_t>(position);
    if (number < are_letters.size() && are_letters[number]) {
      // Each glyph gets the first letter that follows it. Those behind the last letter keep
      // kNowhere.
      for (; m_open < m_glyphs.size(); ++m_open) m_glyphs[m_open].behind = position;
      m_letter = position;
    } else if (IsNameless(font, code->char_code)) {
      Point origin{code->x, code->y};
      place.Mult(&origin.x, &origin.y);
      m_glyphs.push_back(
          {position, m_letter, Letter::kNowhere, origin, std::abs(font.GetWidth(code->char_code)) * unit});
    }
    position += code->bytes;
  }
}

void NamelessGlyphs::PutInto(Story& story) const {
  if (m_glyphs.empty()) return;
  std::unordered_map<int32_t, TextLine*> lines;  // by the positions of their letters
  for (TextLine& line : story.lines)
    for (const Letter& letter : line.letters)
      if (!letter.IsBlank()) lines.emplace(letter.position, &line);
  std::unordered_map<TextLine*, std::vector<std::pair<Letter, double>>> glyphs;  // with their widths
  for (const Glyph& glyph : m_glyphs)
    for (const int32_t beside : {glyph.before, glyph.behind}) {
      const auto line = lines.find(beside);
      if (line == lines.end() || !StandsOn(*line->second, glyph.place, glyph.width)) continue;
      Letter letter{.unit = kNameless, .position = glyph.position, .x = Dot(line->second->along, glyph.place)};
      // The origin comes from the line, so a glyph slightly above or below is put level with it.
      letter.origin = line->second->ToPage(letter.x);
      glyphs[line->second].emplace_back(letter, glyph.width);
      break;
    }
  for (auto& [line, own] : glyphs) {
    // Put() only moves forward through the old letters, so glyphs have to come in rising order.
    std::ranges::stable_sort(own, {}, [](const auto& glyph) { return glyph.first.x; });
    Put(*line, own);
  }
}

}  // namespace qox::PDF::Editor
