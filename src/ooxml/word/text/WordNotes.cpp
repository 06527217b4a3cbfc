#include "ooxml/word/text/WordNotes.h"

#include <algorithm>

#include "layout/elements/insets/Note.h"
#include "ooxml/values/Attempt.h"
#include "ooxml/word/sections/SectionFormat.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using XML::Node;

constexpr int kMostNotes = 20;                   // and tables, in each other
constexpr const char* kNoMark = "\xEF\xBB\xBF";  // what stands for the number follows as text

NoteTexts ReadNotes(WordBuild& build, StringRef relationship, XML::Name root) {
  NoteTexts notes;
  notes.part = build.document.file.main->Related(relationship);
  if (!notes.part) return notes;
  Attempt(build.info, build.flow, notes.part->Name(), [&] {
    const Node* all = notes.part->Content().Root().Child(root);
    if (!all) return;
    for (XML::Walk walk(*all); const Node* note = walk.Next();)
      if (const auto id = note->Get(w::FtnEdn::id)) notes.by_id[*id] = note;
  });
  return notes;
}

// Endnotes are the last thing in the document, but each is numbered as its section wants.
std::string CountEndnote(WordBuild& build) {
  const auto& sections = build.document.sections;
  const Node* section = build.section < sections.size() ? sections[build.section] : nullptr;
  const Layout::NoteNumbering numbering =
      ReadNoteNumbering(build.document.settings.endnotes, section ? section->Child(w::el::endnotePr) : nullptr,
                        Layout::NumberFormat::lower_roman);
  if (!build.next_endnote || (numbering.begins_anew && build.endnote_section != build.section))
    build.next_endnote = numbering.first;
  build.endnote_section = build.section;
  const int32_t number = *build.next_endnote;
  build.next_endnote = number + 1;
  return Layout::FormatNumber(number, static_cast<uint32_t>(numbering.format), {});
}

// Headers and boxes in them have none.
bool MayHaveNotes(const WordBuild& build, const opc::Part* part) {
  return part == build.document.file.main || (build.footnotes && part == build.footnotes->part) ||
         (build.endnotes && part == build.endnotes->part);
}

}  // namespace

void BuildNote(WordBuild& build, const Story& story, const Node& reference, std::shared_ptr<Layout::Style> style,
               Layout::Paragraph& into) {
  if (!MayHaveNotes(build, story.part) || story.depth >= kMostNotes) return;
  const bool is_endnote = reference.GetName() == w::el::endnoteReference;
  std::optional<NoteTexts>& notes = is_endnote ? build.endnotes : build.footnotes;
  if (!notes)
    notes =
        is_endnote ? ReadNotes(build, "/endnotes", w::el::endnotes) : ReadNotes(build, "/footnotes", w::el::footnotes);
  const auto found = notes->by_id.find(reference.Get(w::FtnEdnRef::id).value_or(0));
  if (found == notes->by_id.end()) return;
  const bool has_own_mark = reference.Get(w::FtnEdnRef::customMarkFollows).value_or(false);
  if (is_endnote) {
    std::vector<WaitingEndnote>& waiting = build.waiting_endnotes;
    auto note = std::ranges::find(waiting, found->second, &WaitingEndnote::text);
    if (note == waiting.end())  // else it is referred to again
      note = waiting.insert(note, {found->second, has_own_mark ? "" : CountEndnote(build)});
    into.Add<Layout::TextRun>(note->mark, std::move(style));
    return;
  }
  const bool is_new = build.known_notes.insert(found->second).second;
  if (!is_new && notes->part == story.part) return;  // notes of notes could lead in circles
  auto& note = into.Add<Layout::Note>(std::move(style));
  if (has_own_mark) note.mark = kNoMark;
  std::vector<OpenField> fields;
  BuildBlocks(build, {.into = &note, .part = notes->part, .fields = &fields, .depth = story.depth + 1}, *found->second);
}

void BuildEndnotes(WordBuild& build, Layout::ContentNode& into) {
  for (size_t i = 0; i < build.waiting_endnotes.size(); ++i) {  // they may have more of them
    const WaitingEndnote note = build.waiting_endnotes[i];
    build.endnote_mark = note.mark;
    std::vector<OpenField> fields;
    BuildBlocks(build, {&into, build.endnotes->part, &fields}, *note.text);
  }
}

}  // namespace qox::OOXML
