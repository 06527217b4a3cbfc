/*
 * Collects links, anchors and headings while a page is laid out, and writes them into the document
 * when the page ends. EndPage gives the new anchors their page, adds the annotations that waited
 * for them, then extends the outline and handles the page's own links. Links to anchors still
 * unknown wait in m_later for a later page. EndDocument adds the group of titled anchors behind
 * the headings. Objects are held as KeptObj and looked up again at each use, as they may be gone
 * by then.
 */
#include "pdf/flow/FlowNavigation.h"

#include <algorithm>

#include "base/core/StringConcat.h"
#include "pdf/annot/Annot.h"
#include "pdf/doc/Action.h"
#include "pdf/structure/STree.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {
namespace {

// The place stands in the action itself, as a common checker of PDF/A follows no reference there.
Action GoTo(const Page& page, Point place) {
  SDF::ObjHolder goal(new SDF::Array(5));
  goal->PushBack(page.GetSDFObj());
  goal->PushBackName(SDF::N::XYZ);
  // The last number is the zoom; 0 leaves the reader's zoom as it is.
  for (const double number : {place.x, place.y, 0.0}) goal->PushBackNumber(number);
  return Action::CreateGoto(page.GetSDFObj()->RequireDoc(), std::move(goal));
}

// PDF has URIs in ASCII: browsers read other characters from these numbers.
std::string EscapeURI(const std::string& text) {
  std::string uri;
  // Only bytes above 0x7F are replaced: "é" in UTF-8 becomes %C3%A9. A percent sign stays, so
  // parts that are escaped already aren't escaped twice.
  for (const char c : text) uri += c & 0x80 ? StringPrintf("%%%02X", static_cast<unsigned char>(c)) : std::string(1, c);
  return uri;
}

}  // namespace

using SDF::N;

void FlowNavigation::AddLink(const Layout::LinkTarget& target, const Rect& area, SDF::Obj* element) {
  m_links.push_back({target, area, SDF::KeptObj(element)});
}

void FlowNavigation::AddAnchor(const std::string& name, const std::string& title, Point place) {
  // The first anchor of a name counts; a second one is dropped together with its title. The page
  // stays empty until EndPage.
  if (!m_anchors.try_emplace(name, Place{{}, place}).second) return;
  m_new_anchors.push_back(name);
  if (!title.empty()) m_marks.push_back({name, title});
}

void FlowNavigation::AddText(double top) {
  // Each anchor is raised once, by the first text after it. One at y 700 before text with its top
  // at 712 moves to 712, and the next line leaves it there.
  for (; m_old_anchors < m_new_anchors.size(); ++m_old_anchors) {
    Point& place = m_anchors.at(m_new_anchors[m_old_anchors]).point;
    place.y = std::max(place.y, top);
  }
}

void FlowNavigation::AddHeading(uint32_t level, const std::string& title, Point place) {
  m_headings.push_back({level, title, place});
}

void FlowNavigation::EndPage(Page page) {
  const SDF::KeptObj kept(page.GetSDFObj());
  for (const std::string& name : m_new_anchors) {
    // The page has to be set before the waiting links are added, as AddAnnotation looks it up
    // through the anchor.
    m_anchors[name].page = kept;
    if (const auto links = m_later.extract(name))
      std::ranges::for_each(links.mapped(), [&](const Link& link) { AddAnnotation(link); });
  }
  m_new_anchors.clear();
  m_old_anchors = 0;
  for (const Heading& heading : m_headings) AddToOutline(heading, page);
  m_headings.clear();
  // After the anchors, so that links within this page find their goal at once.
  for (Link& link : m_links) {
    link.page = kept;
    // The key is the target without its '@'. A link whose anchor never comes stays here and gets
    // no annotation.
    if (!AddAnnotation(link)) m_later[link.target.substr(1)].push_back(std::move(link));
  }
  m_links.clear();
}

bool FlowNavigation::AddAnnotation(const Link& link) {
  SDF::Document& doc = m_doc.GetDocument();
  Action action(nullptr);
  if (link.target.starts_with('@')) {
    const auto anchor = m_anchors.find(link.target.substr(1));
    if (anchor == m_anchors.end()) return false;
    const Page goal(anchor->second.page.Find());
    // True although nothing was added: the goal's page is gone, and waiting wouldn't bring it
    // back. The same holds for the link's own page below.
    if (!goal.IsValid()) return true;
    action = GoTo(goal, anchor->second.point);
  } else {
    action = Action::CreateURI(m_doc.GetDocument(), EscapeURI(link.target));
  }
  Page page(link.page.Find());
  if (!page.IsValid()) return true;
  Annot annotation = Annot::Create(doc, Annot::e_link, link.area);
  annotation.GetSDFObj()->Put(N::A, action.GetSDFObj());
  annotation.SetBorderStyle({.width = 0});
  if (!link.target.starts_with('@')) annotation.SetContents(UString(link.target));
  page.AnnotInsert(UINT32_MAX, annotation.GetSDFObj());
  if (SDF::Obj* found = link.element.Find()) {
    Struct::SElement element(found);
    element.CreateOBJR(page, *annotation.GetSDFObj());
    // The object number makes the ID differ from those of other links in the document.
    if (element.GetType() == StringRef("Link")) element.SetID("Link" + std::to_string(found->GetObjNum()));
  }
  return true;
}

Bookmark FlowNavigation::AddTopItem(const std::string& title) {
  Bookmark item(m_doc.GetDocument().CreateIndirectDict());
  item.SetTitle(UString(title));
  m_doc.AddRootBookmark(item.GetSDFObj());
  return item;
}

void FlowNavigation::EndDocument() {
  if (m_marks.empty()) return;
  const Bookmark group = AddTopItem("Bookmarks");
  // The marks are taken out, so a second call adds no second group. Their anchors are sure to be
  // found, as AddAnchor enters a mark only with a new anchor.
  for (const Mark& mark : std::exchange(m_marks, {})) {
    const Place& place = m_anchors.at(mark.anchor);
    const Page page(place.page.Find());
    if (page.IsValid()) group.AddNewChild(UString(mark.title)).SetAction(GoTo(page, place.point).GetSDFObj());
  }
}

// Below the last heading of a higher level.
void FlowNavigation::AddToOutline(const Heading& heading, Page page) {
  while (!m_open.empty() && (m_open.back().level >= heading.level || !m_open.back().bookmark.Find())) m_open.pop_back();
  Bookmark item;
  // What is left at the end of m_open is the parent. With levels 1, 2, 2 the second 2 has removed
  // the first, and both come under the 1. Entries whose bookmark is gone are removed as well.
  if (m_open.empty()) {
    item = AddTopItem(heading.title);
  } else {
    item = Bookmark(m_open.back().bookmark.Find()).AddNewChild(UString(heading.title));
  }
  item.SetAction(GoTo(page, heading.place).GetSDFObj());
  m_open.push_back({heading.level, SDF::KeptObj(item.GetSDFObj())});
}

}  // namespace qox::PDF
