/*
 * Copies a paragraph by joining its lines into one long line behind another paragraph. CopyLine
 * makes the letters anew, run by run, with fonts that have them, and GetJointOfLines decides what
 * stands between two lines. CopyParagraph gathers the text first and changes the paragraphs only
 * afterwards.
 */
#include "editor/commands/templates/ParagraphCopy.h"

#include <algorithm>

#include "editor/reflow/Pieces.h"
#include "editor/story/LetterLooks.h"
#include "editor/story/edit/LetterEdits.h"
#include "editor/story/edit/ParagraphEdits.h"

namespace qox::PDF::Editor {
namespace {

using Letters = std::vector<Letter>;

Letters CopyLine(Story& story, uint32_t number, FontChoice& fonts, bool& is_whole) {
  const Letters old = story.lines[number].letters;
  Letters copy;
  for (size_t begin = 0, end; begin < old.size(); begin = end) {
    end = begin + 1;
    if (old[begin].IsBlank()) {
      copy.push_back(old[begin]);
      continue;
    }
    while (end < old.size() && !old[end].IsBlank() && LookAlike(story, old[begin], old[end])) ++end;
    std::u32string text;
    for (size_t i = begin; i < end; ++i) text += old[i].unit;
    const LetterFont* const font = fonts.Find(story.GetFont(old[begin]), text);
    if (!font) {
      // The run is left out, but copying goes on; the caller learns of the gap by the result of
      // CopyParagraph.
      is_whole = false;
      continue;
    }
    Letters letters = MakeLetters(story, old[begin], number, {text, font, nullptr, old[begin].covers});
    // The new letters match the run by index, so each takes over the old advance, including any
    // spacing that was set by hand.
    for (size_t i = 0; i < letters.size(); ++i) letters[i].advance = old[begin + i].advance;
    copy.insert(copy.end(), letters.begin(), letters.end());
  }
  return copy;
}

// Between a line and the next one, which run from the left
Joint GetJointOfLines(const Story& story, const Letters& before, const Letters& line) {
  // Searching backwards, base() is the place right behind the last blank, or the start if there is
  // none. For "the quick" and "brown fox", the words compared are "quick" and "brown".
  const auto last = std::find_if(before.rbegin(), before.rend(), [](const Letter& letter) { return letter.IsBlank(); });
  const std::span<const Letter> word(last.base(), before.end()),
      next(line.begin(), std::ranges::find_if(line, &Letter::IsBlank));
  return word.empty() || next.empty() ? Joint::blank : GetJoint(story, word, next);
}

}  // namespace

bool CopyParagraph(Story& story, size_t paragraph, size_t behind, FontChoice& fonts) {
  // A copy, not a reference: DivideParagraph changes the list of paragraphs before these values
  // are used again.
  const Paragraph source = story.paragraphs[paragraph];
  const bool runs_from_right = story.lines[source.begin].runs_from_right;
  bool is_whole = true;
  Letters text;
  for (uint32_t i = source.begin; i < source.end; ++i) {
    Letters line = CopyLine(story, i, fonts, is_whole);
    const bool is_divided = i > source.begin && story.lines[i - 1].hyphen;
    const Joint joint = is_divided ? Joint::none : runs_from_right ? Joint::blank : GetJointOfLines(story, text, line);
    // Text can't be empty here, because GetJointOfLines gives Joint::blank when there is no word
    // before the line.
    if (joint == Joint::old_hyphen) text.pop_back();
    if (!text.empty() && joint == Joint::blank)
      line.insert(runs_from_right ? line.end() : line.begin(), Letter{.advance = source.blank});
    // Letters are kept from left to right, so where text runs from the right the next line goes in
    // front, with its blank at its right end.
    text.insert(runs_from_right ? text.begin() : text.end(), line.begin(), line.end());
  }
  const uint32_t last = story.paragraphs[behind].end - 1;
  // Dividing at the end of the text, which is index 0 when it runs from the right, makes a new
  // paragraph with an empty line to fill.
  DivideParagraph(story, last, story.lines[last].runs_from_right ? 0 : story.lines[last].letters.size());
  TextLine& line = story.lines[last + 1];
  line.letters = std::move(text);
  Paragraph& copy = story.paragraphs[behind + 1];
  // The range of lines belongs to the new place and must survive the assignment of all other
  // properties from the source.
  const uint32_t begin = copy.begin, end = copy.end;
  copy = source;
  copy.begin = begin;
  copy.end = end;
  copy.name.clear();
  return is_whole;
}

}  // namespace qox::PDF::Editor
