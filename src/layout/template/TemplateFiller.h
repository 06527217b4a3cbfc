// Fills one flow of a template: the sections of a document, or a header or footer.
//
// Tags are met in the order of reading. A loop fills its content where it stands for the first item, and copies of it
// for the others; a condition loses the branch that isn't wanted. What has lost all its content goes last of all.
#pragma once

#include <map>
#include <set>
#include <unordered_set>

#include "base/sys/RunInfo.h"
#include "layout/document/FlowDocument.h"
#include "layout/elements/ElementCopy.h"
#include "layout/template/TemplateData.h"
#include "layout/template/TemplateTags.h"

namespace qox::Layout {

class TemplateFiller {
public:
  TemplateFiller(FlowDocument& document, TemplateTags& tags, TemplateData& data, bool is_strict, RunInfo* info,
                 const ElementCopied& tell)
      : m_document(document), m_tags(tags), m_data(data), m_is_strict(is_strict), m_info(info), m_tell(tell) {}

  void Fill(ContentNode& flow);

private:
  struct Body;

  // Each of these returns the element that is next behind what it has filled.
  Element* FillTag(Element& run, const TemplateTag& tag);
  Element* FillValue(TextRun& run, const TemplateTag& tag);
  Element* FillLoop(Element& first, const TemplateTag& tag);
  Element* FillCondition(Element& first, const TemplateTag& tag);
  Element* FillCells(TextRun& run, const TemplateTag& tag, const JSONValue& rows);
  Element* InsertRows(const TextRun& run, const TemplateTag& tag, const JSONValue& rows);

  // What stands between two tags. Without the last one: all that follows.
  void FillBetween(const Element& first, const Element* last);
  void RemoveBetween(const Element& first, const Element& last);
  void RemoveBeside(Element& tag, const ContentNode& outer, Element* (Element::*next)() const);
  void Remove(Element& element);

  Element& FindClosingTag(const Element& first, bool stops_at_else) const;
  JSONValue FindArray(const TemplateTag& tag) const;
  Element& Repeat(Element* first, Element* last, uint32_t count);
  Body Copy(const Element* piece, const Element* end, const Element* first, const Element* last);
  void MoveIntoRowAbove(Element& last);
  void ChooseList(Paragraph& paragraph);
  void FillRow(const std::vector<TableCell*>& cells, const TemplateTag& tag, const JSONValue& items, uint32_t columns);
  void FillCell(TableCell& cell, const TemplateTag& tag, const JSONValue& value);
  // Is this a tag of a loop or condition?
  bool IsBlockTag(const Element& element) const {
    const PlacedTag* placed = m_tags.Get(element);
    return placed && placed->tag->type != TemplateTag::Type::value;
  }
  Element* FindBlockTag(const Element& from, const ContentNode& node) const;  // the next one in the node; may be null
  void RemoveContent(ContentNode& node);
  bool RemoveEmpty(ContentNode& node);

  FlowDocument& m_document;
  TemplateTags& m_tags;
  TemplateData& m_data;
  const bool m_is_strict;
  RunInfo* const m_info;        // may be null
  const ElementCopied& m_tell;  // may be empty
  ContentNode* m_flow = nullptr;
  std::vector<std::unique_ptr<Element>> m_removed;  // until all is done, since walks may stand on them
  std::unordered_set<uint64_t> m_losers;            // nodes that have lost something, by their serials
  uint32_t m_iterations = 0;
  std::map<std::pair<uint32_t, uint32_t>, uint32_t> m_lists;  // new ones, by the template's and the iteration
  std::map<uint32_t, uint32_t> m_list_origins;                // the other way round
};

}  // namespace qox::Layout
