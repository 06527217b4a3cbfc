// Widths are asked for before anything is placed: by tables for their columns, and by boxes that fit their content.
#include <algorithm>

#include "layout/elements/Paragraph.h"
#include "layout/paginate/flow/ChildrenPlacement.h"
#include "layout/paginate/flow/ParagraphPlacement.h"
#include "layout/paginate/text/ParagraphText.h"

namespace qox::Layout {
namespace {

ContentWidths Join(ContentWidths one, ContentWidths other) {
  return {std::max(one.narrowest, other.narrowest), std::max(one.natural, other.natural)};
}

constexpr Unit RoundUp(int64_t pixels) {
  return static_cast<Unit>(std::min<int64_t>((pixels + kFinePerUnit - 1) / kFinePerUnit, kMostUnits));
}

}  // namespace

// Blanks at the end of a word hang over the margin. Markers of lists may stick out: they make no column wider.
ContentWidths MeasureParagraph(PaginationRun& run, const Paragraph& paragraph) {
  const ResolvedParagraph& format = run.styles.Get(paragraph.style);
  ParagraphText text(run, JoinText(run, paragraph), 0);
  const int64_t start = int64_t{format.start_indent} * kFinePerUnit;
  const int64_t first = start + int64_t{format.first_indent} * kFinePerUnit;
  int64_t word = first, widest_word = 0, line = first, blanks = 0, longest_line = 0;  // where they end
  for (; const TextCluster* cluster = text.Find(0); text.Take(1)) {
    const bool ends_line = cluster->signal > Signal::tab;
    if (cluster->can_begin_line || ends_line) word = start;
    if (ends_line) {
      line = start;
      blanks = 0;
    }
    if (cluster->is_space) {
      blanks += cluster->width.value;
      continue;
    }
    line += blanks + cluster->width.value;
    blanks = 0;
    if (cluster->signal == Signal::tab) line = line < start ? start : line + int64_t{format.tab_width} * kFinePerUnit;
    word += cluster->width.value;
    const bool is_text = cluster->signal == Signal::none && cluster->end > text.GetJoined()->marker_end;
    if (is_text) widest_word = std::max(widest_word, word);
    longest_line = std::max(longest_line, line);
  }
  return {RoundUp(widest_word) + format.end_indent, RoundUp(longest_line) + format.end_indent};
}

ContentWidths MeasureChildren(PaginationRun& run, const ContentNode& node) {
  ContentWidths widths;
  for (const Element* child = node.First(); child; child = child->Next())
    widths = Join(widths, MeasureContent(run, *child));
  return widths;
}

}  // namespace qox::Layout
