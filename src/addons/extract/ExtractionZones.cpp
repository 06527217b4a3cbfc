/*
 * Reads the zones that a caller includes or excludes, and measures how much of a shape lies in
 * what they leave of a page. ReadExtractionZones sorts the rectangles by page number.
 * ExtractionArea merges those of one page into a single path, and GetShare intersects a shape with
 * it and compares the areas.
 */
#include "addons/extract/ExtractionZones.h"

#include <cmath>

#include "base/core/Exception.h"
#include "graphics/vector/PolygonBooleanOp.h"

namespace qox::PDF {

namespace {

using Operation = PolygonBooleanOp::Operation;

PathStorage ToPath(const Quad& quad) {
  PathStorage path;
  path.MoveTo(quad[0].x, quad[0].y);
  for (size_t i = 1; i < quad.size(); ++i) path.LineTo(quad[i].x, quad[i].y);
  path.Close();
  return path;
}

PathStorage Combine(PathStorage& a, PathStorage b, Operation operation) {
  PolygonBooleanOp both(a, b, operation);
  PathStorage result;
  result.ConcatPath(both);
  return result;
}

// Holes run the other way round.
double GetArea(const PathStorage& path) {
  // Adds up cross products of neighbouring points, which gives twice the area with a sign for the
  // direction. The square (0,0), (2,0), (2,2), (0,2) gives 0 + 4 + 4 + 0 = 8, so 4. Holes have the
  // other sign and are subtracted, which is why the absolute value is taken only at the end.
  double twice = 0;
  Point first, last;
  for (const PathStorage::Item& item : path.Items()) {
    if (item.command == VertexCommand::move_to) {
      // A new outline begins, so the edge from the last point back to the first closes the one
      // before. The return statement does this for the final outline.
      twice += last.x * first.y - first.x * last.y;
      first = last = {item.x, item.y};
    } else if (IsVertex(item.command)) {
      twice += last.x * item.y - item.x * last.y;
      last = {item.x, item.y};
    }
  }
  return std::abs(twice + last.x * first.y - first.x * last.y) / 2;
}

MaybeOwned<OptionsBase> OpenArray(OptionsBase& owner, const OptionValue& value) {
  QOX_REQUIRE_AS("page_kvp.IsArray()", value.m_val_type == kJsonArray, "Expected zone to be an array");
  return owner.MakeSubOptions(value);
}

Rect ReadZone(OptionsBase& numbers) {
  QOX_REQUIRE_AS("cpy->Size() == k_expected_zone_size", numbers.GetCount() == 4, "Expected zone to have 4 elements");
  const auto get = [&](uint32_t i) { return numbers.Get(i).GetDouble(); };
  Rect zone(get(0), get(1), get(2), get(3));
  // Corners may come in any order: [100, 50, 0, 0] becomes [0, 0, 100, 50].
  zone.Normalize();
  return zone;
}

void ReadZones(OptionsBase& options, const char* name, std::vector<Rect> ExtractionZones::*kind,
               std::map<uint32_t, ExtractionZones>& zones) {
  const OptionValue all = options.Get(name);
  if (all.IsNone()) return;
  all.GetArray();  // callers know its error
  const MaybeOwned<OptionsBase> pages = options.MakeSubOptions(all);
  for (uint32_t i = 0, count = pages->GetCount(); i < count; ++i) {
    const OptionValue page = pages->Get(i);
    // A page with null, or with an empty list, gets no entry in the map. The index starts at 0 and
    // page numbers at 1, so the second element belongs to page 2.
    if (page.IsNone()) continue;
    const MaybeOwned<OptionsBase> list = OpenArray(*pages, page);
    for (uint32_t k = 0, size = list->GetCount(); k < size; ++k)
      (zones[i + 1].*kind).push_back(ReadZone(*OpenArray(*list, list->Get(k))));
  }
}

}  // namespace

std::map<uint32_t, ExtractionZones> ReadExtractionZones(OptionsBase& options) {
  std::map<uint32_t, ExtractionZones> zones;
  ReadZones(options, "InclusionZones", &ExtractionZones::included, zones);
  ReadZones(options, "ExclusionZones", &ExtractionZones::excluded, zones);
  return zones;
}

ExtractionArea::ExtractionArea(const Page& page, const ExtractionZones& zones) {
  // With included zones the area starts empty and grows by each of them; otherwise it starts as
  // the crop box.
  if (zones.included.empty()) m_area = ToPath(ToQuad(page.GetCropBox(), {}));
  for (const Rect& zone : zones.included) m_area = Combine(m_area, ToPath(ToQuad(zone, {})), Operation::unite);
  // Exclusions come last, so they win where both kinds of zones overlap.
  for (const Rect& zone : zones.excluded) m_area = Combine(m_area, ToPath(ToQuad(zone, {})), Operation::a_minus_b);
}

double ExtractionArea::GetShare(const Quad& quad) {
  const double whole = GetArea(ToPath(quad));
  // If 40 of a quad's 100 square units lie in the area, the share is 0.4. A quad without area
  // gives 0, which avoids a division by zero.
  return whole > 0 ? GetArea(Combine(m_area, ToPath(quad), Operation::intersect)) / whole : 0;
}

}  // namespace qox::PDF
