/*
 * Finds where FDF data describe known widgets and their fields otherwise than the document has
 * them, and takes over the differences. DescribeKnown describes the document's own widgets into a
 * scratch FDF document, so that both sides have the same form. ChangeWidget and ChangeField
 * restore both descriptions to dictionaries and copy or erase the entries that differ.
 * ChangeWidgets steps through the scratch entries and the list of widgets in parallel, which works
 * only while both have the same order.
 */
#include "forms/fdf/merge/WidgetChanges.h"

#include <span>
#include <unordered_map>

#include "forms/fdf/describe/FormDescriber.h"
#include "forms/fdf/describe/RestoredWidget.h"
#include "forms/fdf/extract/PageNumbers.h"
#include "forms/fdf/merge/AppearanceReferences.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// The entries that are compared: of widgets and fields, and of dictionaries that these have
using Keys = std::span<const char* const>;
// These lists bound what the comparison can touch: an entry that isn't named here stays as it is.
// DA is in the lists of widgets and of fields, as both may have one.
constexpr const char* kWidgetKeys[] = {"Rect", "F", "BS", "Q", "A", "DA", "Lock", "QoxCustomData"};
constexpr const char* kAppearanceKeys[] = {"R", "BC", "BG", "CA", "RC", "AC"};
constexpr const char* kWidgetEvents[] = {"E", "X", "D", "U", "Fo", "Bl", "PO", "PC", "PV", "PI"};
constexpr const char* kFieldKeys[] = {"Ff", "MaxLen", "TU", "DV", "Opt", "DA"};
constexpr const char* kFieldEvents[] = {"K", "F", "V", "C"};

// XML has one kind of line ends.
bool IsChanged(const Obj* old, const Obj* fresh) {
  // Strings are compared as the text that XML would hold, other objects by value. When one side is
  // missing they differ, when both are they don't.
  SDF::EqualityOptions options;
  if (old && fresh && old->IsString() && fresh->IsString()) return FDF::WriteText(*old) != FDF::WriteText(*fresh);
  return old && fresh ? !old->IsEqualValue(fresh, true, options) : old != fresh;
}

// Gives the owner the entries in which `old` and `fresh` differ. True when there were any.
bool TakeChanges(const Obj* old, const Obj* fresh, Keys keys, Obj& owner, const char* dict_key = nullptr) {
  bool has_changed = false;
  for (const char* const key : keys) {
    const Obj* const value = SDF::FindLive(fresh, key);
    if (!IsChanged(SDF::FindLive(old, key), value)) continue;
    has_changed = true;
    // The inner dictionary is made only once a difference is found, so an unchanged widget doesn't
    // get an empty /MK or /AA.
    Obj& target = dict_key ? SDF::GetOrCreateDict(owner, dict_key) : owner;
    if (value) {
      target.PutCopy(key, *value);
    } else {
      // An entry that the data lack is removed, not kept.
      target.Erase(key);
    }
  }
  return has_changed;
}
bool TakeChanges(const Obj& old, const Obj& fresh, Keys keys, Obj& owner, const char* dict_key) {
  return TakeChanges(SDF::FindDict(&old, dict_key), SDF::FindDict(&fresh, dict_key), keys, owner, dict_key);
}

// Entries for fields and for widgets stand in this one array, told apart by their /Type.
const Obj* FindData(const FDF::FDFDoc& fdf) { return SDF::FindArray(SDF::FindDict(fdf.FindFDF(), "PDFInfo"), "Data"); }

struct Described {
  Widget widget;
  const Obj* entry;  // what it is to be
};

// The widgets that are there, in the order in which they are described in the scratch document
std::vector<Described> DescribeKnown(const PDFDoc& doc, const Obj& fresh, const KnownAnnots& known,
                                     FDF::FDFDoc& scratch) {
  FDF::FormDescriber describer(scratch.GetFDF());
  WidgetsInOrder nameless(doc);
  std::vector<Described> widgets;
  for (size_t i = 0; i < fresh.Size(); ++i) {
    const Obj& entry = *fresh.GetAt(i);
    const Obj* const page = SDF::FindNumber(&entry, "Page");
    if (!SDF::HasName(&entry, N::Type, "Widget") || !page) continue;
    const UString name = SDF::FindText(&entry, N::NM);
    // A widget with a name is looked up by name and page. One without is taken as the next widget
    // of its field, so nameless entries must come in the order of the field's widgets.
    Obj* const annot =
        name.Empty() ? nameless.Next(SDF::FindText(&entry, "Field")) : known.Find(name.Body(), page->GetNumber());
    if (!annot || !Annot(annot).Is(Annot::e_widget)) continue;
    const Widget widget(annot);
    const Field field = widget.GetField();
    const bool is_same_field = field.GetName() == SDF::FindText(&entry, "Field");
    // The widget is left out if the data put it under another field name, if its field has no
    // type, or if the field is signed.
    if (!is_same_field || !field.FindAttribute(N::FT) || IsSigned(field)) continue;
    // This call and the next line belong together: one described widget for one element of the
    // list, or ChangeWidgets would compare the wrong pairs.
    describer.AddWidget(widget, field, static_cast<uint32_t>(page->GetNumber()), "", false);
    widgets.push_back({widget, &entry});
  }
  return widgets;
}

// Both descriptions are compared as what they stand for, which is the same for several of them.
bool ChangeWidget(const Obj& old, const Obj& fresh, Obj& widget, FDF::FDFDoc& scratch) {
  // The dictionaries are made in the scratch document, so comparing adds no objects to the real
  // one.
  Obj &before = *scratch.GetDocument().CreateIndirectDict(), &after = *scratch.GetDocument().CreateIndirectDict();
  FDF::RestoreWidget(old, nullptr, before);
  FDF::RestoreWidget(fresh, nullptr, after);
  bool has_changed = TakeChanges(&before, &after, kWidgetKeys, widget);
  has_changed |= TakeChanges(before, after, kAppearanceKeys, widget, "MK");
  has_changed |= TakeChanges(before, after, kWidgetEvents, widget, "AA");
  return has_changed;
}
bool ChangeField(const Obj& old, const Obj& fresh, Obj& field, FDF::FDFDoc& scratch) {
  Obj &before = *scratch.GetDocument().CreateIndirectDict(), &after = *scratch.GetDocument().CreateIndirectDict();
  FDF::RestoreField(old, before);
  FDF::RestoreField(fresh, after);
  const bool has_changed = TakeChanges(&before, &after, kFieldKeys, field);
  // The call stands before the || so that it runs also when has_changed is true already.
  return TakeChanges(before, after, kFieldEvents, field, "AA") || has_changed;
}

}  // namespace

FieldsByName FindDescribedFields(const FDF::FDFDoc& fdf) {
  FieldsByName fields;
  const Obj* const data = FindData(fdf);
  // try_emplace keeps the first entry when a name comes twice.
  for (size_t i = 0; data && i < data->Size(); ++i)
    if (SDF::HasName(data->GetAt(i), N::Type, "Field"))
      fields.try_emplace(SDF::FindText(data->GetAt(i), "Name").Body(), data->GetAt(i));
  return fields;
}

// The first call for a name looks up the widgets, later ones hand them out: with two widgets, the
// calls give the first, the second, then null. An unknown name is remembered with an empty list
// and not searched again.
Obj* WidgetsInOrder::Next(const UString& field) {
  const auto [known, is_new] = m_places.try_emplace(field.Body());
  Place& place = known->second;
  if (is_new)
    if (const Field found = FindField(m_doc.GetAcroForm(), field).Current().ResolveFieldDict(); found.IsValid())
      place.widgets = found.GetWidgets();
  return place.next < place.widgets.size() ? place.widgets[place.next++] : nullptr;
}

// A signature field without a value isn't signed yet and may be changed.
bool IsSigned(const Field& field) {
  return field.FindAttribute(N::FT) && field.GetType() == Field::e_signature && GetFieldValue(field);
}

void ChangeWidgets(const PDFDoc& doc, const FDF::FDFDoc& fdf, const KnownAnnots& known) {
  const Obj* const fresh = FindData(fdf);
  if (!fresh) return;
  FDF::FDFDoc scratch;
  const std::vector<Described> widgets = DescribeKnown(doc, *fresh, known, scratch);
  if (widgets.empty()) return;
  // Something has been described at this point, as the list of widgets isn't empty, so there is an
  // array to refer to.
  const Obj& old = *FindData(scratch);
  const FieldsByName fields = FindDescribedFields(fdf);
  auto next = widgets.begin();
  const Obj* old_field = nullptr;  // comes with its first widget
  for (size_t i = 0; i < old.Size(); ++i) {
    if (SDF::HasName(old.GetAt(i), N::Type, "Field")) {
      old_field = old.GetAt(i);
      continue;
    }
    // What isn't a field entry is a widget, and takes the next element of the list.
    const auto& [widget, entry] = *next++;
    const auto field = fields.find(SDF::FindText(entry, "Field").Body());
    bool has_changed = ChangeWidget(*old.GetAt(i), *entry, *widget.GetSDFObj(), scratch);
    // std::exchange clears old_field, so a field with three widgets is compared with one of them
    // and not three times.
    if (Obj* const node = widget.GetField().FindNamedNode(); old_field && field != fields.end() && node)
      has_changed |= ChangeField(*std::exchange(old_field, nullptr), *field->second, *node, scratch);
    if (!has_changed) continue;
    // Copied actions may speak of pages, so they are fitted to the document before the widget is
    // drawn.
    PointAtPages(doc, *widget.GetSDFObj());
    DrawAppearance(widget);
  }
}

}  // namespace qox::PDF
