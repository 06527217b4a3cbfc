/*
 * Moves form fields into the destination's form by full name. MergeResources goes first, because
 * it notes the font names that had to change and AddWidget applies them to text styles. AddWidget
 * then creates or joins a field for each widget and carries over what the widget inherited in the
 * source. MergeCalculationOrder comes last, since it looks up the fields by name in the
 * destination.
 */
#include "pdf/import/FormImport.h"

#include <cstring>

#include "base/text/KeyDeduplicator.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// Keys that AddWidget must not copy straight from the widget: the page is set anew, the field tree
// settles name, type and links, and values go through CarryInherited.
bool IsCarriedOtherwise(const char* key) {
  for (const char* other : {"P", "T", "Parent", "Kids", "V", "DV", "FT"})
    if (std::strcmp(key, other) == 0) return true;
  return false;
}

}  // namespace

// The field of this name; null when there is none.
Obj* FormImport::FindField(const UString& name) {
  UString remaining;
  Obj* found = m_fields.FindDeepest(name, remaining);
  // A remainder means that just the first parts of the name matched, as when "a.b" exists but
  // "a.b.c" was asked for.
  return found && remaining.Empty() ? found : nullptr;
}

Obj* FormImport::Copy(Obj& object) {
  Obj* copy = m_cloner.CloneObj(nullptr, object);
  // Until this runs the copy isn't filled in, so it must come before anyone reads the copy.
  m_cloner.FillCopies();
  return copy;
}

void FormImport::MergeResources() {
  if (!m_source_form) return;
  Obj* form = m_doc.GetAcroForm();
  if (!form) form = m_doc.GetRoot()->Put(N::AcroForm, m_doc.GetDocument().CreateIndirectDict()).Value();
  // The fields may have no appearance of their own yet, or an old one.
  const Obj* needs_looks = SDF::FindLive(m_source_form, "NeedAppearances");
  // Only ever switched on: a source without the flag doesn't clear the destination's.
  if (needs_looks && needs_looks->IsBool() && needs_looks->GetBool()) form->PutBool("NeedAppearances", true);
  const Obj* resources = SDF::FindDict(m_source_form, N::DR);
  if (!resources) return;
  Obj& merged = SDF::GetOrCreateDict(*form, N::DR);
  for (SDF::DictEntry category : resources->Entries()) {
    if (!category.value->IsDict()) continue;
    Obj& known = SDF::GetOrCreateDict(merged, *category.key);
    for (SDF::DictEntry entry : category.value->Entries()) {
      // A name counts as taken when it stands for something that is neither this entry's own clone
      // nor equal to it. Equal entries therefore share one name and are not copied again.
      const SimpleStringDeduplicator names([&](const std::string& name) {
        const Obj* other = known.FindObj(name);
        SDF::EqualityOptions options;
        return other && other != m_cloner.FindClone(*entry.value) && !other->IsEqualValue(entry.value, true, options);
      });
      const std::string name = names.Deduplicate(entry.key->c_str());
      if (!known.FindObj(name))
        if (Obj* copy = Copy(*entry.value)) known.Put(name, copy);
      // Fonts alone are noted, as RenameFonts is what reads this map.
      if (name != entry.key->c_str() && category.key->Text() == "Font") m_renamed_fonts[entry.key->c_str()] = name;
    }
  }
}

// A name in a text such as "/Helv 12 Tf 0 g" ends where another token begins.
std::string FormImport::RenameFonts(StringRef style) const {
  std::string text(style.View());
  for (size_t slash = text.find('/'); slash != std::string::npos; slash = text.find('/', slash + 1)) {
    // In "/Helv 12 Tf 0 g" the slash is at 0 and the end at 5, so "Helv" is looked up. If it
    // became "F2", the text turns into "/F2 12 Tf 0 g". A name that runs to the end of the text
    // ends at its size.
    const size_t end = std::min(text.find_first_of(" \t\r\n\f/[]()<>", slash + 1), text.size());
    const auto found = m_renamed_fonts.find(text.substr(slash + 1, end - slash - 1));
    if (found != m_renamed_fonts.end()) text.replace(slash + 1, end - slash - 1, found->second);
  }
  return text;
}

Obj* FormImport::AddWidget(Obj& widget, const Obj& copy, Page page) {
  const Field source_field = m_owners.Find(widget);
  Obj& source = *source_field.GetSDFObj();
  const UString name = source_field.GetName();
  const Field::Type type = source_field.GetType();
  // Must be looked up before Create below, after which the name may exist in any case.
  Obj* existing = FindField(name);
  const bool differs = existing && Field(existing).GetType() != type;

  bool joins_other;
  Obj* target = m_fields.Create(name, type, joins_other).GetSDFObj();
  target->Put(N::P, page.GetSDFObj());
  for (SDF::DictEntry entry : copy.Entries())
    if (!IsCarriedOtherwise(entry.key->c_str())) target->PutCopy(*entry.key, *entry.value);
  // A widget that joins a radio group under a name held by another type may need a state of its
  // own. This follows the loop above, which would otherwise overwrite the new AP with the old one.
  const Field group(target);
  if (differs && group.GetType() == Field::e_radio && !group.GetFlag(Field::e_toggle_to_off))
    if (SDF::ObjHolder appearance = RenameOnState(copy, *group.ResolveFieldDict().GetSDFObj()))
      target->Put(N::AP, std::move(appearance));

  // A widget without a T takes its flags from its parent. When a button joins a field of another
  // type, that field keeps its own flags.
  Obj* field = SDF::FindLive(&source, N::T) ? &source : SDF::FindDict(&source, N::Parent);
  if (!differs || (type != Field::e_check && type != Field::e_radio))
    CarryInherited(field && Field(field).IsValid() ? field : &source, target, N::Ff);
  if (type != Field::e_signature) CarryInherited(&source, target, N::V);  // a signature holds for its own file only
  for (SDF::Key key : {N::DV, N::Opt, N::MaxLen}) CarryInherited(&source, target, key);
  CarryTextStyle(&source, *target);
  return target;
}

void FormImport::CarryInherited(Obj* source, Obj* target, SDF::Key key) {
  Obj* value = acroforms::FindInheritableAttribute(source, key);
  if (!value) return;
  // Climbs to the nearest node with a T, erasing the key on the way so that no widget hides the
  // field's value, and puts the copy there. Some node at or above the target must have a T.
  for (; !target->FindObj(N::T); target = target->Get(N::Parent).Value()) target->Erase(key);
  if (Obj* copy = Copy(*value)) target->Put(key, copy);
}

// What a field doesn't say, the whole form may: the destination's says something else.
void FormImport::CarryTextStyle(Obj* source, Obj& target) {
  for (SDF::Key key : {N::DA, N::Q}) {
    Obj* node = source;
    const Obj* value = acroforms::FindInheritableAttribute(node, key);
    if (!value) value = SDF::FindLive(m_source_form, key);
    if (value && value->IsString())
      target.PutString(key, RenameFonts(SDF::BytesOf(*value)));
    else if (value && value->IsNumber())
      target.PutNumber(key, value->GetNumber());
  }
}

// Radio buttons tell each other apart by their states. Null when the widget's is new to the group.
SDF::ObjHolder FormImport::RenameOnState(const Obj& widget, const Obj& field) {
  const Obj* appearance = SDF::FindDict(&widget, N::AP);
  const char* on = FindOnState(&widget);
  if (!on) return nullptr;
  // The kids are counted only when a state is first met; afterwards the map keeps the number. If
  // one kid already has "On", the count goes to 1 and then 2, so this widget gets "On2" and the
  // next "On3". If none has, it stops at 1 and the state is kept.
  const auto [count, is_new] = m_on_states.try_emplace(on, 0);
  const Obj* kids = SDF::FindArray(&field, N::Kids);
  for (size_t i = 0; is_new && kids && i < kids->Size(); ++i) {
    const char* other = FindOnState(kids->GetAt(i));
    if (other && std::strcmp(on, other) == 0) ++count->second;
  }
  const std::string name = on + std::to_string(++count->second);
  if (count->second < 2) return nullptr;
  auto renamed = std::make_unique<SDF::Dict>();
  for (SDF::DictEntry entry : appearance->Entries()) renamed->PutCopy(*entry.key, *entry.value);
  // Replaces the N entry just copied with an empty dictionary, refilled below with the on state
  // under its new name and the other looks under their old ones.
  Obj* looks = renamed->PutDict(N::N);
  for (SDF::DictEntry look : appearance->FindObj(N::N)->Entries())
    looks->PutCopy(std::strcmp(look.key->c_str(), on) == 0 ? SDF::Key(name) : SDF::Key(*look.key), *look.value);
  return SDF::ObjHolder(renamed.release());
}

void FormImport::MergeCalculationOrder() {
  const Obj* order = SDF::FindArray(m_source_form, N::CO);
  Obj* form = m_doc.GetAcroForm();
  for (size_t i = 0; order && form && i < order->Size(); ++i) {
    Obj* field = FindField(Field(order->GetAt(i)).GetName());
    // Skips fields that didn't come along or have no calculation in the destination.
    if (!SDF::FindLive(SDF::FindDict(field, N::AA), N::C)) continue;
    Obj& merged = SDF::GetOrCreateArray(*form, N::CO);
    // Appends in the source's order, after what is there, and lists no field twice.
    if (merged.GetObjIndex(field) == SIZE_MAX) merged.PushBack(field);
  }
}

}  // namespace qox::PDF
