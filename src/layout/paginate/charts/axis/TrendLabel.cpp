/*
 * Sets the lines of text of a fitted trend and draws them to the left of the end of its curve.
 * TrendLabel shapes the pieces and measures the whole in its constructor; DrawTrendLabel needs
 * that size to choose the corner, and draws only then.
 */
#include "layout/paginate/charts/axis/TrendLabel.h"

#include "layout/paginate/charts/parts/ChartLabel.h"
#include "layout/paginate/charts/parts/ChartPaint.h"

namespace qox::Layout {

namespace {

struct Piece {
  std::vector<TextPiece> glyphs;
  Vec place;  // from the corner of the label
  // Not owned: it must outlive the piece, since its colour is read when drawing.
  const ResolvedFormat* format;
};

// Exponents are smaller, and stand higher.
class TrendLabel {
public:
  TrendLabel(PaginationRun& run, const ResolvedFormat& format, const FittedTrend& trend) {
    constexpr double kSize = 0.65, kRise = 0.35;
    ResolvedFormat small = format;
    small.size = static_cast<Unit>(format.size * kSize);
    const ResolvedFormat* raised = run.fonts.Keep(small);
    const Unit ascent = run.fonts.GetHeight(&format).line_ascent, line_height = GetLineHeight(run, format);
    for (const std::vector<TrendText>& line : trend.lines) {
      Unit width = 0;
      for (const TrendText& text : line) {
        Piece piece{
            ShapeText(run, text.is_raised ? raised : &format, text.text), {}, text.is_raised ? raised : &format};
        // The baseline of the line, from which a raised piece stands higher by 0.35 of the normal
        // size: at a size of 1000, exponents have 650 and rise by 350.
        piece.place = {width, m_size.y + ascent - (text.is_raised ? Unit(format.size * kRise) : 0)};
        width += FromFine(SumAdvances(piece.glyphs));
        m_pieces.push_back(std::move(piece));
      }
      // The widest line gives the width. The line height is that of the normal format, whatever is
      // raised.
      m_size = {std::max(m_size.x, width), m_size.y + line_height};
    }
  }

  Vec GetSize() const { return m_size; }

  void Draw(Drawing& drawing, Vec corner) const {
    for (const Piece& piece : m_pieces) {
      const Vec place = corner + piece.place;
      drawing.MoveBy(place);
      for (const TextPiece& text : piece.glyphs)
        drawing.AddGlyphs(
            {.face = text.face, .glyphs = text.glyphs, .shift = text.x.value, .color = piece.format->color});
      // Moves the origin back, or the places of the pieces would add up.
      drawing.MoveBy(Vec{} - place);
    }
  }

private:
  std::vector<Piece> m_pieces;
  Vec m_size;
};

}  // namespace

void DrawTrendLabel(PaginationRun& run, const PreparedChart& chart, const PreparedSeries& series,
                    const SeriesPlaces& places, Vec chart_size) {
  if (series.trend.lines.empty()) return;
  constexpr Unit kGap = 200;
  const ChartTrendline& trendline = *series.model->trendline;
  const TrendLabel label(run, GetChartFormat(run, chart.model, trendline.style), series.trend);
  // A trend with lines of text must have a curve too.
  const Point last = series.trend.curve.back();
  const Vec size = label.GetSize(), end = ToPlace(places.Find(last.x, last.y));
  const Vec corner = Vec{end.x - size.x - kGap, end.y - size.y / 2} + trendline.offset;
  // An end at (3900, 1000) and a size of 800 by 400 give the corner (2900, 800) before the offset.
  // A label larger than the chart starts at 0, as the upper bound never falls below the lower one.
  label.Draw(run.drawing, {std::clamp(corner.x, 0, std::max(chart_size.x - size.x, 0)),
                           std::clamp(corner.y, 0, std::max(chart_size.y - size.y, 0))});
}

}  // namespace qox::Layout
