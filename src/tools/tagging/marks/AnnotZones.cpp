/*
 * Brings the annotations of a page into its tree of zones. First, zones that name an annotation by
 * its object number receive it; links that are left over can then be matched with the content,
 * which sets the annotation of the marks they cover. After that, each such link becomes a zone
 * around its marks, and what remains goes to the end of the root. All steps share one list in
 * which an entry becomes null once it has a place, so that no annotation is put in twice.
 */
#include "tools/tagging/marks/AnnotZones.h"

#include <algorithm>
#include <map>

#include "pdf/annot/Annot.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::structure_zones {
namespace {

ZoneType GetZoneType(SDF::Obj& annot) {
  const Annot handle(&annot);
  return handle.Is(Annot::e_link) ? ZoneType::link : handle.Is(Annot::e_widget) ? ZoneType::form : ZoneType::annotation;
}

// These kinds of zones have kids of one kind only.
bool CanHoldLink(ZoneType type) {
  return type != ZoneType::list && type != ZoneType::list_item && type != ZoneType::table && type != ZoneType::row &&
         type != ZoneType::toc;
}

void CollectMarks(StructureZone& zone, std::vector<StructureZone*>& marks) {
  if (zone.type == ZoneType::mark) marks.push_back(&zone);
  for (const auto& kid : zone.kids) CollectMarks(*kid, marks);
}

// What of a zone a link covers
enum class Share { none, whole, beginning, end, middle };

Share GetShare(const std::vector<StructureZone*>& marks, const SDF::Obj& link) {
  const auto is_covered = [&](const StructureZone* mark) { return mark->annot == &link; };
  // For marks covered as [L, L, x] this gives beginning, for [x, L] end and for [x, L, x] middle.
  // [L, x, L] is a beginning, as the front is looked at first. Without marks the count is 0, so
  // front() is not reached.
  const auto count = std::ranges::count_if(marks, is_covered);
  if (count == 0) return Share::none;
  if (static_cast<size_t>(count) == marks.size()) return Share::whole;
  return is_covered(marks.front()) ? Share::beginning : is_covered(marks.back()) ? Share::end : Share::middle;
}

// Takes a zone out of its parent and hands over its ownership. The kids behind it move up by one,
// and the parent may be left empty. The zone must have a parent that holds it.
std::unique_ptr<StructureZone> Detach(StructureZone& zone) {
  auto& kids = zone.parent->kids;
  const auto at = std::ranges::find(kids, &zone, &std::unique_ptr<StructureZone>::get);
  std::unique_ptr<StructureZone> result = std::move(*at);
  kids.erase(at);
  return result;
}

StructureZone& GetCommonZone(const std::vector<StructureZone*>& marks) {
  // The path from the root to the zone above the first mark, cut down to what it has in common
  // with the path of each other mark. Root/A/B and Root/A/C leave Root/A. Paths begin above the
  // marks, so the result holds marks and is none of them.
  std::vector<StructureZone*> common;
  for (const StructureZone* const mark : marks) {
    std::vector<StructureZone*> path;
    for (StructureZone* zone = mark->parent; zone; zone = zone->parent) path.push_back(zone);
    std::ranges::reverse(path);
    if (common.empty()) common = path;
    common.erase(std::ranges::mismatch(common, path).in1, common.end());
  }
  return *common.back();
}

StructureZone& GetKidAbove(const StructureZone& host, StructureZone& mark) {
  // The mark has to be somewhere below the host, or the walk runs past the root. A direct kid of
  // the host is its own result.
  StructureZone* zone = &mark;
  while (zone->parent != &host) zone = zone->parent;
  return *zone;
}

}  // namespace

AnnotZones::AnnotZones(const Page& page, StructureZone& zones) : m_zones(zones) {
  SDF::Obj* const annots = page.GetAnnots();
  for (size_t i = 0; annots && annots->IsArray() && i < annots->Size(); ++i) {
    SDF::Obj* annot = annots->GetAt(i);
    if (!Annot(annot).IsValid()) continue;
    if (!annot->IsIndirect()) {  // the structure has to refer to it
      annot = page.GetSDFObj()->RequireDoc().AddObj(annot->Clone());
      annots->Replace(i, annot);
    }
    m_annots.push_back(annot);
  }
  Assign(zones);
}

void AnnotZones::Assign(StructureZone& zone) {
  if (zone.annot_number != 0) {
    const auto at = std::ranges::find_if(
        m_annots, [&](const SDF::Obj* annot) { return annot && annot->GetObjNum() == zone.annot_number; });
    if (at != m_annots.end()) {
      zone.annot = *at;
      // The first annotation zone with this number takes the entry; a later one with the same
      // number finds null and stays without. Zones of other kinds get the annotation, too, but
      // keep their kind and leave the entry free.
      if (zone.type == ZoneType::annotation) {
        zone.type = GetZoneType(**at);
        *at = nullptr;
      }
    }
  }
  for (const auto& kid : zone.kids) Assign(*kid);
}

std::vector<SDF::Obj*> AnnotZones::GetFreeLinks() const {
  std::vector<SDF::Obj*> links;
  for (SDF::Obj* const annot : m_annots)
    if (annot && Annot(annot).Is(Annot::e_link)) links.push_back(annot);
  return links;
}

void AnnotZones::Place() {
  std::vector<StructureZone*> marks;
  CollectMarks(m_zones, marks);
  // The marks come in the order of the tree, so the first one in each list is where its link
  // begins.
  std::map<SDF::Obj*, std::vector<StructureZone*>> covered;
  for (StructureZone* const mark : marks)
    if (mark->annot) covered[mark->annot].push_back(mark);
  for (SDF::Obj*& annot : m_annots) {
    const auto found = covered.find(annot);
    if (!annot || found == covered.end()) continue;
    PlaceLink(GetCommonZone(found->second), *annot, *found->second.front());
    annot = nullptr;
  }
  // Links that cover no mark end up here as well. Popups get no zone.
  for (SDF::Obj* const annot : m_annots)
    if (annot && !Annot(annot).Is(Annot::e_popup)) m_zones.Add(GetZoneType(*annot)).annot = annot;
}

// The link takes what it covers without a gap, from its first mark on.
void AnnotZones::PlaceLink(StructureZone& host, SDF::Obj& link, StructureZone& first_mark) {
  auto& kids = host.kids;
  StructureZone& first = GetKidAbove(host, first_mark);
  size_t at = static_cast<size_t>(std::ranges::find(kids, &first, &std::unique_ptr<StructureZone>::get) - kids.begin());
  size_t place = at;
  auto zone = std::make_unique<StructureZone>(GetZoneType(link));
  zone->annot = &link;
  // Kids P1 [x, L], P2 [L], P3 [L, x] become P1 [x], Link [L, P2 [L], L], P3 [x]: the end of the
  // first kid, whole kids after it, then the beginning of one more. Anything else is a gap and
  // ends the link.
  for (bool is_first = true; at < kids.size(); is_first = false) {
    std::vector<StructureZone*> marks;
    CollectMarks(*kids[at], marks);
    const Share share = GetShare(marks, link);
    // Covered marks in the middle of the first kid can't be taken out without splitting it, and
    // some hosts can't hold a link, so the search goes on one level deeper. Nothing has been moved
    // yet at this point. A mark that is itself the kid ends the descent.
    if (is_first && &first != &first_mark && (share == Share::middle || !CanHoldLink(host.type)))
      return PlaceLink(first, link, first_mark);
    if (share == Share::whole) {
      // The next kid moves to this index, so it must not be advanced.
      zone->Add(Detach(*kids[at]));
      continue;
    }
    const auto is_covered = [&](const StructureZone* mark) { return mark->annot == &link; };
    if (share == Share::end && is_first) {
      const auto begin = std::find_if_not(marks.rbegin(), marks.rend(), is_covered).base();
      std::for_each(begin, marks.end(), [&](StructureZone* mark) { zone->Add(Detach(*mark)); });
      // What isn't covered stays in this kid, so the link has to go behind it.
      place = ++at;
      continue;
    }
    if (share == Share::beginning)
      std::for_each(marks.begin(), std::ranges::find_if_not(marks, is_covered),
                    [&](StructureZone* mark) { zone->Add(Detach(*mark)); });
    break;
  }
  // The zone is put in at an index and not with Add, so its parent is set by hand.
  zone->parent = &host;
  kids.insert(kids.begin() + static_cast<std::ptrdiff_t>(place), std::move(zone));
}

}  // namespace qox::PDF::structure_zones
