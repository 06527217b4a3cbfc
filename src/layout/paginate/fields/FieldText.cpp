/*
 * Turns a field into the text that it shows on the page in hand. GetFieldText chooses by the kind
 * of the field: page numbers start from the name of a page, counts, anchors and running texts are
 * looked up in the totals of the run, and the number of a note comes from the note around the
 * field. The run is only read. Where a lookup finds nothing, the field's own substitute, a zero or
 * an empty text takes its place.
 */
#include "layout/paginate/fields/FieldText.h"

#include <algorithm>

#include "layout/elements/insets/Note.h"

namespace qox::Layout {
namespace {

std::string Format(int64_t number, NumberFormat format, const Field& field) {
  // Anything above INT32_MAX is shown as INT32_MAX, as the narrowing cast would turn it into
  // another number.
  return FormatNumber(static_cast<int32_t>(std::min<int64_t>(number, INT32_MAX)), static_cast<uint32_t>(format),
                      field.style ? StringRef(field.style->Get<&ResolvedFormat::language>()) : StringRef());
}

// That of the page, or of the last page before it that has one; null when there is none
const std::string* FindRunningText(const PageTotals& totals, const std::string& name, uint32_t page, bool takes_last) {
  const auto texts = totals.running_texts.find(name);
  if (texts == totals.running_texts.end()) return nullptr;
  auto behind = texts->second.upper_bound(page);
  // All texts stand on later pages, so the first one of the nearest of them is shown.
  if (behind == texts->second.begin()) return &behind->second.first;
  --behind;
  // With texts on pages 2 and 5, page 4 shows the last one of page 2, and page 5 shows its own
  // first one unless the last is asked for.
  return behind->first == page && !takes_last ? &behind->second.first : &behind->second.last;
}

// The page counts from the beginning of the document, whatever its name is.
std::string GetPageNumber(const PageTotals& totals, const PageName& name, uint32_t page, const Field& field) {
  const std::string* chapter = name.chapter.empty() ? nullptr : FindRunningText(totals, name.chapter, page, false);
  // The chapter "3" and the number 12 give "3-12" in decimals. A format set in the field goes
  // before that of the page.
  return (chapter && !chapter->empty() ? *chapter + '-' : std::string()) +
         Format(name.number, field.format == NumberFormat::none ? name.format : field.format, field);
}

}  // namespace

std::string GetFieldText(const PaginationRun& run, const Field& field) {
  const PageName& page = run.page_name;
  const NumberFormat format = field.format == NumberFormat::none ? NumberFormat::decimal : field.format;
  switch (field.shows) {
    case Field::Shows::page:
      return GetPageNumber(run.totals, page, run.state.page, field);
    case Field::Shows::page_count:
      return Format(run.totals.pages, format, field);
    case Field::Shows::section_page_count: {
      const auto found = run.totals.of_section.find(page.section);
      return Format(found == run.totals.of_section.end() ? 0 : found->second, format, field);
    }
    case Field::Shows::page_of_anchor: {
      const auto found = run.totals.of_anchor.find(field.anchor);
      if (found == run.totals.of_anchor.end()) return field.otherwise;
      // Chapter and format are those of the page with the anchor, not of the page in hand.
      const auto& [number, name] = found->second;
      return GetPageNumber(run.totals, name, number, field);
    }
    case Field::Shows::note_number: {
      // The field may stand deep inside the note, so its parents are climbed until one is a note.
      const Element* node = &field;
      while (node && node->GetKind() != Kind::note) node = node->Parent();
      return node ? run.note_numbers.GetText(*As<Note>(node)) : std::string();
    }
    case Field::Shows::running_text: {
      const std::string* text = FindRunningText(run.totals, field.anchor, run.state.page, field.takes_last);
      return text ? *text : field.otherwise;
    }
    case Field::Shows::fitted_number:
      return field.otherwise;
    case Field::Shows::computed:
      if (!field.compute) return field.otherwise;
      // The function may ask for the text of other fields, which leads back here with the same
      // run.
      return field.compute([&run](const Field& other) { return GetFieldText(run, other); }).value_or(field.otherwise);
  }
  return {};
}

}  // namespace qox::Layout
