#include "layout/paginate/fields/FieldText.h"

#include <algorithm>

#include "layout/elements/insets/Note.h"

namespace qox::Layout {
namespace {

std::string Format(int64_t number, NumberFormat format) {
  return FormatNumber(static_cast<int32_t>(std::min<int64_t>(number, INT32_MAX)), static_cast<uint32_t>(format), {});
}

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
      return field.compute([&run](const Field& other) { return GetFieldText(run, other); }).value_or(field.otherwise);
  }
  return {};
}

}  // namespace qox::Layout
