// The lists of a Word document: paragraphs name a list by its number, which leads to nine levels and what the list
// changes in them. Lists that lead to the same levels are counted together, but for each strand of the text by itself.
#pragma once

#include <map>
#include <set>

#include "layout/document/FlowDocument.h"
#include "ooxml/word/format/PictureBullets.h"
#include "ooxml/word/format/StyleSheet.h"

namespace qox::OOXML {

// Unknown formats are plain numbers. The sample may be empty: "001, 002, 003, ..."
Layout::NumberFormat ReadNumberFormat(std::optional<XML::Token> format, StringRef sample);

// The body, all footnotes, a header, or the text boxes in one of them
struct Strand {
  const opc::Part* part;
  bool is_in_box;
  auto operator<=>(const Strand&) const = default;
};

class WordLists {
public:
  // The numbering may be null, else `part` holds it. All must outlive the lists.
  WordLists(const XML::Node* numbering, const opc::Part* part, const FormatContext& context,
            Layout::FlowDocument& flow);

  // What makes a paragraph an item. A list that begins anew does so once, at the first item of a level that asks for
  // it.
  Layout::ListItem Take(int32_t list, int32_t level, const Strand& strand);
  // The item takes no part in the text, but its number.
  void Hide(Layout::ListItem item);
  // What the level says of its paragraphs; null when it says nothing.
  const ParagraphProperties* FindParagraph(int32_t list, int32_t level);

private:
  static constexpr int32_t kLevels = 9;
  struct Count {
    uint32_t number = 0;           // that the items are counted under
    std::set<int32_t> restarting;  // levels: the first of them that has an item counts anew there
  };
  struct List {
    const XML::Node* levels = nullptr;  // null for a list that isn't there
    std::set<int32_t> restarting = {};  // levels, of which one does so in each strand
    std::map<Strand, Count> counts = {};
    std::shared_ptr<Layout::ListStyle> style = std::make_shared<Layout::ListStyle>();
    std::map<int32_t, ParagraphProperties> paragraphs;  // by level
  };

  List& Get(int32_t list);
  static int32_t FindLevel(const List& list, int32_t level);  // the deepest one for those below
  Count& GetCount(List& list, const Strand& strand);
  const XML::Node* FindLevels(const XML::Node& list) const;
  void ReadLevels(const XML::Node& levels, List& into);
  void ReadLevel(const XML::Node& node, int32_t level, List& into);
  void ReadOverrides(const XML::Node& node, List& into);

  const FormatContext& m_context;
  Layout::FlowDocument& m_flow;
  PictureBullets m_pictures;
  std::map<int32_t, const XML::Node*> m_nodes, m_abstract;            // w:num, w:abstractNum
  std::map<StringRef, const XML::Node*> m_of_styles;                  // the latter, by the names of their styles
  std::map<std::pair<const XML::Node*, Strand>, uint32_t> m_numbers;  // of what is counted together
  std::map<uint32_t, std::vector<Layout::ListItem>> m_hidden;         // likewise: since the last one that is seen
  std::map<int32_t, List> m_lists;
};

}  // namespace qox::OOXML
