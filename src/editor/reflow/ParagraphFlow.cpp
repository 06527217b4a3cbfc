/*
 * Breaks the words of a paragraph into lines again, beginning at a given line. ReadWords collects
 * the words and notes with which one each line began, Fill decides where the new lines end, and
 * Write puts the letters there and places them. Fill and Write must agree on the edges and on the
 * lines that stay untouched, so both ask GetLeft, GetRight and StaysAsItWas. Run tries full size
 * first, then the free lines below, and smaller letters last. The functions at the end place,
 * measure and trim single lines, without regard to the paragraph.
 */
#include "editor/reflow/ParagraphFlow.h"

#include <algorithm>
#include <numeric>

#include "editor/recognition/Paragraphs.h"
#include "editor/reflow/Room.h"
#include "text/page/PageText.h"

namespace qox::PDF::Editor {
namespace {

double Measure(const std::vector<Letter>& letters) {
  return std::accumulate(letters.begin(), letters.end(), 0.,
                         [](double width, const Letter& letter) { return width + letter.advance; });
}

// The letters are copies, because Write clears the lines they came from while words are still
// waiting to be placed.
struct Word {
  std::vector<Letter> letters;
  double width = 0;
  // A hyphen at the end of a line has divided it from the word before. When both meet in one line, that goes.
  bool is_rest = false;
  double hyphen = 0;  // its width
};

class Flow {
public:
  Flow(Story& story, size_t paragraph) : m_story(story), m_number(paragraph) {}

  bool Run(uint32_t first, double smallest) {
    const uint32_t own = Get().end;
    // A line that was shrunk earlier makes the whole paragraph flow again from its begin.
    for (uint32_t i = Get().begin; i < own; ++i)
      if (m_story.lines[i].scale != 1) first = Get().begin;  // they may get their full size back
    ReadWords(first);
    std::vector<size_t> ends = Fill(first, 1);
    if (first + ends.size() <= own && !m_is_too_wide) return Write(first, ends, 1), true;
    const uint32_t room = own + CountFreeLines(m_story, Get());
    if (first + ends.size() <= room && !m_is_too_wide) return Write(first, ends, 1), true;

    // The scale applies to the whole paragraph, so the lines before the changed one are read again
    // as well.
    first = Get().begin;
    ReadWords(first);
    constexpr double kStep = 0.05;
    double scale = 1;
    bool fits = false;
    while (!fits && scale > smallest) {
      // With a smallest scale of 0.88, this tries 0.95, 0.9 and then exactly 0.88.
      scale = std::max(scale - kStep, smallest);
      ends = Fill(first, scale);
      fits = first + ends.size() <= room && !m_is_too_wide;
    }
    // Writes even if the words don't fit. The paragraph then has more lines than there is room
    // for, and the caller learns it from the result.
    Write(first, ends, scale);
    return fits;
  }

private:
  Paragraph& Get() { return m_story.paragraphs[m_number]; }

  void ReadWords(uint32_t first) {
    m_words.clear();
    m_begins.clear();
    for (uint32_t i = first; i < Get().end; ++i) {
      const std::vector<Letter>& letters = m_story.lines[i].letters;
      // For lines of 3 and 4 words, m_begins becomes 0, 3, 7. The last number closes the list, so
      // each line's words end where the next entry says.
      m_begins.push_back(m_words.size());
      for (auto at = letters.begin(); at != letters.end();) {
        const auto end = std::find_if(at, letters.end(), [](const Letter& letter) { return letter.IsBlank(); });
        // A run of blanks yields no empty words. A line that starts with a blank can't continue a
        // divided word.
        if (end != at) AddWord({at, end}, at == letters.begin());
        at = end == letters.end() ? end : end + 1;
      }
    }
    m_begins.push_back(m_words.size());
  }

  void AddWord(std::vector<Letter> letters, bool begins_line) {
    Word word{std::move(letters)};
    word.width = Measure(word.letters);
    if (begins_line && !m_words.empty()) {
      const std::vector<Letter>& before = m_words.back().letters;
      // A lone hyphen is a dash or a bullet rather than a divided word, so at least one letter
      // must precede it.
      const bool has_hyphen = before.size() > 1 && before.back().unit < 0x10000 &&
                              Text::IsHyphen(static_cast<char16_t>(before.back().unit));
      word.is_rest = has_hyphen && !IsWrittenWithHyphen(before, word.letters);
      if (word.is_rest) word.hyphen = before.back().advance;
    }
    m_words.push_back(std::move(word));
  }

  // Whether the page has the word with its hyphen within a line
  bool IsWrittenWithHyphen(const std::vector<Letter>& before, const std::vector<Letter>& rest) const {
    const auto is_same = [](const Letter& a, const Letter& b) { return a.unit == b.unit; };
    std::vector<Letter> whole = before;
    whole.insert(whole.end(), rest.begin(), rest.end());
    return std::ranges::any_of(m_story.lines, [&](const TextLine& line) {
      return !std::ranges::search(line.letters, whole, is_same).empty();
    });
  }

  double GetRight(uint32_t line) {
    const Paragraph& paragraph = Get();
    // A single line says nothing about how wide the column is, so its limit comes from the page
    // around it.
    if (paragraph.end - paragraph.begin < 2) return GetRightLimit(m_story, paragraph.begin);
    // Other lines may end earlier, as they run around something.
    const bool is_own = paragraph.alignment == Alignment::full && line + 1 < paragraph.end;
    return is_own ? m_story.lines[line].end : paragraph.right;
  }

  double GetLeft(uint32_t line) {
    const Paragraph& paragraph = Get();
    if (paragraph.alignment == Alignment::centre || paragraph.alignment == Alignment::right) return paragraph.left;
    // Lines that don't exist yet start where the last one does.
    return m_story.lines[std::min(line, paragraph.end - 1)].begin;
  }

  // Whether a line that nobody has changed begins with the same word as before
  bool StaysAsItWas(uint32_t first, size_t number, size_t word) const {
    // Lines behind the old ones have no entry of their own to compare, since the last entry is
    // just the number of words.
    if (number + 1 >= m_begins.size() || m_begins[number] != word) return false;
    const TextLine& line = m_story.lines[first + number];
    return !line.is_changed && line.scale == 1;
  }

  // Where the lines end, as numbers of words
  std::vector<size_t> Fill(uint32_t first, double scale) {
    std::vector<size_t> ends;
    m_is_too_wide = false;
    constexpr double kRounding = 0.01;
    const double blank = Get().blank * scale;
    // Blanks may shrink by a fifth. With blanks of 5, each gives 1: at 10 blanks, a width of 408
    // still fits a room of 400, and Write then makes each blank 0.8 narrower.
    const double squeeze = Get().alignment == Alignment::full ? 0.2 * blank : 0;  // that readers don't notice
    for (size_t word = 0; word < m_words.size();) {
      const auto line = first + static_cast<uint32_t>(ends.size());
      if (scale == 1 && StaysAsItWas(first, ends.size(), word)) {
        word = m_begins[ends.size() + 1];
        ends.push_back(word);
        continue;
      }
      const double room = GetRight(line) - GetLeft(line) + kRounding;
      // The first word is taken even if it is too wide. Otherwise the loop would never get past
      // it.
      double width = m_words[word].width * scale, spare = 0;
      m_is_too_wide |= width > room;
      for (++word; word < m_words.size(); ++word) {
        const Word& next = m_words[word];
        // A rest joins the word before without a blank, and the hyphen between them goes: 30 for
        // "exam-" with a hyphen of 4, and 15 for "ple", make 41.
        width += next.width * scale + (next.is_rest ? -next.hyphen * scale : blank);
        spare += next.is_rest ? 0 : squeeze;
        if (width - spare > room) break;
      }
      ends.push_back(word);
    }
    return ends;
  }

  void Write(uint32_t first, const std::vector<size_t>& ends, double scale) {
    // Comes first, since the loop below needs all lines to exist. It also moves the lines of later
    // paragraphs.
    AddLines(first + static_cast<uint32_t>(ends.size()));
    const Paragraph& paragraph = Get();
    size_t word = 0;
    for (size_t i = 0; i < ends.size(); ++i) {
      const auto number = first + static_cast<uint32_t>(i);
      if (scale == 1 && StaysAsItWas(first, i, word)) {
        word = ends[i];
        continue;
      }
      TextLine& line = m_story.lines[number];
      // Read before PlaceLetters, which overwrites the begin and end of the line from which these
      // may come.
      const double right = GetRight(number), left = GetLeft(number);
      line.letters.clear();
      line.scale = scale;
      for (const size_t begin = word; word < ends[i]; ++word) Append(line, m_words[word], word > begin);
      // With a room of 200 and a width of 150, centred text moves by 25 and text on the right by
      // 50, while 5 blanks of a full line get 10 each. The last line of a full paragraph stays
      // unstretched.
      const double width = MeasureLetters(line) * scale, rest = right - left - width;
      const bool is_last = i + 1 == ends.size();
      const auto blanks = static_cast<double>(std::ranges::count_if(line.letters, &Letter::IsBlank));
      double begin = left, stretch = 0;
      if (paragraph.alignment == Alignment::centre) begin += rest / 2;
      if (paragraph.alignment == Alignment::right) begin += rest;
      if (paragraph.alignment == Alignment::full && !is_last && blanks > 0) stretch = rest / blanks;
      PlaceLetters(line, begin, stretch);
    }
    // Lines that are no longer needed become empty but stay in the story, so the line numbers of
    // other paragraphs remain valid.
    for (uint32_t i = first + static_cast<uint32_t>(ends.size()); i < paragraph.end; ++i)
      m_story.lines[i].letters.clear();
  }

  void Append(TextLine& line, const Word& word, bool has_one_before) {
    if (has_one_before && word.is_rest) {
      // The word before ends with the hyphen, so it is the last letter of the line. If it stands
      // on the page, it has to be removed there as well.
      const Letter& hyphen = line.letters.back();
      if (!hyphen.IsNew()) m_story.removed.push_back(hyphen.position);
      line.letters.pop_back();
    } else if (has_one_before) {
      line.letters.push_back({.advance = Get().blank});
    }
    line.letters.insert(line.letters.end(), word.letters.begin(), word.letters.end());
  }

  void AddLines(uint32_t end) {
    Paragraph& paragraph = Get();
    if (end <= paragraph.end) return;
    // GetRight will use this edge as soon as the paragraph has more than one line. Without it,
    // Write would work with another width than Fill did.
    if (paragraph.end - paragraph.begin < 2) paragraph.right = GetRightLimit(m_story, paragraph.begin);
    m_story.lines[paragraph.end - 1].end = paragraph.right;  // it was the last one, which may end anywhere
    TextLine next = m_story.lines[paragraph.end - 1];
    next.letters.clear();
    const uint32_t count = end - paragraph.end;
    std::vector<TextLine> added(count, next);
    // Each new line goes one spacing further down: below a baseline of 100 with a spacing of 14,
    // they stand at 86 and 72.
    for (TextLine& line : added) line.y = next.y -= paragraph.spacing;
    m_story.lines.insert(m_story.lines.begin() + paragraph.end, added.begin(), added.end());
    paragraph.end = end;
    // Later paragraphs refer to their lines by number, so they shift with the lines that were
    // inserted in front of them.
    for (size_t i = m_number + 1; i < m_story.paragraphs.size(); ++i) {
      m_story.paragraphs[i].begin += count;
      m_story.paragraphs[i].end += count;
    }
  }

  Story& m_story;
  const size_t m_number;
  std::vector<Word> m_words;
  std::vector<size_t> m_begins;  // with which words the lines began, and the number of all words
  bool m_is_too_wide = false;    // a word is longer than its line
};

}  // namespace

bool FlowParagraph(Story& story, size_t paragraph, uint32_t line, double smallest) {
  return Flow(story, paragraph).Run(line, smallest);
}

void PlaceLetters(TextLine& line, double begin, double stretch) {
  line.begin = line.end = begin;
  line.is_moved = true;
  for (Letter& letter : line.letters) {
    letter.x = line.end;
    // The end of the line serves as the pen. Advances are at full size and get scaled here, but
    // the stretch is already a distance on the page.
    line.end += letter.advance * line.scale + (letter.IsBlank() ? stretch : 0);
  }
}

void PlaceWithTabs(TextLine& line) {
  double pen = line.begin;
  line.is_moved = true;
  for (size_t i = 0; i < line.letters.size(); ++i) {
    Letter& letter = line.letters[i];
    letter.x = pen;
    if (letter.IsBlank() && letter.advance > kTabWidth * line.size && i + 1 < line.letters.size()) {
      constexpr double kLeastGap = 0.5;
      // A wide blank works as a tab: the next letter, whose x is still the old one, keeps its
      // place. At size 10 and an old x of 150, a pen at 103 jumps to 150, but one at 148 goes to
      // 153 to leave a gap.
      pen = std::max(line.letters[i + 1].x, pen + kLeastGap * line.size);
      letter.advance = pen - letter.x;
    } else {
      pen += letter.advance;
    }
  }
  line.end = pen;
}

double MeasureLetters(const TextLine& line) { return Measure(line.letters); }

void TrimBlanks(TextLine& line) {
  while (!line.letters.empty() && line.letters.back().IsBlank()) line.letters.pop_back();
  // A line of nothing but blanks is empty by now, and erasing the empty range does no harm.
  const auto first = std::ranges::find_if(line.letters, [](const Letter& letter) { return !letter.IsBlank(); });
  line.letters.erase(line.letters.begin(), first);
}

}  // namespace qox::PDF::Editor
