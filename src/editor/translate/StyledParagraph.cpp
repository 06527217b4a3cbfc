/*
 * Gives a paragraph out as runs of text with style numbers and writes a translation back into the
 * story. The constructor reads the pieces, numbers their styles and keeps one model letter for
 * each; tabs and glyphs without a name are kept in the order of the text. Set turns the new runs
 * into words by way of MakeText and MakeWord, which copy looks and covers from the models. Put
 * then replaces the old letters, and AddLink lays links over what stands there. New letters are
 * added to the story as they are made, so a failure on the way cuts that list back to its old
 * length.
 */
#include "editor/translate/StyledParagraph.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "base/text/BIDIwrap.h"
#include "editor/reflow/Pieces.h"
#include "editor/story/WordOrder.h"
#include "editor/story/covers/LinkEdits.h"
#include "editor/story/edit/MarkedLook.h"
#include "editor/story/edit/ParagraphEdits.h"

namespace qox::PDF::Editor {
namespace {

// By the positions of the letters behind them
std::map<int32_t, Letter> FindTabs(const Story& story, const Paragraph& paragraph) {
  std::map<int32_t, Letter> tabs;
  for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
    const TextLine& line = story.lines[i];
    // In lines that run from the right, the next letter on the line isn't the one read after the
    // tab, so their tabs are left out. A tab that ends its line has no letter to be found by.
    for (size_t k = 1; k < line.letters.size() && !line.runs_from_right; ++k)
      if (line.letters[k - 1].IsTab()) tabs.emplace(line.letters[k].position, line.letters[k - 1]);
  }
  return tabs;
}

// Gives letters the numbers of their styles, in the order in which these appear.
class StyleFinder {
public:
  StyleFinder(const Story& story, const TextLooks& looks) : m_story(story), m_looks(looks) {}

  // Compares with the first letter of each style and not with the one before, so small differences
  // can't add up: with sizes of 10, 10.4 and 10.8, the second still counts as the first, but the
  // third begins a new style. styles and models grow together, and one index serves both.
  uint32_t Find(const Letter& letter) {
    const Style style{&m_looks.Get(letter.position), &m_looks.GetFace(m_story, letter), letter.covers, letter.dress};
    const auto is_same = [&style](const Style& other) {
      return style.covers == other.covers && style.dress == other.dress &&
             (style.face == other.face || style.face->plain_name == other.face->plain_name) &&
             (style.look == other.look || style.look->LooksLike(*other.look));
    };
    if (m_last < styles.size() && is_same(styles[m_last])) return m_last;
    const auto known = std::ranges::find_if(styles, is_same);
    m_last = static_cast<uint32_t>(known - styles.begin());
    if (known == styles.end()) {
      styles.push_back(style);
      models.push_back(letter);
    }
    return m_last;
  }

  struct Style {
    const TextLook* look;  // before all edits
    const TextLook::Face* face;
    uint32_t covers, dress;
  };
  std::vector<Style> styles;
  std::vector<Letter> models;

private:
  const Story& m_story;
  const TextLooks& m_looks;
  uint32_t m_last = 0;
};

// From their order on the line to that in which they are read
std::vector<Letter> TurnWord(std::span<const Letter> word) {
  constexpr char32_t kBeyond = 0x10000;  // letters from there on take two units: another one stands for them
  std::u16string drawn;
  // One unit for each letter keeps the places that come back usable as indexes into the word.
  for (const Letter& letter : word) drawn += letter.unit < kBeyond ? static_cast<char16_t>(letter.unit) : u'\u05D0';
  std::vector<uint32_t> places;
  const std::u16string read = ICU::VisualToLogical(drawn, 1, false, places);
  if (read.empty()) return {word.begin(), word.end()};  // only signs that tell the direction
  std::vector<Letter> letters;
  for (size_t i = 0; i < read.size(); ++i) {
    letters.push_back(word[places[i]]);
    if (letters.back().unit < kBeyond) letters.back().unit = read[i];  // brackets are drawn the other way round
  }
  return letters;
}

// Text that runs the other way now has its edges on both sides of its frame.
void TurnParagraph(Story& story, size_t number) {
  Paragraph& paragraph = story.paragraphs[number];
  const Frame& frame = story.frames[FindFrameOf(story, number)];
  // Columns of text from the right are stored negated and swapped: {-400, -100} stands for the
  // edges 100 and 400. They are made comparable here and turned back below.
  const auto get_edges = [&story](const Paragraph& one) {
    const Stretch column = one.column;
    return story.lines[one.begin].runs_from_right ? Stretch{-column.end, -column.begin} : column;
  };
  Stretch edges = get_edges(paragraph);
  // A paragraph aligned left takes the widest edges of its frame: its own {100, 250} beside a
  // {100, 400} becomes {100, 400}, which is stored as {-400, -100} once it runs from the right.
  if (paragraph.alignment == Alignment::left)
    for (uint32_t i = frame.begin; i < frame.end; ++i) {
      edges.begin = std::min(edges.begin, get_edges(story.paragraphs[i]).begin);
      edges.end = std::max(edges.end, get_edges(story.paragraphs[i]).end);
    }
  const bool runs_from_right = !story.lines[paragraph.begin].runs_from_right;
  paragraph.column = runs_from_right ? Stretch{-edges.end, -edges.begin} : edges;
  for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
    TextLine& line = story.lines[i];
    line.runs_from_right = runs_from_right;
    // Centred lines keep their begin and end; only their direction and the column change. For the
    // others, these two are plain edges, not negated as in the column.
    if (paragraph.alignment == Alignment::centre) continue;
    line.begin = edges.begin;
    line.end = edges.end;
  }
}

// To what is read before them
void AppendToWord(std::vector<Letter>& word, const std::vector<Letter>& letters) {
  // Words are held as they stand on the line. From the right, what is read later stands further
  // left: "ed", appended to "cba", gives "edcba", which is read a to e.
  const bool runs_from_right = RunsFromRight(word) || RunsFromRight(letters);
  word.insert(runs_from_right ? word.begin() : word.end(), letters.begin(), letters.end());
}

bool IsLink(const Cover& cover) { return !cover.annots.empty() && !GetAddress(*cover.annots[0]).empty(); }

}  // namespace

std::u32string TakeLigaturesApart(const std::u32string& text) {
  constexpr std::u32string_view kLigatures[] = {U"ff", U"fi", U"fl", U"ffi", U"ffl", U"ft", U"st"};  // from U+FB00 on
  std::u32string result;
  for (const char32_t unit : text) {
    // The offset from U+FB00 is the index: U+FB03 is number 3 and becomes "ffi". U+FB07 and all
    // behind it stay as they are.
    if (unit >= 0xFB00 && unit < 0xFB00 + std::size(kLigatures))
      result += kLigatures[unit - 0xFB00];
    else
      result += unit;
  }
  return result;
}

StyledParagraph::StyledParagraph(Story& story, size_t number, const TextLooks& looks, WordDivider& divider)
    : m_story(story), m_looks(looks), m_number(number) {
  const Paragraph& paragraph = story.paragraphs[number];
  Pieces text = CutIntoPieces(story, paragraph, paragraph.begin, divider);
  StyleFinder finder(story, looks);
  std::vector<uint32_t> styles;
  std::vector<size_t> counts;
  for (Piece& piece : text.pieces) {
    // Must come before the styles are numbered, as both loops have to meet the letters in the
    // order in which they are read.
    if (RunsFromRight(piece.letters)) piece.letters = text.Keep(TurnWord(piece.letters));
    for (const Letter& letter : piece.letters) {
      styles.push_back(finder.Find(letter));
      counts.resize(finder.styles.size());
      ++counts[styles.back()];
    }
  }
  // Without letters there are no models either, and Set will refuse the paragraph.
  if (counts.empty()) return;
  // That of most letters comes first, so that it has the number 0.
  const auto usual = static_cast<uint32_t>(std::ranges::max_element(counts) - counts.begin());
  m_models = std::move(finder.models);
  // Moves one model to the front and the ones before it back by one. If the usual style is 2, then
  // A B C D becomes C A B D, and the call of Add below maps 0, 1, 2, 3 to 1, 2, 0, 3 to match.
  // Both must change together.
  std::rotate(m_models.begin(), m_models.begin() + usual, m_models.begin() + usual + 1);
  const std::map<int32_t, Letter> tabs = FindTabs(story, paragraph);
  auto style = styles.begin();
  for (const Piece& piece : text.pieces) {
    // The blank goes to the run before it; Add takes it out again if another style follows. A tab
    // is found by the letter behind it, and its own letter is kept for Set.
    if (!m_runs.empty() && piece.joint == Joint::blank) {
      const auto tab = tabs.find(piece.letters.front().position);
      m_runs.back().text += tab == tabs.end() ? U' ' : U'\t';
      if (tab != tabs.end()) m_tabs.push_back(tab->second);
    }
    // The hyphen only divided the word at the end of a line: "trans-" and "lation" become
    // "translation".
    if (!m_runs.empty() && piece.joint == Joint::old_hyphen) m_runs.back().text.pop_back();
    for (const Letter& letter : piece.letters) {
      Add(letter, *style == usual ? 0 : *style < usual ? *style + 1 : *style);
      if (letter.unit == kNameless) m_nameless.push_back(letter);
      ++style;
    }
  }
}

// Blanks between styles belong to none: programs for translators drop those at the ends of marked words.
void StyledParagraph::Add(const Letter& letter, uint32_t style) {
  if (m_runs.empty() || m_runs.back().style != style) {
    // "terms " in style 1 before "use" in style 2 becomes "terms", a run of style 0 with the
    // blank, and "use". If style 0 follows, its letters simply continue the run with the blank.
    if (!m_runs.empty() && m_runs.back().style != 0 && m_runs.back().text.ends_with(U' ')) {
      m_runs.back().text.pop_back();
      m_runs.push_back({0, U" "});
    }
    if (m_runs.empty() || m_runs.back().style != style) m_runs.push_back({style, U""});
  }
  // Surrogates and numbers beyond U+10FFFF are no characters and are replaced by U+FFFD.
  const bool is_character = letter.unit < 0xD800 || (letter.unit > 0xDFFF && letter.unit <= 0x10FFFF);
  m_runs.back().text += is_character ? letter.unit : U'\uFFFD';
}

std::u32string StyledParagraph::GetText() const {
  std::u32string text;
  for (const TextRun& run : m_runs) text += run.text;
  return text;
}

// Links whose words the translation hasn't kept apart lie over all of it.
std::vector<uint32_t> StyledParagraph::FindLostCovers(const std::vector<MarkedRun>& runs) const {
  // Starts with the covers of all styles and strikes out those of each style that a run still has;
  // a run without a number counts as style 0. If a run brings a link of its own, the old links
  // aren't spread over the whole text.
  std::vector<uint32_t> lost;
  for (const Letter& model : m_models)
    for (const uint32_t cover : m_story.cover_sets[model.covers]) lost.push_back(cover);
  for (const MarkedRun& run : runs)
    if (const uint32_t style = run.style->original.value_or(0); style < m_models.size())
      for (const uint32_t cover : m_story.cover_sets[m_models[style].covers]) std::erase(lost, cover);
  if (std::ranges::any_of(runs, [](const MarkedRun& run) { return !run.style->link.empty(); }))
    std::erase_if(lost, [this](uint32_t cover) { return IsLink(m_story.covers[cover]); });
  return lost;
}

// Glyphs without a name stand for themselves, one after the other, as no font is known to have them. Empty: a letter is
// in no font, or the old text has no such glyph left.
std::vector<Letter> StyledParagraph::MakeText(const std::u32string& text, const MarkedStyle& style,
                                              const std::vector<uint32_t>& covers, FontChoice& fonts,
                                              size_t& count_nameless) {
  std::vector<Letter> word;
  for (size_t at = 0; at < text.size();) {
    const size_t end = std::min(text.find(kNameless, at), text.size());
    if (const std::u32string drawn = ToDrawnLetters(text.substr(at, end - at)); !drawn.empty()) {
      const std::vector<Letter> letters = MakeWord(drawn, style, covers, fonts);
      if (letters.empty()) return {};
      AppendToWord(word, letters);
    }
    at = end + 1;
    if (end == text.size()) break;
    // The count runs on through all runs of one Set, so each old glyph is used once at most. A
    // translation with more of them than the old text fails.
    if (count_nameless == m_nameless.size()) return {};
    AppendToWord(word, {m_nameless[count_nameless++]});
  }
  return word;
}

// Empty: a letter is in no font.
std::vector<Letter> StyledParagraph::MakeWord(const std::u32string& drawn, const MarkedStyle& style,
                                              const std::vector<uint32_t>& covers, FontChoice& fonts) {
  const uint32_t number = style.original.value_or(0);
  // A number that no style has falls back to the usual one.
  const Letter& model = m_models[number < m_models.size() ? number : 0];
  const Look* const look = m_story.FindLook(model.position);
  if (!look) return {};
  const FontWish wish = GetFontWish(style);
  // Tries the font with the wishes of the marks first, then without them, and last the one in
  // missing_font. A wish that can't be met thus costs the look but not the text.
  const LetterFont* font = fonts.Find(look->font, drawn, wish);
  if (!font && !wish.IsEmpty()) font = fonts.Find(look->font, drawn);
  if (!font && !missing_font.empty()) font = fonts.Find(look->font, drawn, {.name = missing_font});
  if (!font) return {};
  // The covers of the model, without its links if the marks bring another one, and those that no
  // run has kept. Sorting and dropping repeats makes equal sets equal lists.
  std::vector<uint32_t> all = m_story.cover_sets[model.covers];
  if (!style.link.empty()) std::erase_if(all, [this](uint32_t cover) { return IsLink(m_story.covers[cover]); });
  all.insert(all.end(), covers.begin(), covers.end());
  std::ranges::sort(all);
  all.erase(std::unique(all.begin(), all.end()), all.end());
  std::vector<Letter> letters = MakeLetters(m_story, model, m_story.paragraphs[m_number].begin,
                                            {drawn, font, GetDress(style, *look), m_story.cover_sets.GetNumber(all)});
  // Spacing goes between letters, so the last one gets none: in a word of three, two advances
  // grow.
  for (size_t i = 0; i + 1 < letters.size(); ++i)
    letters[i].advance += look->spacing + m_story.GetDress(letters[i]).spacing;
  // Has to come last, as it may change position and dress, from which the spacing above is taken.
  WriteBesideOthers(letters);
  return letters;
}

// New text stands where the letter is that it looks like. What most letters of the paragraph look like takes the others
// in, so that the content has all words in the order in which they are read, and not in that of their styles.
void StyledParagraph::WriteBesideOthers(std::vector<Letter>& word) {
  const auto first = std::ranges::find_if(word, [](const Letter& letter) { return !letter.IsBlank(); });
  if (first == word.end()) return;
  const Letter &usual = m_models[0], old = *first;
  const ShownString *const from = m_looks.FindString(old.position), *const to = m_looks.FindString(usual.position);
  // Text can only move to another string if both are plain, as it takes on the state of that
  // string, such as its opacity or blend mode.
  if (from == to || !from || !to || !from->is_plain || !to->is_plain) return;
  constexpr double kSame = 0.01, kLevel = 0.02;  // the second one of the size
  // Both strings must also run and stand the same way: turned or slanted text stays where it is.
  if (Length(from->along - to->along) > kSame || Length(from->up - to->up) > kSame) return;
  const Look &own = *m_story.FindLook(old.position), *const look = m_story.FindLook(usual.position);
  if (!look || !(look->size > 0) || !(look->height > 0)) return;

  Dress dress = m_story.GetDress(old);
  // Taken before the dress changes: the lines below express the same height, width and spacing
  // relative to the other look. Letters 12 high beside a look 10 high get 1.2 times their size.
  // The new spacing needs the new size and width, so it comes last.
  const double length = dress.GetLength(), spacing = own.spacing * length + dress.spacing;
  dress.size *= own.height / look->height;
  dress.width = own.size * length / (look->size * dress.size);
  dress.spacing = spacing - look->spacing * dress.GetLength();
  const Point along = m_story.lines[m_story.paragraphs[m_number].begin].along;
  // Compares how far each origin lies from the start of its string, across the line. What is left
  // over becomes rise, unless it is within 2% of the height, such as 0.2 at 10.
  const double rise = Cross(along, from->place - old.origin) - Cross(along, to->place - usual.origin);
  if (std::abs(rise) > kLevel * look->height) dress.rise += rise;
  const TextLook &shown = m_looks.Get(old.position), &other = m_looks.Get(usual.position);
  // Without a fill of its own, the word would take the colour of the string that it moves to.
  if (!dress.fill && &shown != &other) dress.fill = shown.paint;
  const uint32_t number = m_story.AddDress(dress);
  for (Letter& letter : word) {
    if (letter.IsBlank()) continue;
    letter.position = usual.position;
    letter.origin = usual.origin;
    letter.dress = number;
  }
}

bool StyledParagraph::Set(const std::vector<MarkedRun>& runs, FontChoice& fonts) {
  const auto is_fixed = [this](const Letter& model) { return !m_story.GetFont(model); };  // see Story::FindLook
  // Checked before anything is made, so that a refusal leaves the story as it was.
  if (m_models.empty() || std::ranges::any_of(m_models, is_fixed)) return false;
  const std::vector<uint32_t> lost = FindLostCovers(runs);
  const size_t old_count = m_story.added.size();
  Words words(1);
  std::map<size_t, Letter> tabs;  // by the words behind them
  std::vector<size_t> ends;       // of the runs, among the new letters
  size_t count_nameless = 0;
  constexpr std::u32string_view kBlanks = U" \t\n";
  for (const MarkedRun& run : runs) {
    for (size_t at = 0; at < run.text.size();) {
      if (kBlanks.find(run.text[at]) != kBlanks.npos) {
        // Several blanks in a row make one gap, as a new word begins only behind one that has
        // letters.
        if (!words.back().empty()) words.emplace_back();
        // Each old tab is used once, in order; further tabs in the translation become plain
        // blanks.
        if (run.text[at] == U'\t' && tabs.size() < m_tabs.size()) tabs.emplace(words.size() - 1, m_tabs[tabs.size()]);
        ++at;
        continue;
      }
      const size_t end = std::min(run.text.find_first_of(kBlanks, at), run.text.size());
      const std::u32string text = run.text.substr(at, end - at);
      at = end;
      // MakeText would return nothing for them, and that counts as a failure below.
      if (ToDrawnLetters(text).empty()) continue;  // invisible signs alone are no word
      const std::vector<Letter> letters = MakeText(text, *run.style, lost, fonts, count_nameless);
      if (letters.empty()) {
        m_story.added.resize(old_count);
        return false;
      }
      AppendToWord(words.back(), letters);  // which may be of several runs
    }
    ends.push_back(m_story.added.size());
  }
  // Text that ends in a blank leaves an empty word behind, and so does a translation without any
  // letters.
  if (words.back().empty()) words.pop_back();
  Put(std::move(words), std::move(tabs));
  // Needs Put to be done, as AddLink looks for the letters in the first line. Those of run i lie
  // between the ends of the run before and its own.
  for (size_t i = 0; i < runs.size(); ++i)
    if (!runs[i].style->link.empty()) AddLink(i == 0 ? old_count : ends[i - 1], ends[i], runs[i].style->link);
  return true;
}

void StyledParagraph::AddLink(size_t first_added, size_t end_added, const std::string& address) {
  const uint32_t line = m_story.paragraphs[m_number].begin;
  const std::vector<Letter>& letters = m_story.lines[line].letters;
  const auto is_linked = [&](const Letter& letter) {
    return letter.IsNew() && letter.added >= first_added && letter.added < end_added;
  };
  const auto first = std::ranges::find_if(letters, is_linked);
  if (first == letters.end()) return;
  // base() of the reverse search is one behind the last linked letter, so the range covers all
  // between the first and the last, blanks included.
  const auto end = std::find_if(letters.rbegin(), letters.rend(), is_linked).base();
  const LetterRange range{line, static_cast<size_t>(first - letters.begin()),
                          static_cast<size_t>(end - letters.begin())};
  m_links.push_back(&CoverWithLink(m_story, {range}, address));
}

// All of it goes into the first line.
void StyledParagraph::Put(Words words, std::map<size_t, Letter> tabs) {
  const Paragraph& paragraph = m_story.paragraphs[m_number];
  DirectionCount directions;
  for (const std::vector<Letter>& word : words)
    for (const Letter& letter : word) directions.Add(letter.unit);
  const bool runs_from_right = directions.RunsFromRight();
  if (runs_from_right) OrderWords(words, [](const std::vector<Letter>& word) { return RunsFromRight(word); });
  // Their keys are the places of words before OrderWords, which no longer hold.
  if (runs_from_right) tabs.clear();
  if (runs_from_right != m_story.lines[paragraph.begin].runs_from_right) TurnParagraph(m_story, m_number);
  const std::vector<Letter>& old = m_story.lines[paragraph.begin].letters;
  std::optional<Letter> fixed;  // that behind the mark of a list item
  // Copied now, as ClearLine takes the old letters away.
  if (const auto found = std::ranges::find(old, Gap::fixed, &Letter::gap); found != old.end()) fixed = *found;
  // Glyphs taken over from the old text are removed by ClearLine like the rest, so their positions
  // are struck out again. Only entries from this count on are looked at: earlier ones belong to
  // other edits.
  const auto count_removed = static_cast<ptrdiff_t>(m_story.removed.size());
  for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) ClearLine(m_story, i);
  std::unordered_set<int32_t> kept;
  for (const std::vector<Letter>& word : words)
    for (const Letter& letter : word)
      if (!letter.IsNew()) kept.insert(letter.position);
  const auto is_kept = [&kept](int32_t position) { return kept.contains(position); };
  m_story.removed.erase(std::remove_if(m_story.removed.begin() + count_removed, m_story.removed.end(), is_kept),
                        m_story.removed.end());
  std::vector<Letter>& letters = m_story.lines[paragraph.begin].letters;
  for (size_t i = 0; i < words.size(); ++i) {
    const auto tab = tabs.find(i);
    // No gap stands before the first word, so a tab at the very beginning is dropped. The fixed
    // gap comes back before the second word, which is where it stands behind a mark of one word.
    if (!letters.empty())
      letters.push_back(tab != tabs.end() ? tab->second
                        : i == 1 && fixed ? *fixed
                                          : Letter{.advance = paragraph.blank});
    letters.insert(letters.end(), words[i].begin(), words[i].end());
  }
  m_story.is_changed = true;
}

}  // namespace qox::PDF::Editor
