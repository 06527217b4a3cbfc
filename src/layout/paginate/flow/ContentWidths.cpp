// Widths are asked for before anything is placed: by tables for their columns, and by boxes that fit their content.
#include <algorithm>

#include "layout/elements/Paragraph.h"
#include "layout/paginate/flow/ChildrenPlacement.h"
#include "layout/paginate/flow/ParagraphPlacement.h"
#include "layout/paginate/text/ParagraphText.h"

namespace qox::Layout {
namespace {

constexpr int32_t kPixelsPerUnit = 16;

ContentWidths Join(ContentWidths one, ContentWidths other) {
  return {std::max(one.narrowest, other.narrowest), std::max(one.natural, other.natural)};
}

constexpr Unit RoundUp(int64_t pixels) {
  return static_cast<Unit>(std::min<int64_t>((pixels + kPixelsPerUnit - 1) / kPixelsPerUnit, kMostUnits));
}

}  // namespace

// Blanks at the end of a word hang over the margin.
ContentWidths MeasureParagraph(PaginationRun& run, const Paragraph& paragraph) {
  const ResolvedParagraph& format = run.styles.Get(paragraph.style);
  ParagraphText text(run, JoinText(run, paragraph), 0);
  int64_t word = 0, widest_word = 0, line = 0, blanks = 0, longest_line = 0;
  for (; const TextCluster* cluster = text.Find(0); text.Take(1)) {
    const bool ends_line = cluster->signal > Signal::tab;
    if (cluster->can_begin_line || ends_line) word = 0;
    if (ends_line) line = blanks = 0;
    const int64_t width = cluster->signal == Signal::tab ? int64_t{format.tab_width} * kPixelsPerUnit : cluster->width;
    if (cluster->is_space) {
      blanks += width;
      continue;
    }
    line += blanks + width;
    blanks = 0;
    if (cluster->signal == Signal::none) word += width;
    widest_word = std::max(widest_word, word);
    longest_line = std::max(longest_line, line);
  }
  const Unit indents = format.start_indent + format.end_indent + std::max<Unit>(format.first_indent, 0);
  return {RoundUp(widest_word) + indents, RoundUp(longest_line) + indents};
}

ContentWidths MeasureChildren(PaginationRun& run, const ContentNode& node) {
  ContentWidths widths;
  for (const Element* child = node.First(); child; child = child->Next())
    widths = Join(widths, MeasureContent(run, *child));
  return widths;
}

}  // namespace qox::Layout
