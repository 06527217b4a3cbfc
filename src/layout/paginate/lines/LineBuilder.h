// Makes the lines of a paragraph, one after the other. A line that was made changes nothing until it is accepted: it
// may be made again in another width, or left for the next page.
#pragma once

#include "layout/paginate/text/ParagraphText.h"

namespace qox::Layout {

enum class LineEnd : uint8_t { open, line, page, column };  // what stands behind the line

struct LineHeight {
  Unit ascent = 0, descent = 0;
  Unit below = 0;  // kept free in front of the next line, if there is one on the page
};

class LineBuilder {
public:
  // The paragraph and the run must outlive this. A paragraph that goes on from another page begins behind its first
  // bytes.
  LineBuilder(PaginationRun& run, const Paragraph& paragraph, uint32_t first_byte = 0);

  bool Make(Unit width);  // false when there is no more line; a paragraph has one at least
  LineEnd GetEnd() const noexcept { return m_end; }
  const LineHeight& GetHeight() const noexcept { return m_height; }

  void Accept(Vec baseline);                                  // its left end, seen from the pen of the drawing
  bool HasMore() { return m_must_follow || m_text.Find(0); }  // once the line is accepted
  uint32_t GetPosition() const noexcept { return m_text.GetPosition(); }  // in the text: where the next line begins

private:
  // Neighbours of one piece; or a tab, which has no glyphs.
  struct Group {
    size_t first, end;  // clusters of the line
    int32_t width;
  };

  int32_t GetWidth(const TextCluster& cluster, int32_t position) const;
  int32_t GetHyphenWidth(const ResolvedFormat* format);
  void FindEnd(int32_t width);
  void Measure();

  void Draw();
  std::vector<Group> GroupClusters();
  int32_t DrawClusters(size_t first, size_t end, int32_t x);  // these return where the next ones begin
  int32_t DrawReordered(const std::vector<Group>& groups);
  int32_t DrawText(StringRef text, const ResolvedFormat* format, bool right_to_left, int32_t x);
  void AddGlyphs(const GlyphPiece& piece, std::span<const ShapedGlyph> glyphs, int32_t shift);

  PaginationRun& m_run;
  const ResolvedParagraph& m_format;
  ParagraphText m_text;
  int32_t m_tab_width;        // in 1/16 unit, as all widths here
  bool m_must_follow = true;  // a line, though it be empty

  size_t m_count = 0;  // of the clusters in the line
  bool m_is_hyphenated = false;
  LineEnd m_end = LineEnd::open;
  LineHeight m_height;
};

}  // namespace qox::Layout
