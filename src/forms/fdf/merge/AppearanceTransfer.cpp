/*
 * Carries the action and the appearances of a field in the data to each widget of a field in the
 * document. FitForms walks the appearance dictionary and FitForm scales each stream into the
 * widget's box, all in a scratch document. The result replaces what the widget has only where the
 * two differ.
 */
#include "forms/fdf/merge/AppearanceTransfer.h"

#include "pdf/annot/AppearanceStream.h"
#include "pdf/content/FormXObj.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// Stands on the bottom of the box, as large as it fits within a margin. Null for one without an area.
Obj* FitForm(Obj& form, const Rect& box, SDF::Document& doc) {
  Rect source;
  if (!FormXObj(form).GetBBox(source)) return nullptr;
  source.Normalize();
  constexpr double kMargin = 1;
  const double width = source.x2 - source.x1, height = source.y2 - source.y1;
  // The box must start at the origin, as its far corner is taken for its size.
  const double room = std::abs(box.x2 - 2 * kMargin), room_above = std::abs(box.y2 - 2 * kMargin);
  if (width == 0 || height == 0) return nullptr;
  // The smaller ratio keeps the proportions: a form of 100 by 50 in a box of 52 by 22 has room for
  // 50 by 20, so the scale is min(0.5, 0.4) = 0.4.
  const double scale = std::min(room / width, room_above / height);
  ElementBuilder builder;
  ElementWriter writer;
  writer.Begin(doc);
  writer.WriteElement(builder.CreateGroupBegin());
  Element& clip = builder.CreateRect(kMargin, kMargin, room, room_above);
  clip.SetPathClip(true);
  writer.WriteElement(clip);
  Element& shown = builder.CreateForm(*SDF::ImportObj(doc, &form, true));
  // Taking off the scaled corner undoes an origin other than zero: with a scale of 0.4 and a
  // source.y1 of 10, the shift is 1 - 4 = -3, which puts the bottom edge at 4 - 3 = 1, the margin.
  shown.GetGState().SetTransform(
      {scale, 0, 0, scale, (room - width * scale) / 2 - scale * source.x1, kMargin - scale * source.y1});
  writer.WriteElement(shown);
  writer.WriteElement(builder.CreateGroupEnd());
  Obj& appearance = *writer.End();
  MakeForm(appearance, box);
  return &appearance;
}

// The kinds of appearances have one each, or one for each state.
void FitForms(Obj& source, const Rect& box, Obj& target, SDF::Key key, int depth = 0) {
  // The dictionary itself is at depth 0, the kinds at 1, the states at 2. Dictionaries at depth 2
  // are passed over, which also ends a cycle.
  constexpr int kStates = 2;
  if (source.IsStream()) {
    if (Obj* const appearance = FitForm(source, box, target.RequireDoc())) target.Put(key, appearance);
  } else if (source.IsDict() && depth < kStates) {
    Obj& appearances = *target.PutDict(key);
    for (const SDF::DictEntry entry : source.Entries())
      if (!entry.value->IsFree()) FitForms(*entry.value, box, appearances, *entry.key, depth + 1);
  }
}

}  // namespace

bool TakeActionAndAppearances(Field field, Obj& source) {
  Obj *const action = SDF::FindDict(&source, N::A), *const appearances = SDF::FindDict(&source, N::AP);
  if (!action && !appearances) return false;
  // Forms are fitted here first, so that those equal to the old ones leave no objects in the
  // target document.
  const auto scratch = MakeRef<SDF::Document>();
  const auto take = [](Obj& widget, N key, Obj& value) {
    const Obj* const old = SDF::FindLive(&widget, key);
    SDF::EqualityOptions options;
    if (old && old->IsEqualValue(&value, true, options)) return;
    widget.PutCopy(key, *SDF::ImportObj(widget.RequireDoc(), &value, true)->GetDirect());
  };
  for (Obj* const widget : field.GetWidgets()) {
    if (action) take(*widget, N::A, *action);
    if (!appearances) continue;
    const Rect rect = Annot(widget).GetRect();
    Obj& fitted = *scratch->CreateIndirectDict();
    FitForms(*appearances, {0, 0, rect.x2 - rect.x1, rect.y2 - rect.y1}, fitted, N::AP);
    if (Obj* const made = SDF::FindDict(&fitted, N::AP)) take(*widget, N::AP, *made);
  }
  // Tells of appearances only: an action alone is taken over, but gives false.
  return appearances;
}

}  // namespace qox::PDF
