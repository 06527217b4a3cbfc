// Links, the places that they lead to, and the bookmarks. An element with FixedPage.NavigateUri is a link as large as
// all that it draws; one with a name is a place. A page is one for the names that its document lists, and for its
// number.
//
// Links of all pages are made at the end, when all places are known.
#pragma once

#include "convert/xps/package/XpsPackage.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::XPS {

class XpsNavigation {
public:
  explicit XpsNavigation(const PDF::PDFDoc& doc) : m_doc(doc) {}

  class Area {  // while an element is drawn
  public:
    // Without `counts` the element is no link and no place, as it isn't drawn on the page itself.
    Area(XpsNavigation& navigation, const XML::Node& element, bool counts);
    ~Area();
    Area(const Area&) = delete;

  private:
    XpsNavigation& m_navigation;
    bool m_is_open = false;
  };
  bool IsInArea() const noexcept { return !m_open.empty(); }
  void Cover(const Rect& drawn);

  void BeginPage(const XpsPageEntry& entry) { m_entry = &entry; }
  void EndPage(PDF::Page page, uint32_t number);  // of the file
  void AddLinks();
  void AddBookmarks(const std::vector<XpsBookmark>& bookmarks);

private:
  struct OpenArea {
    std::optional<Rect> area;
    std::string link, name;
  };
  struct Link {
    uint32_t page;  // the number of its object; 0: that of the page in hand
    Rect area;
    std::string target;
  };
  struct Place {
    uint32_t page;
    std::optional<double> top;  // none: the whole page
  };
  void Close();
  void AddPlace(const std::string& name, const Place& place);
  const Place* FindPlace(StringRef document, StringRef mark) const;
  SDF::Obj* MakeDestination(const Place& place) const;  // null once the page is gone
  SDF::Obj* MakeAction(const Link& link) const;         // null for a link that leads nowhere

  PDF::PDFDoc m_doc;
  const XpsPageEntry* m_entry = nullptr;
  std::vector<OpenArea> m_open;
  std::vector<Link> m_links;
  std::vector<std::pair<std::string, double>> m_named;  // places of the page in hand
  std::unordered_map<std::string, Place> m_places;  // by document and name, and by the name alone: "/1.fdoc#a", "#a"
};

}  // namespace qox::XPS
