#include "layout/paginate/lines/LineBuilder.h"

#include <algorithm>

#include "base/core/Rounding.h"
#include "layout/paginate/inline/LineOrder.h"

namespace qox::Layout {
namespace {

constexpr int32_t kPixelsPerUnit = 16;

int32_t MeasureTab(PaginationRun& run, const ResolvedParagraph& format) {
  if (!format.spaces_per_tab) return format.tab_width * kPixelsPerUnit;
  const std::vector<FontPiece> space = run.fonts.Choose(run.fonts.Keep(format.text), " ");
  return SumAdvances(run.shaper.Shape(" ", *space[0].face).glyphs) * static_cast<int32_t>(format.spaces_per_tab);
}

}  // namespace

LineBuilder::LineBuilder(PaginationRun& run, const Paragraph& paragraph, uint32_t first_byte)
    : m_run(run),
      m_format(*paragraph.format),
      m_text(run, paragraph, first_byte),
      m_tab_width(std::max(MeasureTab(run, *paragraph.format), 1)),
      m_must_follow(first_byte == 0) {}

bool LineBuilder::Make(Unit width) {
  FindEnd(width * kPixelsPerUnit);
  if (m_count == 0 && !m_must_follow) return false;
  Measure();
  return true;
}

int32_t LineBuilder::GetWidth(const TextCluster& cluster, int32_t position) const {
  return cluster.signal == Signal::tab ? m_tab_width - position % m_tab_width : cluster.width;
}

int32_t LineBuilder::GetHyphenWidth(const ResolvedFormat* format) {
  return SumAdvances(m_run.shaper.Shape("-", *m_run.fonts.Choose(format, "-")[0].face).glyphs);
}

// Takes clusters as long as they fit. Then the line ends at the last place where it may, or else inside a word.
void LineBuilder::FindEnd(int32_t width) {
  m_end = LineEnd::open;
  m_is_hyphenated = false;
  int32_t position = 0;
  size_t last_break = 0;
  bool is_hyphen_break = false;
  for (m_count = 0; const TextCluster* cluster = m_text.Find(m_count); ++m_count) {
    if (cluster->signal > Signal::tab) {
      m_end = cluster->signal == Signal::line_end   ? LineEnd::line
              : cluster->signal == Signal::page_end ? LineEnd::page
                                                    : LineEnd::column;
      ++m_count;
      return;
    }
    if (cluster->can_begin_line && m_count > 0) {
      const TextCluster& previous = *m_text.Find(m_count - 1);
      const bool needs_hyphen = previous.is_soft_hyphen;
      if (!needs_hyphen || position + GetHyphenWidth(m_text.GetPiece(previous).format) <= width) {
        last_break = m_count;
        is_hyphen_break = needs_hyphen;
      }
    }
    const int32_t wanted = GetWidth(*cluster, position);
    if (position + wanted > width && !cluster->is_space && m_count > 0) {
      m_count = last_break ? last_break : m_count;
      m_is_hyphenated = last_break && is_hyphen_break;
      return;
    }
    position += wanted;
  }
}

void LineBuilder::Measure() {
  m_height = {};
  const auto add = [&](FontHeight font) {
    const double multiple = m_format.line_height;
    if (multiple < 1) {
      font.line_ascent = RoundEven(font.line_ascent * multiple);
      font.line_descent = RoundEven(font.line_descent * multiple);
    }
    const Unit below = multiple > 1 ? RoundEven((font.line_ascent + font.line_descent) * (multiple - 1)) : 0;
    const Unit reach = std::max(m_height.descent + m_height.below, font.line_descent + below);
    m_height.ascent = std::max(m_height.ascent, font.line_ascent);
    m_height.descent = std::max(m_height.descent, font.line_descent);
    m_height.below = reach - m_height.descent;
  };
  if (m_count == 0) return add(m_run.fonts.GetHeight(m_text.GetFormat()));
  if (m_count == 1 && m_end >= LineEnd::page) return;  // a break alone takes no room
  const GlyphPiece* last = nullptr;
  for (size_t i = 0; i < m_count; ++i) {
    const GlyphPiece& piece = m_text.GetPiece(*m_text.Find(i));
    if (&piece != last) add(m_run.fonts.GetHeight(piece.format, piece.face));
    last = &piece;
  }
}

void LineBuilder::Accept(Vec baseline) {
  m_run.drawing.MoveBy(baseline);
  Draw();
  m_run.drawing.MoveBy({-baseline.x, -baseline.y});
  m_text.Take(m_count);
  m_must_follow = m_end == LineEnd::line;
}

}  // namespace qox::Layout
