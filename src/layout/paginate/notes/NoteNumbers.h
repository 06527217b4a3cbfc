// The numbers of footnotes, found before the first page.
#pragma once

#include <string>
#include <unordered_map>

#include "layout/elements/insets/Note.h"

namespace qox::Layout {

class NoteNumbers {
public:
  explicit NoteNumbers(const ContentNode& document);

  std::string GetText(const Note& note) const;

private:
  std::unordered_map<uint64_t, std::string> m_numbers;  // by the serials of the notes
};

}  // namespace qox::Layout
