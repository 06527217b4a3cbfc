#include "signing/changes/ChangeRules.h"

#include <algorithm>
#include <cmath>

#include "pdf/annot/Annot.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "signing/changes/NewNames.h"
#include "signing/changes/NewStructure.h"
#include "signing/changes/Roles.h"
#include "signing/changes/StoredAppearances.h"
#include "signing/changes/UnseenFields.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

using Verdict = ChangeRules::Verdict;

Verdict Refuse(const char* check, DisallowedChange::Type type = DisallowedChange::e_other) {
  return ChangeRules::Refusal{type, check};
}
Verdict AllowIf(bool is_allowed, const char* check) { return is_allowed ? std::nullopt : Refuse(check); }

Annot AnnotOf(const Obj* dict) { return Annot(const_cast<Obj*>(dict)); }

// The node of the form that a widget shows, or a field itself.
Field FieldOf(const Obj* dict) { return Field(const_cast<Obj*>(dict)); }
bool IsSignatureField(const Field& field) {
  const Obj* const type = field.FindAttribute(N::FT);
  return type && type->IsName("Sig");
}
// Null when the field isn't signed.
const Obj* FindSignature(const Field& field) {
  const Obj* const signature =
      IsSignatureField(field) ? SDF::FindDict(field.ResolveFieldDict().GetSDFObj(), N::V) : nullptr;
  return SDF::FindLive(signature, N::Contents) ? signature : nullptr;
}

uint32_t ToFlags(const Obj* value) {
  return value && value->IsNumber() && value->GetNumber() > 0 ? static_cast<uint32_t>(value->GetNumber()) : 0;
}

bool IsOneOf(const std::string& key, std::initializer_list<const char*> keys) {
  return std::ranges::find(keys, key) != keys.end();
}

// Whoever fills a field changes these entries. /AS chooses the appearance of a check box, /I are the numbers of the
// options, /TI is the first one shown.
bool IsFilledIn(const std::string& key) { return IsOneOf(key, {"V", "AP", "AS", "DA", "I", "M", "RV", "TI"}); }

// In a field that was there. Other entries could turn it into a note that covers the page.
bool IsWrittenByStamps(const ChangeRecord& change) {
  return change.kind == ChangeKind::rewritten || IsFilledIn(change.key) ||
         IsOneOf(change.key, {"Type", "MK", "Lock", "SV"});
}

// Buttons that are pushed have none.
const Obj* FindValue(const Field& field) {
  if (IsSignatureField(field)) return FindSignature(field);
  const Obj* const type = field.FindAttribute(N::FT);
  if (type && type->IsName("Btn") && field.GetFlag(Field::e_pushbutton_flag)) return nullptr;
  const Obj* const value = field.FindAttribute(N::V);
  return value && !value->IsNull() ? value : nullptr;
}

bool HasNewValue(const Field& field, const Field& signed_field) {
  if (!signed_field.IsValid()) return false;
  const Obj* const now = FindValue(field);
  const Obj* const then = FindValue(signed_field);
  if (!now || !then) return now != then;
  SDF::EqualityOptions exactly;
  return !now->IsEqualValue(then, true, exactly);
}

// Gray may have become red, green and blue, all rounded.
bool IsSameColor(const Obj* now, const Obj* then) {
  const size_t count = now && now->IsArray() ? now->Size() : 0, old_count = then && then->IsArray() ? then->Size() : 0;
  if (count != old_count && !(count == 3 && old_count == 1)) return false;
  for (size_t i = 0; i < count; ++i) {
    const Obj &value = *now->GetAt(i), &old_value = *then->GetAt(old_count == 1 ? 0 : i);
    if (!value.IsNumber() || !old_value.IsNumber() || std::abs(value.GetNumber() - old_value.GetNumber()) > 0.00501)
      return false;
  }
  return true;
}

// Some viewers describe the frame of a field anew when it is filled. They leave out which mark a check box has, as its
// appearances show it. In other fields that entry is a text.
bool HasSameFrame(const Obj* now, const Obj* then, bool has_marks) {
  if (!now || !then || !now->IsDict() || !then->IsDict()) return false;
  const auto is_same = [&](const std::string& key) {
    const Obj* const value = SDF::FindLive(now, key.c_str());
    const Obj* const old_value = SDF::FindLive(then, key.c_str());
    if (key == "BC" || key == "BG") return IsSameColor(value, old_value);
    if (key == "R" && !value) return !old_value || (old_value->IsNumber() && old_value->GetNumber() == 0);
    SDF::EqualityOptions exactly;
    exactly.is_exact = true;
    return value && old_value ? value->IsEqualValue(old_value, true, exactly)
                              : value == old_value || (!value && key == "CA" && has_marks);
  };
  for (const Obj* const dict : {now, then})
    for (const SDF::DictEntry entry : dict->Entries())
      if (!is_same(entry.key->Text().ToStdString())) return false;
  return true;
}

// Signing locks fields, the signed one among them, and has that printed. So these flags may come, but none may go.
bool IsAllowedInField(const ChangeRecord& change) {
  constexpr uint32_t kReadOnly = 1, kPrinted = 4, kLockedAnnotation = 128;
  const uint32_t may_come = change.key == "Ff" ? kReadOnly : change.key == "F" ? kPrinted | kLockedAnnotation : 0;
  if (!may_come) return IsOneOf(change.key, {"Lock", "P", "Popup"});
  const uint32_t now = ToFlags(change.new_value), then = ToFlags(change.old_value);
  return (now & then) == then && (now | may_come) == (then | may_come);
}

// The first part of an identifier, of which the key of an encrypted document is made.
bool HasSameOrigin(const Obj* id, const Obj* old_id) {
  if (!id || !old_id || !id->IsArray() || !old_id->IsArray() || !id->Size() || !old_id->Size()) return false;
  SDF::EqualityOptions exactly;
  exactly.is_exact = true;
  return id->GetAt(0)->IsEqualValue(old_id->GetAt(0), true, exactly);
}

// A document for print shows inks that are printed over each other.
bool IsForPrint(const std::string& key) { return key.starts_with("GTS_PDFX"); }
bool IsInfoForPrint(const Obj* info) {
  if (!info || !info->IsDict()) return false;
  for (const SDF::DictEntry entry : info->Entries())
    if (IsForPrint(entry.key->Text().ToStdString())) return true;
  return false;
}

// Viewers draw the fields anew where this is set.
bool IsRedrawn(const Obj* value) { return value && value->IsBool() && value->GetBool(); }

// Whether the page got what it had from above. Resources are compared there, so they must be the same object.
bool HasInherited(const ChangeRecord& change) {
  const Obj* const inherited = Page(const_cast<Obj*>(change.old_container)).FindInheritedAttribute(change.key);
  if (!inherited) return change.key == "Rotate" && change.new_value->IsNumber() && change.new_value->GetNumber() == 0;
  if (change.key == "Resources")
    return inherited->IsIndirect() && change.new_value->IsIndirect() &&
           inherited->GetObjNum() == change.new_value->GetObjNum();
  SDF::EqualityOptions options;
  options.is_exact = !change.key.ends_with("Box");
  options.tolerance = 0.00015;
  return change.new_value->GetDirect()->IsEqualValue(inherited->GetDirect(), true, options);
}

}  // namespace

Verdict ChangeRules::Judge(const ChangeRecord& change) const {
  const auto unless = [&](bool is_allowed, const char* check) {
    return AllowIf(is_allowed || change.kind == ChangeKind::rewritten, check);
  };
  if (level == e_no_changes_allowed && !IsAllowedIfNothingMayChange(change)) return Refuse("nothing may change");
  if (change.kind == ChangeKind::wrapped)
    return AllowIf(change.role == Role::structure_kids && change.old_value->IsDict(), "only the structure gets lists");
  if ((change.role == Role::annotation || change.role == Role::field) && change.key == "AP" && change.new_value &&
      change.old_value && NewNames::ShowSame(*change.new_value, *change.old_value))
    return std::nullopt;
  const bool is_addition = change.kind == ChangeKind::added;
  const bool may_annotate = level >= e_annotating_formfilling_signing_allowed;
  switch (change.role) {
    case Role::annotation:
      return JudgeAnnotation(change);
    case Role::annots_array:
    case Role::fields_array:
      return JudgeList(change);
    case Role::field:
      return JudgeField(change);
    case Role::form:
      return unless(IsAllowedInForm(change), "the form draws its fields as before");
    case Role::page:
      return unless(IsAllowedInPage(change), "a page may get annotations only");
    case Role::catalog:
      return unless(IsAllowedInCatalog(change), "what the catalog may get");
    case Role::trailer:
      return unless(IsAllowedInTrailer(change), "what a trailer may say anew");
    case Role::info:
      return unless(!IsForPrint(change.key), "no document turns into one for print");
    case Role::permissions:  // rights that certain readers had go with the first change
      return unless(change.key == "UR3" && change.kind == ChangeKind::removed, "only usage rights go");
    case Role::metadata:
    case Role::security_store:  // evidence alters nothing that the signer saw
    case Role::certificates:
    case Role::ocsp_responses:
    case Role::crls:
    case Role::vri:
    case Role::vri_entry:
      return std::nullopt;
    case Role::resources:
      return unless((change.key == "Font" || (change.key == "XObject" && may_annotate)) &&
                        new_names.AreUnused(*change.container, change.old_container, change.key),
                    "nothing signed uses what resources get");
    case Role::structure_root:
      if (may_annotate && is_addition && IsOneOf(change.key, {"K", "ParentTree", "ParentTreeNextKey", "RoleMap"}) &&
          HoldsNewSignaturesOnly(current, signed_revision))
        return std::nullopt;
      [[fallthrough]];
    case Role::structure_element:
      return unless(change.key == "ParentTreeNextKey" && may_annotate && change.new_value && change.old_value &&
                        change.new_value->IsNumber() && change.old_value->IsNumber() &&
                        change.new_value->GetNumber() > change.old_value->GetNumber(),
                    "the structure gets annotations only");
    case Role::structure_kids:
      return unless(IsAllowedInStructure(change), "the structure gets annotations only");
    case Role::parent_numbers:
      return unless((is_addition && may_annotate && change.new_value->IsNumber()) || IsAllowedInStructure(change),
                    "the structure gets annotations only");
    default:
      return unless(false, "nothing may change here");
  }
}

// What every save writes.
bool ChangeRules::IsAllowedIfNothingMayChange(const ChangeRecord& change) const {
  const bool is_addition = change.kind == ChangeKind::added, is_judged = change.kind == ChangeKind::judged;
  switch (change.role) {
    case Role::info:
    case Role::metadata:
      return is_judged;
    case Role::trailer:
      return (change.key == "Info" && is_addition) || (change.key == kStreamData && is_judged);
    case Role::catalog:
      return change.key == "Metadata" && is_addition && !is_strict;
    default:
      return false;
  }
}

Verdict ChangeRules::JudgeAnnotation(const ChangeRecord& change) const {
  const bool is_widget =
      AnnotOf(change.container).Is(Annot::e_widget) || AnnotOf(change.old_container).Is(Annot::e_widget);
  if (is_widget && IsSignatureField(FieldOf(change.container))) return JudgeField(change);
  const bool is_rewritten = change.kind == ChangeKind::rewritten;
  if (level >= e_annotating_formfilling_signing_allowed || (is_rewritten && !is_widget))
    return is_widget ? JudgeField(change) : std::nullopt;
  if (is_widget && (IsFilledIn(change.key) || IsOneOf(change.key, {"Type", "DR", "MK"}) || is_rewritten))
    return JudgeField(change);
  return Refuse("no annotations", DisallowedChange::e_annotation_created_updated_or_deleted);
}

// Annotations and fields that come and go.
Verdict ChangeRules::JudgeList(const ChangeRecord& change) const {
  if (change.kind == ChangeKind::rewritten) return std::nullopt;  // some programs store the list with each field
  const bool is_addition = change.kind == ChangeKind::added;
  if (level < e_annotating_formfilling_signing_allowed) {
    if (is_addition && IsUnseenSignatureField(*change.new_value)) return std::nullopt;
    return Refuse("no annotations, but for signatures that don't show",
                  DisallowedChange::e_annotation_created_updated_or_deleted);
  }
  if (change.kind == ChangeKind::reordered) return std::nullopt;
  // Nobody may exchange a field that the signer saw for another one. Fields for signatures are what signing needs.
  if (!is_addition && (change.kind != ChangeKind::removed || IsProtected(*change.old_value)))
    return Refuse("signed and locked fields stay");
  const Obj& item = is_addition ? *change.new_value : *change.old_value;
  const bool is_field = change.role == Role::fields_array || AnnotOf(&item).Is(Annot::e_widget);
  return AllowIf(!is_field || HoldsSignaturesOnly(item), "only fields for signatures come and go");
}

// Whether this field, or one below it, is locked or signed.
bool ChangeRules::IsProtected(const Obj& top) const {
  return std::ranges::any_of(ListNodes(top), [this](const Obj* node) {
    const Field field = FieldOf(node);
    return node->IsDict() && field.FindAttribute(N::FT) && (FindSignature(field) || IsLocked(field.GetName()));
  });
}

bool ChangeRules::IsLocked(const UString& name) const {
  return std::ranges::binary_search(locked_fields, name, [](const UString& a, const UString& b) { return a < b; });
}

Verdict ChangeRules::JudgeField(const ChangeRecord& change) const {
  const Field field = FieldOf(change.container);
  // A field that is stored inside another object has no number of its own.
  Obj* const signed_node = change.container->IsIndirect() ? signed_revision.GetObj(change.container->GetObjNum())
                                                          : const_cast<Obj*>(change.old_container);
  const Field signed_field(signed_node);
  const bool was_signed = signed_field.IsValid() && FindSignature(signed_field);
  const Obj* const signature = FindSignature(field);
  // A time stamp may fill an empty field, but nothing else may turn into one: its appearance would replace what was
  // signed.
  const bool had_kids = SDF::FindArray(signed_node, N::Kids);
  const bool may_stamp = signed_field.IsValid() ? IsSignatureField(signed_field) : !had_kids;
  if (may_stamp && !was_signed && IsWrittenByStamps(change) && SDF::HasName(signature, N::SubFilter, "ETSI.RFC3161"))
    return std::nullopt;
  if (signed_field.IsValid() && IsLocked(signed_field.GetName()))
    return Refuse("the field is locked", DisallowedChange::e_form_filled);
  if (change.kind == ChangeKind::rewritten) return std::nullopt;
  if (was_signed && IsFilledIn(change.key)) return Refuse("the field is signed");
  return JudgeFreeField(change, signed_field);
}

Verdict ChangeRules::JudgeFreeField(const ChangeRecord& change, const Field& signed_field) const {
  if (change.key == "V") {
    // Fields below it may have their value from here.
    const bool has_fields_below = SDF::FindArray(signed_field.GetSDFObj(), N::Kids);
    if (has_fields_below && IsProtected(*signed_field.GetSDFObj()))
      return Refuse("a field below it is locked", DisallowedChange::e_form_filled);
    return std::nullopt;
  }
  // What a field shows is its value. Another look for the same value would say what the signer never saw.
  if (IsFilledIn(change.key))
    return AllowIf(HasNewValue(FieldOf(change.container), signed_field), "another look comes with another value");
  if (change.key == "Type")
    return AllowIf(change.kind == ChangeKind::added && change.new_value->IsName("Annot"), "it stays an annotation");
  if (change.key == "MK") {
    const Field field = FieldOf(change.container);
    const Obj* const type = field.FindAttribute(N::FT);
    const bool has_marks = type && type->IsName("Btn") && !field.GetFlag(Field::e_pushbutton_flag);
    return AllowIf(HasSameFrame(change.new_value, change.old_value, has_marks), "the frame stays");
  }
  if (change.key == "DR")
    return AllowIf(change.new_value && change.old_value && new_names.AreUnused(*change.new_value, change.old_value),
                   "nothing signed uses the new fonts");
  return AllowIf(change.kind == ChangeKind::judged && IsAllowedInField(change), "a field is filled and locked only");
}

bool ChangeRules::IsAllowedInPage(const ChangeRecord& change) const {
  const bool may_annotate = level >= e_annotating_formfilling_signing_allowed;
  if (change.key == "Annots" && change.kind == ChangeKind::added) {
    const Obj& notes = *change.new_value;
    bool are_unseen = notes.IsArray();
    for (size_t i = 0; are_unseen && i < notes.Size(); ++i) are_unseen = IsUnseenSignatureField(*notes.GetAt(i));
    return may_annotate || are_unseen;
  }
  if (change.kind == ChangeKind::added && IsOneOf(change.key, {"StructParents", "Tabs"}))
    return may_annotate && HoldsNewSignaturesOnly(current, signed_revision);
  return change.new_value && !change.old_value && IsInheritedKey(Role::page, change.key) && HasInherited(change);
}

bool ChangeRules::IsAllowedInForm(const ChangeRecord& change) const {
  if (change.key == "NeedAppearances")
    return !IsRedrawn(change.new_value) && (!IsRedrawn(change.old_value) || DoAppearancesShowValues(signed_revision));
  if (change.kind != ChangeKind::judged) return false;
  // Viewers may draw fields anew, by these rules and with these fonts.
  if (change.key == "DA") return !change.old_value && !new_names.DoFieldsLackDefault();
  if (change.key == "DR") return change.new_value && new_names.AreUnused(*change.new_value, change.old_value);
  if (is_strict || !change.new_value || change.key != "SigFlags") return false;
  constexpr uint32_t kHasFields = 1, kIsSigned = 2;
  const uint32_t flags = ToFlags(change.new_value);
  uint32_t possible = DigitalSignatureFieldIterator(current).AtEnd() ? 0 : kHasFields;
  if (!ListSignedFields(current).empty()) possible |= kIsSigned;
  return flags >= 1 && flags <= 3 && (flags & ~possible) == 0;
}

bool ChangeRules::IsAllowedInCatalog(const ChangeRecord& change) const {
  const bool is_addition = change.kind == ChangeKind::added;
  if (IsOneOf(change.key, {"DSS", "Extensions", "Version"})) return true;
  if (change.key == "Metadata") return is_addition || !is_strict;
  if (change.key == "Lang") return is_addition;
  return change.key == "Names" && is_addition && level >= e_annotating_formfilling_signing_allowed &&
         !SDF::FindLive(change.new_value, "JavaScript");
}

bool ChangeRules::IsAllowedInTrailer(const ChangeRecord& change) const {
  // Objects beyond the size count as missing, so it may only grow.
  if (change.key == "Size")
    return change.new_value && change.old_value && ToFlags(change.new_value) >= ToFlags(change.old_value);
  // How the table of objects is stored says nothing about the objects.
  if (change.key == "ID" && signed_revision.crypt.loaded) return HasSameOrigin(change.new_value, change.old_value);
  if (IsOneOf(change.key, {"Prev", "ID", "DecodeParms", "Length", "W", "Index", "Type", "Filter", "XRefStm"}))
    return true;
  if (change.key == "Info") return !is_strict && !IsInfoForPrint(change.new_value) && !IsInfoForPrint(change.old_value);
  return change.key == kStreamData && change.kind == ChangeKind::judged;
}

// The place of a new annotation in the structure.
bool ChangeRules::IsAllowedInStructure(const ChangeRecord& change) const {
  if (change.kind != ChangeKind::added || level < e_annotating_formfilling_signing_allowed) return false;
  const Obj* const object = SDF::FindDict(SDF::FindDict(change.new_value, "K"), "Obj");
  return object && AnnotOf(object).GetType() != Annot::e_unknown;
}

}  // namespace qox::PDF
