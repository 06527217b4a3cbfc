/*
 * Writes a filled flow back into the parts of the document: first the body, then footnotes and
 * endnotes, then headers and footers. The body has to come first, because its TextStory gathers
 * the notes that WriteNotes puts into their parts. All of them share one StoryContext, and with it
 * the fresh ids and the made lists.
 */
#include "ooxml/word/write/FilledParts.h"

#include "ooxml/word/write/TextStory.h"
#include "ooxml/word/write/TreeWalk.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using XML::Node;

// Some programs take the id of a note for its place among all.
void CountNotes(XML::Tree& text, XML::Tree& notes, const std::vector<const Node*>& references) {
  // Notes get ids in the order of their part, and the references follow through the map.
  // Separators with -1 and 0 leave `next` at 1, so notes with 5 and 3 behind them become 1 and 2.
  std::map<int32_t, int32_t> ids;
  int32_t next = 1;
  for (const Node* note = notes.Root().First()->First(); note; note = note->Next()) {
    const int32_t id = note->Get(w::FtnEdn::id).value_or(0);
    if (note->Get(w::FtnEdn::type)) {  // a separator, which the settings name
      next = std::max(next, id + 1);
      continue;
    }
    notes.Set(*note, w::FtnEdn::id, ids[id] = next++);
  }
  // A reference to a note that isn't in the map keeps its id.
  for (const Node* reference : references)
    if (const auto id = ids.find(GetNoteId(*reference)); id != ids.end())
      text.Set(*reference, w::FtnEdnRef::id, id->second);
}

void WriteNotes(StoryContext& all, opc::Part& main, const TextStory& text, StringRef relationship, XML::Name root,
                XML::Name reference) {
  opc::Part* part = main.Related(relationship);
  const Node* notes = part ? part->Content().Root().Child(root) : nullptr;
  if (!notes) return;
  std::vector<FilledNote> own;
  for (const FilledNote& note : text.GetNotes())
    if (note.reference->GetName() == reference) own.push_back(note);
  bool has_tags = false;
  // ReadNote enters the notes that it reads in `orders`. A part is thus also written when the data
  // have dropped every reference to its tagged notes.
  for (const Node* note = notes->First(); note; note = note->Next()) has_tags |= all.source.orders.contains(note);
  if (own.empty() && !has_tags) return;
  std::vector<const Node*> references;
  std::vector<int32_t> ids;
  // The body is written by now, so these are the references that are left, with their present ids.
  VisitNodes(main.Content().Root(), [&](const Node& node) {
    if (node.GetName() != reference) return;
    references.push_back(&node);
    ids.push_back(GetNoteId(node));
  });
  if (TextStory(all, *part).WriteNotes(*notes, own, ids)) CountNotes(main.Edit(), part->Edit(), references);
}

}  // namespace

void WriteFilled(const SourceTree& source, const WordDocument& document, RunInfo& info) {
  opc::Part& main = *document.file.main;
  StoryContext all{document, source, info, FreshIds(main), MadeLists(main)};
  if (source.has_tags) {
    TextStory text(all, main);
    text.WriteBody(document.GetBody());
    WriteNotes(all, main, text, "/footnotes", w::el::footnotes, w::el::footnoteReference);
    WriteNotes(all, main, text, "/endnotes", w::el::endnotes, w::el::endnoteReference);
  }
  // Not bound to `has_tags`, which speaks of the body: a header may have tags when the body has
  // none.
  for (const SourceTree::Running& running : source.running)
    TextStory(all, *running.part).WriteRunning(*running.part->Content().Root().First(), *running.content);
}

}  // namespace qox::OOXML
