// The text of a paragraph as glyphs, made bit by bit while lines take it, so that a text without line ends needs no
// more memory than others.
#pragma once

#include <vector>

#include "layout/paginate/text/ControlCharacters.h"
#include "layout/paginate/text/JoinedText.h"
#include "layout/values/Fine.h"

namespace qox::Layout {

// One face, one format, one direction. Its glyphs have their places in 1/16 unit from its left end.
struct GlyphPiece {
  const ResolvedFormat* format;
  std::shared_ptr<FT::FreeTypeFace> face;  // null for a signal or an object
  bool right_to_left;
};

// What a line takes or leaves as a whole: a letter with its accents, a ligature, a tab.
struct TextCluster {
  uint32_t end;    // in the text of the paragraph
  uint32_t piece;  // see GetPiece
  uint32_t first_glyph = 0, glyph_end = 0;
  Fine x = {}, width = {};  // in its piece
  Signal signal = Signal::none;
  bool is_space = false;
  bool is_measured_space = false;  // seen at the end of lines, too: forms have them underlined, to be filled in
  bool takes_room = false;         // behind it, in justified lines
  bool can_begin_line = false;
  bool is_soft_hyphen = false;
  const Element* object = nullptr;  // instead of glyphs
};

Fine SumAdvances(std::span<const ShapedGlyph> glyphs);

class ParagraphText {
public:
  ParagraphText(PaginationRun& run, std::shared_ptr<const JoinedText> joined, uint32_t position);

  const std::shared_ptr<const JoinedText>& GetJoined() const noexcept { return m_joined; }
  bool IsRightToLeft() const noexcept { return m_joined->right_to_left; }
  uint32_t GetPosition() const noexcept { return m_position; }  // what was taken ends here
  const ResolvedFormat* GetFormat() const noexcept { return m_joined->spans.front().format; }
  StringRef GetText(uint32_t begin, uint32_t end) const { return m_text.SubView(begin, end - begin); }

  // In the order of reading, counted from the first one that no line has taken; null behind the last one. Pointers and
  // pieces are good until the next call for a cluster that wasn't asked for yet.
  const TextCluster* Find(size_t index) {
    return m_taken + index < m_clusters.size() || ShapeUpTo(index) ? &m_clusters[m_taken + index] : nullptr;
  }
  const GlyphPiece& GetPiece(const TextCluster& cluster) const { return m_pieces[cluster.piece]; }
  std::span<const ShapedGlyph> GetGlyphs(uint32_t first, uint32_t end) const {
    return std::span(m_glyphs).subspan(first, end - first);
  }
  void Take(size_t count);

  // Lines begin again where they began here; false when their glyphs are gone.
  bool StartAgain();
  // What no line has taken, with its glyphs where they are the same as new ones would be
  ParagraphText CopyRest() const;

private:
  bool ShapeUpTo(size_t index);
  bool ShapeMore();
  void ForgetTaken();
  uint32_t FindPortionEnd() const;
  void AddStretch(uint32_t begin, uint32_t end, bool right_to_left);
  void AddText(uint32_t begin, uint32_t end, const ResolvedFormat* format, bool right_to_left);
  void AddPiece(uint32_t begin, uint32_t end, const ResolvedFormat* format, std::shared_ptr<FT::FreeTypeFace> face,
                bool right_to_left);
  void AddSignal(uint32_t end, const ResolvedFormat* format, Signal signal);
  void AddLetters(uint32_t begin, uint32_t end, const ResolvedFormat* format, bool right_to_left);
  void AddObject(uint32_t begin, const ResolvedFormat* format, const Element& element);
  void AddCluster(const TextCluster& cluster);
  void Describe(TextCluster& cluster, uint32_t begin);
  bool StandApart(uint32_t previous, uint32_t next) const;
  uint32_t FindApart(uint32_t begin, uint32_t end);
  void WidenLast();

  PaginationRun& m_run;
  std::shared_ptr<const JoinedText> m_joined;
  StringRef m_text;

  uint32_t m_start;                       // where the first line begins
  uint32_t m_kept_from;                   // where the first cluster that is still there begins
  uint32_t m_portion;                     // where the last text that was shaped begins
  bool m_is_uniform = false;              // it has one direction, and one script and face in each format
  uint32_t m_position;                    // up to here lines have taken the text
  uint32_t m_shaped_to;                   // the clusters reach up to here
  uint32_t m_before = 0, m_previous = 0;  // the last two characters of these
  size_t m_taken = 0;
  std::vector<TextCluster> m_clusters;
  std::vector<GlyphPiece> m_pieces;
  std::vector<ShapedGlyph> m_glyphs;
};

}  // namespace qox::Layout
