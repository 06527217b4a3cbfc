/*
 * Turns a pair of text offsets back into the words, line or style that stand there, by walking the
 * page again from its first line. Each query rests on FindStretch, which returns the line where
 * the stretch begins together with its first word. The style queries collect one style per word of
 * that result and pick from the list. Nothing is kept between calls, so every query costs a new
 * walk.
 */
#include "text/structure/TextRange.h"

#include <algorithm>
#include <string>
#include <vector>

#include "pdf/font/Font.h"

namespace qox::PDF::Text {
namespace {

struct Stretch {
  LineView line;
  WordView first;  // its count ends the words
};

int32_t BeginOf(const WordView& word) noexcept { return static_cast<int32_t>(word.word[e_text_begin]); }
int32_t EndOf(const WordView& word) noexcept { return BeginOf(word) + static_cast<int32_t>(word.GetText().size()); }

// Zones between words end a stretch, and so do lines.
Stretch FindStretch(const PageText& text, int32_t from, int32_t to) {
  Stretch found;
  for (LineView line = FirstLine(text); line.IsValid(); line = line.GetNext()) {
    bool begins = true;
    for (WordView word = line.GetFirstWord(); word.IsValid(); word = word.GetNext()) {
      if (word.IsZone()) {
        begins = true;
        continue;
      }
      // Only the first word of a line or the first behind a zone may match, so an offset in the
      // middle of a stretch finds nothing.
      if (begins && BeginOf(word) == from) found = {line, word};
      begins = false;
      const WordView next = word.GetNext();
      const bool ends = !next.IsValid() || next.IsZone();
      // Until a stretch ends exactly at the wanted offset the walk goes on, even over later lines.
      if (!found.first.IsValid() || !ends || EndOf(word) != to) continue;
      // If the end lies on a later line, the count stays as it is and the words run on to the end
      // of the first line.
      if (line.number == found.line.number) found.first.count = word.number;
      return found;
    }
    // Relies on offsets that rise from line to line: once a line begins behind the offset still
    // looked for, no later one can match.
    if (found.first.IsValid() ? BeginOf(line.GetFirstWord()) > to : BeginOf(line.GetFirstWord()) > from) break;
  }
  return {};
}

std::vector<const Style*> ListStyles(const PageText& text, int32_t from, int32_t to) {
  std::vector<const Style*> styles;
  for (WordView word = FindWords(text, from, to); word.IsValid(); word = word.GetNext()) {
    if (!word.IsZone()) styles.push_back(FindStyle(word));
  }
  return styles;
}

}  // namespace

WordView FindWords(const PageText& text, int32_t from, int32_t to) { return FindStretch(text, from, to).first; }
LineView FindLine(const PageText& text, int32_t from, int32_t to) { return FindStretch(text, from, to).line; }

const Style* FindMainStyle(const PageText& text, int32_t from, int32_t to) {
  const std::vector<const Style*> styles = ListStyles(text, from, to);
  // On a tie the style that comes first wins, since max_element returns the first of equal
  // elements. Styles are counted by address.
  const auto most = std::max_element(styles.begin(), styles.end(), [&styles](const Style* a, const Style* b) {
    return std::count(styles.begin(), styles.end(), a) < std::count(styles.begin(), styles.end(), b);
  });
  return most == styles.end() ? nullptr : *most;
}

const Style* FindFirstStyle(const PageText& text, int32_t from, int32_t to) {
  const std::vector<const Style*> styles = ListStyles(text, from, to);
  return styles.empty() ? nullptr : styles.front();
}

const Style* FindLastStyle(const PageText& text, int32_t from, int32_t to) {
  const std::vector<const Style*> styles = ListStyles(text, from, to);
  return styles.empty() ? nullptr : styles.back();
}

bool HaveSameFont(const Style* a, const Style* b) {
  if (!a || !b) return false;
  if (a->font == b->font) return true;
  const auto name_of = [](const Style& style) {
    // Fonts embedded as subsets carry six letters and a plus sign in front: "ABCDEF+Helvetica"
    // becomes "Helvetica". A name with nothing behind the plus stays whole.
    const std::string name = Font(style.font).GetName().ToStdString();
    return name.find('+') == 6 && name.size() > 7 ? name.substr(7) : name;
  };
  return name_of(*a) == name_of(*b);
}

bool AreEqual(const Style* a, const Style* b) {
  if (a == b) return true;
  return a && b && a->size == b->size && a->red == b->red && a->green == b->green && a->blue == b->blue &&
         HaveSameFont(a, b);
}

}  // namespace qox::PDF::Text
