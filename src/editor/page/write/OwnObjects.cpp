/*
 * Gathers the content streams and resources of pages that get written anew, and frees those that
 * are out of use at the end. Add has to run while the page still has its old content. Finish lets
 * the copied forms take over their marks, and then FreeUnused strikes out the streams that pages
 * still have and checks the other objects against a walk from the document's root.
 */
#include "editor/page/write/OwnObjects.h"

#include "editor/page/write/FormMarks.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/Visitors.h"
#include "tools/content/ContentWalk.h"

namespace qox::PDF::Editor {
namespace {

using SDF::N;
using SDF::Obj;

constexpr char kMark[] = "QoxEdited";

bool IsOwn(const Obj* stream) { return stream && stream->IsStream() && SDF::FindLive(stream, kMark); }

void ForEachContent(const Page& page, auto visit) {
  Obj* const contents = SDF::FindLive(page.GetSDFObj(), N::Contents);
  if (!contents) return;
  if (!contents->IsArray()) return visit(*contents);
  for (size_t i = 0; i < contents->Size(); ++i) visit(*contents->GetAt(i));
}

class Reached final : public SDF::ReferenceFollower {
public:
  explicit Reached(SDF::Indirect& start) { VisitIndirect(start); }
  bool Has(SDF::Indirect* object) const { return m_seen.contains(object); }

protected:
  bool Enter(SDF::Indirect& object) override { return m_seen.insert(&object).second; }

private:
  std::set<SDF::Indirect*> m_seen;
};

}  // namespace

void MarkOwn(Obj& stream) { stream.PutBool(kMark, true); }

void OwnObjects::Add(const Page& page) {
  bool is_own = false;
  ForEachContent(page, [&](Obj& stream) {
    is_own |= IsOwn(&stream);
    // A form that is also the content of a page may still be drawn.
    if (SDF::Indirect* const object = AsIndirect(&stream); object && !SDF::FindLive(&stream, N::Subtype))
      m_contents.insert(object);
  });
  if (is_own) AddResources(SDF::FindDict(page.GetSDFObj(), N::Resources));
}

void OwnObjects::AddResources(Obj* resources) {
  if (!resources) return;
  // Forms can lead back to resources already seen, so an indirect dictionary that is in the set
  // ends the recursion.
  if (SDF::Indirect* const object = AsIndirect(resources); object && !m_others.insert(object).second) return;
  for (const N category : {N::XObject, N::Pattern, N::ExtGState, N::Font, N::ColorSpace, N::Shading, N::Properties}) {
    Obj* const entries = SDF::FindDict(resources, category);
    if (!entries) continue;
    if (SDF::Indirect* const object = AsIndirect(entries)) m_others.insert(object);
    for (const SDF::DictEntry entry : entries->Entries()) {
      SDF::Indirect* const object = AsIndirect(entry.value);
      // Graphics states are dictionaries, which IsOwn refuses, so they are taken in whoever made
      // them; FreeUnused spares the ones that are still reached.
      if (!object || !(IsOwn(entry.value) || category == N::ExtGState) || !m_others.insert(object).second) continue;
      AddResources(SDF::FindDict(entry.value, N::Resources));
    }
  }
}

void OwnObjects::AddCopy(const Obj& form, Obj& copy) {
  MarkOwn(copy);
  m_copies.emplace_back(&form, &copy);
}

void OwnObjects::Finish(const PDFDoc& doc) {
  // The marks have to go first, as the form may be among what FreeUnused frees.
  for (const auto& [form, copy] : m_copies) MoveMarks(*form, *copy);
  FreeUnused(doc);
}

void OwnObjects::FreeUnused(const PDFDoc& doc) {
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page)
    ForEachContent(page.Current(), [this](Obj& stream) { m_contents.erase(AsIndirect(&stream)); });
  // What is left here isn't checked against other uses, which is why Add leaves out streams with a
  // Subtype.
  for (SDF::Indirect* const stream : m_contents) doc.GetDocument().FreeObj(*stream);
  if (m_others.empty()) return;
  const Reached reached(*doc.GetRoot()->GetIndirect());
  for (SDF::Indirect* const object : m_others)
    if (!reached.Has(object)) doc.GetDocument().FreeObj(*object);
}

}  // namespace qox::PDF::Editor
