#include "editor/recognition/NamelessGlyphs.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace qox::PDF::Editor {
namespace {

bool IsNameless(const Font& font, uint32_t code) {
  char16_t units[4];
  int32_t count = 0;
  const auto is_control = [](char16_t unit) { return unit < ' ' || (unit >= 0x7F && unit < 0xA0); };
  const bool has_name = font.MapToUnicode(code, units, count) && count > 0 && !is_control(units[0]);
  return !has_name && font.IsVisible(code);
}

bool StandsOn(const TextLine& line, Point place) {
  constexpr double kAbove = 0.6, kBelow = 0.1;  // the lower edge of its letters, of their size
  const double off = Cross(line.along, place) - line.y, x = Dot(line.along, place);
  return !line.runs_from_right && off < kAbove * line.size && off > -kBelow * line.size && x > line.begin - line.size &&
         x < line.end + line.size;
}

// Where the text had a gap, there may be blanks beside the glyph, or none.
void Put(TextLine& line, Letter glyph, double width) {
  constexpr double kLeastGap = 0.15;  // of the size
  std::vector<Letter>& letters = line.letters;
  const auto at = [&letters](size_t i) { return letters.begin() + static_cast<ptrdiff_t>(i); };
  size_t next = 0;
  while (next < letters.size() && (letters[next].IsBlank() || letters[next].x <= glyph.x)) ++next;
  size_t first = next;
  while (first > 0 && letters[first - 1].IsBlank()) --first;
  const bool had_blank = first < next;
  const double gap_begin = had_blank ? letters[first].x : glyph.x, end = glyph.x + width;
  std::vector<Letter> added;
  if (first > 0) {
    const bool has_gap = had_blank && glyph.x - gap_begin > kLeastGap * line.size;
    letters[first - 1].advance = (has_gap ? gap_begin : glyph.x) - letters[first - 1].x;
    if (has_gap) added.push_back({.x = gap_begin, .advance = glyph.x - gap_begin});
  } else {
    line.begin = std::min(line.begin, glyph.x);
  }
  const bool has_gap = next < letters.size() && had_blank && letters[next].x - end > kLeastGap * line.size;
  glyph.advance = next < letters.size() && !has_gap ? letters[next].x - glyph.x : width;
  added.push_back(glyph);
  if (has_gap) added.push_back({.x = end, .advance = letters[next].x - end});
  if (next == letters.size()) line.end = std::max(line.end, end);
  letters.erase(at(first), at(next));
  letters.insert(at(first), added.begin(), added.end());
}

}  // namespace

void NamelessGlyphs::Read(const Element& text, int32_t position, const std::vector<bool>& are_letters) {
  const GState& state = text.GetGState();
  const Font& font = state.GetFont();
  if (!font || !font.IsHorizontalMode()) return;
  const Matrix2D place = text.GetCTM() * text.GetTextMatrix();
  const double size =
      std::hypot(place.m_a, place.m_b) * std::abs(state.GetFontSize() * state.GetHorizontalScale()) / 100;
  const double unit = size * (font.GetType() == Font::e_Type3 ? std::abs(font.GetType3FontMatrix().m_a) : 0.001);
  for (CharIterator code = text.GetCharIterator(); code != text.GetCharIteratorEnd(); code.Next()) {
    const auto number = static_cast<size_t>(position);
    if (number < are_letters.size() && are_letters[number]) {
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
  for (const Glyph& glyph : m_glyphs)
    for (const int32_t beside : {glyph.before, glyph.behind}) {
      const auto line = lines.find(beside);
      if (line == lines.end() || !StandsOn(*line->second, glyph.place)) continue;
      Letter letter{.unit = kNameless, .position = glyph.position, .x = Dot(line->second->along, glyph.place)};
      letter.origin = line->second->ToPage(letter.x);
      Put(*line->second, letter, glyph.width);
      break;
    }
}

}  // namespace qox::PDF::Editor
