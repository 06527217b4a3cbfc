// What leads from one place to another on the pages of a layout: links, the anchors that some of them lead to, and the
// outline: headings, and behind them a group of all bookmarks.
#pragma once

#include <unordered_map>
#include <vector>

#include "base/values/Point.h"
#include "layout/drawing/ContentHandler.h"
#include "pdf/doc/Bookmark.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/KeptObj.h"

namespace qox::PDF {

// Between two pages callers may do with the document what they like.
class FlowNavigation {
public:
  explicit FlowNavigation(const PDFDoc& doc) : m_doc(doc) {}

  // All of these are on the page that ends next.
  void AddLink(const Layout::LinkTarget& target, const Rect& area, SDF::Obj* element);  // may be null
  void AddAnchor(const std::string& name, const std::string& title, Point place);       // with a title: a bookmark
  void AddText(double top);  // who follows a link to an anchor in front of it sees all of its first line
  void AddHeading(uint32_t level, const std::string& title, Point place);

  void EndPage(Page page);  // once it stands in the document
  void EndDocument();

private:
  struct Link {
    Layout::LinkTarget target;
    Rect area;
    SDF::KeptObj element;
    SDF::KeptObj page = {};
  };
  struct Place {
    SDF::KeptObj page;
    Point point;
  };
  struct Mark {
    std::string anchor, title;
  };
  struct Heading {
    uint32_t level;
    std::string title;
    Point place;
  };
  struct Item {
    uint32_t level;
    SDF::KeptObj bookmark;
  };

  bool AddAnnotation(const Link& link);  // false when its anchor isn't known yet
  void AddToOutline(const Heading& heading, Page page);
  Bookmark AddTopItem(const std::string& title);

  PDFDoc m_doc;
  std::vector<Link> m_links;                                   // of this page
  std::unordered_map<std::string, std::vector<Link>> m_later;  // of pages before, by anchors that aren't known yet
  std::unordered_map<std::string, Place> m_anchors;            // those of this page have none yet
  std::vector<std::string> m_new_anchors;
  size_t m_old_anchors = 0;  // of these; text has followed them
  std::vector<Mark> m_marks;
  std::vector<Heading> m_headings;
  std::vector<Item> m_open;  // headings that others may come under
};

}  // namespace qox::PDF
