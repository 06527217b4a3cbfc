#include "editor/reflow/Pieces.h"

#include <algorithm>

#include "base/text/BIDIwrap.h"
#include "editor/reflow/WordOrder.h"
#include "text/page/PageText.h"

namespace qox::PDF::Editor {
namespace {

using Letters = std::vector<Letter>;

// The words of a line as they are read. In a line that runs from the right, those that don't still follow each other
// from the left.
std::vector<Letters> ReadWords(const TextLine& line) {
  std::vector<Letters> words;
  for (auto at = line.letters.begin(); at != line.letters.end();) {
    const auto end = std::find_if(at, line.letters.end(), [](const Letter& letter) { return letter.IsBlank(); });
    if (end != at) words.emplace_back(at, end);
    at = end == line.letters.end() ? end : end + 1;
  }
  if (line.runs_from_right) OrderWords(words, [](const Letters& word) { return RunsFromRight(word); });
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
  PieceCutter(const Story& story, WordDivider& divider) : m_story(story), m_divider(divider) {}

  void AddLine(const TextLine& line, bool with_hyphens) {
    m_result.begins.push_back(m_result.pieces.size());
    bool begins_line = true;
    for (Letters& word : ReadWords(line)) {
      const Joint joint = begins_line ? GetJoint(word) : Joint::blank;
      const size_t piece = m_result.pieces.size();
      AddWord(std::move(word), joint, line.runs_from_right, with_hyphens);
      if (const auto gap = std::ranges::find(line.letters, Gap::fixed, &Letter::gap);
          gap != line.letters.end() && piece == m_result.begins.back() + 1)
        m_result.pieces[piece].gap = gap->advance;
      begins_line = false;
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

  void AddWord(Letters word, Joint joint, bool runs_from_right, bool with_hyphens) {
    std::u32string text;
    for (const Letter& letter : word) text += letter.unit;
    size_t begin = 0;
    if (!runs_from_right) {  // such scripts don't divide words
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
      piece.codes += i == 0 || piece.letters[i].IsNew() || piece.letters[i].position != piece.letters[i - 1].position;
    }
    if (joint == Joint::old_hyphen) piece.old_hyphen = m_result.pieces.back().letters.back().advance;
    m_result.pieces.push_back(std::move(piece));
  }

  const Story& m_story;
  WordDivider& m_divider;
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
  const bool stays = !story.rules.joins_divided_words || IsWrittenWithHyphen(story, before, word);
  return stays ? Joint::none : Joint::old_hyphen;
}

Pieces CutIntoPieces(const Story& story, const Paragraph& paragraph, uint32_t line, WordDivider& divider) {
  PieceCutter cutter(story, divider);
  for (uint32_t i = line; i < paragraph.end; ++i)
    cutter.AddLine(story.lines[i], paragraph.alignment == Alignment::full);
  return cutter.Finish();
}

}  // namespace qox::PDF::Editor
