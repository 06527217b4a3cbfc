// The tags in a document's text. Each one gets a run of its own, which shows it as it was written.
#pragma once

#include <unordered_map>

#include "layout/elements/Paragraph.h"
#include "layout/elements/tables/Table.h"
#include "layout/template/TemplateTag.h"

namespace qox::Layout {

enum class LoopContent : uint8_t { other, bullets, numbers, rows };

struct PlacedTag {
  std::shared_ptr<const TemplateTag> tag;
  LoopContent content = LoopContent::other;  // of a loop
};

class TemplateTags {
public:
  TemplateTags(std::string left, std::string right);  // the delimiters

  // Raises an error when tags are wrong, or enclose what can't be repeated. False: there are none.
  bool FindIn(ContentNode& flow);

  const PlacedTag* Get(const Element& element) const;  // null: it is no tag
  void AddCopy(const Element& element, const Element& copy);
  const std::vector<const PlacedTag*>& GetAll() const noexcept { return m_all; }  // in the order of reading

private:
  struct Span;

  std::vector<Span> FindSpans(const Paragraph& paragraph, const std::string& text) const;
  void CutOut(Paragraph& paragraph);
  void Check(const TextRun& run, PlacedTag& placed, std::vector<const TextRun*>& open);
  void Close(const TextRun& run, const TemplateTag& tag, std::vector<const TextRun*>& open);
  void CheckMembers(const TextRun& run, const TemplateExpression& expression, const std::vector<const TextRun*>& open);
  LoopContent CheckLoop(const TextRun& first, const TextRun& last) const;
  void CheckLastCell(const TextRun& last, const TableCell& cell) const;
  const TemplateTag& GetTag(const TextRun& run) const { return *m_tags.at(run.GetSerial()).tag; }

  std::string m_left, m_right;
  std::unordered_map<uint64_t, PlacedTag> m_tags;  // by the serials of their runs
  std::vector<const PlacedTag*> m_all;             // without copies
};

// The nearest one that the element stands in, as long as that is inside `outer`; or null.
TableCell* FindCell(const Element& element, const ContentNode* outer = nullptr);

}  // namespace qox::Layout
