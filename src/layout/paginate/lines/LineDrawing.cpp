// How a line is drawn. Lines that hold text from right to left are put into their visual order first.
#include <algorithm>

#include "layout/elements/insets/Canvas.h"
#include "layout/paginate/inline/LineOrder.h"
#include "layout/paginate/insets/InlineObjects.h"
#include "layout/paginate/lines/EmphasisMarks.h"
#include "layout/paginate/lines/LineBuilder.h"
#include "layout/paginate/lines/TextRules.h"
#include "layout/paginate/text/LineBreaks.h"

namespace qox::Layout {
namespace {

const Style* FindUnderline(const Element& object) {
  if (const Image* image = As<Image>(&object)) return image->underlined.get();
  const Canvas* canvas = As<Canvas>(&object);
  return canvas ? canvas->underlined.get() : nullptr;
}

// What is drawn meanwhile belongs to the link of the format, if it has one.
class LinkScope {
public:
  LinkScope(iContentHandler& drawing, const ResolvedFormat& format, Area area)
      : m_drawing(drawing), m_target(format.link), m_area(area) {
    if (!m_target.empty()) m_drawing.BeginTag({"Link", Element::MakeSerial()});
  }
  ~LinkScope() {
    if (m_target.empty()) return;
    m_drawing.AddLink(m_area, m_target);
    m_drawing.EndTag();
  }
  LinkScope(const LinkScope&) = delete;
  LinkScope& operator=(const LinkScope&) = delete;

private:
  iContentHandler& m_drawing;
  // Refers into the format, which therefore has to outlive the scope.
  const LinkTarget& m_target;
  const Area m_area;
};

}  // namespace

// Glyphs go out as the groups are walked, while the lines under and around them wait in the local
// rules and are finished when these are destroyed. DrawGroup and what it calls reach them through
// m_rules, so they may run only while this method does.
void LineBuilder::Draw() {
  // Stretch counts on from here, so without the reset a second drawing of the line would find its
  // spaces used up.
  m_spaces_done = 0;
  TextRules rules(m_run.drawing);
  m_rules = &rules;
  const std::vector<Group> groups = GroupClusters();
  const bool turns = m_text.IsRightToLeft() || std::ranges::any_of(groups, [&](const Group& group) {
                       return m_text.GetPiece(*m_text.Find(group.first)).right_to_left;
                     });
  Fine x = m_start;
  if (turns)
    x = DrawReordered(groups);
  else
    for (const Group& group : groups) x = DrawGroup(group, x);
  if (m_is_hyphenated) DrawText("-", m_text.GetPiece(*m_text.Find(m_count - 1)).format, false, x);
}

// Joins neighbouring clusters of one piece into half-open ranges. A soft hyphen that is skipped
// parts them too: with clusters 0 to 4 in one piece and a soft hyphen at 2, the groups are 0 to 2
// and 3 to 5, ends excluded.
std::vector<LineBuilder::Group> LineBuilder::GroupClusters() {
  std::vector<Group> groups;
  size_t tab = 0, end = CountVisible();
  uint32_t piece = 0;  // of the last group
  // A space that hangs over the margin keeps words apart for those who read the lines as one text.
  if (end < m_count && m_text.Find(end)->is_space && !m_text.IsRightToLeft()) ++end;
  while (m_run.document.underlines_blanks && end < std::min(m_count, m_hanging) && m_text.Find(end)->is_space) ++end;
  for (size_t i = 0; i < end; ++i) {
    const TextCluster& cluster = *m_text.Find(i);
    if (cluster.is_soft_hyphen) continue;  // where it counts, there is a hyphen
    const bool goes_on = !groups.empty() && groups.back().end == i && piece == cluster.piece;
    if (!goes_on) groups.push_back({i, i});
    piece = cluster.piece;
    groups.back().end = i + 1;
    // Tabs are matched by their order alone and the index isn't checked, so m_tabs needs an entry
    // for each tab cluster here, and must not change while the groups point into it.
    if (cluster.signal == Signal::tab) groups.back().tab = &m_tabs[tab++];
  }
  return groups;
}

Fine LineBuilder::DrawGroup(const Group& group, Fine x) {
  const TextCluster& first = *m_text.Find(group.first);
  if (group.tab) return DrawTab(group, x);
  if (first.object) {
    // Objects are drawn from the origin, so it is moved to the pen and back again.
    const Vec place{FromFine(x), 0};
    m_run.drawing.MoveBy(place);
    DrawObject(m_run, *first.object);
    m_run.drawing.MoveBy(Vec{} - place);
    if (const Style* style = FindUnderline(*first.object)) {
      const ResolvedFormat* format = m_run.fonts.Keep(style->Resolve().text);
      m_rules->Add(*format, *m_run.fonts.Choose(format, " ")[0].face, 0, x, first.width);
    }
    return x + first.width;
  }
  return DrawClusters(group.first, group.end, x);
}

// Draws part of one piece: the face, format and direction come from the first cluster and hold for
// the whole range, which must not be empty.
Fine LineBuilder::DrawClusters(size_t first, size_t end, Fine x) {
  const TextCluster &one = *m_text.Find(first), &other = *m_text.Find(end - 1);
  const GlyphPiece& piece = m_text.GetPiece(one);
  if (!piece.face) return x;
  // Glyphs are kept from left to right, so in a piece that runs the other way the last cluster has
  // the leftmost glyph.
  const TextCluster &left = piece.right_to_left ? other : one, &right = piece.right_to_left ? one : other;
  std::span<const ShapedGlyph> glyphs = m_text.GetGlyphs(left.first_glyph, right.glyph_end);
  // Text in front of the last tab isn't stretched, as the widths of the tabs are already fixed.
  // Stretch also turns the glyphs to its own copy.
  const Fine stretch = m_stretch != Fine() && (first > m_last_tab || m_tabs.empty()) ? Stretch(glyphs) : Fine();
  // With left.x 40, right.x 100, right.width 20 and a stretch of 6, the width is 86.
  const Fine width = right.x + right.width - left.x + stretch;
  // A hanging blank at the end gets no background or line, yet it stays in the width returned.
  const bool hangs = end > (m_run.document.underlines_blanks ? m_hanging : CountVisible());  // a blank does
  const Fine hanging = hangs ? other.width : Fine();
  const FontHeight& height = m_run.fonts.GetHeight(piece.format, piece.face);
  const Area area{FromFine(x), -height.line_ascent, FromFine(width - hanging), height.line_ascent + height.line_descent};
  if (piece.format->background >> 24) m_run.drawing.FillRect(area, piece.format->background);
  if (piece.format->underline == Underline::words)
    UnderlineWords(piece, glyphs, x - left.x);
  else
    m_rules->Add(*piece.format, *piece.face, height.raise + piece.format->raise, x, width - hanging);
  m_rules->AddBorder(piece.format->border, area);
  {
    const LinkScope link(m_run.drawing, *piece.format, area);
    AddGlyphs(piece, glyphs, x - left.x);
  }
  for (const int32_t comment : piece.format->comments) m_run.drawing.AddCommented(area, comment);
  return x + width;
}

// The blanks between them stay free.
void LineBuilder::UnderlineWords(const GlyphPiece& piece, std::span<const ShapedGlyph> glyphs, Fine shift) {
  const auto is_blank = [](const ShapedGlyph& glyph) {
    return IsSpace(glyph.character) || glyph.glyph == ShapedGlyph::kNoGlyph;
  };
  const Unit raise = m_run.fonts.GetHeight(piece.format, piece.face).raise + piece.format->raise;
  for (auto word = glyphs.begin(); word != glyphs.end();) {
    const auto end = std::find_if(word, glyphs.end(), is_blank);
    // A blank in front or several in a row give an empty word, which gets no line. The gap between
    // words keeps TextRules from joining theirs.
    if (end != word) {
      const ShapedGlyph& last = *std::prev(end);
      m_rules->Add(*piece.format, *piece.face, raise, Fine(word->x) + shift,
                   Fine(last.x + last.advance + last.extra - word->x));
    }
    word = std::find_if_not(end, glyphs.end(), is_blank);
  }
}

Fine LineBuilder::DrawReordered(const std::vector<Group>& groups) {
  const auto begin_of = [&](size_t cluster) { return cluster ? m_text.Find(cluster - 1)->end : m_text.GetPosition(); };
  std::vector<LineItem> items;
  for (uint32_t i = 0; i < groups.size(); ++i) {
    const StringRef text = m_text.GetText(begin_of(groups[i].first), begin_of(groups[i].end));
    items.push_back({text, i, m_text.IsRightToLeft()});
  }
  Fine x = m_start;
  // An item may come back in another place and with part of its text, so its index leads back to
  // the group.
  for (const LineItem& item : OrderLine(items, m_text.IsRightToLeft())) {
    const Group& group = groups[item.index];
    const GlyphPiece& piece = m_text.GetPiece(*m_text.Find(group.first));
    if (!piece.face) {
      x = DrawGroup(group, x);
      continue;
    }
    // The glyphs at hand were shaped for the other direction, so the text is shaped anew.
    if (item.right_to_left != piece.right_to_left) {
      x = DrawText(item.text, piece.format, item.right_to_left, x);
      continue;
    }
    // The offset is a difference of pointers, which needs items that still point into the text
    // they were made from. If begin is 12, the text 2 long and the clusters end at 12, 14 and 15,
    // the first is passed over and just the second is drawn.
    const auto begin = begin_of(group.first) + static_cast<uint32_t>(item.text.data() - items[item.index].text.data());
    size_t first = group.first, end;
    while (first + 1 < group.end && m_text.Find(first)->end <= begin) ++first;
    for (end = first + 1; end < group.end && m_text.Find(end)->end <= begin + item.text.size();) ++end;
    x = DrawClusters(first, end, x);
  }
  return x;
}

// The text that fills a tab stands at its right end, so that neighbouring lines have theirs below each other.
Fine LineBuilder::DrawTab(const Group& group, Fine x) {
  const TabFitter::Tab& tab = *group.tab;
  const ResolvedFormat* format = m_text.GetPiece(*m_text.Find(group.first)).format;
  const Fine end = x + tab.width;
  const FontPiece blank = m_run.fonts.Choose(format, " ")[0];
  const FontHeight& height = m_run.fonts.GetHeight(format, blank.face);
  const Area area{FromFine(x), -height.line_ascent, FromFine(tab.width), height.line_ascent + height.line_descent};
  if (format->background >> 24) m_run.drawing.FillRect(area, format->background);
  m_rules->Add(*format, *blank.face, height.raise + format->raise, x, tab.width);
  m_rules->AddBorder(format->border, area);
  for (const int32_t comment : format->comments) m_run.drawing.AddCommented(area, comment);
  if (group.end < m_count) DrawText(" ", format, false, x);  // for those who read the text of the page
  if (!tab.stop || tab.stop->leader.empty()) return end;
  const StringRef leader = tab.stop->leader;
  const Fine width = SumAdvances(m_run.shaper.Shape(leader, *m_run.fonts.Choose(format, leader)[0].face).glyphs);
  std::string fill;
  Fine filled;
  // Whole leaders are put in, as many as fit: a tab 100 wide takes three of 30, which begin 10
  // behind its left end. A leader without width would keep the loop from ending, hence the first
  // test.
  for (; width > Fine() && filled + width <= tab.width; filled += width) fill += leader.View();
  if (fill.empty()) return end;
  const LinkScope link(m_run.drawing, *format, area);
  DrawText(fill, format, false, end - filled);
  return end;
}

Fine LineBuilder::DrawText(StringRef text, const ResolvedFormat* format, bool right_to_left, Fine x) {
  std::vector<FontPiece> pieces = m_run.fonts.Choose(format, text);
  uint32_t begin = 0;
  for (FontPiece& piece : pieces) {
    const StringRef part = text.SubView(static_cast<int32_t>(begin), piece.end - begin);
    const auto glyphs = m_run.shaper.Shape(part, *piece.face, {.right_to_left = right_to_left}).glyphs;
    AddGlyphs({format, std::move(piece.face), right_to_left}, glyphs, x);
    x += SumAdvances(glyphs);
    begin = piece.end;
  }
  return x;
}

// Moves glyphs to the right, each by the share of the spaces and ideographs in front of it.
Fine LineBuilder::Stretch(std::span<const ShapedGlyph>& glyphs) {
  // The copy keeps the glyphs of the text as they were. The next call overwrites it, so they have
  // to be drawn before.
  m_stretched.assign(glyphs.begin(), glyphs.end());
  // Shares are taken from the whole, so rounding doesn't add up: a stretch of 100 over 3 spaces
  // gives 33, 66 and 100. The number of spaces must not be 0 here.
  const auto share = [&] { return static_cast<int32_t>(int64_t{m_stretch.value} * m_spaces_done / m_space_count); };
  const int32_t before = share();
  for (ShapedGlyph& glyph : m_stretched) {
    // What went before this group is already in the pen, so it is taken off again.
    glyph.x += share() - before;
    // Counting comes after the move, so the room opens behind a space and not in front of it.
    if (TakesRoom(glyph.character) && m_spaces_done < m_space_count) ++m_spaces_done;
  }
  glyphs = m_stretched;
  return Fine(share() - before);
}

void LineBuilder::AddGlyphs(const GlyphPiece& piece, std::span<const ShapedGlyph> glyphs, Fine shift) {
  const ResolvedFormat& format = *piece.format;
  const bool is_seen = format.color >> 24 || format.outline;
  // Text without a colour is still handed on when it can be selected.
  if (!is_seen && format.flags & e_not_selectable) return;  // it only keeps its room
  m_run.drawing.AddGlyphs({.face = piece.face,
                           .glyphs = glyphs,
                           .shift = shift.value,
                           .color = format.color,
                           .outline = format.outline,
                           .outline_color = format.outline_color,
                           .stretch = format.stretch / 100.0,
                           .right_to_left = piece.right_to_left,
                           .is_bold = (format.flags & e_bold) != 0,
                           .is_italic = (format.flags & e_italic) != 0,
                           .is_vertical = m_run.is_vertical});
  DrawEmphasis(format, glyphs, shift, m_run.drawing);
}

}  // namespace qox::Layout
