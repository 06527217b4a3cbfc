/*
 * Keeps what a signature forbids in two forms: as the field's /Lock before signing, and as entries
 * of the signature's /Reference afterwards. The setters write the lock, RequireValidLock checks
 * it, and AddReferences translates it, in this order. The getters read whichever form applies, by
 * whether the field is signed. Levels are combined by taking the smallest number, locked fields by
 * joining the lists. IsLockedByDigitalSignature answers from a cache for the document, which is
 * read again once the document has changed.
 */
#include "signing/field/SignatureLock.h"

#include <algorithm>
#include <mutex>
#include <set>

#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// The order must stay that of the enum, because positions are used both ways: "Exclude" is found
// at 2 and becomes e_exclude, and kActions[e_exclude] gives "Exclude" back.
constexpr const char* kActions[] = {"All", "Include", "Exclude"};  // as FieldPermissions

FieldPermissions GetActionAsEnum(const Obj& action) {
  // The name is wrapped in a StringRef so that texts are compared, not addresses.
  const auto found = std::find(std::begin(kActions), std::end(kActions), StringRef(action.GetName()));
  if (found == std::end(kActions)) QOX_FAIL("Invalid Action name");
  return static_cast<FieldPermissions>(found - kActions);
}

// Takes exactly 1, 2 or 3. The number is compared before the cast, so 2.5 is an error and is not
// cut down to 2.
DocumentPermissions ToLevel(const Obj& number, const char* where) {
  const double doc_perm_num = number.GetNumber();
  QOX_REQUIRE(doc_perm_num == 1 || doc_perm_num == 2 || doc_perm_num == 3,
              "Invalid document locking permission level in %s dict of digital signature field; must be 1, 2, or 3",
              where);
  return static_cast<DocumentPermissions>(doc_perm_num);
}

// The field's lock, which is made when there is none.
Obj& GetOrCreateLock(const DigitalSignatureField& field, bool& is_new) {
  Obj& dict = *field.GetSDFObj();
  Obj* lock = SDF::FindDict(&dict, "Lock");
  // The caller must complete a new lock: without an /Action, RequireValidLock and LockedFields
  // raise an error.
  is_new = !lock;
  if (is_new) lock = dict.Put("Lock", dict.RequireDoc().CreateIndirectDict()).Value();
  lock->PutName(N::Type, "SigFieldLock");
  return *lock;
}

// What a dictionary says about the fields that it locks.
class LockedFields {
public:
  // Copies the action and the names out of the dictionary, so SignatureLocks can keep the object
  // without holding on to the dictionary.
  explicit LockedFields(const Obj& dict) {
    const Obj* const action_obj = dict.FindObj("Action");
    QOX_REQUIRE_AS("action_obj", action_obj,
                   "Action is required inside Lock dictionary/FieldMDP TransformParams dictionary");
    m_action = GetActionAsEnum(*action_obj);
    const Obj* const fields = SDF::FindArray(&dict, N::Fields);
    // A missing /Fields counts as an empty list: with Include it locks no field, with Exclude
    // every field.
    for (size_t i = 0; fields && i < fields->Size(); ++i) m_given.insert(fields->GetAt(i)->GetAsPDFText());
  }
  bool Contains(const UString& name) const {
    // With names {A}, Include gives true for A and false for B; Exclude compares with false and so
    // gives the opposite.
    return m_action == e_lock_all || m_given.contains(name) == (m_action == e_include);
  }
  // The full names of those that the document has.
  void AddNames(SDF::Document& doc, std::set<UString>& names) const {
    // Goes through the document's fields and not through the given names, because Exclude names
    // just those that are not locked. A given name that no field has is left out.
    for (FieldSearch at(SDF::FindDict(doc.GetRoot(), N::AcroForm)); !at.AtEnd(); at.Next())
      if (UString name = Field(at.GetField()).GetName(); Contains(name)) names.insert(std::move(name));
  }

private:
  FieldPermissions m_action;
  std::set<UString> m_given;
};

// Calls back with the method and the parameters, which may be null, of each reference of the signature.
template <class Visit>
void ForEachReference(const DigitalSignatureField& field, Visit visit) {
  const Obj* const references = SDF::FindArray(&field.GetSigDict(), "Reference");
  for (size_t i = 0; references && i < references->Size(); ++i) {
    // A reference without a method is skipped, as nothing tells how to read its parameters.
    const Obj* const method = SDF::FindName(references->GetAt(i), "TransformMethod");
    if (method) visit(StringRef(method->GetName()), SDF::FindDict(references->GetAt(i), "TransformParams"));
  }
}

// A reference without entries that say what it forbids.
Obj& AppendReference(const DigitalSignatureField& field, const char* method) {
  Obj& signature = field.GetSigDict();
  SDF::Document& doc = field.GetSDFObj()->RequireDoc();
  Obj& reference = *SDF::GetOrCreateArray(signature, "Reference").PushBackDict();
  reference.PutName(N::Type, "SigRef");
  reference.PutName("TransformMethod", method);
  // The PDF standard asks for /Data with FieldMDP, not with DocMDP.
  if (StringRef(method) == "FieldMDP") reference.PutCopy("Data", *doc.GetRoot());
  Obj& parameters = *reference.Put("TransformParams", doc.CreateIndirectDict()).Value();
  parameters.PutName(N::Type, "TransformParams");
  parameters.PutName(N::V, "1.2");
  return parameters;
}

void AddDocMDP(const DigitalSignatureField& field, const Obj* lock) {
  Obj& parameters = AppendReference(field, "DocMDP");
  const Obj* const level = SDF::FindNumber(lock, N::P);
  if (level) parameters.PutNumber(N::P, level->GetNumber());
  // What follows is for a certification without a lock: level 3, and an Include list without
  // names, which locks no field.
  if (lock) return;
  parameters.PutNumber(N::P, e_annotating_formfilling_signing_allowed);
  parameters.PutName("Action", kActions[e_include]);
  parameters.PutArray(N::Fields);
}

void AddFieldMDP(const DigitalSignatureField& field, const Obj& lock) {
  Obj& parameters = AppendReference(field, "FieldMDP");
  const Obj* const level = SDF::FindNumber(&lock, N::P);
  // A lock without a level gives level 3 here, the mildest that a signature can state.
  parameters.PutNumber(N::P, level ? level->GetNumber() : double{e_annotating_formfilling_signing_allowed});
  // /Action must be there. RequireValidLock has made sure of it before the signature was put into
  // the field.
  const FieldPermissions action = GetActionAsEnum(*lock.FindObj("Action"));
  parameters.PutName("Action", kActions[action]);
  if (action == e_lock_all) return;
  Obj& names = *parameters.PutArray(N::Fields);
  const Obj* const given = SDF::FindArray(&lock, N::Fields);
  for (size_t i = 0; given && i < given->Size(); ++i) names.PushBackText(given->GetAt(i)->GetAsPDFText());
}

// What all signatures of a document lock, until it changes.
class SignatureLocks final : public SDF::DocPart {
public:
  explicit SignatureLocks(SDF::Document& doc) : m_doc(doc) {}

  bool Contain(const Field& field) {
    // Held during the whole answer, since Read empties and refills the list that is searched
    // below.
    std::lock_guard lock(m_reading);
    if (m_changes != m_doc.invalidator.CountChanges()) Read();
    // With everything locked or no list at all, the answer is known without working out the
    // field's name.
    if (m_is_everything_locked || m_locks.empty()) return m_is_everything_locked;
    const UString name = field.GetName();
    return std::ranges::any_of(m_locks, [&](const LockedFields& locked) { return locked.Contains(name); });
  }

private:
  void Read() {
    // An empty count equals no number, so when reading throws halfway, the next question reads
    // again and doesn't use a partial list.
    m_changes = std::nullopt;  // also when this fails
    // Counted before reading and stored after it: a change that happens meanwhile makes the counts
    // differ, and the next question reads anew.
    const uint64_t changes = m_doc.invalidator.CountChanges();
    m_is_everything_locked = false;
    m_locks.clear();
    for (const DigitalSignatureField& signature : ListSignedFields(m_doc)) {
      // Level 1 of a single signature locks every field, whatever the lists say.
      m_is_everything_locked |= GetDocumentPermissions(signature) == e_no_changes_allowed;
      ForEachReference(signature, [&](StringRef method, const Obj* parameters) {
        if (method == "FieldMDP" && parameters) m_locks.emplace_back(*parameters);
      });
    }
    m_changes = changes;
  }

  SDF::Document& m_doc;
  std::mutex m_reading;
  std::optional<uint64_t> m_changes;  // how many there were when this was read
  bool m_is_everything_locked = false;
  std::vector<LockedFields> m_locks;
};

}  // namespace

void SetDocumentPermissions(DigitalSignatureField field, DocumentPermissions in_perms) {
  QOX_REQUIRE(!field.HasCryptographicSignature(),
              "Cannot set document permissions: digital signature field is already signed.");
  QOX_REQUIRE(!IsLockedByDigitalSignature(Field(field.GetSDFObj())),
              "Cannot set document permissions: digital signature field is locked by another digital signature");
  QOX_REQUIRE(in_perms != e_unrestricted,
              "Cannot set document permissions to e_unrestricted; pick a different value. \t\t\t\tIf you want to go "
              "back to the default setting, use e_formfilling_signing_allowed.");
  bool is_new;
  Obj& lock = GetOrCreateLock(field, is_new);
  lock.PutNumber(N::P, in_perms);
  // An existing lock keeps its action and names, and only its level changes. A new one gets an
  // action that locks no field, since a lock without one is refused at signing.
  if (!is_new) return;
  lock.PutName("Action", kActions[e_include]);
  lock.PutArray(N::Fields);
}

void SetFieldPermissions(DigitalSignatureField field, FieldPermissions in_action,
                         const std::vector<UString>& in_field_names) {
  QOX_REQUIRE(!IsLockedByDigitalSignature(Field(field.GetSDFObj())),
              "Digital signature field is locked by another digital signature");
  // Also keeps the index into kActions below within its three entries.
  QOX_REQUIRE(in_action < std::size(kActions), "Invalid Action");
  QOX_REQUIRE(!(in_action == e_lock_all && in_field_names.size() > 0),
              "Action argument is e_lock_all, but field names supplied");
  bool is_new;
  Obj& lock = GetOrCreateLock(field, is_new);
  // GetDocumentPermissions takes a lock without /P as level 2. Writing level 3 keeps a mere lock
  // of fields from also forbidding annotations.
  if (is_new) lock.PutNumber(N::P, e_annotating_formfilling_signing_allowed);
  lock.PutName("Action", kActions[in_action]);
  // Names left from an earlier call must go: RequireValidLock refuses All together with a list
  // that isn't empty.
  if (in_action == e_lock_all) return lock.Erase(N::Fields);
  Obj& names = *lock.PutArray(N::Fields);
  for (const UString& name : in_field_names) names.PushBackText(name);
}

DocumentPermissions GetDocumentPermissions(const DigitalSignatureField& field) {
  if (!field.HasCryptographicSignature()) {
    const Obj* const lock_dict = field.GetSDFObj()->FindObj("Lock");
    // For an unsigned field, no lock means level 3, but a lock without a level means level 2.
    if (!lock_dict) return e_annotating_formfilling_signing_allowed;
    QOX_REQUIRE(lock_dict->IsDict(), "Invalid Lock in digital signature field.");
    const Obj* const level = lock_dict->FindObj(N::P);
    return level ? ToLevel(*level, "Lock") : e_formfilling_signing_allowed;
  }
  DocumentPermissions strictest = e_unrestricted;
  bool has_doc_mdp = false;
  ForEachReference(field, [&](StringRef method, const Obj* parameters) {
    if (method != "DocMDP" && method != "FieldMDP") return;
    has_doc_mdp |= method == "DocMDP";
    // The smallest number is the strictest: DocMDP with 2 and FieldMDP with 3 give 2. The start
    // value e_unrestricted, 4, survives only when no reference has a level.
    if (const Obj* const level = SDF::FindLive(parameters, N::P))
      strictest = std::min(strictest, ToLevel(*level, "TransformParams"));
  });
  if (strictest != e_unrestricted) return strictest;
  // So a signed field never gives e_unrestricted, which Prepare relies on to tell whether a
  // document has signatures.
  return has_doc_mdp ? e_formfilling_signing_allowed : e_annotating_formfilling_signing_allowed;
}

std::vector<UString> GetLockedFields(const DigitalSignatureField& field) {
  // The set sorts the names and drops duplicates when several references lock the same field.
  std::set<UString> names;
  if (field.HasCryptographicSignature()) {
    ForEachReference(field, [&](StringRef method, const Obj* parameters) {
      if (method == "FieldMDP" && parameters) LockedFields(*parameters).AddNames(field.GetDocument(), names);
    });
  } else if (const Obj* const lock = SDF::FindDict(field.GetSDFObj(), "Lock")) {
    LockedFields(*lock).AddNames(field.GetDocument(), names);
  }
  return {names.begin(), names.end()};
}

void RequireValidLock(const DigitalSignatureField& field) {
  const Obj* const lock = SDF::FindDict(field.GetSDFObj(), "Lock");
  if (!lock) return;
  const Obj* const action = lock->FindObj("Action");
  QOX_REQUIRE_AS("action", action, "Action is required inside Lock dictionary");
  const Obj* const fields = SDF::FindArray(lock, N::Fields);
  // An empty /Fields beside All passes; only names in it contradict the action.
  if (GetActionAsEnum(*action) == e_lock_all && fields && fields->Size() > 0)
    QOX_FAIL("Action is e_lock_all, but Fields array present in Lock dict");
  // Called only for the error that it raises; the level itself isn't needed here.
  if (const Obj* const level = SDF::FindNumber(lock, N::P)) ToLevel(*level, "Lock");
}

void AddReferences(const DigitalSignatureField& field, bool certifies) {
  const Obj* const lock = SDF::FindDict(field.GetSDFObj(), "Lock");
  // A certification gets a DocMDP even without a lock, and with one both references. An approval
  // gets a FieldMDP if it has a lock, otherwise nothing.
  if (certifies) AddDocMDP(field, lock);
  if (lock) AddFieldMDP(field, *lock);
}

DocumentPermissions GetDigitalSignaturePermissions(SDF::Document& doc) {
  // Stays e_unrestricted when the document has no signed fields. Taking the minimum works because
  // the enum runs from the strictest level to the mildest.
  DocumentPermissions strictest = e_unrestricted;
  for (const DigitalSignatureField& field : ListSignedFields(doc))
    strictest = std::min(strictest, GetDocumentPermissions(field));
  return strictest;
}

bool IsLockedByDigitalSignature(const Field& field) {
  QOX_REQUIRE(field.IsValid(), "The field doesn't exist");
  return field.GetSDFObj()->RequireDoc().Part<SignatureLocks>().Contain(field);
}

}  // namespace qox::PDF
