// Makes the lines of a paragraph, one after the other. A line that was made changes nothing until it is accepted: it
// may be made again in another width, or left for the next page.
#pragma once

#include "layout/elements/insets/Insets.h"
#include "layout/elements/insets/Note.h"
#include "layout/paginate/core/Obstacles.h"
#include "layout/paginate/core/PlacementContext.h"
#include "layout/paginate/lines/LineHeight.h"
#include "layout/paginate/lines/TabFitter.h"
#include "layout/paginate/text/ParagraphText.h"

namespace qox::Layout {

class TextRules;

enum class LineEnd : uint8_t { open, line, page, column };  // what stands behind the line

// Where the next line of a paragraph begins.
struct LineStart final : Rest {
  LineStart(ParagraphText from_here, uint32_t line_count, bool has_next)
      : text(std::move(from_here)), lines(line_count), must_follow(has_next) {}

  ParagraphText text;
  uint32_t lines;    // that stand already
  bool must_follow;  // a line, though it be empty
};

class LineBuilder {
public:
  // The paragraph and the run must outlive this, and the run must keep its styles. The rest is a LineStart.
  LineBuilder(PaginationRun& run, const Paragraph& paragraph, const RestPtr& rest = nullptr, Unit width = kEndless);

  // As if no line had been made. False when that takes a new one.
  bool StartAgain();

  // Between the margins, within the gap. False when there is no more line; a paragraph has one at least.
  bool Make(Unit width, LineGap gap = {});
  LineEnd GetEnd() const noexcept { return m_end; }
  const LineHeight& GetHeight() const noexcept { return m_height; }
  bool IsCut() const noexcept { return m_is_cut; }  // what it begins with has no room
  std::vector<const Note*> GetNotes();
  const LineBreak* GetBreak();  // at its end, if it says more than that the line ends; else null

  void Accept(Vec baseline);                                  // at the left margin, seen from the pen of the drawing
  bool HasMore() { return m_must_follow || m_text.Find(0); }  // once the line is accepted
  RestPtr GetRest() const;

private:
  // Neighbours of one piece; or a tab, which has no glyphs.
  struct Group {
    size_t first, end;  // clusters of the line
    const TabFitter::Tab* tab = nullptr;
  };

  struct Word {
    std::u16string letters;
    std::vector<size_t> clusters;  // that they belong to
  };

  Word FindWord(size_t first);
  size_t DivideWord(size_t first, Fine line_end);
  Fine FindMarkerShift();
  Fine FindMarkerRoomEnd(const ListLevel::MarkerRoom& room) const;
  Fine GetHyphenWidth(const ResolvedFormat* format);
  void FindEnd(Fine line_end);
  bool EndsBefore(uint32_t tab, Fine line_end) const;
  bool MayHang(size_t cluster, Fine line_end);
  void Fit(const TextCluster& cluster, Fine line_end);
  uint32_t GetTabNumber(const TextCluster& tab);
  void Measure();
  void Align(Fine line_end);
  void Justify(Fine room);
  size_t CountVisible();  // clusters; the blanks at the end hang over the margin

  void Draw();
  std::vector<Group> GroupClusters();
  Fine DrawGroup(const Group& group, Fine x);  // these return where the next ones begin
  Fine DrawClusters(size_t first, size_t end, Fine x);
  void UnderlineWords(const GlyphPiece& piece, std::span<const ShapedGlyph> glyphs, Fine shift);
  Fine DrawReordered(const std::vector<Group>& groups);
  Fine DrawTab(const Group& group, Fine x);
  Fine DrawText(StringRef text, const ResolvedFormat* format, bool right_to_left, Fine x);
  void AddGlyphs(const GlyphPiece& piece, std::span<const ShapedGlyph> glyphs, Fine shift);
  Fine Stretch(std::span<const ShapedGlyph>& glyphs);  // by how much

  LineBuilder(PaginationRun& run, const ResolvedParagraph& format, const LineStart& start);

  PaginationRun& m_run;
  const ResolvedParagraph& m_format;
  ParagraphText m_text;
  TabFitter m_fitter;
  const uint32_t m_first_count;  // what the next two were at first
  const bool m_first_must_follow;
  uint32_t m_line_count;             // accepted ones, on earlier pages, too
  bool m_must_follow;                // a line, though it be empty
  std::vector<uint32_t> m_tab_ends;  // in the text, once a stop asks which tab it is for

  // The line in hand. Places are counted from the left margin.
  size_t m_count = 0;           // of its clusters
  size_t m_hanging = SIZE_MAX;  // the first one behind the margin
  bool m_is_hyphenated = false, m_is_cut = false;
  LineEnd m_end = LineEnd::open;
  LineHeight m_height;
  Fine m_start;
  Fine m_margin;     // on the right, behind the indent
  Fine m_last_stop;  // of its tabs, but for left ones
  Fine m_content;    // how wide it is, from right to left only
  bool m_has_tabs = false;
  std::vector<TabFitter::Tab> m_tabs;
  size_t m_last_tab = 0;  // its cluster
  Fine m_stretch;         // that the spaces and ideographs behind it share
  uint32_t m_space_count = 0, m_spaces_done = 0;
  std::vector<ShapedGlyph> m_stretched;
  TextRules* m_rules = nullptr;  // while it is drawn
};

}  // namespace qox::Layout
