// The labels along an axis. How they stand depends on its length: names of categories are broken into lines, else
// turned, and where even so there are too many, each second or third is shown.
#pragma once

#include "layout/paginate/charts/data/AxisScale.h"
#include "layout/paginate/charts/parts/ChartLabel.h"
#include "layout/paginate/charts/parts/ChartPaint.h"

namespace qox::Layout {

class AxisTexts {
public:
  AxisTexts(PaginationRun& run, const PreparedChart& chart, const PreparedAxis& axis, const AxisScale& scale);

  // `length` is that of the axis, `depth` the most that labels may reach away from it. A turn or a gap that was needed
  // once stays, so that a longer axis can't undo it again.
  void Fit(Unit length, Unit depth);

  Unit GetDepth() const { return m_depth; }  // with the gap beside the axis
  Unit GetOverhang(bool is_end) const;       // beyond the left or upper end of the axis, or the other one
  void Draw(Drawing& drawing, Vec begin, Unit length) const;  // `begin` is the left or upper end of the axis

private:
  struct Label {
    ChartLabel text;
    double place = 0;  // its middle, as a part of the axis
  };
  struct Group {  // of categories
    ChartLabel text;
    double begin = 0, end = 0;
    size_t level = 0;
    Unit width = 0;  // of the whole name
  };
  struct Level {     // of groups
    Unit depth = 0;  // 0: they have no room
    Unit widest = 0;
    bool has_room = false;  // for a line of text in any group
    bool is_flat = true;    // all names that have room fit beside each other
  };

  bool HasNames() const { return m_axis.model->has_categories; }
  void Choose(Unit length);
  void AddGroups();
  std::string GetText(uint32_t number) const;
  void FitUpright(Unit slot, Unit depth);
  void FitFlat(Unit slot, Unit depth);
  void FitTurned(Unit depth);
  Unit FitGroups(Unit length, Unit depth);
  Area FindRoom(const Label& label, Vec begin, Unit length) const;
  void DrawGroups(Drawing& drawing, Vec begin, Unit length) const;

  PaginationRun& m_run;
  const PreparedChart& m_chart;
  const PreparedAxis& m_axis;
  const AxisScale& m_scale;
  const ResolvedFormat& m_format;
  const Unit m_line_height, m_gap;
  std::vector<AxisTick> m_ticks;  // of numbers and dates
  uint32_t m_count = 0;           // of labels, if all had room
  uint32_t m_every = 0;           // 0: none are chosen yet
  double m_turn = 0;
  std::vector<Label> m_labels;
  std::vector<Group> m_groups;
  std::vector<Level> m_levels;
  Unit m_length = 0, m_depth = 0, m_label_depth = 0;
};

}  // namespace qox::Layout
