/*
 * Cuts the lines of a paragraph into pieces between which a line may break, and says by a joint
 * how each one connects to the piece before. Each line is first read as words with the blanks in
 * front of them, in one of two ways: plain, or with tabs that align text and dots that lead to it.
 * The words are then divided where the WordDivider allows it. Only the first word of a line needs
 * a look back at the line before, as a hyphen may have divided it. Most pieces point into the
 * story's letters, so its lines must stay unchanged while the pieces are in use.
 */
#include "editor/reflow/Pieces.h"

#include <unicode/uchar.h>

#include <algorithm>

#include "base/text/BIDIwrap.h"
#include "editor/story/WordOrder.h"
#include "text/page/PageText.h"

namespace qox::PDF::Editor {
namespace {

using Letters = std::vector<Letter>;

// With the blank in front of it, and dots that lead to it, which stand so far apart
struct Word {
  std::span<const Letter> letters;
  const Letter* blank = &kUsualBlank;
  Letters dots{};
  double pitch = 0;
};

// From left to right
void ReadWords(const TextLine& line, std::vector<Word>& words) {
  const std::span letters(line.letters);
  const Letter* blank = &kUsualBlank;
  for (size_t i = 0; i < letters.size();) {
    if (letters[i].IsBlank()) {
      // Of several blanks in a row the last one counts, but a tab isn't replaced by the blanks
      // behind it.
      if (!blank->IsTab()) blank = &letters[i];
      ++i;
      continue;
    }
    const size_t begin = i;
    while (i < letters.size() && !letters[i].IsBlank()) ++i;
    // The blank goes to this word, and the next one starts with the usual blank again.
    words.push_back({letters.subspan(begin, i - begin), std::exchange(blank, &kUsualBlank)});
  }
}

// The same of a line in which text ends at a stop, or dots lead to some: that is one word with its blanks.
void ReadAlignedWords(const TextLine& line, Pieces& pieces, std::vector<Word>& words) {
  struct OwnWord {
    Letters letters{};
    Letter blank{};
    Letters dots{};
    double pitch = 0;
  };
  const auto [first, behind] = line.FindLeader();
  std::vector<OwnWord> found;
  OwnWord word;
  const auto finish = [&] {
    if (word.letters.empty()) return;
    // Behind a stop that aligns text, further words belong to the same word: "12 345" must end at
    // the stop as a whole. Its blank becomes fixed and goes in as a letter. A tab of its own
    // starts a new word.
    if (!found.empty() && found.back().blank.AlignsText() && !word.blank.IsTab()) {
      Letters& letters = found.back().letters;
      word.blank.gap = Gap::fixed;
      letters.push_back(word.blank);
      letters.insert(letters.end(), word.letters.begin(), word.letters.end());
    } else {
      found.push_back(std::move(word));
    }
    word = {};
  };
  for (size_t i = 0; i < line.letters.size(); ++i) {
    const Letter& letter = line.letters[i];
    if (i >= first && i < behind) {
      if (i == first) {
        finish();
        // The dots act like a right tab at the end of the line, so the text behind them still ends
        // there.
        word.blank = {.gap = Gap::right_tab, .origin = {line.end, 0}};
      }
      word.pitch += letter.advance;
      if (!letter.IsBlank()) word.dots.push_back(letter);
    } else if (!letter.IsBlank()) {
      word.letters.push_back(letter);
    } else {
      finish();
      // The first blank becomes the one in front of the word. Behind dots that place is taken by
      // the tab, so the blank goes into the word itself and keeps its distance from the dots.
      if (!word.blank.IsTab()) {
        word.blank = letter;
      } else if (!word.dots.empty()) {
        word.letters.push_back(letter);
        word.letters.back().gap = Gap::fixed;
      }
    }
  }
  finish();
  for (OwnWord& one : found) {
    // The sum holds the blanks between the dots too: 20 dots of 3 with 20 blanks of 2 make 100, so
    // a pitch of 5.
    if (!one.dots.empty()) one.pitch /= static_cast<double>(one.dots.size());
    // These letters aren't a plain part of the line, and the local words end with this function.
    // Pieces has to own them, or the spans would point to nothing.
    const std::span<const Letter> letters = pieces.Keep(std::move(one.letters));
    words.push_back({letters, pieces.Keep({one.blank}).data(), std::move(one.dots), one.pitch});
  }
}

// Whether the page has the word with its hyphen within a line
bool IsWrittenWithHyphen(const Story& story, std::span<const Letter> before, std::span<const Letter> rest) {
  const auto is_same = [](const Letter& a, const Letter& b) { return a.unit == b.unit; };
  Letters whole(before.begin(), before.end());
  whole.insert(whole.end(), rest.begin(), rest.end());
  return std::ranges::any_of(
      story.lines, [&](const TextLine& line) { return !std::ranges::search(line.letters, whole, is_same).empty(); });
}

class PieceCutter {
public:
  PieceCutter(const Story& story, WordDivider& divider, PieceUse use)
      : m_story(story), m_divider(divider), m_use(use) {}

  void AddLine(const TextLine& line, bool with_hyphens) {
    // Notes the piece with which the line begins. Finish adds the number of all pieces, so the
    // last line has an end as well.
    m_result.begins.push_back(m_result.pieces.size());
    std::vector<Word> words;
    const bool is_aligned = m_use == PieceUse::setting && (line.FindLeader() != std::pair<size_t, size_t>() ||
                                                           std::ranges::any_of(line.letters, &Letter::AlignsText));
    if (is_aligned)
      ReadAlignedWords(line, m_result, words);
    else
      ReadWords(line, words);
    // In a line that runs from the right, words that don't still follow each other from the left.
    if (line.runs_from_right) OrderWords(words, [](const Word& word) { return RunsFromRight(word.letters); });
    bool begins_line = true;
    for (Word& word : words) {
      const Joint joint = begins_line ? GetJoint(word.letters) : Joint::blank;
      // One word may become several pieces. The blank and the dots belong in front of the first
      // one, so its number is kept, and not a reference, which a growing vector would invalidate.
      const size_t piece = m_result.pieces.size();
      AddWord(word.letters, joint, line.runs_from_right || (m_use == PieceUse::setting && word.blank->AlignsText()),
              with_hyphens);
      begins_line = false;
      if (word.blank->gap == Gap::word) continue;
      constexpr double kLeastGap = 0.5;
      Piece& first = m_result.pieces[piece];
      // At a size of 12, a gap without dots stays at least 6 wide. With dots, there must be room
      // for the fewest of them.
      first.least_gap = word.dots.empty() ? kLeastGap * line.size : kFewestDots * word.pitch;
      first.blank = word.blank;
      first.dots = std::move(word.dots);
    }
    // Has to come last, as the first word of this line still needed the value from the line
    // before.
    m_is_divided = line.hyphen && !line.letters.empty() && !line.letters.back().IsBlank();
  }

  Pieces Finish() {
    m_result.begins.push_back(m_result.pieces.size());
    return std::move(m_result);
  }

private:
  Joint GetJoint(std::span<const Letter> word) const {
    if (m_result.pieces.empty()) return Joint::blank;
    // A hyphen that an edit has set is stored apart from the letters, so the general test on the
    // last letter wouldn't find it.
    return m_is_divided ? Joint::hyphen : Editor::GetJoint(m_story, m_result.pieces.back().letters, word);
  }

  void AddWord(std::span<const Letter> word, Joint joint, bool is_whole, bool with_hyphens) {
    size_t begin = 0;
    if (!is_whole) {  // scripts that run from the right don't divide words
      m_text.clear();
      // One unit for each letter, so the places that the divider returns are also indexes into the
      // word.
      for (const Letter& letter : word) m_text += letter.unit;
      for (const auto& [end, needs_hyphen] : m_divider.Find(m_text, with_hyphens)) {
        // A code that shows letters on both sides stays whole.
        if (!word[end].IsNew() && !word[end - 1].IsNew() && word[end].position == word[end - 1].position) continue;
        AddPiece(word.subspan(begin, end - begin), joint);
        // The joint passed in holds for the first piece. If "reflow" is divided behind "re", then
        // "flow" gets a joint that needs a hyphen at the end of a line, or none at all.
        joint = needs_hyphen ? Joint::hyphen : Joint::none;
        begin = end;
      }
    }
    AddPiece(word.subspan(begin), joint);
  }

  void AddPiece(std::span<const Letter> letters, Joint joint) {
    Piece piece{letters, joint};
    for (size_t i = 0; i < piece.letters.size(); ++i) {
      piece.width += piece.letters[i].advance;
      // Letters at the same position come from one code and count once: an "fi" drawn as a single
      // sign has two letters but one code. New letters count one by one.
      const bool begins_code =
          i == 0 || piece.letters[i].IsNew() || piece.letters[i].position != piece.letters[i - 1].position;
      piece.codes += begins_code && !piece.letters[i].IsBlank();
    }
    // The width that goes away when both halves meet in one line again. It has to be read before
    // this piece becomes the last one.
    if (joint == Joint::old_hyphen) piece.old_hyphen = m_result.pieces.back().letters.back().advance;
    m_result.pieces.push_back(std::move(piece));
  }

  const Story& m_story;
  WordDivider& m_divider;
  const PieceUse m_use;
  Pieces m_result;
  std::u32string m_text;      // of the word that is read
  bool m_is_divided = false;  // the last word of the line before, by a hyphen that an earlier edit has set
};

}  // namespace

bool RunsFromRight(std::span<const Letter> word) {
  constexpr int kFromRight = 1;  // of ICU::GetDirectionClass
  return std::ranges::any_of(word,
                             [](const Letter& letter) { return ICU::GetDirectionClass(letter.unit) == kFromRight; });
}

Joint GetJoint(const Story& story, std::span<const Letter> before, std::span<const Letter> word) {
  // Both words must have letters, as their ends are read without a check.
  const char32_t last = before.back().unit;
  if (JoinsWithoutBlank(last, word.front().unit)) return Joint::none;
  const bool has_hyphen = before.size() > 1 && last < 0x10000 && Text::IsHyphen(static_cast<char16_t>(last));
  if (!has_hyphen) return Joint::blank;
  const bool has_digit = u_isdigit(static_cast<UChar32>(before[before.size() - 2].unit)) ||
                         u_isdigit(static_cast<UChar32>(word.front().unit));  // "2026-2027" is no divided word
  // The search through all lines of the story comes last, after the cheap tests. If "well-known"
  // stands within some line, then "well-" and "known" keep their hyphen.
  const bool stays = has_digit || !story.rules.joins_divided_words || IsWrittenWithHyphen(story, before, word);
  return stays ? Joint::none : Joint::old_hyphen;
}

Pieces CutIntoPieces(const Story& story, const Paragraph& paragraph, uint32_t line, WordDivider& divider,
                     PieceUse use) {
  PieceCutter cutter(story, divider, use);
  // Full alignment is the one case in which the divider may add hyphens.
  for (uint32_t i = line; i < paragraph.end; ++i)
    cutter.AddLine(story.lines[i], paragraph.alignment == Alignment::full);
  return cutter.Finish();
}

}  // namespace qox::PDF::Editor
