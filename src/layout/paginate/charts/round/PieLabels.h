// The labels of a pie. They stand in their slices where these have room, else beside them, and never on each other.
#pragma once

#include "layout/paginate/charts/parts/DataLabel.h"
#include "layout/paginate/charts/round/PieSlices.h"

namespace qox::Layout {

class PieLabels {
public:
  PieLabels(PaginationRun& run, const PreparedChart& chart, const std::vector<PieRing>& rings, Vec chart_size);

  // The largest pie around the middle whose labels stay in the room
  double FindRadius(Point middle, Area room, double most);
  void Arrange(Point middle, double radius, Area room);
  void KeepInside(Area room);  // those that still reach beyond it
  void Draw(Drawing& drawing) const;

private:
  struct Label {
    DataLabel text;
    const PieRing* ring;
    const PieSlice* slice;
    ChartLabels::Place place;
    Vec flat, narrow;       // sizes with long and with short lines
    bool is_moved = false;  // by the file
    bool is_beside = false, is_narrow = false, is_hidden = false;
    Point middle = {};

    double GetAngle() const { return slice->begin + slice->sweep / 2; }
    Vec GetSize() const { return is_narrow ? narrow : flat; }
  };

  void PlaceInside(Label& label, Point middle, double radius) const;
  bool FindRoomInside(Label& label, Point middle, double radius) const;
  void PlaceBeside(Label& label, Point middle, double radius) const;
  bool DoMeet() const;
  void Spread(bool is_right, Point middle, double radius, Area room);
  double GetExcess(Area room) const;

  Vec m_chart_size;
  std::vector<Label> m_labels;
  bool m_are_narrow = false;  // those beside the pie
};

}  // namespace qox::Layout
