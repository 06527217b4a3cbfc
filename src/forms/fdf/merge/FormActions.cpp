/*
 * Restores what a form has beyond its fields: triggers and viewports of pages, the action on
 * opening and the document's scripts. Each is put only where the document has none of its kind.
 */
#include "forms/fdf/merge/FormActions.h"

#include "forms/fdf/describe/ActionEntries.h"
#include "forms/fdf/extract/PageNumbers.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/NameTree.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

void RestorePages(const PDFDoc& doc, const Obj& entries) {
  for (size_t i = 0; i < entries.Size(); ++i) {
    const Obj* const number = SDF::FindNumber(entries.GetAt(i), "Number");
    // Counts from 1, unlike the page of an annotation in the data, so it goes to FindPage as it
    // is.
    const bool is_there = number && number->GetNumber() >= 1 && number->GetNumber() <= doc.GetPageCount();
    const Page page = is_there ? doc.FindPage(static_cast<uint32_t>(number->GetNumber())) : Page();
    if (!page.IsValid()) continue;
    Obj& dict = *page.GetSDFObj();
    const Obj* const actions = SDF::FindDict(entries.GetAt(i), "Actions");
    // A page with any triggers keeps just those; the two sets aren't mixed.
    if (actions && !SDF::FindLive(&dict, N::AA)) {
      FDF::RestoreTriggers(*actions, dict);
      PointAtPages(doc, dict);
    }
    Obj* const viewports = SDF::FindArray(entries.GetAt(i), "VP");
    if (viewports && !SDF::FindLive(&dict, "VP"))
      dict.PutCopy("VP", *SDF::ImportObj(doc.GetDocument(), viewports, true)->GetDirect());
  }
}

}  // namespace

void RestoreFormActions(const PDFDoc& doc, const FDF::FDFDoc& fdf) {
  const Obj* const info = SDF::FindDict(fdf.FindFDF(), "PDFInfo");
  if (const Obj* const pages = SDF::FindArray(info, "Pages")) RestorePages(doc, *pages);
  const Obj* const actions = SDF::FindDict(info, "GlobalActions");
  Obj& root = *doc.GetDocument().GetRoot();
  if (const Obj* const open = SDF::FindArray(actions, "Open"); open && !SDF::FindLive(&root, "OpenAction")) {
    // RestoreActions writes into an entry of a dictionary. A temporary one receives the action as
    // /A, from where it is copied to /OpenAction, and is then freed.
    Obj& owner = *doc.GetHandle()->CreateIndirectDict();
    FDF::RestoreActions(*open, owner, N::A);
    PointAtPages(doc, owner);
    if (const Obj* const action = SDF::FindDict(&owner, N::A)) root.PutCopy("OpenAction", *action);
    doc.GetDocument().FreeObj(*owner.GetIndirect());
  }
  const Obj* const scripts = SDF::FindArray(actions, "Init");
  // Scripts come in together or not at all: one existing tree keeps all of them out.
  if (!scripts || SDF::NameTree::Find(doc.GetDocument(), "JavaScript").IsValid()) return;
  SDF::NameTree tree = SDF::NameTree::Create(doc.GetDocument(), "JavaScript");
  for (size_t i = 0; i < scripts->Size(); ++i) {
    char name[32];  // they run in the order of their names
    // The zeros make the order of text that of numbers: "Script 000002" stands before "Script
    // 000010", while "Script 10" would stand before "Script 2".
    snprintf(name, sizeof name, "Script %06zu", i + 1);
    Obj& script = *doc.GetHandle()->CreateIndirectDict();
    script.PutName(N::S, "JavaScript");
    script.PutText(N::JS, SDF::FindText(scripts->GetAt(i), "JavaScript"));
    tree.Put(name, &script);
  }
}

}  // namespace qox::PDF
