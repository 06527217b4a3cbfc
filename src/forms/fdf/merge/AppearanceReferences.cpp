/*
 * Gives an annotation that came without an appearance one that its data refer to by object number.
 * FindAppearances goes through the references, finds each object in an opened file or in the
 * target document, and UseAppearance copies its stream or draws the page. For annotations of the
 * target document it also notes in the shared sources whether the referenced one still looks like
 * the incoming one.
 */
#include "forms/fdf/merge/AppearanceReferences.h"

#include "base/core/Exception.h"
#include "forms/fdf/appearances/PageAppearance.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

std::string GetText(const Obj& reference, const char* key) {
  const Obj* const value = SDF::FindLive(&reference, key);
  return !value              ? ""
         : value->IsName()   ? value->GetName()
         : value->IsString() ? value->GetAsPDFText().ConvertToUtf8()
                             : "";
}

// Null when there is no such object.
Obj* FindObject(const PDFDoc& doc, double number) {
  SDF::Document& impl = doc.GetDocument();
  // Tested as a double before the cast, which is undefined for values out of range; NaN fails here
  // as well. With a table of 10 entries, 1 to 9 pass, and 9.5 becomes 9.
  if (!(number >= 1 && number < static_cast<double>(impl.xref.GetSize()))) return nullptr;
  Obj* const object = impl.GetObj(static_cast<uint32_t>(number));
  return object && !object->IsFree() && object->IsDict() ? object : nullptr;
}

void UseAppearance(const Obj& reference, Obj& source, Annot annot) {
  const std::string shown = GetText(reference, "AnnotState"), name = GetText(reference, "AppearanceState");
  // Any other text, or none, means the normal appearance.
  const Annot::State state = shown == "Down"       ? Annot::e_down
                             : shown == "Rollover" ? Annot::e_rollover
                                                   : Annot::e_normal;
  const char* const state_name = name.empty() ? nullptr : name.c_str();
  if (SDF::HasName(&source, N::Type, N::Page)) return FDF::ShowPage(Page(&source), annot, state, state_name);
  Obj* appearance = SDF::FindDict(&source, N::AP) ? Annot(&source).GetAppearance(state, state_name) : nullptr;
  if (!appearance || appearance->IsFree() || !appearance->IsStream()) return;
  // An object can't refer into another document, so the stream has to be imported first.
  if (appearance->GetDoc() != annot.GetSDFObj()->GetDoc())
    appearance = SDF::ImportObj(annot.GetSDFObj()->RequireDoc(), appearance, true);
  annot.SetAppearance(*appearance, state, state_name);
}

}  // namespace

void DrawAppearance(Annot annot, const RefreshOptions& options) try {
  RefreshAppearance(annot, options);
} catch (const Common::Exception&) {
}

bool HaveSamePlace(Annot a, Annot b) {
  const Rect rect = a.GetRect(), other = b.GetRect();
  // Rounded decimals still match: 100.004 is near 100, 100.01 isn't.
  const auto is_near = [](double x, double y) { return std::abs(x - y) < 0.006; };
  return is_near(rect.x1, other.x1) && is_near(rect.y1, other.y1) && is_near(rect.x2, other.x2) &&
         is_near(rect.y2, other.y2);
}

bool LookAlike(const Obj& a, const Obj& b) {
  const Annot first(const_cast<Obj*>(&a)), second(const_cast<Obj*>(&b));
  return first.GetType() == second.GetType() && HaveSamePlace(first, second) &&
         SDF::FindText(&a, N::Contents) == SDF::FindText(&b, N::Contents);
}

void FindAppearances(const PDFDoc& doc, const Obj& source, Obj& annot, uint32_t index, AppearanceSources& sources) {
  const Obj* const references = SDF::FindArray(&source, "Aprefs");
  // Tested once before the loop, so that several references can each supply an appearance for
  // another state.
  if (!references || SDF::FindDict(&annot, N::AP)) return;
  for (size_t i = 0; i < references->Size(); ++i) {
    const Obj& reference = *references->GetAt(i);
    const Obj* const number = SDF::FindNumber(&reference, "ObjNum");
    if (!number) continue;
    if (const std::string file = GetText(reference, "FileName"); !file.empty()) {
      const auto other = sources.documents.find(UString(StringRef(file)).Body());
      // A file that isn't among the opened ones ends this reference: its number means nothing in
      // the target document.
      Obj* const found = other == sources.documents.end() ? nullptr : FindObject(other->second, number->GetNumber());
      if (found) UseAppearance(reference, *found, Annot(&annot));
      continue;
    }
    Obj* const found = FindObject(doc, number->GetNumber());
    const Obj* const generation = SDF::FindNumber(&reference, "GenNum");
    // Object numbers are used again with a higher generation, so both must agree. References into
    // other files aren't held to this.
    if (!found || found == &annot || !generation || generation->GetNumber() != found->GetGenNum()) continue;
    if (!SDF::FindDict(found, N::AP)) continue;
    if (LookAlike(source, *found)) {
      // The change is noted even if the referenced annotation turns out to have no stream for the
      // state.
      sources.changes.push_back({found->GetObjNum(), annot.GetObjNum(), annot.GetGenNum(), index, false});
      UseAppearance(reference, *found, Annot(&annot));
    } else {
      // Nothing is borrowed here. The zeros and UINT32_MAX stand for no annotation and no index.
      sources.changes.push_back({found->GetObjNum(), 0, 0, UINT32_MAX, true});
    }
  }
}

}  // namespace qox::PDF
