// "Replace Fielded Text": texts take the place of the keys that stand in a document, and flow with their paragraphs.
//
//   Dear [@$&%name@$&%],                 <Text Token="name">Ann</Text>
//   [@$&%item.d@$&%]                     without a text, its paragraph goes
//   [@$&%price.R@$&%]                    on the right
//
// A text with Repeat="Next" repeats the paragraph of its key for the next one of that name, right behind it; with
// Repeat="End", at the end of the frame.
#include <algorithm>
#include <cmath>
#include <ranges>

#include "base/core/Ascii.h"
#include "base/core/StringConcat.h"
#include "base/text/Unicode.h"
#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/TextArguments.h"
#include "editor/commands/replace/StorySearch.h"
#include "editor/commands/templates/FieldData.h"
#include "editor/commands/templates/NamedFields.h"
#include "editor/commands/templates/ParagraphCopy.h"
#include "editor/commands/templates/TemplateCommands.h"
#include "editor/commands/text/FrameFitting.h"
#include "editor/commands/text/Typist.h"
#include "editor/formats/CharacterMap.h"
#include "editor/formats/EditLog.h"
#include "editor/recognition/Stories.h"
#include "editor/reflow/Reflow.h"
#include "editor/story/edit/ParagraphEdits.h"
#include "editor/styles/StyleEntries.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

constexpr auto kOverset = static_cast<EditCode>(1), kUnderset = static_cast<EditCode>(6);  // as callers know them

std::u16string Quote(const std::string& text) {  // for an expression
  std::u16string result;
  const UString units(text);
  for (const char16_t unit : units.Body()) {
    // Marks are often made of signs that mean something in an expression: "[@$&%" becomes
    // "\[\@\$\&\%". Letters and digits stay bare, since a backslash could give them a meaning.
    if (unit < 128 && !IsLetter(unit) && !IsDigit(unit)) result += u'\\';
    result += unit;
  }
  return result;
}

// Of its lines, from the first one to the last
double GetTextHeight(const Story& story, const Frame& frame) {
  // Measured from the y of the first line to that of the last, which is lower on the page and so
  // has the smaller y. A frame of one line gives 0.
  return story.lines[story.paragraphs[frame.begin].begin].y - story.lines[story.paragraphs[frame.end - 1].end - 1].y;
}

struct Marks {
  std::string begin, end;  // around keys
};

// As long as the text between them can be
UString GetExpression(const Marks& marks, bool whole_words) {
  // The "?" makes the match end at the nearest end mark, so two keys on a line aren't taken for
  // one. With whole words, just letters and digits may stand between the marks; a key with a
  // suffix such as "item.d" isn't found then, because of its dot.
  return UString(Quote(marks.begin) + (whole_words ? u"[\\p{L}\\p{Nd}]*?" : u".*?") + Quote(marks.end));
}

bool IsOn(pugi::xml_attribute attribute, bool usual) {
  // A missing attribute has an empty value and gives the usual one. If that is true, anything but
  // "false" is on; if not, "true" alone is.
  const StringRef text = attribute.value();
  return text.EqualsIgnoreCase("true") || (usual && !text.EqualsIgnoreCase("false"));
}

struct Key {
  std::string name;
  bool removes_paragraph = false;        // when its text is empty
  std::optional<Alignment> alignment{};  // of its paragraph
  bool is_repeatable = false;            // its paragraph comes again for each further text
  char letter_case = 0;                  // 'U': capitals, 'L': small letters
};

// By the first letter of its name, and F for full
std::optional<Alignment> FindAlignment(char letter) {
  constexpr std::pair<char, Alignment> kAlignments[] = {
      {'L', Alignment::left}, {'C', Alignment::centre}, {'R', Alignment::right}, {'F', Alignment::full}};
  for (const auto& [code, alignment] : kAlignments)
    if (code == letter) return alignment;
  return {};
}

Key ReadKey(std::string text) {
  // Splits at the first dot and reads one letter behind it, after an "s" that is passed over.
  // "price.R" is the key "price" on the right; "item.sd" is "item", whose paragraph goes when
  // there is no text. A capital "D" does nothing.
  const size_t dot = text.find('.');
  Key key{.name = text.substr(0, dot)};
  if (dot == text.npos) return key;
  const std::string suffix = text.substr(dot + 1);
  const size_t place = suffix.starts_with('s') ? 1 : 0;  // single texts are no others here
  const char code = place < suffix.size() ? suffix[place] : '\0';
  key.removes_paragraph = code == 'd';
  // Letters of both cases name an alignment. 'd' becomes 'D', which is none, so it leaves the
  // alignment empty.
  key.alignment = FindAlignment(IsLower(code) ? static_cast<char>(code - 32) : code);
  return key;
}

// Gives the same kind of key as ReadKey, but from the entries of a field's dictionary, so the name
// is taken whole, dots included. Repeating and letter case can be asked for here alone; a key
// between marks has no suffix for them.
Key ReadField(const SDF::Obj& field) {
  Key key{.name = GetFieldName(field)};
  const SDF::Obj* const place = SDF::FindName(&field, "Align");
  if (place) key.alignment = FindAlignment(AlignFromName(place->GetName()));
  key.removes_paragraph = SDF::FindText(&field, "Control").ConvertToUtf8() == "DeletePara";
  const SDF::Obj* const repeatable = SDF::FindNumber(&field, "Repeatable");
  key.is_repeatable = repeatable && std::abs(repeatable->GetNumber()) >= 1;
  key.letter_case = StringRef(SDF::FindText(&field, "Case").ConvertToUtf8()).Front();
  return key;
}

// The code of a letter as the format says: "%d", "%x", "%X" or "%04X" in it stands for the number.
std::u32string FormatCode(StringRef format, char32_t letter) {
  // With "[U+%04X]" the letter U+00E9 gives "E9", which is filled up with zeros to the width of 4:
  // "[U+00E9]". Kinds other than x and X are written as decimal numbers. Without a "%", the format
  // itself is the text.
  const auto [before, rest] = format.SplitAtChar('%');
  if (rest.empty()) return UString(before).ConvertToUtf32();
  StringRef behind = rest;
  const bool has_zeros = behind.ConsumePrefix("0");
  const StringRef digits = behind.TakeWhile(IsDigit);
  uint32_t width = 0;
  digits.ParseUInt32(&width);
  const char kind = behind.TakeFront(1).Front();
  constexpr uint32_t kWidest = 16;
  std::string number = kind == 'x'   ? StringPrintf("%x", static_cast<uint32_t>(letter))
                       : kind == 'X' ? StringPrintf("%X", static_cast<uint32_t>(letter))
                                     : std::to_string(static_cast<uint32_t>(letter));
  // The width comes from the command, so it is limited before it decides how long the string gets.
  width = std::min(width, kWidest);
  if (number.size() < width) number.insert(0, width - number.size(), has_zeros ? '0' : ' ');
  return UString(before.ToStdString() + number + behind.ToStdString()).ConvertToUtf32();
}

// Counts letters from where their line begins, in place of from the left, and the other way round.
LetterRange Turn(const Story& story, const LetterRange& range) {
  const TextLine& line = story.lines[range.line];
  if (!line.runs_from_right) return range;
  // In a line of 10 letters that runs from the right, 2 to 5 becomes 5 to 8. Turning it again
  // gives 2 to 5, so the same function serves both ways.
  return {range.line, line.letters.size() - range.end, line.letters.size() - range.begin};
}

bool IsEmpty(const std::vector<TypedRun>& runs) {
  // No runs at all count as empty too, which is what a key without a text has.
  return std::ranges::all_of(runs, [](const TypedRun& run) { return run.text.empty(); });
}

class TemplateFiller {
public:
  // One filler serves all pages of a command, since texts that are used up on one page must not
  // come again on the next. FillPage works through the paragraphs of a page, and Fill handles the
  // keys of one paragraph: find, sort, report, repeat, replace, and remove the paragraph if it has
  // to go. The answers wait in m_answers until the page has been reflowed, as it is known only
  // then whether the text fits.
  TemplateFiller(CommandRun& run, const Marks& marks)
      : m_run(run),
        m_session(run.document.GetSession()),
        m_marks(marks),
        m_finder(GetExpression(marks, IsOn(run.command.attribute("WholeWord"), false)), MatchMode::expression,
                 IsOn(run.command.attribute("MatchCase"), true), false),
        m_data(run.command),
        m_fonts(m_session.GetDocument()),
        m_divider(m_session.GetDocument(), m_fonts) {
    const pugi::xml_node control = run.command.child("Control");
    ReadKeyword(control.attribute("Reflow").value(), kReflowModes, m_reflow.mode);
    // A Control element without an Align puts texts on the left. Without a Control element
    // m_alignment stays empty, and paragraphs keep the alignment they have unless a key or its
    // text names one.
    if (control) m_alignment = Alignment::left;
    ReadKeyword(control.attribute("Align").value(), kAlignmentNames, m_alignment);
    m_reflow.fitting.closest = kUsualClosest;
  }

  void FillPage(uint32_t page) {
    m_page = page;
    const Page shown_page = m_run.document.Get().GetPage(page);
    m_fields.emplace(m_session, shown_page);
    Story* story = m_session.FindStory(page);
    if (!story) {
      // A page that isn't recognised yet is first searched as it is shown. One without fields and
      // keys is left at that, so it isn't turned into a story for nothing.
      const std::shared_ptr<const Text::PageText> shown = ReadShownText(shown_page);
      if (!m_fields->HasAny() && m_finder.CountIn(shown) == 0) return;
      story = &GetStory(m_session, page, *shown);
    }
    // Has to come before the first edit, as it measures the text that the template was made with.
    FindFullFrames(*story);
    // Filling adds and removes paragraphs, so the size is read again in each round and Fill says
    // where to go on.
    for (size_t i = 0; i < story->paragraphs.size();) i = Fill(*story, i);
    if (m_answers.empty()) return;
    // Has to precede the warnings: they compare the frames as they are after the new text has been
    // laid out.
    Reflow(*story, m_reflow, m_divider);
    // Leaves m_answers empty for the next page while the old ones are gone through.
    for (const Answer& answer : std::exchange(m_answers, {})) {
      CommandRun run{m_run.command, answer.node, m_run.document};
      if (answer.is_last) WarnOfRoom(run, *story, answer.frame);
      // An answer that was warned about has its Status already and doesn't get a second one.
      if (!answer.node.child("Status")) AddStatus(answer.node, "OK");
    }
  }

private:
  struct Found {
    TextSelection places;  // from where their lines begin: there, no edit of what follows moves them
    Key key;
    pugi::xml_node data{};
    pugi::xml_node answer{};
  };
  // Ties an answer to the frame of its key. A warning about the room of a frame goes to one
  // answer, the last one of the frame.
  struct Answer {
    pugi::xml_node node;
    size_t frame;
    bool is_last = false;  // of its frame
  };

  // Their text fills them, as they say it themselves.
  void FindFullFrames(const Story& story) {
    m_reflow.own_fittings.clear();
    for (size_t i = 0; i < story.frames.size(); ++i) {
      const Frame& frame = story.frames[i];
      if (frame.place != 'F') continue;
      m_reflow.own_fittings[i] = GetFrameFitting(frame);
      // Suppose the lines go from 700 down to 640, with 5 above and 3 below: the room is 60 + 5 +
      // 3 = 68. WarnOfRoom compares the filled text with this number.
      m_rooms[i] = GetTextHeight(story, frame) + frame.above + frame.below;
    }
  }

  void WarnOfRoom(CommandRun& run, const Story& story, size_t number) const {
    const Frame& frame = story.frames[number];
    // The fittings are cleared for each page, so they also tell whether m_rooms has a number for
    // this frame that belongs to the present page.
    if (!m_reflow.own_fittings.contains(number)) {
      if (frame.is_overset) run.Warn(kOverset, "Overset");
      return;
    }
    constexpr double kNothing = 0.05;
    // With a room of 68, a text of 80 gives -12 and is "Overset by 12.00", while one of 60 is
    // "Underset by 8.00" unless the frame may leave room. Differences of up to 0.05 count as none.
    const double rest = m_rooms.at(number) - GetTextHeight(story, frame);
    if (rest < -kNothing) run.Warn(kOverset, StringPrintf("Overset by %.2f", -rest));
    if (rest > kNothing && !MayLeaveRoom(frame)) run.Warn(kUnderset, StringPrintf("Underset by %.2f", rest));
  }

  std::string GetText(const Story& story, const StoryHit& hit) const {
    std::u32string text;
    for (const HitLine& part : hit) {
      // A key may run over several lines. They are joined with a blank, except behind a hyphen,
      // where the word goes on. A text that isn't empty has a line before this one, so part.line -
      // 1 exists.
      if (!text.empty() && text.back() != U'-' && !story.lines[part.line - 1].hyphen) text += U' ';
      for (const uint32_t i : part.letters) text += story.lines[part.line].letters[i].unit;
    }
    // Counted in whole characters, as the letters of a line are. The usual marks have 5 each,
    // which leaves the 4 letters of "name" out of 14.
    const size_t begin = UString(m_marks.begin).ConvertToUtf32().size(),
                 end = UString(m_marks.end).ConvertToUtf32().size();
    // A hit that is shorter than its marks gives an empty name; the subtraction would wrap around
    // otherwise.
    return text.size() < begin + end ? std::string() : ToUtf8(text.substr(begin, text.size() - begin - end));
  }

  // Those without a text for them stay as they are.
  std::vector<Found> FindFields(const Story& story, const Paragraph& paragraph) {
    std::vector<Found> found;
    const SDF::Obj* last = nullptr;
    for (uint32_t line = paragraph.begin; m_fields->HasAny() && line < paragraph.end; ++line)
      for (uint32_t i = 0; i < story.lines[line].letters.size(); ++i) {
        const Letter& letter = story.lines[line].letters[i];
        // Blanks are passed over without touching last, so a field of several words stays one key.
        // A letter outside of fields does end it.
        if (letter.IsBlank()) continue;
        const SDF::Obj* const field = m_fields->Find(letter);
        if (field && field != last) found.push_back({{}, ReadField(*field)});
        last = field;
        if (!field) continue;
        TextSelection& places = found.back().places;
        // One range for each line of the field. Its end moves on with each letter and so takes in
        // the blanks between.
        if (places.empty() || places.back().line != line) places.push_back({line, i, i});
        places.back().end = i + size_t{1};
      }
    // Taken after the search, in the order in which the fields were found, so that texts of one
    // name are used up in that order.
    for (Found& key : found) key.data = m_data.Take(key.key.name);
    std::erase_if(found, [](const Found& key) { return !key.data; });
    return found;
  }

  // Where keys begin in each other, the first one counts.
  static void SortFields(const Story& story, std::vector<Found>& found) {
    for (Found& key : found)
      for (LetterRange& place : key.places) place = Turn(story, place);
    const auto get_begin = [](const Found& key) { return std::pair(key.places[0].line, key.places[0].begin); };
    std::ranges::stable_sort(found, {}, get_begin);
    std::pair<uint32_t, size_t> end{};
    std::erase_if(found, [&](const Found& key) {
      // If one key goes from 3 to 10 in a line, another that begins at 5 is dropped, and one at 10
      // stays. The sort is stable, so of two that begin at the same place the field wins over the
      // marked key, as it was added first.
      if (get_begin(key) < end) return true;
      end = {key.places.back().line, key.places.back().end};
      return false;
    });
  }

  void FindData(Found& found) {
    const std::string text = found.key.name;
    // The whole text is tried first, so that a token which has a dot in it can be found. Only then
    // is what follows the dot read as a suffix.
    found.data = m_data.Take(text);
    if (found.data) return;
    found.key = ReadKey(text);
    found.data = m_data.Take(found.key.name);
  }

  // Returns the paragraph that comes next. New text has no keys, whatever it says.
  size_t Fill(Story& story, size_t paragraph) {
    // Fields come with their data, while keys between marks get theirs after sorting, so a key
    // that is dropped for lying in another one uses up no text.
    std::vector<Found> found = FindFields(story, story.paragraphs[paragraph]);
    for (const StoryHit& hit :
         m_finder.Find(story, story.paragraphs[paragraph].begin, story.paragraphs[paragraph].end)) {
      Found& key = found.emplace_back(Found{{}, {GetText(story, hit)}});
      for (const HitLine& part : hit)
        key.places.push_back({part.line, part.letters.front(), part.letters.back() + size_t{1}});
    }
    if (found.empty()) return paragraph + 1;
    SortFields(story, found);
    for (Found& key : found)
      if (!key.data) FindData(key);
    const size_t frame = FindFrameOf(story, paragraph);
    // Reports come before the other steps, since their warnings are written into the answer that
    // is made here.
    for (Found& key : found) Report(key, frame);
    // Copies the paragraph while its keys still stand in it. The copy is filled with the next
    // texts when the loop over the page gets to it.
    Repeat(story, paragraph, found);
    // Counted after the copy was made, so that the copy isn't taken for new text and skipped.
    const size_t count = story.paragraphs.size();
    bool is_removed = false;
    // From the last key to the first, so that the places of those still to come stay right.
    for (const Found& key : found | std::views::reverse) is_removed |= Replace(story, key);
    // Steps over paragraphs that the texts brought along. With 10 before and 12 after, paragraph 4
    // is followed by 4 + 1 + 2 = 7. A removed paragraph moves those behind it up by one.
    const size_t next = paragraph + 1 + story.paragraphs.size() - count;
    return is_removed && Remove(story, paragraph) ? next - 1 : next;
  }

  void Report(Found& key, size_t frame) {
    key.answer = m_run.answer.append_child(key.data ? key.data.name() : "Text");
    SetAttribute(key.answer, "Token", key.data.attribute("Token") ? key.data.attribute("Token").value() : key.key.name);
    // Passes the mark on, so that of neighbouring answers about the same frame the latest has it.
    if (!m_answers.empty() && m_answers.back().frame == frame) m_answers.back().is_last = false;
    m_answers.push_back({key.answer, frame, true});
    if (key.data) return;
    constexpr size_t kLongest = 64;
    std::string text =
        StringPrintf("Key %s on page %u not defined in xml", key.key.name.substr(0, kLongest).c_str(), m_page);
    std::ranges::replace(text, '%', '@');
    AddToLog(m_run.document.GetMemory().settings, text);
    Warn(key, EditCode::no_such_object, text);
  }

  // Once, even if several of its keys say so
  void Repeat(Story& story, size_t paragraph, const std::vector<Found>& found) {
    for (const Found& key : found) {
      const StringRef place = key.data.attribute("Repeat").value();
      // A field can ask for the repetition as well, but just while another text waits for it. Take
      // leaves texts that aren't used up in front, so HasNext must not count the taken one as a
      // further one.
      const bool is_next =
          place.EqualsIgnoreCase("Next") || (key.key.is_repeatable && m_data.HasNext(key.key.name, key.data));
      if (!is_next && !place.EqualsIgnoreCase("End")) continue;
      // For "End", the copy goes behind the last paragraph of the frame instead of right behind
      // this one.
      const size_t behind = is_next ? paragraph : story.frames[FindFrameOf(story, paragraph)].end - 1;
      if (!CopyParagraph(story, paragraph, behind, m_fonts))
        Warn(key, EditCode::does_not_exist, "No font has all characters of the paragraph of '" + key.key.name + "'");
      return;
    }
  }

  void Warn(const Found& key, EditCode code, const std::string& text) const {
    CommandRun{m_run.command, key.answer, m_run.document}.Warn(code, text);
  }

  // True: the paragraph goes.
  bool Replace(Story& story, const Found& key) {
    const std::vector<TypedRun> value = key.data ? ReadTypedText(key.data) : std::vector<TypedRun>();
    // Places are kept from where lines begin, but edits count from the left, so they are turned
    // back before use.
    const LetterRange first = Turn(story, key.places[0]);
    const Letter* const old = FindModel(story, first);
    if (!old || !story.GetFont(*old)) {
      Warn(key, EditCode::not_available, "The text of '" + key.key.name + "' runs downwards and stays as it is");
      return false;
    }
    // A copy, as the letter that old points to is taken out of the line below.
    const Letter model = *old;
    static const LetterFont kNoLetters;
    // Removes the key from its last line to its first. Turn goes by the length that the line has
    // at that moment, so it has to be called here and not once in advance.
    for (const LetterRange& place : key.places | std::views::reverse)
      Editor::Replace(story, {Turn(story, place)}, {U"", &kNoLetters});
    // The Align of the text itself counts most, then that of the key, then that of the command. If
    // none is given, the paragraph isn't touched.
    std::optional<Alignment> alignment = key.key.alignment ? key.key.alignment : m_alignment;
    ReadKeyword(key.data.attribute("Align").value(), kAlignmentNames, alignment);
    if (alignment) SetAlignment(story, FindParagraph(story, first.line), *alignment);
    Typist typist(story, m_fonts, first.line, first.begin, model, true);
    for (TypedRun run : value) {
      for (char32_t& letter : run.text) {
        if (key.key.letter_case == 'U') letter = Uni::UpperCase(letter);
        if (key.key.letter_case == 'L') letter = Uni::LowerCase(letter);
      }
      // Missing letters are looked for after the change of case, since a font may have a small
      // letter but not its capital.
      typist.Type({WithoutMissing(story.GetFont(model), run.text), run.style});
    }
    if (typist.HasMissing())
      Warn(key, EditCode::does_not_exist, "No font has all characters of the text for '" + key.key.name + "'");
    // A key without data has no runs, so it counts as empty here and its paragraph can go too.
    return key.key.removes_paragraph && IsEmpty(value);
  }

  // Letters that no font has are written as the command says, such as "[U+2603]".
  std::u32string WithoutMissing(const Font& font, const std::u32string& text) {
    const std::string format = Editor::GetText(m_run.command.child("MissingCharFormat"));
    // Nothing is replaced if one font can be found for the whole text. Without a format the
    // letters go on as they are, and the Typist tells whether some were missing.
    if (format.empty() || m_fonts.Find(font, text)) return text;
    std::u32string result;
    for (const char32_t letter : text) {
      // Blanks and control characters are passed on without asking for a font, or they would be
      // written as codes.
      if (letter <= U' ' || m_fonts.Find(font, {letter}))
        result += letter;
      else
        result += FormatCode(format, letter);
    }
    return result;
  }

  // False: it is the last one of its frame, which keeps its line.
  static bool Remove(Story& story, size_t paragraph) {
    const Frame& frame = story.frames[FindFrameOf(story, paragraph)];
    for (uint32_t i = story.paragraphs[paragraph].begin; i < story.paragraphs[paragraph].end; ++i) ClearLine(story, i);
    story.is_changed = true;
    // There is no paragraph behind it in this frame to join with. Fill then doesn't step back,
    // since the number of paragraphs is unchanged.
    if (paragraph + 1 == frame.end) return false;
    // Joins the emptied paragraph with the next one, which then has this number and is the one to
    // be filled next.
    JoinParagraphs(story, paragraph);
    return true;
  }

  CommandRun& m_run;
  EditSession& m_session;
  const Marks m_marks;
  const StorySearch m_finder;
  std::optional<NamedFields> m_fields;  // of the page
  FieldData m_data;
  FontChoice m_fonts;
  // Has to stay behind m_fonts: members are built in this order, and the divider is given the
  // fonts.
  WordDivider m_divider;
  ReflowSettings m_reflow;
  // Numbers of earlier pages may remain here; the fittings in m_reflow say which of them count.
  std::map<size_t, double> m_rooms;      // of the full frames of the page: how high their text may be
  std::optional<Alignment> m_alignment;  // of all texts that don't say another one
  uint32_t m_page = 0;
  std::vector<Answer> m_answers;  // about the page
};

}  // namespace

void ReplaceFieldedText(CommandRun& run) {
  const PageSteps pages = GetPageSteps(run);
  const pugi::xml_node token = run.command.child("Token");
  const Marks marks{token.attribute("Start").as_string("[@$&%"), token.attribute("End").as_string("@$&%]")};
  // The usual marks stand in for missing attributes, not for empty ones. An empty mark would leave
  // the expression without a fixed beginning or end, and it would match where no key is.
  if (marks.begin.empty() || marks.end.empty()) FailEdit(EditCode::invalid_argument, "Token has no Start or no End");
  SetAttribute(run.answer, "StartToken", marks.begin);
  SetAttribute(run.answer, "EndToken", marks.end);
  run.document.GetSession().text_rules.is_one_paragraph = IsYes(run.command.child("MakeSinglePara"));
  // Built after the rules for the text are set and kept for all pages, so the second page goes on
  // with the texts that the first one has left.
  TemplateFiller filler(run, marks);
  for (uint32_t page = pages.first; page <= pages.last; page += pages.step) filler.FillPage(page);
}

}  // namespace qox::PDF::Editor
