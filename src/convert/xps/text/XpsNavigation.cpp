/*
 * Gathers links and named places while pages are drawn, and turns them into annotations,
 * destinations and bookmarks of the PDF. Area objects follow the nesting of elements, and Cover
 * widens those that are open. BeginPage has to come before EndPage, which ties what was gathered
 * to the page's object number and makes link targets absolute. AddLinks and AddBookmarks then look
 * the targets up, so they belong after the last page.
 */
#include "convert/xps/text/XpsNavigation.h"

#include "io/schema/office/xps.h"
#include "pdf/annot/Annot.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/Bookmark.h"
#include "pdf/doc/Destination.h"
#include "sdf/doc/Document.h"

namespace qox::XPS {
namespace {

namespace xps = XML::xps;

// "mailto:a@b.org", and no "C:"
bool HasScheme(StringRef address) {
  // The colon must come after at least two characters and before any slash, hash or question mark.
  // In "C:" it is at 1, and in "a/b:c" the slash comes first, so neither has a scheme.
  const uint32_t colon = address.FindChar(':');
  return colon != StringRef::kNotFound && colon > 1 && address.FindFirstOf("/#?") > colon;
}

}  // namespace

XpsNavigation::Area::Area(XpsNavigation& navigation, const XML::Node& element, bool counts) : m_navigation(navigation) {
  const StringRef link = element.Get(xps::Canvas::FixedPage_NavigateUri).value_or(StringRef());
  const StringRef name = element.Get(xps::Canvas::Name_).value_or(StringRef());
  // Close takes the last open area, so an Area that pushed nothing must not close one that belongs
  // to an outer element.
  m_is_open = counts && (!link.empty() || !name.empty());
  if (m_is_open) navigation.m_open.push_back({{}, link.ToStdString(), name.ToStdString()});
}

XpsNavigation::Area::~Area() {
  if (m_is_open) m_navigation.Close();
}

void XpsNavigation::Cover(const Rect& drawn) {
  for (OpenArea& open : m_open) {
    // The first rectangle is the start itself; starting from an empty one would draw the corner 0,
    // 0 into the area.
    if (!open.area) open.area = drawn;
    open.area->AddPoint(drawn.x1, drawn.y1);
    open.area->AddPoint(drawn.x2, drawn.y2);
  }
}

void XpsNavigation::Close() {
  OpenArea open = std::move(m_open.back());
  m_open.pop_back();
  // An element that drew nothing has no area and becomes neither link nor place.
  if (!open.area) return;
  if (!open.name.empty()) m_named.emplace_back(std::move(open.name), open.area->y2);
  // Page 0 marks a link whose page has no object number yet; EndPage fills it in.
  if (!open.link.empty()) m_links.push_back({0, *open.area, std::move(open.link)});
}

void XpsNavigation::AddPlace(const std::string& name, const Place& place) {
  // try_emplace keeps what is there, so a repeated name leads to its first place. The key without
  // a document serves as a fallback for FindPlace.
  m_places.try_emplace(m_entry->document + '#' + name, place);
  m_places.try_emplace('#' + name, place);
}

void XpsNavigation::EndPage(PDF::Page page, uint32_t number) {
  const uint32_t object = page.GetSDFObj()->GetObjNum();
  // The order decides who wins: a drawn element, which knows its height on the page, comes before
  // a name from the document's list, and that before the page number.
  for (const auto& [name, top] : m_named) AddPlace(name, {object, top});
  m_named.clear();
  for (const std::string& name : m_entry->targets) AddPlace(name, {object, {}});
  m_places.try_emplace('#' + std::to_string(number), Place{object, {}});
  // New links are at the end, so going backwards until one has a page visits just those of this
  // page. In the document "/1.fdoc", the target "#a" becomes "/1.fdoc#a"; a named document is
  // resolved against the entry's part. Addresses with a scheme stay as they are.
  for (size_t i = m_links.size(); i-- > 0 && !m_links[i].page;) {
    Link& link = m_links[i];
    link.page = object;
    if (!HasScheme(link.target)) {
      const auto [document, mark] = StringRef(link.target).SplitAtChar('#');
      link.target = (document.empty() ? m_entry->document : opc::ResolveTarget(m_entry->part, document)) + '#' +
                    mark.ToStdString();
    }
  }
}

const XpsNavigation::Place* XpsNavigation::FindPlace(StringRef document, StringRef mark) const {
  const std::string name = '#' + mark.ToStdString();
  // For "/2.fdoc" and "a" the key "/2.fdoc#a" is tried first, then "#a", which may be a place in
  // another document.
  for (const std::string& key : {document.ToStdString() + name, name})
    if (const auto found = m_places.find(key); found != m_places.end()) return &found->second;
  return nullptr;
}

SDF::Obj* XpsNavigation::MakeDestination(const Place& place) const {
  SDF::Obj* const page = m_doc.GetDocument().GetObj(place.page);
  // Only the object number was kept, and the page may have been removed since.
  if (page->IsFree()) return nullptr;
  return place.top ? PDF::Destination::CreateFitBH(page, *place.top) : PDF::Destination::CreateFit(page);
}

SDF::Obj* XpsNavigation::MakeAction(const Link& link) const {
  if (HasScheme(link.target)) return PDF::Action::CreateURI(m_doc.GetDocument(), link.target).GetSDFObj();
  const auto [document, mark] = StringRef(link.target).SplitAtChar('#');
  const Place* const place = FindPlace(document, mark);
  SDF::Obj* const destination = place ? MakeDestination(*place) : nullptr;
  return destination ? PDF::Action::CreateGoto(*destination).GetSDFObj() : nullptr;
}

void XpsNavigation::AddLinks() {
  // The list is emptied at once, so a second call doesn't add the same links again.
  for (const Link& link : std::exchange(m_links, {})) {
    PDF::Page page(m_doc.GetDocument().GetObj(link.page));
    SDF::Obj* const action = page.GetSDFObj()->IsFree() ? nullptr : MakeAction(link);
    if (!action) continue;
    PDF::Annot annotation = PDF::Annot::Create(m_doc.GetDocument(), PDF::Annot::e_link, link.area);
    annotation.GetSDFObj()->Put(SDF::N::A, action);
    // Without this, viewers would draw the default border, one unit wide.
    annotation.SetBorderStyle({.width = 0});
    page.AnnotInsert(UINT32_MAX, annotation.GetSDFObj());
  }
}

// Below the last one of a higher level; the first ones are at the top, whatever their level is.
void XpsNavigation::AddBookmarks(const std::vector<XpsBookmark>& bookmarks) {
  // The chain of ancestors of the next bookmark. With levels 1, 3, 2, the second goes below the
  // first; the third removes level 3 from the chain and goes below the first too.
  std::vector<std::pair<uint32_t, PDF::Bookmark>> open;
  for (const XpsBookmark& bookmark : bookmarks) {
    while (!open.empty() && open.back().first >= bookmark.level) open.pop_back();
    PDF::Bookmark item(m_doc.GetDocument().CreateIndirectDict());
    item.SetTitle(UString(bookmark.title));
    open.empty() ? m_doc.AddRootBookmark(item.GetSDFObj()) : open.back().second.AddChild(item);
    open.emplace_back(bookmark.level, item);
    const Place* const place = FindPlace(bookmark.document, bookmark.mark);
    SDF::Obj* const destination = place ? MakeDestination(*place) : nullptr;
    // A bookmark that leads nowhere still gets its title and place in the tree, so those below it
    // keep their parent.
    if (destination) item.SetAction(PDF::Action::CreateGoto(*destination).GetSDFObj());
  }
}

}  // namespace qox::XPS
