/*
 * Turns a text into words that are shaped and measured once, and later decides on line breaks and
 * ellipses from the stored widths. The constructor splits the text at its own line ends and
 * wherever a break is allowed, then sets lines for the greatest width, so that a label has a size
 * before it is fitted. Fit chooses the lines anew, and GetSize and Draw read what it left, so
 * fitting and turning come before measuring and drawing.
 */
#include "layout/paginate/charts/parts/ChartLabel.h"

#include "base/text/UString.h"
#include "layout/paginate/charts/parts/TurnedRoom.h"
#include "layout/paginate/inline/LineOrder.h"
#include "layout/paginate/text/LineBreaks.h"

namespace qox::Layout {
namespace {

constexpr StringRef kEllipsis = "\u2026";

std::string MakeCapitals(StringRef text) {
  UString capitals(text);
  capitals.ToUpper();
  return capitals.ConvertToUtf8();
}

Unit MeasurePieces(std::span<const TextPiece> pieces) { return FromFine(SumAdvances(pieces)); }

}  // namespace

// Falls back from the own style to that of the chart, then to a fixed format. The reference is to
// what Keep holds, not to the local `usual`.
const ResolvedFormat& GetChartFormat(PaginationRun& run, const ChartModel& chart, const std::shared_ptr<Style>& own) {
  const std::shared_ptr<Style>& style = own ? own : chart.style;
  if (style) return *run.fonts.Keep(run.styles.Get(style).text);
  ResolvedFormat usual;
  usual.font = "Calibri", usual.size = 400;
  return *run.fonts.Keep(usual);
}

Unit GetLineHeight(PaginationRun& run, const ResolvedFormat& format) {
  const FontHeight& height = run.fonts.GetHeight(&format);
  return height.line_ascent + height.line_descent;
}

ChartLabel::ChartLabel(PaginationRun& run, const ResolvedFormat& format, StringRef text)
    : m_color(format.color), m_flags(format.flags), m_right_to_left(BeginsRightToLeft(text)) {
  const FontHeight& height = run.fonts.GetHeight(&format);
  m_ascent = height.line_ascent, m_line_height = height.line_ascent + height.line_descent;
  const std::string capitals = format.flags & e_all_capitals ? MakeCapitals(text) : std::string();
  // An empty line adds no words and just marks the word before it once more: "a", an empty line
  // and "b" give two lines, not three.
  for (const StringRef line : (capitals.empty() ? text : StringRef(capitals)).Split('\n')) {
    AddWords(run, format, line);
    if (!m_words.empty()) m_words.back().ends_line = true;
  }
  if (m_words.empty()) return;
  // Shaped here with the format of the label, which isn't stored: shortened lines and shortened
  // words both use it later.
  m_ellipsis.pieces = ShapeText(run, &format, kEllipsis, ChooseFeatures(format));
  m_ellipsis.width = MeasurePieces(m_ellipsis.pieces);
  BreakLines(kMostUnits);
}

void ChartLabel::AddWords(PaginationRun& run, const ResolvedFormat& format, StringRef text) {
  const auto add = [&](StringRef word) {
    Word& added = m_words.emplace_back();
    added.pieces = ShapeText(run, &format, word, ChooseFeatures(format));
    added.width = MeasurePieces(added.pieces);
    const std::vector<ShapedGlyph>& glyphs = added.pieces.back().glyphs;
    Fine blank;
    // Spaces at the end are shaped with the word but taken out of its width, so that they count
    // just when another word follows on the line.
    for (auto glyph = glyphs.rbegin(); glyph != glyphs.rend() && glyph->character == ' '; ++glyph)
      blank += Fine(glyph->advance);
    added.blank = FromFine(blank);
    added.width -= added.blank;
  };
  const char* begin = text.data();
  uint32_t before = ' ', previous = ' ';
  for (StringRef rest = text; !rest.empty();) {
    const char* place = rest.data();
    const uint32_t next = rest.PopFrontCodePoint();
    // At the start of the text `place` equals `begin`, and a break there would add an empty word.
    if (place != begin && CanBreakLine(before, previous, next)) {
      add({begin, static_cast<size_t>(place - begin)});
      begin = place;
    }
    before = std::exchange(previous, next);
  }
  if (const auto length = static_cast<size_t>(text.data() + text.size() - begin)) add({begin, length});
}

Unit ChartLabel::GetWidestWord() const {
  Unit widest = 0;
  for (const Word& word : m_words) widest = std::max(widest, word.width);
  return widest;
}

Unit ChartLabel::GetNaturalWidth() const {
  Unit widest = 0, line = 0;
  for (const Word& word : m_words) {
    widest = std::max(widest, line + word.width);
    // Bounded, so that the sum can't grow without limit in a long text.
    line = word.ends_line ? 0 : std::min(line + word.width + word.blank, kMostUnits);
  }
  return widest;
}

// Fills each line with as many words as it holds. With a width of 1000 and words of 400, 500 and
// 300 with blanks of 100, the first two make exactly 1000 and stay together; the third would make
// 1400 and begins a new line. A word that is wider than the width gets a line of its own. The
// first word always begins a line, so m_lines.back() exists whenever it is read.
void ChartLabel::BreakLines(Unit width) {
  m_lines.clear();
  for (size_t i = 0; i < m_words.size(); ++i) {
    const Word& word = m_words[i];
    const bool begins = i == 0 || m_words[i - 1].ends_line;
    const Unit with =
        begins ? word.width : std::min(m_lines.back().width + m_words[i - 1].blank, kMostUnits) + word.width;
    if (begins || with > width)
      m_lines.push_back({i, i + 1, word.width});
    else
      m_lines.back().end = i + 1, m_lines.back().width = with;
  }
}

void ChartLabel::Fit(Unit width, size_t most_lines, Unit widest_word) {
  if (m_words.empty()) return;
  // Begins from the uncut words, so that a label that was fitted to a narrow place regains its
  // text in a wider one.
  if (!m_whole_words.empty()) m_words = m_whole_words;
  if (GetWidestWord() > widest_word) {
    // CutWord moves glyphs out of the words, so the copy has to be made before it runs.
    m_whole_words = m_words;
    for (Word& word : m_words)
      if (word.width > widest_word) CutWord(word, widest_word);
  }
  BreakLines(width);
  most_lines = std::max<size_t>(most_lines, 1);
  if (m_lines.size() <= most_lines) return;
  m_lines.resize(most_lines);
  CutLine(m_lines.back(), width);
}

// Leaves out the last words, but not the first one.
void ChartLabel::CutLine(Line& line, Unit width) {
  // The last word ends in an ellipsis already, and a second one would follow it.
  if (m_words[line.end - 1].is_cut) return;
  line.is_cut = true;
  // A dropped word takes the blank before it along. With a width of 1000, an ellipsis of 100 and a
  // line of 950 whose last word is 300 behind a blank of 80, 570 stay and the line becomes 670.
  while (line.end > line.first + 1 && line.width + m_ellipsis.width > width) {
    --line.end;
    line.width -= m_words[line.end].width + m_words[line.end - 1].blank;
  }
  line.width += m_ellipsis.width;
}

void ChartLabel::CutWord(Word& word, Unit width) {
  // What is left for glyphs beside the ellipsis; 0 if the ellipsis alone is wider.
  const Fine room = ToFine(std::max(width - m_ellipsis.width, 0));
  std::vector<TextPiece> kept;
  Fine end;
  for (TextPiece& piece : word.pieces) {
    size_t count = 0;
    Fine place = piece.x;
    for (size_t i = 0; i < piece.glyphs.size(); ++i) {
      // Cuts before a glyph with cluster bytes, so that those without any stay with the glyph they
      // follow. For five glyphs of 300, a width of 1000 and an ellipsis of 100, the room is 900:
      // the last such place within it is 900, so three glyphs stay and the word becomes 1000 wide.
      if (piece.glyphs[i].cluster_bytes && place <= room) count = i, end = place;
      place += Fine(piece.glyphs[i].advance);
    }
    const bool is_whole = place <= room;
    if (is_whole) count = piece.glyphs.size(), end = place;
    piece.glyphs.resize(count);
    kept.push_back(std::move(piece));
    if (!is_whole) break;
  }
  // Copies, since the same ellipsis serves other words and lines, each at another place.
  for (TextPiece piece : m_ellipsis.pieces) {
    piece.x += end;
    kept.push_back(std::move(piece));
  }
  word.pieces = std::move(kept);
  word.width = FromFine(end) + m_ellipsis.width;
  word.blank = 0;
  word.is_cut = true;
}

Vec ChartLabel::GetFlatSize() const {
  // The limit on the count keeps the product with the line height bounded.
  Vec size{0, static_cast<Unit>(std::min<size_t>(m_lines.size(), 10000)) * m_line_height};
  for (const Line& line : m_lines) size.x = std::max(size.x, line.width);
  return size;
}

Vec ChartLabel::GetSize() const { return GetTurnedSize(GetFlatSize(), m_turn); }

void ChartLabel::Draw(Drawing& drawing, Vec corner, Alignment lines) const {
  if (m_lines.empty()) return;
  const Vec flat = GetFlatSize();
  if (m_turn != 0) {
    drawing.BeginTransform(TurnIntoRoom(flat, m_turn, corner));
    // The transform contains the corner already, so the lines are placed from the origin within
    // it.
    corner = {};
  }
  for (size_t i = 0; i < m_lines.size(); ++i) {
    const Unit spare = flat.x - m_lines[i].width;
    const Unit left = lines == Alignment::end ? spare : lines == Alignment::middle ? spare / 2 : 0;
    const Vec place = corner + Vec{left, static_cast<Unit>(i) * m_line_height + m_ascent};
    drawing.MoveBy(place);
    DrawLine(drawing, m_lines[i]);
    // MoveBy is relative, so it is undone before the next line is placed.
    drawing.MoveBy(Vec{} - place);
  }
  if (m_turn != 0) drawing.EndTransform();
}

void ChartLabel::DrawLine(Drawing& drawing, const Line& line) const {
  Unit place = 0;
  const auto draw = [&](const Word& word, Unit blank) {
    // From right to left, words are placed from the right end. In a line of 1000 with words of 400
    // and 500 and a blank of 100, the first is at 600 and the second at 0; an ellipsis would come
    // last, at the left.
    const Unit left = m_right_to_left ? line.width - place - word.width : place;
    DrawWord(drawing, word, left);
    place += word.width + blank;
  };
  for (size_t i = line.first; i < line.end; ++i) draw(m_words[i], i + 1 < line.end ? m_words[i].blank : 0);
  if (line.is_cut) draw(m_ellipsis, 0);
}

void ChartLabel::DrawWord(Drawing& drawing, const Word& word, Unit place) const {
  for (const TextPiece& piece : word.pieces)
    drawing.AddGlyphs({.face = piece.face,
                       .glyphs = piece.glyphs,
                       .shift = piece.x.value + ToFine(place).value,
                       .color = m_color,
                       .is_bold = (m_flags & e_bold) != 0,
                       .is_italic = (m_flags & e_italic) != 0});
}

}  // namespace qox::Layout
