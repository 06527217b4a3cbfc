// The numbers and marks in front of list items. All of them are found once, before the first page, as they depend on
// what stands before them in the document.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "layout/drawing/ContentHandler.h"
#include "layout/elements/Paragraph.h"

namespace qox::Layout {

class ListMarkers {
public:
  explicit ListMarkers(const ContentNode& document);

  // Empty for a paragraph that has none.
  const std::string& GetText(const Paragraph& paragraph) const;
  // What stood there before the changes that nobody has accepted; empty when it is the same.
  const std::string& GetOldText(const Paragraph& paragraph) const;
  // Of the lists and items that the paragraph stands in, from the outside to the inside.
  std::vector<Tag> GetTags(const Paragraph& paragraph) const;

private:
  struct Entry {
    std::string text, old_text;
    uint64_t list;  // serials of its tags
    uint64_t item;
    uint64_t outer;  // a paragraph whose item the list stands in; 0: none
  };
  class Counter;
  class Reader;
  const Entry& Find(const Paragraph& paragraph) const;

  std::unordered_map<uint64_t, Entry> m_entries;  // by the serials of the paragraphs
};

}  // namespace qox::Layout
