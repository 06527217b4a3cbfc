/*
 * Works out where the labels of an axis stand and how much room they take. The depth depends on
 * whether labels lie beside the axis, are turned or wrap below it, which follows from their
 * guessed widths and the slot each one has.
 */
#include "ooxml/drawing/charts/PlacedAxis.h"

#include <algorithm>
#include <cmath>

#include "ooxml/drawing/charts/ChartCanvas.h"

namespace qox::OOXML {

namespace {

double GetWidestLabel(const PlacedAxis& axis) {
  double widest = 0;
  for (const std::string& label : axis.labels) widest = std::max(widest, GuessSize(label, axis.axis.text).x);
  return widest;
}

double GetWidestWord(const PlacedAxis& axis) {
  double widest = 0;
  for (const std::string& label : axis.labels)
    for (size_t begin = 0; begin <= label.size();) {
      const size_t end = std::min(label.find(' ', begin), label.size());
      widest = std::max(widest, GuessSize(StringRef(label.data() + begin, end - begin), axis.axis.text).x);
      begin = end + 1;
    }
  return widest;
}

}  // namespace

double PlacedAxis::GetDepth(double length) const {
  if (!IsSeen()) return 0;
  const double widest = GetWidestLabel(*this);
  if (IsUpright() || StandsUp(length)) return widest + kChartGap;
  // Labels 90 wide in slots of 40 need three lines; more than four are never reserved.
  const double lines = axis.has_values ? 1 : std::clamp(std::ceil(widest / GetSlot(length)), 1.0, 4.0);
  return lines * GetLineHeight(axis.text) + kChartGap;
}

double PlacedAxis::GetSlot(double length) const { return length / double(labels.size()); }

bool PlacedAxis::StandsUp(double length) const {
  // Words are measured, not whole labels, since a label can wrap at its spaces.
  return !IsUpright() && !axis.has_values && GetWidestWord(*this) > GetSlot(length);
}

std::vector<double> PlacedAxis::GetLabelPlaces() const {
  std::vector<double> places;
  if (axis.has_values)
    for (const double mark : scale.GetMarks()) places.push_back(scale.GetPlace(mark));
  else
    for (size_t i = 0; i < labels.size(); ++i) places.push_back(GetPlace(double(i) + 0.5));
  return places;
}

size_t PlacedAxis::GetSkip(double length) const {
  // Lines of 12 in slots of 5 count as 10.8 high, so each third label is shown.
  const double slot = GetSlot(length), line = GetLineHeight(axis.text) * 0.9;
  return slot > 0 ? static_cast<size_t>(std::max(1.0, std::ceil(line / slot))) : labels.size();
}

}  // namespace qox::OOXML
