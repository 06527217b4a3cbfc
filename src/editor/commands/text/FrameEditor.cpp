/*
 * Finds the frame that a command names and changes its letters, fonts, sizes, blanks and
 * decorations within the story of the page. Callers speak in places, the numbering of m_text,
 * which is turned into lines and letters for each edit. Edits that replace or move letters build
 * m_text anew at their end, so places from before a Type or Delete may no longer fit. SetLines
 * comes after the edits: it breaks the lines again and then decorates what was typed. The report
 * takes its picture of the frame during construction, so that it can tell afterwards what has
 * changed.
 */
#include "editor/commands/text/FrameEditor.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "editor/commands/Answers.h"
#include "editor/commands/ChosenObjects.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/objects/ObjectReport.h"
#include "editor/recognition/FrameItems.h"
#include "editor/story/LetterLooks.h"
#include "editor/story/covers/DecorationEdits.h"
#include "editor/story/edit/ParagraphEdits.h"

namespace qox::PDF::Editor {
namespace {

// A missing or empty attribute gives the value for missing, while text that is no number fails the
// command.
int32_t GetNumber(const CommandRun& run, const char* attribute, int32_t missing) {
  const StringRef text = run.command.attribute(attribute).value();
  int32_t number = missing;
  if (!text.empty() && !StringRef(text).ParseInt32(&number))
    FailEdit(EditCode::invalid_argument, "'%s' in attribute %s", text.ToStdString().c_str(), attribute);
  return number;
}

// The distance from the first frame is its index. FindStory has to have found the frame before, as
// there is no check here.
size_t FindFrameOfCommand(const CommandRun& run, const Story& story) {
  return static_cast<size_t>(Editor::FindFrame(story, DecodeItemId(run.command.attribute("OID").value()).id) -
                             story.frames.data());
}

}  // namespace

// Also sets the page and the items of the run, which the constructor and the later edits read from
// there.
Story& FrameEditor::FindStory(CommandRun& run) {
  const pugi::xml_attribute name = run.command.attribute("OID");
  if (!name) FailEdit(EditCode::missing_key, "Expected OID");
  const ItemId id = DecodeItemId(name.value());
  // Ids count pages from 0, the run counts them from 1.
  run.page = id.page_index + 1;
  run.items = &GetDescribedPage(run, run.page);
  Story* const story = run.document.GetSession().FindStory(run.page);
  if (story && Editor::FindFrame(*story, id.id)) return *story;
  // The command fails in either case. The lookup only decides whether to say that the id is
  // unknown or that its item is no text frame.
  const PageItem* const item = run.items->Find(id.id);
  if (!item) FailEdit(EditCode::not_available, "No such item for oid %s", name.value());
  FailEdit(EditCode::not_available, "Expected Galley for [%s] - but got (%s)", name.value(), GetTypeName(*item));
}

// Members are set in the order of their declaration, and that matters: FindStory fills in
// run.items and finds the story, the frame is looked up in that story, and the report needs both
// as they are before any edit.
FrameEditor::FrameEditor(CommandRun& run)
    : m_run(run),
      m_session(run.document.GetSession()),
      m_tools(run.document.Get().GetDocument().Part<TypingTools>()),
      m_story(FindStory(run)),
      m_frame(FindFrameOfCommand(run, m_story)),
      m_text(m_story, m_story.frames[m_frame]),
      m_report(run, m_story, m_frame) {}

// With 10 places, "Pos" 3 and "GlyphCount" 4 choose 3 to 7, and "Pos" 8 with 5 is cut to 8 to 10.
// Without "Pos", or with a negative one, "GlyphCount" has no effect.
TextSpan FrameEditor::Choose() {
  const size_t count = m_text.GetPlaces().size();
  const int32_t place = GetNumber(m_run, "Pos", -1), length = GetNumber(m_run, "GlyphCount", 1);
  TextSpan span{0, count - 1};  // the end of the last paragraph stays
  if (place >= 0) {
    span.begin = std::min(static_cast<size_t>(place), count - 1);
    // A negative count reaches to the end of the text, including its last paragraph end. A count
    // of 0 is taken as 1.
    span.end = length < 0 ? count : std::min(span.begin + static_cast<size_t>(std::max(length, 1)), count);
  }
  // The answer has the values after clamping, which may differ from those of the command.
  SetAttribute(m_run.answer, "OID", m_run.command.attribute("OID").value());
  SetAttribute(m_run.answer, "Pos", std::to_string(span.begin));
  SetAttribute(m_run.answer, "GlyphCount", std::to_string(span.GetLength()));
  return span;
}

// A negative number becomes 0, and one beyond the text becomes its last place.
size_t FrameEditor::GetPlace() const {
  if (!m_run.command.attribute("Pos")) FailEdit(EditCode::missing_key, "Expected Pos");
  return std::min(static_cast<size_t>(std::max(GetNumber(m_run, "Pos", 0), 0)), m_text.GetPlaces().size() - 1);
}

// A letter that isn't blank but has no font fails the command. The whole span is looked at before
// the caller starts to change it, so no edit stops halfway for this reason.
void FrameEditor::RequireEditable(TextSpan span) const {
  for (const LetterRange& range : m_text.Select(span.begin, span.end))
    for (size_t i = range.begin; i < range.end; ++i)
      if (const Letter& letter = m_story.lines[range.line].letters[i]; !letter.IsBlank() && !m_story.GetFont(letter))
        FailEdit(EditCode::not_available, "Text that runs downwards can't be edited");
}

// Gives null only if the text has no letter but blanks.
const Letter* FrameEditor::FindLetter(size_t at) const {
  const std::vector<TextPlace>& places = m_text.GetPlaces();
  // Places without letters, like line ends, are passed over just as blanks are.
  const auto get = [&](const TextPlace& place) -> const Letter* {
    if (place.begin == place.end) return nullptr;
    const Letter& letter = m_story.lines[place.line].letters[place.begin];
    return letter.IsBlank() ? nullptr : &letter;
  };
  // Counts down from the place itself to 0. The index starts one higher because the condition
  // lowers it before each round, which suits an unsigned number.
  for (size_t i = std::min(at, places.size() - 1) + 1; i-- > 0;)
    if (const Letter* const letter = get(places[i])) return letter;
  for (size_t i = at; i < places.size(); ++i)
    if (const Letter* const letter = get(places[i])) return letter;
  return nullptr;
}

// New letters take after a model: in an empty paragraph the look it has kept, at the beginning of
// a paragraph the letter that stands there, and elsewhere the one before the place.
FrameEditor::Typed FrameEditor::Type(size_t at, const std::vector<TypedRun>& runs) {
  const TextPlace& place = m_text.GetPlaces()[at];
  // The place behind a line end begins a paragraph. If it is a line end itself, the paragraph is
  // empty.
  const bool begins_paragraph = at == 0 || m_text.GetPlaces()[at - 1].unit == U'\n';
  const size_t first_paragraph = FindParagraph(m_story, place.line), old_count = m_story.paragraphs.size();
  const Paragraph& paragraph = m_story.paragraphs[first_paragraph];
  const Letter* model = begins_paragraph && place.unit == U'\n' && paragraph.look
                            ? &*paragraph.look
                            : FindLetter(begins_paragraph ? at : at - 1);
  if (!model || !m_story.GetFont(*model)) FailEdit(EditCode::not_available, "Text that runs downwards can't be edited");
  // Measured before typing, since the new letters count as well afterwards. A paragraph without
  // letters goes by the size of its line.
  double old_size = MeasureLetterSize(first_paragraph);
  if (old_size == 0) old_size = m_story.lines[place.line].size;
  Typist typist(m_story, m_tools.GetFonts(m_session), place.line, m_text.GetInsertion(at), *model,
                begins_paragraph && place.unit != U'\n');
  typist.Prepare(runs);
  for (const TypedRun& run : runs) {
    // The length of the list before and after typing gives the range of the run: if it grows from
    // 10 to 15, its letters are 10 to 14. They can be found by these numbers after they have moved
    // to other lines.
    const auto first = static_cast<uint32_t>(m_story.added.size());
    typist.Type(run);
    const auto end = static_cast<uint32_t>(m_story.added.size());
    if (run.style.is_underlined) m_underlined.push_back({first, end, DecorationKind::underline});
    if (run.style.is_struck) m_underlined.push_back({first, end, DecorationKind::strike_through});
  }
  // Line ends in the new text make more paragraphs. Two of them turn one paragraph into three, and
  // all three are fitted.
  for (size_t i = 0; i <= m_story.paragraphs.size() - old_count; ++i) FitParagraph(first_paragraph + i, old_size);
  // Last, because place refers to the old m_text.
  Renew();
  return {typist.CountTyped(), typist.HasMissing()};
}

// The first word of a later line comes to the end of the line.
void FrameEditor::JoinWords(uint32_t first, uint32_t second) {
  TextLine &line = m_story.lines[first], &next = m_story.lines[second];
  std::vector<Letter>& letters = next.letters;
  // Letters are stored from left to right. In a line that runs from the right, the first word is
  // therefore at the back of the list and the end of the line is at its front. A line without a
  // blank moves as a whole.
  if (line.runs_from_right) {
    const auto begin =
        std::find_if(letters.rbegin(), letters.rend(), [](const Letter& letter) { return letter.IsBlank(); }).base();
    line.letters.insert(line.letters.begin(), begin, letters.end());
    letters.erase(begin, letters.end());
  } else {
    const auto end = std::ranges::find_if(letters, &Letter::IsBlank);
    line.letters.insert(line.letters.end(), letters.begin(), end);
    letters.erase(letters.begin(), end);
  }
  for (TextLine* const changed : {&line, &next}) changed->is_changed = changed->is_moved = true;
  m_story.is_changed = true;
}

// While the story changes, places still describes the text as it was. Renew has to wait until the
// last step that reads it.
void FrameEditor::Delete(TextSpan span) {
  RequireEditable(span);
  const std::vector<TextPlace>& places = m_text.GetPlaces();
  const auto is_letter = [&](size_t i) {
    return i < places.size() && places[i].begin < places[i].end &&
           !m_story.lines[places[i].line].letters[places[i].begin].IsBlank();
  };
  // Each paragraph keeps the last letter that it loses, so that Type has a model if the paragraph
  // ends up empty.
  for (size_t i = span.begin; i < span.end; ++i)
    if (is_letter(i))
      m_story.paragraphs[FindParagraph(m_story, places[i].line)].look =
          m_story.lines[places[i].line].letters[places[i].begin];
  // Parts of words that meet become one, also when they stood on two lines.
  const bool joins = span.begin > 0 && is_letter(span.begin - 1) && is_letter(span.end) &&
                     places[span.begin - 1].line != places[span.end].line;
  // An empty text has no use for a font, but the replacement holds a pointer to one.
  static const LetterFont kNoLetters;
  // From the back, so that removing letters doesn't shift the ranges that are still to come.
  for (const LetterRange& range : m_text.Select(span.begin, span.end) | std::views::reverse)
    Replace(m_story, {range}, {U"", &kNoLetters});
  // Also from the back, as joining changes the numbers of the paragraphs behind. The last line end
  // of the text has nothing to be joined with.
  for (size_t i = span.end; i-- > span.begin;)
    if (places[i].unit == U'\n' && i + 1 < places.size())
      JoinParagraphs(m_story, FindParagraph(m_story, places[i].line));
  // Goes by the line numbers from before the deletion, so the steps above must not renumber lines.
  if (joins) JoinWords(places[span.begin - 1].line, places[span.end].line);
  Renew();
}

// Works on pieces of letters that look alike, without the blanks between them. A piece for which
// no font is found keeps its old one, and the others are still changed.
bool FrameEditor::SetFont(TextSpan span, const FontWish& wish) {
  RequireEditable(span);
  bool has_all = true;
  for (const LetterRange& range : m_text.Select(span.begin, span.end))
    for (size_t begin = range.begin, end; begin < range.end; begin = end) {
      // Fetched anew for each piece, because the replacement of the one before has changed the
      // line.
      const std::vector<Letter>& letters = m_story.lines[range.line].letters;
      end = begin + 1;
      if (letters[begin].IsBlank()) continue;
      while (end < range.end && !letters[end].IsBlank() && LookAlike(m_story, letters[begin], letters[end])) ++end;
      has_all &= SetFont(range.line, begin, end, wish);
    }
  Renew();
  return has_all;
}

// Of letters that look alike
bool FrameEditor::SetFont(uint32_t line, size_t begin, size_t end, const FontWish& wish) {
  const std::vector<Letter>& letters = m_story.lines[line].letters;
  std::u32string text;
  for (size_t i = begin; i < end; ++i) text += letters[i].unit;
  // The first letter speaks for the whole piece, as its letters look alike.
  const Font old = m_story.GetFont(letters[begin]);
  const LetterFont* const font = m_tools.GetFonts(m_session).Find(old, text, wish);
  if (!font) return false;
  // The font is the one it has already, which counts as success without touching the letters.
  if (font->font.GetSDFObj() == old.GetSDFObj()) return true;
  // Copied before Replace, as letters refers to the very line that it changes.
  const uint32_t covers = letters[begin].covers;
  Replace(m_story, {{line, begin, end}}, {text, font, nullptr, covers});
  return true;
}

void FrameEditor::Restyle(TextSpan span, const ChangeDress& change) {
  // An empty span has no last place, and span.end - 1 would wrap at 0.
  if (span.GetLength() == 0) return;
  RequireEditable(span);
  const std::vector<TextPlace>& places = m_text.GetPlaces();
  const size_t first = FindParagraph(m_story, places[span.begin].line),
               last = FindParagraph(m_story, places[span.end - 1].line);
  // Has to come before the letters change, since FitParagraph compares the sizes from before with
  // those after.
  std::vector<double> old_sizes;
  for (size_t i = first; i <= last; ++i) old_sizes.push_back(MeasureLetterSize(i));
  bool has_new_size = false;
  for (const LetterRange& range : m_text.Select(span.begin, span.end)) {
    TextLine& line = m_story.lines[range.line];
    for (size_t i = range.begin; i < range.end; ++i) {
      Letter& letter = line.letters[i];
      const Look* const look = letter.IsBlank() ? nullptr : m_story.FindLook(letter.position);
      if (!look) continue;
      const Dress old = m_story.GetDress(letter);
      Dress dress = old;
      change(dress, *look, line);
      letter.dress = m_story.AddDress(dress);
      // The last letter of a word has no spacing in its advance, so none is taken out or put in.
      const bool ends_word = i + 1 == line.letters.size() || line.letters[i + 1].IsBlank();
      const double spacing = ends_word ? 0 : old.spacing;
      // Only the letter itself is stretched, not its spacing. With an advance of 6.5, a spacing of
      // 0.5 that becomes 1, and a length that doubles, this is (6.5 - 0.5) * 2 + 1 = 13.
      letter.advance =
          (letter.advance - spacing) * dress.GetLength() / old.GetLength() + (ends_word ? 0 : dress.spacing);
      has_new_size |= dress.size != old.size;
      line.is_changed |= dress.GetLength() != old.GetLength() || dress.spacing != old.spacing;
    }
    line.is_moved = true;
  }
  m_story.is_changed = true;
  // Another rise, colour or spacing leaves the heights of the lines as they are.
  if (!has_new_size) return;
  m_story.frames[m_frame].is_regrouped = true;  // larger letters need more room above them
  for (size_t i = first; i <= last; ++i) FitParagraph(i, old_sizes[i - first]);
}

// What most of its letters have; 0 without any
double FrameEditor::MeasureLetterSize(size_t number) const {
  const Paragraph& paragraph = m_story.paragraphs[number];
  std::vector<double> sizes;
  for (uint32_t line = paragraph.begin; line < paragraph.end; ++line)
    for (const Letter& letter : m_story.lines[line].letters)
      if (const Look* const look = letter.IsBlank() ? nullptr : m_story.FindLook(letter.position))
        sizes.push_back(look->size * m_story.GetDress(letter).size / m_story.lines[line].old_scale);
  if (sizes.empty()) return 0;
  // The middle one in order of size: for 24, 12 and 12 it is 12, so a few large letters don't
  // count. With an even number, it is the larger of the two in the middle.
  const auto middle = sizes.begin() + static_cast<ptrdiff_t>(sizes.size() / 2);
  std::ranges::nth_element(sizes, middle);
  return *middle;
}

// When most letters have another size than before, lines and blanks follow them.
void FrameEditor::FitParagraph(size_t number, double old_size) {
  // From 12 to 18 this is 1.5. If either size is unknown, it is 1 and nothing changes.
  const double size = MeasureLetterSize(number), by = size > 0 && old_size > 0 ? size / old_size : 1;
  constexpr double kSame = 0.01;
  // From 12 to 12.1 is less than one percent, which leaves the paragraph alone.
  if (std::abs(by - 1) < kSame) return;
  Frame& frame = m_story.frames[m_frame];
  frame.is_regrouped = true;
  Paragraph& paragraph = m_story.paragraphs[number];
  paragraph.spacing *= by;
  paragraph.blank *= by;
  for (uint32_t i = paragraph.begin; i < paragraph.end; ++i) {
    TextLine& line = m_story.lines[i];
    // What the line gains in height, taken from its old size, so this has to come before the size
    // changes. A size of 12 and a factor of 1.5 give 6.
    const double more = (by - 1) * line.size;
    // Within the paragraph, distances grow by the factor. The first line of a later paragraph only
    // moves down by what it gains, so a drop of 20 becomes 26 in the example, not 30.
    if (i > paragraph.begin)
      line.drop *= by;
    else if (number > frame.begin)
      line.drop += more;
    else
      line.y -= more * line.scale;  // its upper edge stays
    line.size *= by;
    line.is_changed = line.is_moved = true;
    // Letters that can't stretch keep their advance here.
    for (Letter& letter : line.letters)
      if (letter.CanStretch()) letter.advance *= by;
  }
}

// Lines that are broken anew have blanks as their paragraph says.
void FrameEditor::SetBlanks(TextSpan span, const std::function<double(double blank, const TextLine& line)>& get) {
  RequireEditable(span);
  const std::vector<TextPlace>& places = m_text.GetPlaces();
  size_t begin = 0;  // of the paragraph
  for (size_t i = 0; i < places.size(); ++i) {
    TextLine& line = m_story.lines[places[i].line];
    // A blank between two lines has no letter of its own and so no advance to set.
    if (i >= span.begin && i < span.end && places[i].unit == U' ' && places[i].begin < places[i].end) {
      double& blank = line.letters[places[i].begin].advance;
      // Whatever the caller asks for, a blank keeps a least width that depends on the size of its
      // line.
      blank = std::max(get(blank, line), kLeastBlank * line.size);
      line.is_changed = m_story.is_changed = true;
    }
    if (places[i].unit != U'\n') continue;
    Paragraph& paragraph = m_story.paragraphs[FindParagraph(m_story, places[i].line)];
    // The paragraph takes the new blank only if the span has all of it, though its line end may be
    // missing. If it begins at 4 and ends at 9, a span of 4 to 9 is enough, and one of 5 to 9 is
    // not.
    if (span.begin <= begin && span.end >= i)
      paragraph.blank = std::max(get(paragraph.blank, line), kLeastBlank * line.size);
    begin = i + 1;
  }
}

// For letters that stand in their lines already, so this takes effect at once, unlike the
// decoration of typed text, which waits for SetLines.
void FrameEditor::Decorate(TextSpan span, DecorationKind kind, bool is_on) {
  RequireEditable(span);
  const TextSelection letters = m_text.Select(span.begin, span.end);
  (is_on ? Editor::Decorate : Undecorate)(m_story, *m_run.items, letters, kind);
}

// Only stores the mark and asks for new lines. They are set by SetLines, which has to follow.
void FrameEditor::FitText(std::shared_ptr<const SDF::ObjHolder> mark) {
  Frame& frame = m_story.frames[m_frame];
  frame.mark = std::move(mark);
  frame.is_regrouped = m_story.is_changed = true;
}

void FrameEditor::SetLines(const ReflowSettings& settings) {
  // Letters may change lines here, so the places are built anew before anything else uses them.
  Reflow(m_story, settings, m_tools.GetDivider(m_session));
  Renew();
  // The exchange empties the list, so a second SetLines doesn't decorate the same text again.
  for (const Underlined& text : std::exchange(m_underlined, {})) {
    TextSelection letters;
    const Frame& frame = GetFrame();
    for (uint32_t i = m_story.paragraphs[frame.begin].begin; i < m_story.paragraphs[frame.end - 1].end; ++i) {
      const std::vector<Letter>& line = m_story.lines[i].letters;
      // The range is found by the numbers in Story::added, wherever the letters have gone.
      const auto is_new = [&](const Letter& letter) { return letter.added >= text.begin && letter.added < text.end; };
      const auto first = std::ranges::find_if(line, is_new);
      if (first == line.end()) continue;
      // From the first new letter to the last, with what stands between them. The base of a
      // reverse iterator is one behind its element, which is the end that the range needs.
      const auto last = std::find_if(line.rbegin(), line.rend(), is_new);
      letters.push_back(
          {i, static_cast<size_t>(first - line.begin()), static_cast<size_t>(last.base() - line.begin())});
    }
    Editor::Decorate(m_story, *m_run.items, letters, text.kind);
  }
}

}  // namespace qox::PDF::Editor
