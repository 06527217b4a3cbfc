/*
 * Judges a single difference between a signed revision and the current document against what the
 * signature permits. Judge returns nothing for a tolerated change and otherwise the type of the
 * violation. It first applies the gate for the strictest level, then picks a check by the role of
 * the object that holds the change; annotations and fields share the field rules. The checks read
 * the level, the strictness, the sorted locked names and both revisions, and modify none of them.
 */
#include "forms/signing/changes/ChangeRules.h"

#include <algorithm>

#include "pdf/annot/Annot.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr auto kOther = DisallowedChange::e_other;

// The cast only satisfies a constructor that takes a mutable object; the callers here just read.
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
  // A signature dictionary without live Contents counts as unsigned, so a prepared but unfilled
  // field can still be signed.
  return SDF::FindLive(signature, N::Contents) ? signature : nullptr;
}

// A missing, non-numeric, zero or negative value gives 0, which keeps negative numbers away from
// the cast to an unsigned type.
uint32_t ToFlags(const Obj* value) {
  return value && value->IsNumber() && value->GetNumber() > 0 ? static_cast<uint32_t>(value->GetNumber()) : 0;
}

bool IsOneOf(const std::string& key, std::initializer_list<const char*> keys) {
  return std::ranges::find(keys, key) != keys.end();
}

}  // namespace

std::optional<DisallowedChange::Type> ChangeRules::Judge(const ChangeRecord& change) const {
  // Rewritten entries pass whatever the check says, so the checks called through this needn't know
  // that kind. At e_no_changes_allowed they never get here, as the gate below refuses them first.
  const auto unless = [&](bool is_allowed) -> Verdict {
    if (is_allowed || change.kind == ChangeKind::rewritten) return std::nullopt;
    return kOther;
  };
  // The gate can only refuse. What gets through still has to pass the check for its role.
  if (level == e_no_changes_allowed && !IsAllowedIfNothingMayChange(change)) return kOther;
  // Handled before the switch, so that the checks for the roles never meet this kind.
  if (change.kind == ChangeKind::wrapped)
    return unless(change.role == Role::structure_kids && change.old_value->IsDict());
  const bool is_addition = change.kind == ChangeKind::added;
  // Levels are compared by their order: a higher one permits more.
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
      return unless(IsAllowedInForm(change));
    case Role::page:
      return unless(may_annotate && change.key == "Annots" && is_addition);
    case Role::catalog:
      return unless(IsAllowedInCatalog(change));
    case Role::trailer:
      return unless(IsAllowedInTrailer(change));
    case Role::metadata:
    case Role::info:
    case Role::security_store:  // evidence alters nothing that the signer saw
    case Role::certificates:
    case Role::ocsp_responses:
    case Role::crls:
    case Role::vri:
    case Role::vri_entry:
      return std::nullopt;
    case Role::structure_root:
    case Role::structure_element:
      // The next free key of the parent tree may only grow: 5 to 6 passes, while 6 to 6 or 6 to 5
      // would hand out a key again.
      return unless(change.key == "ParentTreeNextKey" && may_annotate && change.new_value && change.old_value &&
                    change.new_value->IsNumber() && change.old_value->IsNumber() &&
                    change.new_value->GetNumber() > change.old_value->GetNumber());
    case Role::structure_kids:
      return unless(IsAllowedInStructure(change));
    case Role::parent_numbers:
      // A number tree lists keys and values in turn, so a new entry is either a number or the
      // place of a new annotation.
      return unless((is_addition && may_annotate && change.new_value->IsNumber()) || IsAllowedInStructure(change));
    default:
      return unless(false);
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
      // An added Info gets past the gate here, yet IsAllowedInTrailer still refuses it when
      // is_strict.
      return (change.key == "Info" && is_addition) || (change.key == kStreamData && is_judged);
    case Role::catalog:
      return change.key == "Metadata" && is_addition && !is_strict;
    default:
      return false;
  }
}

ChangeRules::Verdict ChangeRules::JudgeAnnotation(const ChangeRecord& change) const {
  const bool is_widget = AnnotOf(change.container).Is(Annot::e_widget);
  // Signature fields go to the field rules before the level is looked at, since signing is
  // possible below the level that permits annotations.
  if (is_widget && IsSignatureField(FieldOf(change.container))) return JudgeField(change);
  if (level >= e_annotating_formfilling_signing_allowed) return is_widget ? JudgeField(change) : std::nullopt;
  // At the form filling level, other widgets may change only in their value and look. The rest is
  // reported as a changed annotation.
  if (is_widget && change.kind == ChangeKind::judged && IsOneOf(change.key, {"AP", "V"})) return JudgeField(change);
  return DisallowedChange::e_annotation_created_updated_or_deleted;
}

// Annotations and fields that come and go.
ChangeRules::Verdict ChangeRules::JudgeList(const ChangeRecord& change) const {
  // This comes before the test for rewritten entries, so below this level even those are refused.
  if (level < e_annotating_formfilling_signing_allowed)
    return DisallowedChange::e_annotation_created_updated_or_deleted;
  if (change.kind == ChangeKind::added || change.kind == ChangeKind::rewritten) return std::nullopt;
  // The kind is tested first because the old value is read only for a removal. Taking out a field
  // fails if it, or one below it, is signed or locked.
  if (change.kind != ChangeKind::removed || IsProtected(*change.old_value)) return kOther;
  return std::nullopt;
}

// Whether this field, or one below it, is locked or signed.
bool ChangeRules::IsProtected(const Obj& dict, int depth) const {
  constexpr int kMaxDepth = 100;
  // Kids nested this deep, or in a circle, count as protected: the search ends and the change is
  // refused.
  if (depth == kMaxDepth) return true;
  // A node without a field type may still group fields, so its Kids are searched. Without Kids
  // there is nothing to protect.
  if (!dict.IsDict() || !FieldOf(&dict).FindAttribute(N::FT)) {
    if (!SDF::FindArray(&dict, N::Kids)) return false;
  } else if (FindSignature(FieldOf(&dict)) || IsLocked(FieldOf(&dict).GetName())) {
    return true;
  }
  const Obj* const kids = SDF::FindArray(&dict, N::Kids);
  for (size_t i = 0; kids && i < kids->Size(); ++i)
    if (IsProtected(*kids->GetAt(i), depth + 1)) return true;
  return false;
}

bool ChangeRules::IsLocked(const UString& name) const {
  // The search needs locked_fields sorted by this same comparison; in another order, locked names
  // would be missed.
  return std::ranges::binary_search(locked_fields, name, [](const UString& a, const UString& b) { return a < b; });
}

ChangeRules::Verdict ChangeRules::JudgeField(const ChangeRecord& change) const {
  const Field field = FieldOf(change.container);
  // The object number leads to the same node as it was when signed. A field added later has no
  // valid counterpart there, which the tests below take into account.
  Obj* const signed_node = signed_revision.GetObj(change.container->GetObjNum());
  const Field signed_field(signed_node);
  const bool was_signed = signed_field.IsValid() && FindSignature(signed_field);
  const Obj* const signature = FindSignature(field);
  // A time stamp may fill an empty field, but nothing else may turn into one: its look would replace what was signed.
  const bool had_kids = SDF::FindArray(signed_node, N::Kids);
  const bool may_stamp = signed_field.IsValid() ? IsSignatureField(signed_field) : !had_kids;
  const bool is_moved = signed_field.IsValid() && change.key == "Rect";
  // This exemption stands before the test for locks, so a time stamp may fill an empty signature
  // field even if its name is locked. Moving a known field is never part of it.
  if (may_stamp && !was_signed && !is_moved && SDF::HasName(signature, N::SubFilter, "ETSI.RFC3161"))
    return std::nullopt;
  const bool is_look = !is_strict && change.key == "AP";
  // Tested before the kind, so that even a rewritten entry of a locked field is refused. A new
  // look goes on to the tests below, where that of a signed field still fails.
  if (signed_field.IsValid() && IsLocked(signed_field.GetName()) && !is_look) return DisallowedChange::e_form_filled;
  if (change.kind == ChangeKind::rewritten) return std::nullopt;
  if (change.kind != ChangeKind::judged || (was_signed && IsOneOf(change.key, {"V", "AP"}))) return kOther;
  // Fields below it may have their value from here.
  if (change.key == "V" && had_kids && IsProtected(*signed_node)) return DisallowedChange::e_form_filled;
  return IsAllowedInField(change, field) ? std::nullopt : Verdict(kOther);
}

bool ChangeRules::IsAllowedInField(const ChangeRecord& change, const Field& field) const {
  // Unless strict, Ff may go from 2 to 3, which adds read-only, and may change otherwise only if
  // no signature locks the field. F may go from 4 to 132, which adds the lock.
  constexpr uint32_t kReadOnly = 1, kLockedAnnotation = 128;
  // Another signature that locks the field says so in the field, too.
  if (!is_strict && change.key == "Ff")
    return ToFlags(change.new_value) == ToFlags(change.old_value) + kReadOnly || !IsLockedByDigitalSignature(field);
  if (!is_strict && change.key == "F")
    return ToFlags(change.new_value) == ToFlags(change.old_value) + kLockedAnnotation;
  return change.key != "Rect" && change.key != "A";
}

bool ChangeRules::IsAllowedInForm(const ChangeRecord& change) const {
  if (is_strict || change.kind != ChangeKind::judged) return false;
  if (change.key != "SigFlags") return true;
  if (!change.new_value) return false;
  constexpr uint32_t kHasFields = 1, kIsSigned = 2;
  const uint32_t flags = ToFlags(change.new_value);
  // Each flag has to be backed by the current document. With signature fields but none signed,
  // possible is 1: a value of 1 passes, and 3 fails for its second bit.
  uint32_t possible = DigitalSignatureFieldIterator(current).AtEnd() ? 0 : kHasFields;
  if (!ListSignedFields(current).empty()) possible |= kIsSigned;
  // A value that is no positive number became 0 in ToFlags and fails here as well.
  return flags >= 1 && flags <= 3 && (flags & ~possible) == 0;
}

bool ChangeRules::IsAllowedInCatalog(const ChangeRecord& change) const {
  const bool is_addition = change.kind == ChangeKind::added;
  if (IsOneOf(change.key, {"DSS", "Extensions", "Version"})) return true;
  if (change.key == "Metadata") return is_addition || !is_strict;
  if (change.key == "Lang") return is_addition;
  // Names may hold scripts that run for the whole document, so a new one passes only without them.
  return change.key == "Names" && is_addition && level >= e_annotating_formfilling_signing_allowed &&
         !SDF::FindLive(change.new_value, "JavaScript");
}

bool ChangeRules::IsAllowedInTrailer(const ChangeRecord& change) const {
  if (IsOneOf(change.key, {"Size", "Prev", "ID", "DecodeParms", "Length", "W", "Index"})) return true;
  if (change.key == "Info") return !is_strict;
  if (change.key == kStreamData) return change.kind == ChangeKind::judged;
  // XRefStm belongs to hybrid files and Filter to cross-reference streams. Both concern how the
  // table is stored, not what the pages show.
  return level >= e_annotating_formfilling_signing_allowed &&
         ((change.key == "XRefStm" && change.kind == ChangeKind::removed) ||
          (change.key == "Filter" && change.kind == ChangeKind::added));
}

// The place of a new annotation in the structure.
bool ChangeRules::IsAllowedInStructure(const ChangeRecord& change) const {
  if (change.kind != ChangeKind::added || level < e_annotating_formfilling_signing_allowed) return false;
  // A new element passes only if its K is a dictionary whose Obj is an annotation of a known type.
  // Ordinary content added to the structure has none and is refused.
  const Obj* const object = SDF::FindDict(SDF::FindDict(change.new_value, "K"), "Obj");
  return object && AnnotOf(object).GetType() != Annot::e_unknown;
}

}  // namespace qox::PDF
