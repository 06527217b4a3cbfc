// An axis of a chart with what it measures, and the room that its labels take.
#pragma once

#include "io/schema/office/Tokens.h"
#include "ooxml/drawing/charts/ChartScale.h"

namespace qox::OOXML {

// Categories have no scale: each has the same part of it.
struct PlacedAxis {
  ChartAxis axis;
  ChartScale scale;
  std::vector<std::string> labels;
  bool ends_in_middle = false;  // of the first and the last category

  bool IsUpright() const { return axis.side == XML::tok::l || axis.side == XML::tok::r; }
  bool IsSeen() const { return axis.is_shown && axis.has_labels && !labels.empty(); }
  double GetPlace(double category) const {
    const double count = double(labels.size());
    const double place = ends_in_middle && count > 1 ? (category - 0.5) / (count - 1) : category / count;
    return axis.is_reversed ? 1 - place : place;
  }

  std::vector<double> GetLabelPlaces() const;

  // `length` is that of the axis.
  double GetDepth(double length) const;  // how far labels reach away from it
  double GetSlot(double length) const;   // between two labels
  bool StandsUp(double length) const;    // labels of categories that are too wide for their places are turned
  // How many labels lie from one that is shown to the next: where there are too many, only each second or third has
  // room.
  size_t GetSkip(double length) const;
};

}  // namespace qox::OOXML
