/*
 * Walks the document once and counts, in tree order, the notes whose mark is empty. A note with a
 * mark of its own uses up no number, and GetText returns that mark.
 */
#include "layout/paginate/notes/NoteNumbers.h"

namespace qox::Layout {

NoteNumbers::NoteNumbers(const ContentNode& document) {
  uint32_t count = 0;
  for (const Element* element = &document; element; element = NextInTree(*element, document))
    if (const Note* note = As<Note>(element); note && note->mark.empty()) m_numbers[note->GetSerial()] = ++count;
}

std::string NoteNumbers::GetText(const Note& note) const {
  const auto number = m_numbers.find(note.GetSerial());
  return number != m_numbers.end() ? std::to_string(number->second) : note.mark;
}

}  // namespace qox::Layout
