/*
 * Finds the areas of a page to draw again by comparing two snapshots of its annotations. Note
 * stores where they are as the page is drawn; TakeChanges reads them anew, answers the differences
 * and keeps the new state for the next call. The lock guards only the stored snapshots: pages are
 * read before it is taken, under the document's lock that callers hold. Annotations are known by
 * the address of their object.
 */
#include "viewer/changes/AnnotPlaces.h"

#include "base/core/Exception.h"
#include "sdf/objects/Lookup.h"

namespace qox::View {

using SDF::N;
using SDF::Obj;

Rect GetCoveredArea(const PDF::Annot& annot) {
  Rect area = annot.GetRect();
  const double border = 1 + annot.GetBorderStyle().width;
  area.Inflate(border, border);
  return area;
}

AnnotPlaces::Places AnnotPlaces::Read(const PDF::Page& page) {
  Places places;
  const Obj* const annots = page.IsValid() ? SDF::FindArray(page.GetSDFObj(), N::Annots) : nullptr;
  for (size_t i = 0; annots && i < annots->Size(); ++i) {
    try {
      if (const PDF::Annot annot(annots->GetAt(i)); annot.IsValid())
        places.try_emplace(annot.GetSDFObj(), GetCoveredArea(annot));
    } catch (const Common::Exception&) {  // a damaged one doesn't show
    }
  }
  return places;
}

void AnnotPlaces::Note(const PDF::Page& page, uint32_t number) {
  Places places = Read(page);
  const std::lock_guard lock(m_lock);
  m_pages[number] = std::move(places);
}

std::vector<Rect> AnnotPlaces::TakeChanges(const PDF::Page& page, uint32_t number) {
  Places now = Read(page);
  std::vector<Rect> areas;
  const std::lock_guard lock(m_lock);
  // For a page that was never noted this is empty, so all its annotations count as new.
  Places& before = m_pages[number];
  const auto add_other = [&areas](const Places& these, const Places& others) {
    for (const auto& [annot, area] : these)
      if (const auto other = others.find(annot); other == others.end() || !other->second.Equals(area))
        areas.push_back(area);
  };
  // One that has moved is found in both directions, which gives its old area and its new one.
  add_other(before, now);
  add_other(now, before);
  before = std::move(now);
  return areas;
}

uint32_t AnnotPlaces::FindPage(const Obj& annot) const {
  const std::lock_guard lock(m_lock);
  for (const auto& [page, places] : m_pages)
    if (places.contains(&annot)) return page;
  return 0;
}

void AnnotPlaces::Clear() {
  const std::lock_guard lock(m_lock);
  m_pages.clear();
}

}  // namespace qox::View
