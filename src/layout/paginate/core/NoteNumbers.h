// The numbers of footnotes, found before the first page.
#pragma once

#include <string>
#include <unordered_map>

#include "layout/elements/insets/Note.h"

namespace qox::Layout {

class NoteNumbers {
public:
  using Pages = std::unordered_map<uint64_t, uint32_t>;  // of notes, by their serials

  // While the pages are unknown, notes that begin anew on each page are numbered in a row.
  NoteNumbers(const ContentNode& document, const Pages& pages);

  std::string GetText(const Note& note) const;

private:
  std::unordered_map<uint64_t, std::string> m_numbers;  // by the serials of the notes
};

}  // namespace qox::Layout
