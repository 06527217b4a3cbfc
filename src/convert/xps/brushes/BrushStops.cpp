/*
 * Reads the stops of a gradient brush and writes them as a PDF function from 0 to 1. ReadStops
 * sorts them and cuts or extends them to exactly that range, which leaves at least two, the first
 * at 0 and the last at 1. MakeStopFunction relies on this: it makes a linear piece for each space
 * between neighbours, and joins the pieces when there are more than two stops.
 */
#include "convert/xps/brushes/BrushStops.h"

#include "convert/xps/package/XpsValues.h"
#include "io/schema/office/xps.h"
#include "sdf/doc/Document.h"

namespace qox::XPS {
namespace {

namespace xps = XML::xps;
using SDF::N;

constexpr double kSamePlace = 1e-6;

// The two places must differ, or this divides by zero; CutToEnds calls it only with stops on both
// sides of an end.
BrushStop Mix(const BrushStop& a, const BrushStop& b, double place) {
  const double part = (place - a.place) / (b.place - a.place);
  BrushStop mixed{place, {}, a.opacity + (b.opacity - a.opacity) * part};
  for (size_t i = 0; i < 3; ++i) mixed.color[i] = a.color[i] + (b.color[i] - a.color[i]) * part;
  return mixed;
}

// Stops may lie outside of the gradient, or not reach its ends.
std::vector<BrushStop> CutToEnds(std::vector<BrushStop> stops) {
  // Stops in one place keep their order in the markup, which decides the colour on each side of a
  // jump.
  std::ranges::stable_sort(stops, {}, &BrushStop::place);
  if (stops.front().place > 0) stops.insert(stops.begin(), stops.front())->place = 0;
  if (stops.back().place < 1) {
    stops.push_back(stops.back());
    stops.back().place = 1;
  }
  std::vector<BrushStop> cut;
  for (size_t i = 0; i < stops.size(); ++i) {
    const BrushStop& stop = stops[i];
    if (stop.place < 0) {
      // A next stop exists, since the last one lies at 1 or beyond. Stops at -1 and 1 give an even
      // mix at 0; if the next is at 0 itself, it is the beginning.
      if (stops[i + 1].place > 0) cut.push_back(Mix(stop, stops[i + 1], 0));
    } else if (stop.place > 1) {
      if (stops[i - 1].place < 1) cut.push_back(Mix(stops[i - 1], stop, 1));
      break;
    } else {
      const size_t count = cut.size();
      // Of three or more stops in one place the first and the last remain: those between them have
      // no width to show in.
      if (count > 1 && cut[count - 2].place == stop.place) cut.pop_back();
      cut.push_back(stop);
    }
  }
  return cut;
}

void PutRange(SDF::Obj& function) {
  SDF::Obj& domain = *function.PutArray(N::Domain);
  domain.PushBackNumber(0);
  domain.PushBackNumber(1);
}

void PutValue(SDF::Obj& function, const char* key, const BrushStop& stop, GradientValue value) {
  SDF::Obj& numbers = *function.PutArray(key);
  if (value == GradientValue::opacity) {
    numbers.PushBackNumber(stop.opacity);
    return;
  }
  for (const double level : stop.color) numbers.PushBackNumber(level);
}

void FillPiece(SDF::Obj& function, const BrushStop& from, const BrushStop& to, GradientValue value) {
  function.PutNumber("FunctionType", 2);
  function.PutNumber("N", 1);
  PutRange(function);
  PutValue(function, "C0", from, value);
  PutValue(function, "C1", to, value);
}

}  // namespace

std::vector<BrushStop> ReadStops(const XML::Node& brush, StringRef part, XpsRun& run) {
  std::vector<BrushStop> stops;
  for (const XML::Name property :
       {xps::el::LinearGradientBrush_GradientStops, xps::el::RadialGradientBrush_GradientStops}) {
    const XML::Node* const list = brush.Child(property);
    if (!list) continue;
    for (XML::Walk walk(*list); const XML::Node* stop = walk.Next();) {
      const auto color = stop->Get(xps::Stop::Color), offset = stop->Get(xps::Stop::Offset);
      if (!color || !offset) continue;
      const XpsColor read = run.colors.Read(*color, part, false);
      stops.push_back({ReadNumber(offset, 0), {read.values[0], read.values[1], read.values[2]}, read.opacity});
    }
  }
  QOX_REQUIRE(!stops.empty(), "GradientStops: No GradientStops defined.");
  return CutToEnds(std::move(stops));
}

SDF::Obj& MakeStopFunction(SDF::Document& doc, std::vector<BrushStop> stops, GradientValue value, bool backwards) {
  if (backwards) {
    std::ranges::reverse(stops);
    // 0, 0.25, 1 becomes 0, 0.75, 1, in rising order again.
    for (BrushStop& stop : stops) stop.place = 1 - stop.place;
  }
  SDF::Obj& function = *doc.CreateIndirectDict();
  if (stops.size() == 2) {
    FillPiece(function, stops[0], stops[1], value);
    return function;
  }
  function.PutNumber("FunctionType", 3);
  PutRange(function);
  SDF::Obj &functions = *function.PutArray("Functions"), &bounds = *function.PutArray(N::Bounds),
           &encode = *function.PutArray(N::Encode);
  for (size_t i = 0; i + 1 < stops.size(); ++i) {
    const BrushStop &from = stops[i], &to = stops[i + 1];
    if (to.place - from.place < kSamePlace) continue;  // the colour changes at once
    // Bounds lie between pieces, so the first piece adds none. Stops at 0, 0.5, 0.5 and 1 give two
    // pieces and the one bound 0.5.
    if (functions.Size()) bounds.PushBackNumber(from.place);
    FillPiece(*functions.PushBackDict(), from, to, value);
    encode.PushBackNumber(0);
    encode.PushBackNumber(1);
  }
  return function;
}

}  // namespace qox::XPS
