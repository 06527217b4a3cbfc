// Changes the text of a story: this is the only way to do so.
#pragma once

#include "editor/fonts/EditFonts.h"
#include "editor/story/Story.h"

namespace qox::PDF::Editor {

// Letters of one line, side by side
struct LetterRange {
  uint32_t line;
  size_t begin, end;
};
using TextSelection = std::vector<LetterRange>;  // in the order of the text

struct NewLetters {
  std::u32string text;                   // as it stands on the line, from left to right
  const LetterFont* font;                // which has all of it but blanks
  std::shared_ptr<const Dress> dress{};  // null: as the letters around it
  uint32_t covers = 0;                   // what lies over them
  const Letter* model = nullptr;         // that they look like; null: see FindModel
  bool is_in_front = false;              // of that one, in the content
};

// As it stands on a line, from left to right, with blanks for all white space, and without invisible signs
std::u32string ToDrawnLetters(const std::u32string& text);

// What lies over letters that take the place of these
uint32_t FindCoversOfNew(Story& story, const TextSelection& old);

// The letter that new ones look like: the first replaced one, else the one before. Null: there is none.
const Letter* FindModel(const Story& story, const LetterRange& range);

// New letters that look like the model, wherever they will stand. The spacing between them is still missing.
std::vector<Letter> MakeLetters(Story& story, const Letter& model, uint32_t line, const NewLetters& letters);
void ClearLine(Story& story, uint32_t line);  // which is still to be set

// The new letters stand where the first of the old ones did. The lines are still to be set.
void Replace(Story& story, const TextSelection& old, const NewLetters& letters);

}  // namespace qox::PDF::Editor
