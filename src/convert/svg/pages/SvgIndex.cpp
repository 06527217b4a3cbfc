/*
 * Writes the XML index: facts about the document, the pages with their sizes and thumbnails, and
 * the tree of bookmarks. MakeIndex puts the three together in this order. Bookmarks are linked to
 * files through the map of pages, so the pages must have been written before. Damaged entries
 * leave a gap and don't stop the index.
 */
#include "convert/svg/pages/SvgIndex.h"

#include <set>

#include "base/core/Exception.h"
#include "base/core/PlatformInfo.h"
#include "base/text/XmlEscape.h"
#include "convert/paint/PathMarkup.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/Bookmark.h"
#include "pdf/doc/PDFDocInfo.h"
#include "sdf/doc/Document.h"

namespace qox::SVG {
namespace {

using Pages = std::map<uint32_t, IndexedPage>;

std::string GetTitle(const PDF::Bookmark& item) {
  const SDF::Obj* const title = item.GetTitleObj();
  // Characters that XML forbids are dealt with first, as escaping doesn't help them. A title that
  // isn't a string is shown as empty.
  return title && title->IsString() ? XMLEscapeAttribute(ToXMLSafeUtf8(title->GetAsPDFText().View())) : "";
}

// An action that can't be read gives -1, and the bookmark is then listed without a target.
int32_t GetPageNumber(const PDF::Bookmark& item) {
  try {
    return PDF::Action(item.GetAction()).FindPageNumber();
  } catch (const Common::Exception&) {
    return -1;
  }
}

// Damaged outlines may go in circles.
void AddBookmarks(PDF::Bookmark item, size_t level, const Pages& pages, std::set<const SDF::Obj*>& seen,
                  std::string& out) {
  constexpr size_t kMostLevels = 100;
  // The loop goes through siblings and the recursion through children, with one set for the whole
  // tree. If an item names itself as its child, it is opened, the inner call ends at once because
  // the item was seen, and it is closed again. The limit on levels bounds the depth of the stack.
  // IsValid has to come first, as the set needs the object of the item.
  for (; item.IsValid() && level <= kMostLevels && seen.insert(item.GetSDFObj()->GetDirect()).second;
       item = item.GetNext()) {
    const std::string indent(level + 2, ' ');
    out += indent + "<bookmark title=\"" + GetTitle(item) + "\" open=\"" + (item.IsOpen() ? "true" : "false") + "\"";
    if (const int32_t number = GetPageNumber(item); number >= 0) {
      out += " goto=\"" + std::to_string(number) + "\"";
      const auto page = pages.find(static_cast<uint32_t>(number));
      // Pages that weren't converted have no file, so the bookmark keeps just its number.
      if (page != pages.end()) out += " href=\"" + page->second.file + "\"";
    }
    if (!item.HasChildren()) {
      out += "/>\n";
      continue;
    }
    out += ">\n";
    AddBookmarks(item.GetFirstChild(), level + 1, pages, seen, out);
    out += indent + "</bookmark>\n";
  }
}

// An entry that is missing or damaged still gets its tag, with nothing in it, so the six tags are
// there in the same order for any document.
std::string GetInfo(const PDF::PDFDoc& doc) {
  constexpr std::pair<const char*, const char*> kEntries[] = {{"title", "Title"},     {"author", "Author"},
                                                              {"subject", "Subject"}, {"keywords", "Keywords"},
                                                              {"creator", "Creator"}, {"producer", "Producer"}};
  const PDF::PDFDocInfo info(doc.GetDocument().GetObj(0));
  std::string markup;
  for (const auto& [name, key] : kEntries) {
    std::string text;
    try {
      text = ToXMLText(info.GetText(key).View());
    } catch (const Common::Exception&) {  // it is damaged
    }
    markup += std::string("  <") + name + ">" + text + "</" + name + ">\n";
  }
  return markup;
}

}  // namespace

std::string MakeIndex(const PDF::PDFDoc& doc, const std::string& name, const char* ending, const Pages& pages) {
  std::string markup = std::string("<?xml version=\"1.0\"?>\n<!-- Kavello Lumosa Generated! Version: ") +
                       kVersionString + " -->\n<doc name=\"" +
                       XMLEscapeAttribute(ToXMLSafeUtf8(UString(StringRef(name)).View())) + "\" ext=\"" + ending +
                       "\">\n <info>\n" + GetInfo(doc) + " </info>\n <pages>\n";
  for (const auto& [number, page] : pages) {
    markup += "  <page id=\"" + std::to_string(number) + "\" href=\"" + page.file + "\"";
    PDF::AppendAttribute(markup, "width", page.width, 4);
    PDF::AppendAttribute(markup, "height", page.height, 4);
    markup += ">\n";
    if (!page.thumbnail.empty()) markup += "   <thumb href=\"" + page.thumbnail + "\"/>\n";
    markup += "  </page>\n";
  }
  markup += " </pages>\n <bookmarks>\n";
  std::set<const SDF::Obj*> seen;
  AddBookmarks(PDF::Bookmark(doc.GetFirstBookmark()), 0, pages, seen, markup);
  return markup + " </bookmarks>\n</doc>\n";
}

}  // namespace qox::SVG
