// Commands for annotations that lie anywhere on a page.
#include <algorithm>
#include <cmath>

#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/notes/DictionaryXML.h"
#include "editor/commands/notes/NoteCommands.h"
#include "pdf/annot/Annot.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

uint32_t GetPageNum(CommandRun& run, StringRef text) {
  int32_t page = 1;
  // No text means the first page. Text that isn't a number becomes 0 and so fails below with the
  // numbers out of range.
  if (!text.empty() && !text.Trim(" ").ParseInt32(&page)) page = 0;
  // The test for less than 1 comes first, so that no negative number is cast to a huge unsigned
  // one.
  if (page < 1 || static_cast<uint32_t>(page) > run.document.Get().GetPageCount())
    FailEdit(EditCode::out_of_range, "ipDocGetPage: pageNum (%d)", page);
  return static_cast<uint32_t>(page);
}

// None: it has no place on its page.
std::optional<Rect> FindRect(const SDF::Obj& dictionary) {
  SDF::Obj* const numbers = SDF::FindArray(&dictionary, "Rect");
  if (!numbers || numbers->Size() != 4) return {};
  // One entry of another type is enough to refuse the whole array, before RectArray reads it as
  // numbers.
  for (size_t i = 0; i < 4; ++i)
    if (!numbers->GetAt(i)->IsNumber()) return {};
  return SDF::RectArray(numbers);
}

struct NewAnnot {
  uint32_t page;
  SDF::ObjHolder entries;
  Rect rect;
};

void Add(CommandRun& run, const NewAnnot& wanted) {
  const Annot annot = Annot::Create(run.document.Get().GetDocument(), Annot::e_unknown, wanted.rect);
  // The annotation begins with no kind of its own; "Subtype" and the rest come from the caller's
  // entries. "Type" stays as Create made it, whatever the caller wrote.
  for (const SDF::DictEntry entry : wanted.entries->Entries())
    if (!entry.key->IsName("Type")) annot.GetSDFObj()->PutCopy(*entry.key, *entry.value);
  run.document.GetSession().AddAnnot(wanted.page, *annot.GetSDFObj());
  AddEdges(run.answer.append_child("Redraw"), wanted.rect);
}

bool IsSame(const Rect& a, const Rect& b) {
  // Edges come as decimal text and needn't match to the last digit: 100.0004 is the same as 100,
  // 100.001 isn't. All four have to agree.
  constexpr double kTolerance = 0.0005;
  return std::abs(a.x1 - b.x1) < kTolerance && std::abs(a.y1 - b.y1) < kTolerance &&
         std::abs(a.x2 - b.x2) < kTolerance && std::abs(a.y2 - b.y2) < kTolerance;
}

}  // namespace

void AddAnnotDicts(CommandRun& run) {
  // All annotations are read before the first is added, so a wrong page number or value in a later
  // one fails while the document is still unchanged.
  std::vector<NewAnnot> annots;
  for (const pugi::xml_node node : run.command.children("Annot")) {
    NewAnnot annot{GetPageNum(run, node.attribute("PageNum").value()), SDF::ObjHolder(new SDF::Dict), {}};
    ReadEntries(run, node, *annot.entries);
    const std::optional<Rect> rect = FindRect(*annot.entries);
    // One without a usable rectangle is passed over silently, and the others are still added.
    if (!rect) continue;
    annot.rect = *rect;
    annots.push_back(std::move(annot));
  }
  for (const NewAnnot& annot : annots) Add(run, annot);
}

void DeleteHyperlink(CommandRun& run) {
  const uint32_t page = GetPageNum(run, GetText(run.command.child("PageNum")));
  const Rect wanted = GetRect(run, run.command, true);
  EditSession& session = run.document.GetSession();
  const std::vector<SDF::Obj*> annots = session.ListAnnots(page);
  // Searched from the end: of several links with the same edges the last in the page's list goes,
  // and only that one.
  const auto found = std::find_if(annots.rbegin(), annots.rend(), [&](SDF::Obj* annot) {
    return Annot(annot).Is(Annot::e_link) && IsSame(Annot(annot).GetRect(), wanted);
  });
  // A link that isn't there is a warning and no failure; the area to redraw is answered in both
  // cases.
  if (found == annots.rend())
    run.Warn(EditCode::missing_arguments, "Hyperlink not found");
  else
    session.RemoveAnnot(page, **found);
  AddEdges(run.answer.append_child("Redraw"), wanted);
}

}  // namespace qox::PDF::Editor
