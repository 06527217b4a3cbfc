#include "convert/html/book/BookContents.h"

#include <set>

#include "base/core/Exception.h"
#include "base/text/XmlEscape.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/Bookmark.h"
#include "pdf/doc/PageLabel.h"

namespace qox::HTML {
namespace {

// Also true for an empty text, where nothing is found either.
bool IsBlank(const std::string& text) { return text.find_first_not_of(" \t\n\v\f\r") == text.npos; }

class Contents {
public:
  Contents(const PDF::PDFDoc& doc, const PageNames& names) : m_names(names) {
    const PDF::Bookmark first(doc.GetFirstBookmark());
    AddItems(first, 1);
  }
  // Refers into the object, so it must be used before the object goes: MakeBookContents adds it to
  // its text within the same statement.
  const std::string& GetMarkup() const noexcept { return m_markup; }

private:
  // Damaged outlines may go in circles.
  void AddItems(PDF::Bookmark item, int level) {
    constexpr int kMostLevels = 100;
    // The insertion is mark and test in one: an item that was met before ends its list, which
    // breaks circles among siblings and between levels.
    for (; item.IsValid() && m_seen.insert(item.GetSDFObj()->GetDirect()).second; item = item.GetNext()) {
      const SDF::Obj* const title = item.GetTitleObj();
      const std::string text = title && title->IsString() ? ToXMLSafeUtf8(title->GetAsPDFText().View()) : "";
      // A link needs text, so an entry without a readable title shows "_".
      m_markup +=
          "<li><a href=\"" + m_names.GetFile(FindPage(item)) + "\">" + (IsBlank(text) ? "_" : XMLEscape(text)) + "</a>";
      const PDF::Bookmark child = item.HasChildren() ? item.GetFirstChild() : PDF::Bookmark();
      // Checked before the list is opened, since a child that was seen would leave an empty
      // "<ol>". The limit on levels bounds the recursion, as a deep outline needn't be a circle.
      if (child.IsValid() && level < kMostLevels && !m_seen.contains(child.GetSDFObj()->GetDirect())) {
        m_markup += "\n<ol>\n";
        AddItems(child, level + 1);
        m_markup += "</ol>\n";
      }
      m_markup += "</li>\n";
    }
  }

  // Every entry must lead somewhere: one without a page of its own goes where the last one did.
  uint32_t FindPage(const PDF::Bookmark& item) {
    try {
      const int32_t number = PDF::Action(item.GetAction()).FindPageNumber();
      // Entries that lead to page 5, nowhere and page 7 get 5, 5 and 7. Before any page is found
      // it is page 1.
      if (number > 0) m_last = static_cast<uint32_t>(number);
    } catch (const Common::Exception&) {  // it is damaged
    }
    return m_last;
  }

  const PageNames& m_names;
  std::set<const SDF::Obj*> m_seen;
  uint32_t m_last = 1;
  std::string m_markup;
};

std::string GetLabel(const PDF::PDFDoc& doc, uint32_t number) {
  std::string label;
  try {
    const PDF::PageLabel range = doc.GetPageLabel(number);
    if (range.IsValid()) label = ToXMLText(range.GetLabelTitle(static_cast<int32_t>(number)).View());
  } catch (const Common::Exception&) {  // it is damaged
  }
  // Page 3 without a usable label is listed as "3".
  return IsBlank(label) ? std::to_string(number) : label;
}

}  // namespace

std::string MakeBookContents(const PDF::PDFDoc& doc, const PageNames& names) {
  std::string markup =
      "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
      "<html xmlns:epub=\"http://www.idpf.org/2007/ops\" xmlns=\"http://www.w3.org/1999/xhtml\">\n"
      "<head><meta charset=\"utf-8\"/><title>Contents</title></head>\n<body>\n"
      "<nav id=\"toc\" epub:type=\"toc\">\n<ol>\n<li><a href=\"" +
      names.GetFile(1) + "\">Cover</a></li>\n" + Contents(doc, names).GetMarkup() +
      "</ol>\n</nav>\n<nav epub:type=\"page-list\">\n<ol>\n";
  // Goes by the pages that have names, so each link has a file name.
  for (uint32_t number = 1; number <= names.GetPageCount(); ++number)
    markup += "<li><a href=\"" + names.GetFile(number) + "\">" + GetLabel(doc, number) + "</a></li>\n";
  return markup + "</ol>\n</nav>\n</body>\n</html>\n";
}

}  // namespace qox::HTML
