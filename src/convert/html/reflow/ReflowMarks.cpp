/*
 * Collects the links and text markups of a page and keeps track of the letters they cover. The
 * constructor gathers them from the annotations and from web addresses in the text. While the text
 * is written, FindOn picks the marks on a line, FindAt those on a letter, and Change notes where
 * the cover begins and ends. Marks are passed around as indices into m_marks, so its order must
 * hold once they are handed out.
 */
#include "convert/html/reflow/ReflowMarks.h"

#include <algorithm>

#include "annots/marks/Link.h"
#include "annots/marks/TextMarkup.h"
#include "base/core/Exception.h"
#include "base/values/PackedColor.h"
#include "convert/pages/LinkAddress.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "text/search/WebLinks.h"

namespace qox::HTML {
namespace {

using PDF::Annot;

// An empty answer makes AddAnnots drop the link. A jump to the page with object number 12 and
// generation 0 gives "12-0.html".
std::string GetTarget(const PDF::Action& action) {
  if (!action.IsValid()) return {};
  if (action.GetType() == PDF::ActionType::URI) {
    const SDF::Obj* const address = SDF::FindLive(action.GetSDFObj(), SDF::N::URI);
    return address && address->IsString() ? PDF::GetWebAddress(address->GetAsPDFText().ConvertToUtf8()) : "";
  }
  if (action.GetType() != PDF::ActionType::GoTo) return {};
  const PDF::Destination place = action.GetDest();
  const SDF::Obj* const page = place.IsValid() ? place.GetPage() : nullptr;
  // Callers know the pages by their objects.
  return page && page->IsDict() ? std::to_string(page->GetObjNum()) + '-' + std::to_string(page->GetGenNum()) + ".html"
                                : "";
}

// Touching edges count, so even a box without size, as FindAt passes for a point, can meet an
// area.
bool Meets(const ReflowMark& mark, const Rect& box) {
  return std::ranges::any_of(mark.areas, [&](const Rect& area) {
    return area.x1 <= box.x2 && area.x2 >= box.x1 && area.y1 <= box.y2 && area.y2 >= box.y1;
  });
}

}  // namespace

// Entry 0 of m_by_id is a filler, as ids begin with 1. Annotations come first because AddAddresses
// compares its finds with them.
ReflowMarks::ReflowMarks(const PDF::Page& page) : m_page(page), m_by_id(1) {
  AddAnnots();
  AddAddresses();
}

void ReflowMarks::AddAnnots() {
  for (uint32_t i = 0, count = m_page.GetNumAnnots(); i < count; ++i) {
    try {
      const Annot annot(m_page.GetAnnot(i));
      if (!annot.IsValid()) continue;
      const Annot::Type type = annot.GetType();
      if (type == Annot::e_link) {
        const std::string target = GetTarget(PDF::Link(annot.GetSDFObj()).GetAction());
        if (!target.empty()) m_marks.push_back({.type = type, .areas = {annot.GetRect()}, .target = target});
        continue;
      }
      // Relies on the text markups following one another in the enumeration.
      if (type < Annot::e_highlight || type > Annot::e_strike_out) continue;
      ReflowMark mark{.type = type, .areas = {}, .index = static_cast<int32_t>(i)};
      for (const Quad& quad : PDF::TextMarkup(annot.GetSDFObj()).GetQuadPoints()) mark.areas.push_back(BoxOf(quad));
      const SDF::Obj* const name = annot.GetUniqueID();
      if (name && name->IsString()) mark.unique_id = name->GetAsPDFText();
      mark.color = PDF::PackColor(annot.GetColorAsRGB());
      mark.opacity = annot.GetStrokeOpacity();
      m_marks.push_back(std::move(mark));
    } catch (const Common::Exception&) {  // it is damaged
    }
  }
}

void ReflowMarks::AddAddresses() {
  const uint32_t number = m_page.GetIndex();
  if (number == 0) return;
  const PDF::PDFDoc doc(RefPtr<SDF::Document>(m_page.GetSDFObj()->GetDoc()));
  // Only the marks from annotations, up to this count, are compared; addresses found here don't
  // rule each other out. The type is tested before the area, as a markup may have no areas.
  const size_t count = m_marks.size();
  for (const PDF::Text::WebLink& link : PDF::Text::FindWebLinks(doc, number, false)) {
    const std::string target = PDF::GetWebAddress(link.address);
    const auto has_it = [&](const ReflowMark& mark) {
      return mark.type == Annot::e_link && mark.areas[0].ContainsRect(link.area);
    };
    if (!target.empty() && std::none_of(m_marks.begin(), m_marks.begin() + static_cast<ptrdiff_t>(count), has_it))
      m_marks.push_back({.type = Annot::e_link, .areas = {link.area}, .target = target});
  }
}

// The indices come out in ascending order, which FindAt keeps and the writer needs to intersect
// two lists.
std::vector<uint32_t> ReflowMarks::FindOn(const Rect& line) const {
  std::vector<uint32_t> found;
  for (uint32_t i = 0; i < m_marks.size(); ++i)
    if (Meets(m_marks[i], line)) found.push_back(i);
  return found;
}

std::vector<uint32_t> ReflowMarks::FindAt(const std::vector<uint32_t>& marks, Point middle) const {
  std::vector<uint32_t> found;
  for (const uint32_t mark : marks)
    if (Meets(m_marks[mark], {middle.x, middle.y, middle.x, middle.y})) found.push_back(mark);
  return found;
}

// Ranges take first and last letters by turns. From {0, 2} to {2, 3} at letter 40, mark 0 ends
// with 39, mark 3 begins with 40 and mark 2 stays as it is. A range still open at the end of the
// text needs a call with an empty list.
void ReflowMarks::Change(const std::vector<uint32_t>& before, const std::vector<uint32_t>& now, int32_t letter) {
  for (const uint32_t mark : before)
    if (std::ranges::find(now, mark) == now.end()) m_marks[mark].ranges.push_back(letter - 1);
  for (const uint32_t i : now) {
    if (std::ranges::find(before, i) != before.end()) continue;
    ReflowMark& mark = m_marks[i];
    if (mark.id == 0 && mark.type != Annot::e_link) {
      mark.id = static_cast<int32_t>(m_by_id.size());
      m_by_id.push_back(i);
    }
    mark.ranges.push_back(letter);
  }
}

}  // namespace qox::HTML
