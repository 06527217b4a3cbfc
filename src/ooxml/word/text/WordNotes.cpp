/*
 * Builds footnotes where they are referred to, and collects endnotes until their place in the text
 * is reached. BuildNote reads the part with the notes at the first reference of its kind, finds
 * the text by its id, and either builds it into a Note or adds just a mark and puts the text on a
 * waiting list. BuildEndnotes works through that list and can be called several times, as a
 * counter remembers how far it got. All of this shares one WordNotes in the build, which also
 * limits depth and repeats.
 */
#include "ooxml/word/text/WordNotes.h"

#include <algorithm>
#include <map>
#include <set>

#include "io/schema/office/Tokens.h"
#include "layout/elements/insets/Note.h"
#include "ooxml/values/Attempt.h"
#include "ooxml/word/fields/TableOfContents.h"
#include "ooxml/word/sections/SectionFormat.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using XML::Node;

constexpr int kMostNotes = 20;                   // and tables, in each other
constexpr size_t kMostRepeats = 100;             // a small file could make a long note thousands of times
constexpr const char* kNoMark = "\xEF\xBB\xBF";  // what stands for the number follows as text

struct NoteTexts {
  // Also tells BuildNote whether a reference comes from within the notes themselves.
  opc::Part* part = nullptr;
  std::map<int32_t, const Node*> by_id = {};
  const Node *separator = nullptr, *later_separator = nullptr;  // between the text and the notes
  const Node* notice = nullptr;                                 // below those that go on elsewhere
};
// The mark is settled at the first reference, as the section that numbers it may be over when the
// text is built. It is empty for a note with a mark of its own.
struct WaitingEndnote {
  const Node* text;
  std::string mark;
};
struct WordNotes {
  std::optional<NoteTexts> footnotes = {}, endnotes = {};  // once the first one is met
  std::set<const Node*> known_footnotes = {};              // that something refers to
  size_t repeats = 0;                                      // of these
  std::vector<WaitingEndnote> waiting_endnotes = {};
  size_t built_endnotes = 0;                 // the first of them, which stand already
  std::optional<int32_t> next_endnote = {};  // none before the first one
  size_t endnote_section = 0;                // of the last one
  std::string endnote_mark = {};             // of the one in hand
};

NoteTexts ReadNotes(WordBuild& build, StringRef relationship, XML::Name root) {
  NoteTexts notes;
  notes.part = build.document.file.main->Related(relationship);
  // Without a part the result is empty but still kept by the caller, so it isn't looked for at
  // every reference.
  if (!notes.part) return notes;
  Attempt(build.info, build.flow, notes.part->Name(), [&] {
    const Node* all = notes.part->Content().Root().Child(root);
    if (!all) return;
    for (XML::Walk walk(*all); const Node* note = walk.Next();) {
      const auto type = note->Get(w::FtnEdn::type);
      const Node** special = type == tok::separator               ? &notes.separator
                             : type == tok::continuationSeparator ? &notes.later_separator
                             : type == tok::continuationNotice    ? &notes.notice
                                                                  : nullptr;
      const auto id = note->Get(w::FtnEdn::id);
      // The first separator of a kind wins, but of ordinary notes with the same id the last one
      // does. An ordinary note without an id can't be referred to and is dropped.
      if (special && !*special) *special = note;
      if (!special && id) notes.by_id[*id] = note;
    }
  });
  return notes;
}

std::shared_ptr<const Layout::Group> BuildSeparator(WordBuild& build, const NoteTexts& notes, const Node* separator) {
  if (!separator) return nullptr;
  const auto group = std::make_shared<Layout::Group>();
  std::vector<OpenField> fields;
  BuildBlocks(build, {.into = group.get(), .part = notes.part, .fields = &fields, .is_repeated = true}, *separator);
  return group;
}

// Word writes one without text into every document, which takes no room.
std::shared_ptr<const Layout::Group> BuildNotice(WordBuild& build, const NoteTexts& notes) {
  auto group = BuildSeparator(build, notes, notes.notice);
  // One block that isn't a paragraph, or a paragraph with anything in it, is enough to keep the
  // notice.
  for (const Layout::Element* block = group ? group->First() : nullptr; block; block = block->Next()) {
    const auto* paragraph = Layout::As<Layout::Paragraph>(block);
    if (!paragraph || paragraph->First()) return group;
  }
  return nullptr;
}

// Endnotes are the last thing in the document, but each is numbered as its section wants.
std::string CountEndnote(WordBuild& build) {
  const auto& sections = build.document.sections;
  const Node* section = build.section < sections.size() ? sections[build.section] : nullptr;
  const Layout::NoteNumbering numbering = ReadNoteNumbering(
      build.document.settings.endnotes, Descend(section, w::el::endnotePr), Layout::NumberFormat::lower_roman);
  WordNotes& notes = build.Part<WordNotes>();
  // Starting anew happens at the first endnote counted in another section. If section 0 ends with
  // ii, section 1 goes on with iii, or with i again if it begins anew at 1.
  if (!notes.next_endnote || (numbering.begins_anew && notes.endnote_section != build.section))
    notes.next_endnote = numbering.first;
  notes.endnote_section = build.section;
  const int32_t number = *notes.next_endnote;
  notes.next_endnote = number + 1;
  return Layout::FormatNumber(number, static_cast<uint32_t>(numbering.format), {});
}

// Headers and boxes in them have none.
bool MayHaveNotes(WordBuild& build, const opc::Part* part) {
  // Notes are allowed in the main part and in those of the notes, once these have been read.
  const WordNotes& notes = build.Part<WordNotes>();
  return part == build.document.file.main || (notes.footnotes && part == notes.footnotes->part) ||
         (notes.endnotes && part == notes.endnotes->part);
}

}  // namespace

void BuildNote(WordBuild& build, const Story& story, const Node& reference, std::shared_ptr<Layout::Style> style,
               Layout::Paragraph& into) {
  if (!MayHaveNotes(build, story.part)) return;
  if (story.depth >= kMostNotes) return build.info.Warn("A note is left out: it lies too deep");
  const bool is_endnote = reference.GetName() == w::el::endnoteReference;
  WordNotes& all = build.Part<WordNotes>();
  std::optional<NoteTexts>& notes = is_endnote ? all.endnotes : all.footnotes;
  // The test after this one is only true for footnotes, because the endnotes have been filled in
  // by then. So the separators of the flow are those of the footnotes and are built once.
  if (!notes && is_endnote) notes = ReadNotes(build, "/endnotes", w::el::endnotes);
  if (!notes) {
    notes = ReadNotes(build, "/footnotes", w::el::footnotes);
    build.flow.note_separator = BuildSeparator(build, *notes, notes->separator);
    build.flow.later_note_separator = BuildSeparator(build, *notes, notes->later_separator);
    build.flow.note_notice = BuildNotice(build, *notes);
  }
  const std::optional<int32_t> id = reference.Get(w::FtnEdnRef::id);
  const auto found = id ? notes->by_id.find(*id) : notes->by_id.end();
  if (found == notes->by_id.end()) return;
  const bool has_own_mark = reference.Get(w::FtnEdnRef::customMarkFollows).value_or(false);
  if (is_endnote) {
    std::vector<WaitingEndnote>& waiting = all.waiting_endnotes;
    // Notes stay in the list after they are built, so a later reference finds the same mark. A
    // note with its own mark doesn't use up a number.
    auto note = std::ranges::find(waiting, found->second, &WaitingEndnote::text);
    if (note == waiting.end())  // else it is referred to again
      note = waiting.insert(note, {found->second, has_own_mark ? "" : CountEndnote(build)});
    RecordNoteMark(build, into.Add<Layout::TextRun>(note->mark, std::move(style)));
    return;
  }
  // The footnote is marked as known before its text is built, so a reference to itself inside that
  // text is met as a repeat and ends there.
  const bool is_new = all.known_footnotes.insert(found->second).second;
  if (!is_new && notes->part == story.part) return;  // notes of notes could lead in circles
  // The count is for the whole document and not for each note: the 101st repeat is left out,
  // whichever footnote it is of.
  if (!is_new && ++all.repeats > kMostRepeats)
    return build.info.Warn("A note is left out: others are repeated too often");
  auto& note = into.Add<Layout::Note>(std::move(style));
  if (has_own_mark) note.mark = kNoMark;
  std::vector<OpenField> fields;
  // One level deeper, which is what the check against kMostNotes relies on when notes hold further
  // notes.
  BuildBlocks(build, {.into = &note, .part = notes->part, .fields = &fields, .depth = story.depth + 1}, *found->second);
}

const std::string& GetEndnoteMark(WordBuild& build) { return build.Part<WordNotes>().endnote_mark; }

bool EndsWithNotes(const WordBuild& build, const Node& section) {
  const Node* properties = section.Child(w::el::endnotePr);
  // The section's own position wins over that of the document settings. With neither, the notes go
  // to the end of the document.
  const Node* place = Descend(properties, w::el::pos);
  const Node* all = build.document.settings.endnotes;
  if (!place && all) place = all->Child(w::el::pos);
  return place && place->Get(w::EdnPos::val) == tok::sectEnd;
}

void BuildEndnotes(WordBuild& build, Layout::ContentNode& into) {
  WordNotes& notes = build.Part<WordNotes>();
  // Nothing is waiting, so no separator is added either. Past this point the endnotes have been
  // read, since only BuildNote adds to the list, and it does so after reading them.
  if (notes.built_endnotes == notes.waiting_endnotes.size()) return;
  const auto build_text = [&](const Node& text) {
    std::vector<OpenField> fields;
    BuildBlocks(build, {&into, notes.endnotes->part, &fields}, text);
  };
  // Remembers where the separator begins. Only its paragraphs are to stay with the next one, so
  // this has to be done before the first note is added behind them.
  const Layout::Element* above = into.Last();
  if (notes.endnotes->separator) build_text(*notes.endnotes->separator);
  for (Layout::Element* line = above ? above->Next() : into.First(); line; line = line->Next())
    if (auto* paragraph = Layout::As<Layout::Paragraph>(line))
      Layout::Own(paragraph->style).Set<&Layout::ResolvedParagraph::keeps_with_next>(true);
  while (notes.built_endnotes < notes.waiting_endnotes.size()) {  // they may have more of them
    // A copy, because building the text may add endnotes to the list, and a growing vector would
    // leave a reference to its old memory.
    const WaitingEndnote note = notes.waiting_endnotes[notes.built_endnotes++];
    // Has to be set before the text is built, which may ask for it through GetEndnoteMark.
    notes.endnote_mark = note.mark;
    build_text(*note.text);
  }
}

}  // namespace qox::OOXML
