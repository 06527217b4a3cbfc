#include "layout/paginate/fields/FieldText.h"

#include <algorithm>

#include "layout/elements/insets/Note.h"
#include "layout/paginate/pages/Pagination.h"

namespace qox::Layout {
namespace {

std::string Format(int64_t number, NumberFormat format) {
  return FormatNumber(static_cast<int32_t>(std::min<int64_t>(number, INT32_MAX)), static_cast<uint32_t>(format), {});
}

bool ShowsTotals(const ContentNode& node) {
  for (const Element* element = &node; element; element = NextInTree(*element, node)) {
    const Field* field = As<Field>(element);
    if (field && field->shows != Field::Shows::page && field->shows != Field::Shows::note_number) return true;
  }
  return false;
}

bool ShowsTotals(const RepeatedContent& content) {
  return std::ranges::any_of(std::array{content.first, content.even, content.other},
                             [](const auto& group) { return group && ShowsTotals(*group); });
}

bool HasNotesByPage(const Section& section) {
  if (!section.notes.begins_on_each_page) return false;
  for (const Element* element = &section; element; element = NextInTree(*element, section))
    if (element->GetKind() == Kind::note) return true;
  return false;
}

// Takes down on which pages the anchors and the notes stand.
class PageCounter final : public iContentHandler {
public:
  explicit PageCounter(PageTotals& totals) : m_totals(totals) {}
  void AddAnchor(const std::string& name) override { m_anchors.push_back(name); }
  void BeginTag(const Tag& tag) override {
    if (tag.type == StringRef("Note")) m_totals.of_note.try_emplace(tag.serial, m_totals.pages + 1);
  }
  void AddRunningText(const std::string& name, const std::string& text) override {
    const auto [place, is_first] = m_totals.running_texts[name].try_emplace(m_totals.pages + 1, text, text);
    if (!is_first) place->second.last = text;
  }

  void EndPage(const PageName& page) {
    ++m_totals.pages;
    ++m_totals.of_section[page.section];
    for (std::string& name : m_anchors)
      m_totals.of_anchor.try_emplace(std::move(name), Format(page.number, page.format));
    m_anchors.clear();
  }

private:
  PageTotals& m_totals;
  std::vector<std::string> m_anchors;  // of the page in hand
};

// That of the page, or of the last page before it that has one
std::string FindRunningText(const PaginationRun& run, const Field& field) {
  const auto texts = run.totals.running_texts.find(field.anchor);
  if (texts == run.totals.running_texts.end()) return field.otherwise;
  auto behind = texts->second.upper_bound(run.state.page);
  if (behind == texts->second.begin()) return behind->second.first;
  --behind;
  return behind->first == run.state.page && !field.takes_last ? behind->second.first : behind->second.last;
}

}  // namespace

std::string GetFieldText(const PaginationRun& run, const Field& field) {
  const PageName& page = run.page_name;
  const NumberFormat format = field.format == NumberFormat::none ? page.format : field.format;
  switch (field.shows) {
    case Field::Shows::page:
      return Format(page.number, format);
    case Field::Shows::page_count:
      return Format(run.totals.pages, field.format == NumberFormat::none ? NumberFormat::decimal : format);
    case Field::Shows::section_page_count: {
      const auto found = run.totals.of_section.find(page.section);
      return Format(found == run.totals.of_section.end() ? 0 : found->second,
                    field.format == NumberFormat::none ? NumberFormat::decimal : format);
    }
    case Field::Shows::page_of_anchor: {
      const auto found = run.totals.of_anchor.find(field.anchor);
      return found == run.totals.of_anchor.end() ? field.otherwise : found->second;
    }
    case Field::Shows::note_number: {
      const Element* node = &field;
      while (node && node->GetKind() != Kind::note) node = node->Parent();
      return node ? run.note_numbers.GetText(*As<Note>(node)) : std::string();
    }
    case Field::Shows::running_text:
      return FindRunningText(run, field);
    case Field::Shows::computed:
      return field.compute([&run](const Field& other) { return GetFieldText(run, other); });
  }
  return {};
}

bool NeedsTotals(const FlowDocument& document) {
  if (ShowsTotals(document)) return true;
  for (const Element* section = document.First(); section; section = section->Next())
    if (const Section* one = As<Section>(section);
        one && (ShowsTotals(one->header) || ShowsTotals(one->footer) || HasNotesByPage(*one)))
      return true;
  return false;
}

PageTotals CountPages(const FlowDocument& document, RunInfo& info) {
  PageTotals totals;
  PageCounter counter(totals);
  const PageTotals unknown;
  Pagination pages(document, counter, info, unknown);
  while (pages.PaginateNextPage()) counter.EndPage(pages.GetPageName());
  info.progress = 0;
  return totals;
}

}  // namespace qox::Layout
