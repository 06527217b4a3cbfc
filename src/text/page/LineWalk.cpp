/*
 * Reads lines, words and glyphs out of one flat array of numbers, without building objects for
 * them. A line's numbers are followed by its words, and a word's by its glyphs; each view points
 * at its start and finds the next by adding a length. Upright text stores only horizontal edges
 * for words and glyphs and takes the heights from the line, while turned text stores whole quads.
 * A walk ends with an empty view. The rest derives styles, font names and CSS from what the views
 * point at.
 */
#include "text/page/LineWalk.h"

#include <charconv>
#include <cmath>
#include <cstdio>
#include <string_view>

#include "base/text/XmlEscape.h"
#include "pdf/font/Font.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Text {
namespace {

Quad ReadQuad(const double* p) noexcept { return {{{p[0], p[1]}, {p[2], p[3]}, {p[4], p[5]}, {p[6], p[7]}}}; }

Quad Upright(double x1, double x2, const double* line) noexcept {
  const double y1 = line[e_line_box + 1], y2 = line[e_line_box + 3];
  return {{{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}}};
}

Point GetMiddle(const Quad& q) noexcept { return (q[0] + q[1] + q[2] + q[3]) * 0.25; }

// The one with the most votes, and of equal ones the first
class Votes {
public:
  void Add(const Style* style) {
    for (auto& [known, count] : m_votes) {
      if (known == style) return void(++count);
    }
    m_votes.emplace_back(style, 1);
  }
  const Style* GetWinner() const noexcept {
    std::pair<const Style*, int> best{nullptr, 0};
    for (const auto& vote : m_votes) {
      // Strictly more, so that after votes for A, B, B and A, with 2 each, A wins as the first one
      // seen. Without votes the result is null.
      if (vote.second > best.second) best = vote;
    }
    return best.first;
  }

private:
  std::vector<std::pair<const Style*, int>> m_votes;
};

}  // namespace

UStringRef WordView::GetText() const noexcept {
  return {text->units.data() + static_cast<size_t>(word[e_text_begin]), static_cast<size_t>(word[e_text_length])};
}

Rect WordView::GetBox() const noexcept {
  const double* p = word + e_word_box;
  // The box of a turned word has four numbers, that of an upright one just left and right.
  return IsTurned() ? Rect(p[0], p[1], p[2], p[3]) : Rect(p[0], line[e_line_box + 1], p[1], line[e_line_box + 3]);
}

Quad WordView::GetQuad() const noexcept {
  return IsTurned() ? ReadQuad(word + e_word_quad) : Upright(word[e_word_box], word[e_word_box + 1], line);
}

Quad WordView::GetGlyphQuad(int glyph) const noexcept {
  if (IsTurned()) return ReadQuad(word + e_turned_word_size + 8 * glyph);
  const double* p = word + e_simple_word_size + 2 * glyph;
  return Upright(p[0], p[1], line);
}

WordView WordView::GetNext() const noexcept {
  if (number >= count) return {};
  // Glyphs take two numbers each if upright and eight if turned, so 5 of them add 10 or 40 to the
  // word's own size.
  const int size = IsTurned() ? e_turned_word_size + 8 * GetGlyphCount() : e_simple_word_size + 2 * GetGlyphCount();
  return {text, line, word + size, count, number + 1};
}

Quad LineView::GetQuad() const noexcept {
  return IsTurned() ? ReadQuad(line + e_line_quad) : Upright(line[e_line_box], line[e_line_box + 2], line);
}

double LineView::GetDirection() const noexcept {
  WordView word = GetFirstWord();
  if (!word.IsValid()) return 0;
  const Point first = GetMiddle(word.GetGlyphQuad(0));
  for (WordView next = word.GetNext(); next.IsValid(); next = next.GetNext()) word = next;
  const Point way = GetMiddle(word.GetGlyphQuad(word.GetGlyphCount() - 1)) - first;
  // With a single glyph, both middles are the same point and there is no angle to take.
  if (std::abs(way.x) < 0.01 && std::abs(way.y) < 0.01) return 0;
  const double angle = std::atan2(way.y, way.x) * 57.295779513097;
  // atan2 gives -180 to 180 degrees: a line that runs straight down has -90, which becomes 270.
  return angle < 0 ? angle + 360 : angle;
}

WordView LineView::GetFirstWord() const noexcept {
  if (!GetWordCount()) return {};
  return {text, line, line + (IsTurned() ? e_turned_line_size : e_simple_line_size), GetWordCount(), 1};
}

LineView LineView::GetNext() const noexcept {
  if (static_cast<size_t>(number) >= text->LineCount()) return {};
  // The length counts numbers from the start of this line, its words included, so they needn't be
  // walked.
  return {text, line + static_cast<size_t>(line[e_line_length]), number + 1};
}

LineView FirstLine(const PageText& text) noexcept {
  // The first number of the array belongs to no line, so the walk starts at the second.
  return text.LineCount() ? LineView{&text, text.lines.data() + 1, 1} : LineView();
}

const Style* FindStyle(const WordView& word) {
  Votes votes;
  const size_t begin = static_cast<size_t>(word.word[e_text_begin]);
  // Each unit has a vote, and style_of is indexed by its place in the text of the page, not in the
  // word.
  for (size_t i = 0; i < word.GetText().size(); ++i) votes.Add(&word.text->styles[word.text->style_of[begin + i]]);
  return votes.GetWinner();
}

// A word has one vote whatever its length, so one long word can't outvote two short ones. The
// result is null if the line has nothing but zones.
const Style* FindStyle(const LineView& line) {
  Votes votes;
  for (WordView word = line.GetFirstWord(); word.IsValid(); word = word.GetNext()) {
    if (!word.IsZone()) votes.Add(FindStyle(word));
  }
  return votes.GetWinner();
}

std::string GetFontName(const Style& style) {
  std::string name = Font(style.font).GetName().ToStdString();
  // Drops the tag of an embedded subset, then what follows a comma: ABCDEF+Name,Bold becomes Name.
  // The test of the size keeps a name that would end up empty.
  if (name.find('+') == 6 && name.size() > 7) name.erase(0, 7);
  name.resize(std::min(name.size(), name.find(',')));
  return UString(name, UString::e_src_escaped_bytes).ConvertToUtf8();
}

int GetWeight(const Style& style) {
  const Font font(style.font);
  if (const SDF::Obj* weight = SDF::FindNumber(font.GetDescriptor(), SDF::N::FontWeight))
    return static_cast<int>(weight->GetNumber());
  const std::string_view name = font.GetName().View();
  // Without a comma this is empty, which gives 400.
  const std::string_view face = name.substr(std::min(name.find(','), name.size()));
  return face == ",Bold" || face == ",BoldItalic" ? 700 : 400;
}

std::string ToCSS(const Style& style) {
  char color[16];
  std::snprintf(color, sizeof color, "#%02X%02X%02X;", style.red, style.green, style.blue);
  return "font-family:" + ToXMLText(UString(GetFontName(style)).View()) + "; font-size:" + ToSixDigits(style.size) +
         ";" + (Font(style.font).IsSerif() ? " " : " sans-serif; ") + "color: " + color;
}

std::string ToSixDigits(double value) {
  char buffer[32];
  // to_chars writes a point in any locale but no closing null, so its end pointer bounds the
  // string: 12.34567 becomes 12.3457.
  return {buffer, std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::general, 6).ptr};
}

}  // namespace qox::PDF::Text
