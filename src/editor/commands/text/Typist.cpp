/*
 * Types runs of styled text into a story, at a place that moves on as letters go in. Prepare may
 * divide the paragraph for the coming breaks in one go; Type then splits a run at breaks and tabs
 * and gives the pieces between them to TypeText, which looks for fonts and hands the letters to
 * Put. The line and the letter of the place are shared by these steps, as are the model for new
 * letters, the count and the note of missing ones.
 */
#include "editor/commands/text/Typist.h"

#include <unicode/unorm2.h>

#include <algorithm>
#include <cmath>

#include "base/text/BIDIwrap.h"
#include "base/text/UString.h"
#include "base/values/PackedColor.h"
#include "editor/formats/MarkedText.h"
#include "editor/story/edit/ParagraphEdits.h"

namespace qox::PDF::Editor {
namespace {

// The plain letters that stand for one which no font has: "fi", "1/3", "IV", "-". Itself when there are none.
std::u32string GetPlainLetters(char32_t letter) {
  // The minus sign has no decomposition in Unicode, so it is handled by itself. Fractions do have
  // one, but with the fraction slash U+2044 in it, which is replaced below by the common slash.
  constexpr char32_t kMinus = 0x2212, kFraction = 0x2044;
  if (letter == kMinus) return U"-";
  UErrorCode status = U_ZERO_ERROR;
  const UNormalizer2* const forms = unorm2_getNFKCInstance(&status);
  char16_t units[32];
  const int32_t count = U_FAILURE(status) ? 0
                                          : unorm2_getDecomposition(forms, static_cast<UChar32>(letter), units,
                                                                    std::size(units), &status);
  // A letter without a decomposition gives a negative count, and one too long for the buffer a
  // failure. Both come back as they are.
  if (U_FAILURE(status) || count <= 0) return {letter};
  std::u32string text = UString(units, count).ConvertToUtf32();
  std::ranges::replace(text, kFraction, U'/');
  return text;
}

// Letters without a direction, such as leading blanks, are passed over. Text that has nothing else
// counts as running from the left.
bool BeginsFromRight(const std::u32string& text) {
  constexpr int kFromRight = 1, kNoDirection = 2;  // of ICU::GetDirectionClass
  const auto first =
      std::ranges::find_if(text, [](char32_t unit) { return ICU::GetDirectionClass(unit) != kNoDirection; });
  return first != text.end() && ICU::GetDirectionClass(*first) == kFromRight;
}

// An empty line takes the direction of its first text, and so does its paragraph.
void SetDirection(Story& story, uint32_t number, bool runs_from_right) {
  TextLine& line = story.lines[number];
  Paragraph& paragraph = story.paragraphs[FindParagraph(story, number)];
  // A line with letters keeps its direction, and so does a paragraph of several lines, whose other
  // lines would no longer agree with it.
  if (!line.letters.empty() || line.runs_from_right == runs_from_right || paragraph.end - paragraph.begin > 1) return;
  line.runs_from_right = runs_from_right;
  // Places along a line from the right are mirrored, so the column is too: 72 to 300 becomes -300
  // to -72. The ends change places to keep begin below end.
  paragraph.column = {-paragraph.column.end, -paragraph.column.begin};
}

}  // namespace

std::vector<TypedRun> ReadTypedText(pugi::xml_node node) {
  std::vector<TypedRun> runs;
  bool is_first = true;
  for (const MarkedParagraph& paragraph : ReadMarkedText(node)) {
    if (!std::exchange(is_first, false)) runs.push_back({U"\n"});
    for (const MarkedRun& marked : paragraph.runs) {
      const MarkedStyle& marks = *marked.style;
      TypedStyle style{.font = {marks.font, marks.is_bold, marks.is_italic}, .size = marks.size};
      if (marks.colour) style.fill = Paint{ColorSpace::CreateDeviceRGB(), UnpackColor(*marks.colour)};
      runs.push_back({marked.text, style});
    }
  }
  return runs;
}

// Raised and lowered letters are drawn smaller, by kRaisedSize. The old reduction is undone first,
// so that the distance is measured by the full size and changing the rise twice does not shrink
// the letters twice. A rise of 0 gives back the full size.
void SetRise(Dress& dress, int rise, double size) {
  if (dress.rise != 0) dress.size /= kRaisedSize;
  dress.rise = rise * kRise * size * dress.size;
  if (rise != 0) dress.size *= kRaisedSize;
}

Typist::Typist(Story& story, FontChoice& fonts, uint32_t line, size_t letter, const Letter& model, bool is_in_front)
    : m_story(story),
      m_fonts(fonts),
      m_line(line),
      m_letter(letter),
      m_around(model),
      m_is_in_front(is_in_front),
      m_covers(FindCoversOfNew(story, {{line, letter, letter}})),
      m_model(model) {}

// Both kinds of break count singly, just as Type meets them, so "\r\n" makes two. TypeBreak uses
// up one prepared paragraph for each. The runs given here must therefore be those typed
// afterwards, or empty paragraphs would be left over.
void Typist::Prepare(std::span<const TypedRun> runs) {
  for (const TypedRun& run : runs)
    m_prepared += static_cast<uint32_t>(
        std::ranges::count_if(run.text, [](char32_t unit) { return unit == U'\n' || unit == U'\r'; }));
  // The last argument is the number of divisions beyond the first: three breaks pass 2.
  if (m_prepared > 0) DivideParagraph(m_story, m_line, m_letter, m_prepared - 1);
}

void Typist::Type(const TypedRun& run) {
  SetModel(run.style);
  for (size_t at = 0; at < run.text.size();) {
    constexpr char32_t kBreaks[] = U"\n\r\t";
    // Without a further break the end is that of the text. "ab\tc" is typed as "ab", a tab and
    // "c".
    const size_t end = std::min(run.text.find_first_of(kBreaks, at), run.text.size());
    if (end > at) TypeText(run.text.substr(at, end - at));
    at = end + 1;
    if (end == run.text.size()) break;
    if (run.text[end] == U'\t') {
      TypeTab();
      continue;
    }
    TypeBreak();
  }
}

void Typist::TypeBreak() {
  if (m_prepared > 0)
    --m_prepared;
  else
    DivideParagraph(m_story, m_line, m_letter);
  const size_t number = FindParagraph(m_story, m_line);
  Paragraph &paragraph = m_story.paragraphs[number], &next = m_story.paragraphs[number + 1];
  const std::vector<Letter>& letters = GetLine().letters;
  // The first letter of the ended line that is no blank gives its look to both paragraphs. If
  // there is none, the new paragraph keeps its own look or takes that of the typed text, so that
  // an empty one still has a look.
  if (const auto known = std::ranges::find(letters, false, &Letter::IsBlank); known != letters.end())
    paragraph.look = next.look = *known;
  if (!next.look) next.look = m_model;
  ++m_line;
  // In a line from the right, typing begins behind the last letter in the list, as the first in
  // reading order stands furthest right.
  m_letter = GetLine().runs_from_right ? GetLine().letters.size() : 0;
  ++m_count;
}

void Typist::SetModel(const TypedStyle& style) {
  // Starts from the surrounding letter for each run, not from the last model, so the style of one
  // run does not leak into the next.
  m_model = m_around;
  m_font = style.exact_font ? style.exact_font : m_story.GetFont(m_around);
  m_wish = style.font;
  const Look* const look = m_story.FindLook(m_around.position);
  if (!look) return;
  Dress dress = m_story.GetDress(m_around);
  const double size = look->height / GetLine().old_scale;
  const int old_rise = (dress.rise > 0) - (dress.rise < 0);
  // The rise is taken off before the size is set and put back after it. Otherwise SetRise would
  // undo a reduction that the new size never had.
  SetRise(dress, 0, size);
  // The size of a dress is a factor on that of the look: 18 asked for where the look has 12 gives
  // 1.5.
  if (style.size > 0 && size > 0) dress.size = style.size / size;
  SetRise(dress, style.rise.value_or(old_rise), size);
  if (style.width > 0) dress.width = style.width;
  if (style.fill) dress.fill = style.fill;
  if (style.stroke) dress.stroke = style.stroke;
  if (style.line_width) dress.line_width = style.line_width;
  m_model.dress = m_story.AddDress(dress);
}

// Puts in the whole text or nothing, so after a failure the caller can try the same text again in
// smaller pieces.
bool Typist::TryText(const std::u32string& text) {
  const std::u32string drawn = ToDrawnLetters(text);
  const LetterFont* const font = m_fonts.Find(m_font, drawn, m_wish);
  if (font) Put(drawn, *font);
  return font;
}

// Tries the whole text first, then word by word, then letter by letter and at last plain letters
// in place of one, so that fonts change as seldom as possible. A letter that fails even then is
// left out and noted. The text must not be empty, which Type sees to.
void Typist::TypeText(const std::u32string& text) {
  if (GetLine().letters.empty()) SetDirection(m_story, m_line, BeginsFromRight(text));
  if (TryText(text)) return;
  for (size_t at = 0; at < text.size();) {
    // A word takes the blank after it along: "ab cd" is tried as "ab " and "cd". Without a further
    // blank it reaches to the last letter.
    const size_t blank = std::min(text.find(U' ', at), text.size() - 1);
    const std::u32string word = text.substr(at, blank + 1 - at);
    at = blank + 1;
    if (TryText(word)) continue;
    for (const char32_t letter : word)
      if (!TryText({letter}) && !TryText(GetPlainLetters(letter))) m_has_missing = true;
  }
}

void Typist::Put(const std::u32string& drawn, const LetterFont& font) {
  Replace(m_story, {{m_line, m_letter, m_letter}}, {drawn, &font, nullptr, m_covers, &m_model, m_is_in_front});
  // In a line from the right the place stays where it is, so the next letters go in before these
  // and come to stand left of them.
  if (!GetLine().runs_from_right) m_letter += drawn.size();
  m_count += drawn.size();
}

void Typist::TypeTab() {
  constexpr double kStops = 36;  // so far apart
  TextLine& line = GetLine();
  // Stops are counted from the left edge of the column, so a line from the right gets a blank
  // instead.
  if (line.runs_from_right) return TypeText(U" ");
  // Half a size is added so that a tab is at least that wide. With size 12 and 32 of text from the
  // edge at 72, the stop at 108 would leave just 4; 38 / 36 rounds up to 2, and the tab goes to
  // 144. The half is taken out again for the advance.
  double width = line.size / 2;
  for (size_t i = 0; i < m_letter; ++i) width += line.letters[i].advance;
  const double edge = m_story.paragraphs[FindParagraph(m_story, m_line)].column.begin;
  Letter tab{.gap = Gap::tab};
  tab.origin.x = edge + std::ceil((line.begin + width - edge) / kStops) * kStops;
  tab.advance = tab.GetStop() - line.begin - width + line.size / 2;
  line.letters.insert(line.letters.begin() + static_cast<ptrdiff_t>(m_letter++), tab);
  // The tab goes into the line directly and not through Replace, so the marks of change are set by
  // hand.
  line.is_changed = line.is_moved = m_story.is_changed = true;
  ++m_count;
}

}  // namespace qox::PDF::Editor
