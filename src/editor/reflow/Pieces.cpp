#include "editor/reflow/Pieces.h"

#include <unicode/uchar.h>

#include <algorithm>

#include "base/text/BIDIwrap.h"
#include "editor/story/WordOrder.h"
#include "text/page/PageText.h"

namespace qox::PDF::Editor {
namespace {

using Letters = std::vector<Letter>;

struct Word {
  Letters letters;
  Letter blank{};    // in front of it
  Letters dots{};    // that lead to it
  double pitch = 0;  // from one of them to the next
};

// From left to right
std::vector<Word> ReadWords(const TextLine& line, PieceUse use) {
  const bool is_set = use == PieceUse::setting;
  const auto [first, behind] = is_set ? line.FindLeader() : std::pair<size_t, size_t>();
  std::vector<Word> words;
  Word word;
  const auto finish = [&] {
    if (word.letters.empty()) return;
    if (is_set && !words.empty() && words.back().blank.AlignsText() && !word.blank.IsTab()) {
      Letters& letters = words.back().letters;
      word.blank.gap = Gap::fixed;
      letters.push_back(word.blank);
      letters.insert(letters.end(), word.letters.begin(), word.letters.end());
    } else {
      words.push_back(std::move(word));
    }
    word = {};
  };
  for (size_t i = 0; i < line.letters.size(); ++i) {
    const Letter& letter = line.letters[i];
    if (i >= first && i < behind) {
      if (i == first) {
        finish();
        word.blank = {.origin = {line.end, 0}, .gap = Gap::right_tab};
      }
      word.pitch += letter.advance;
      if (!letter.IsBlank()) word.dots.push_back(letter);
    } else if (!letter.IsBlank()) {
      word.letters.push_back(letter);
    } else {
      finish();
      if (!word.blank.IsTab()) {
        word.blank = letter;
      } else if (!word.dots.empty()) {
        word.letters.push_back(letter);
        word.letters.back().gap = Gap::fixed;
      }
    }
  }
  finish();
  for (Word& one : words)
    if (!one.dots.empty()) one.pitch /= static_cast<double>(one.dots.size());
  return words;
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
    m_result.begins.push_back(m_result.pieces.size());
    std::vector<Word> words = ReadWords(line, m_use);
    // In a line that runs from the right, words that don't still follow each other from the left.
    if (line.runs_from_right) OrderWords(words, [](const Word& word) { return RunsFromRight(word.letters); });
    bool begins_line = true;
    for (Word& word : words) {
      const Joint joint = begins_line ? GetJoint(word.letters) : Joint::blank;
      const size_t piece = m_result.pieces.size();
      AddWord(std::move(word.letters), joint,
              line.runs_from_right || (m_use == PieceUse::setting && word.blank.AlignsText()), with_hyphens);
      begins_line = false;
      if (word.blank.gap == Gap::word) continue;
      constexpr double kLeastGap = 0.5;
      Piece& first = m_result.pieces[piece];
      first.least_gap = word.dots.empty() ? kLeastGap * line.size : kFewestDots * word.pitch;
      first.blank = word.blank;
      first.dots = std::move(word.dots);
    }
    m_is_divided = line.hyphen && !line.letters.empty() && !line.letters.back().IsBlank();
  }

  Pieces Finish() {
    m_result.begins.push_back(m_result.pieces.size());
    return std::move(m_result);
  }

private:
  Joint GetJoint(const Letters& word) const {
    if (m_result.pieces.empty()) return Joint::blank;
    return m_is_divided ? Joint::hyphen : Editor::GetJoint(m_story, m_result.pieces.back().letters, word);
  }

  void AddWord(Letters word, Joint joint, bool is_whole, bool with_hyphens) {
    std::u32string text;
    for (const Letter& letter : word) text += letter.unit;
    size_t begin = 0;
    if (!is_whole) {  // scripts that run from the right don't divide words
      for (const auto& [end, needs_hyphen] : m_divider.Find(text, with_hyphens)) {
        // A code that shows letters on both sides stays whole.
        if (!word[end].IsNew() && !word[end - 1].IsNew() && word[end].position == word[end - 1].position) continue;
        const auto at = [&word](size_t i) { return word.begin() + static_cast<ptrdiff_t>(i); };
        AddPiece({at(begin), at(end)}, joint);
        joint = needs_hyphen ? Joint::hyphen : Joint::none;
        begin = end;
      }
    }
    word.erase(word.begin(), word.begin() + static_cast<ptrdiff_t>(begin));
    AddPiece(std::move(word), joint);
  }

  void AddPiece(Letters letters, Joint joint) {
    Piece piece{std::move(letters), joint};
    for (size_t i = 0; i < piece.letters.size(); ++i) {
      piece.width += piece.letters[i].advance;
      const bool begins_code =
          i == 0 || piece.letters[i].IsNew() || piece.letters[i].position != piece.letters[i - 1].position;
      piece.codes += begins_code && !piece.letters[i].IsBlank();
    }
    if (joint == Joint::old_hyphen) piece.old_hyphen = m_result.pieces.back().letters.back().advance;
    m_result.pieces.push_back(std::move(piece));
  }

  const Story& m_story;
  WordDivider& m_divider;
  const PieceUse m_use;
  Pieces m_result;
  bool m_is_divided = false;  // the last word of the line before, by a hyphen that an earlier edit has set
};

}  // namespace

bool RunsFromRight(std::span<const Letter> word) {
  constexpr int kFromRight = 1;  // of ICU::GetDirectionClass
  return std::ranges::any_of(word,
                             [](const Letter& letter) { return ICU::GetDirectionClass(letter.unit) == kFromRight; });
}

Joint GetJoint(const Story& story, std::span<const Letter> before, std::span<const Letter> word) {
  const char32_t last = before.back().unit;
  if (JoinsWithoutBlank(last, word.front().unit)) return Joint::none;
  const bool has_hyphen = before.size() > 1 && last < 0x10000 && Text::IsHyphen(static_cast<char16_t>(last));
  if (!has_hyphen) return Joint::blank;
  const bool has_digit = u_isdigit(static_cast<UChar32>(before[before.size() - 2].unit)) ||
                         u_isdigit(static_cast<UChar32>(word.front().unit));  // "2026-2027" is no divided word
  const bool stays = has_digit || !story.rules.joins_divided_words || IsWrittenWithHyphen(story, before, word);
  return stays ? Joint::none : Joint::old_hyphen;
}

Pieces CutIntoPieces(const Story& story, const Paragraph& paragraph, uint32_t line, WordDivider& divider,
                     PieceUse use) {
  PieceCutter cutter(story, divider, use);
  for (uint32_t i = line; i < paragraph.end; ++i)
    cutter.AddLine(story.lines[i], paragraph.alignment == Alignment::full);
  return cutter.Finish();
}

}  // namespace qox::PDF::Editor
