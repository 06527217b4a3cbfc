// Highlights: parts of the text of pages, as a search finds them. They can be kept in a file.
#pragma once

#include <compare>
#include <map>
#include <optional>
#include <set>

#include "pdf/doc/PDFDoc.h"
#include "text/page/TextExtractor.h"
#include "text/search/LogicalText.h"

namespace qox::PDF::Text {

struct Highlight {
  int32_t page;      // from 1
  int32_t position;  // the first one, as in LogicalText.h
  int32_t length;    // how many positions
  friend auto operator<=>(const Highlight&, const Highlight&) = default;
};

// A highlight together with the text of its page, which it keeps
class TextRange {
public:
  TextRange() = default;
  TextRange(std::shared_ptr<const LogicalText> text, const Highlight& place)
      : m_text(std::move(text)), m_place(place) {}

  int32_t GetPageNumber() const noexcept { return m_place.page; }
  UString GetText() const;
  UString GetTextBefore(int32_t count) const;  // of so many positions
  UString GetTextAfter(int32_t count) const;
  void AddQuads(std::vector<Quad>& quads) const;  // continues those that are there
  const std::vector<Quad>& GetQuads();            // kept until the next call

private:
  UString Read(int64_t first, int64_t count) const;

  std::shared_ptr<const LogicalText> m_text;
  Highlight m_place{0, -1, 0};
  std::vector<Quad> m_quads;
};

// A set in the order of the pages, with a cursor.
class Highlights {
public:
  Highlights() = default;
  Highlights(const Highlights& other);  // the cursor of a copy stands at the end
  Highlights& operator=(const Highlights& other);

  void Add(const Highlight& entry) { m_entries.insert(entry); }
  void Add(const Highlights& other);
  // What stands at positions of a page: one for each line, and more when other text lies between them.
  void Add(int32_t page, const LogicalText& text, const std::vector<int32_t>& positions);
  const std::set<Highlight>& GetEntries() const noexcept { return m_entries; }
  void Clear();
  // The name of a file, or the text of one. What can't be read is an error, and then the set is empty.
  void Load(const UString& path_or_text);
  void Save(const UString& path) const;
  UString SaveToString() const;

  void Begin(const PDFDoc& doc);
  bool HasNext() const noexcept { return m_current.has_value(); }
  void Next();
  int32_t GetCurrentPageNumber() const noexcept { return m_current ? m_current->page : 0; }
  TextRange GetCurrentTextRange();             // empty when the document has nothing there
  const std::vector<Quad>& GetCurrentQuads();  // kept until the next call

  // Saves reading a page that has been read already.
  void SetPageText(const PDFDoc& doc, int32_t page, std::shared_ptr<const LogicalText> text);
  // The areas on each page. Those that touch each other in a line are one.
  std::map<int32_t, std::vector<Quad>> CollectQuads(const PDFDoc& doc);

private:
  void SetCurrent(std::set<Highlight>::const_iterator at);

  std::set<Highlight> m_entries;
  std::optional<Highlight> m_current;
  std::optional<PDFDoc> m_doc;
  int32_t m_page = 0;  // whose text this is
  std::shared_ptr<const LogicalText> m_text;
  bool m_is_given = false;  // the text, by SetPageText
  TextRange m_range;        // of the last quads
};

// The format of highlight files. An error when the text is none, or counts in other units than characters.
std::string WriteHighlights(const std::set<Highlight>& entries);
std::set<Highlight> ReadHighlights(std::string_view text);

}  // namespace qox::PDF::Text
