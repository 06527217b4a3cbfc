// A title, or another text with paragraphs of its own, as large as its text needs.
#pragma once

#include "layout/elements/charts/Chart.h"
#include "layout/paginate/charts/parts/ChartLabel.h"

namespace qox::Layout {

class Box;

class TitleBox {
public:
  TitleBox() = default;
  // `most` is what it may take, as it is seen. `usual_turn` holds where the title says nothing of it.
  TitleBox(PaginationRun& run, const Chart& chart, const ChartTitle& title, double usual_turn, Vec most);

  bool IsEmpty() const { return m_size.x <= 0 || m_size.y <= 0; }
  Vec GetSize() const;  // as it is turned
  // Where the title wants to stand, or else there
  Vec FindCorner(Vec otherwise, Vec chart_size) const;
  void Draw(PaginationRun& run, Vec corner) const;

private:
  void Measure(PaginationRun& run, const Chart& chart, Vec most);

  const ChartTitle* m_title = nullptr;
  const Box* m_box = nullptr;
  ChartLabel m_cut;  // the beginning of a text that has no room
  Vec m_size;        // of the text, before it is turned
  double m_turn = 0;
};

}  // namespace qox::Layout
