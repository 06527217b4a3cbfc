#include "ooxml/word/write/FilledParts.h"

#include "ooxml/word/write/TextStory.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using XML::Node;

void WriteNotes(StoryContext& all, opc::Part& main, const TextStory& text, StringRef relationship, XML::Name root,
                XML::Name reference) {
  opc::Part* part = main.Related(relationship);
  const Node* notes = part ? part->Content().Root().Child(root) : nullptr;
  if (!notes) return;
  std::vector<FilledNote> own;
  for (const FilledNote& note : text.GetNotes())
    if (note.reference->GetName() == reference) own.push_back(note);
  bool has_tags = false;
  for (const Node* note = notes->First(); note; note = note->Next()) has_tags |= all.source.orders.contains(note);
  if (!own.empty() || has_tags) TextStory(all, *part).WriteNotes(*notes, own);
}

}  // namespace

void WriteFilled(const SourceTree& source, const WordDocument& document, RunInfo& info) {
  opc::Part& main = *document.file.main;
  StoryContext all{source, info, FreshIds(main), MadeLists(main)};
  if (source.has_tags) {
    TextStory text(all, main);
    text.WriteBody(document.GetBody());
    WriteNotes(all, main, text, "/footnotes", w::el::footnotes, w::el::footnoteReference);
    WriteNotes(all, main, text, "/endnotes", w::el::endnotes, w::el::endnoteReference);
  }
  for (const SourceTree::Running& running : source.running)
    TextStory(all, *running.part).WriteRunning(*running.part->Content().Root().First(), *running.content);
}

}  // namespace qox::OOXML
