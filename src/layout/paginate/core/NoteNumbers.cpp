/*
 * Walks once through the document in its order and gives each note without a mark of its own a
 * formatted number, which GetText later looks up by serial. Sections on the way set how the count
 * goes on.
 */
#include "layout/paginate/core/NoteNumbers.h"

#include <utility>

#include "layout/elements/Section.h"

namespace qox::Layout {

NoteNumbers::NoteNumbers(const ContentNode& document, const Pages& pages) {
  NoteNumbering numbering;
  std::optional<int32_t> next;  // none before the first section
  uint32_t last_page = 0;
  for (const Element* element = &document; element; element = NextInTree(*element, document)) {
    if (const Section* section = As<Section>(element)) {
      numbering = section->notes;
      if (!next || numbering.begins_anew) next = numbering.first;
    }
    if (const Note* note = As<Note>(element); note && note->mark.empty()) {
      const auto page = pages.find(note->GetSerial());
      // Pages count from 1, so the first note with a known page always differs from the initial 0.
      const bool is_first = page != pages.end() && std::exchange(last_page, page->second) != page->second;
      if (is_first && numbering.begins_on_each_page) next = numbering.first;
      // Notes before any section begin at 1.
      const int32_t number = next.value_or(1);
      m_numbers[note->GetSerial()] = FormatNumber(number, static_cast<uint32_t>(numbering.format), {});
      next = number + 1;
    }
  }
}

std::string NoteNumbers::GetText(const Note& note) const {
  const auto number = m_numbers.find(note.GetSerial());
  return number != m_numbers.end() ? number->second : note.mark;
}

}  // namespace qox::Layout
