/*
 * Judges a signed document by opening its file twice, as the signed beginning and as a whole, and
 * putting each difference between the two to the rules that the signed revision itself sets.
 * JudgeChanges first turns away what it doesn't support, then turns the list from FindDisallowed
 * into a status. FindDisallowed needs the signature in both states and sound tables before it
 * compares anything. Failures on the way count as a disallowed change, never as an allowed one.
 */
#include "signing/changes/Changes.h"

#include <algorithm>
#include <string_view>
#include <unordered_set>

#include "crypto/certs/DigSigLog.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "signing/changes/Ambiguity.h"
#include "signing/changes/ChangeRules.h"

namespace qox::PDF {

using Crypto::DigSigLog;
using SDF::Document;
using SDF::N;
using SDF::Obj;

namespace {

bool IsStandardKey(const std::string& key) {
  // Built on the first call and kept. It holds views, so the included entries must be text that
  // outlives them, such as literals.
  static const std::unordered_set<std::string_view> kKeys = {
#include "signing/changes/StandardKeys.inc"
  };
  return kKeys.contains(key);
}

// What can't alter anything that the signer saw: data of metadata and evidence, and what programs keep under keys of
// their own. But private data that change in place, in an object that others may use, too, aren't private.
bool IsFree(const ChangeRecord& change) {
  // For stream data the role alone decides, so this comes before the tests of the key.
  if (change.key == kStreamData) return change.role != Role::other;
  return !change.key.empty() && change.kind != ChangeKind::judged && !IsStandardKey(change.key);
}

// The references in the document's file, for all its signatures.
struct SavedReferences : SDF::DocPart {
  explicit SavedReferences(Document&) {}
  // The next Get reads the file again. Callers that still hold the old references keep them alive
  // through their own pointer.
  void Reopened() override { m_references = nullptr; }
  void Unlocked() override { m_references = nullptr; }

  std::shared_ptr<const References> Get(Document& doc) {
    // Held while the references are made, so that signatures judged at the same time wait for one
    // result instead of each reading the file.
    std::lock_guard lock(m_making);
    if (!m_references) m_references = std::make_shared<References>(*OpenBeginning(doc, UINT64_MAX, false));
    return m_references;
  }

private:
  std::mutex m_making;
  std::shared_ptr<const References> m_references;
};

// The same field in another state of the document, or none.
std::optional<DigitalSignatureField> FindIn(Document& state, const DigitalSignatureField& field) {
  Obj* const dict = state.GetObj(field.GetSDFObj()->GetObjNum());
  if (dict->IsFree() || !dict->IsDict()) return std::nullopt;
  const auto found = DigitalSignatureField::Wrap(dict);
  // An object number may have been given to something else in another revision, so equal contents
  // must show that this is the same signature.
  const bool is_same = found.HasCryptographicSignature() && found.GetContents() == field.GetContents();
  return is_same ? std::optional(found) : std::nullopt;
}

// From the signed revision only: later ones may say anything about what the signature allows.
std::vector<DisallowedChange> FindDisallowed(const DigitalSignatureField& field, uint64_t signed_size, bool is_strict) {
  Document& doc = field.GetDocument();
  // These two own the documents that the rules, the names and the change records point into, so
  // they must live until the loop is done.
  const auto signed_doc = OpenBeginning(doc, signed_size), current_doc = OpenBeginning(doc, UINT64_MAX);
  Document &signed_revision = *signed_doc, &current = *current_doc;
  const auto signed_field = FindIn(signed_revision, field);
  const auto references = doc.Part<SavedReferences>().Get(doc);
  // Without sound tables or the field, nobody can say what was signed, or what others see now.
  const bool is_repaired = signed_revision.has_repaired_xref || current.has_repaired_xref;
  if (!signed_field) DigSigLog("MDP: check: the signature is in the file that was signed.");
  if (is_repaired) DigSigLog("MDP: check: the tables of the file are sound.");
  // The search for ambiguity comes last and runs only when the field was found and the tables are
  // sound. Any failure here gives a single entry, at the signature's own object.
  if (!signed_field || is_repaired || IsAmbiguous(current, signed_revision, signed_size, *references))
    return {{field.GetSDFObj()->GetObjNum(), DisallowedChange::e_other}};

  NewNames new_names(signed_revision);
  const ChangeRules rules{GetDocumentPermissions(*signed_field),
                          GetLockedFields(*signed_field),
                          is_strict,
                          current,
                          signed_revision,
                          new_names};
  std::vector<DisallowedChange> disallowed;
  for (const ChangeRecord& change : FindChanges(current, signed_revision, *references)) {
    // When the signature allows no changes, even free ones go to the rules.
    if (rules.level != e_no_changes_allowed && IsFree(change)) continue;
    if (const auto refusal = rules.Judge(change)) {
      // What was removed is reported under the number of the object that held it in the signed
      // revision.
      const Obj& place = change.kind == ChangeKind::removed ? *change.old_container : *change.container;
      disallowed.push_back({place.GetObjNum(), refusal->type});
      DigSigLog("MDP: %s, key: \"%s\", %s; objnum: %u, check: %s", GetName(change.role), change.key.c_str(),
                GetName(change.kind), place.GetObjNum(), refusal->check);
    }
  }
  // Sorts by object number, then by type: 12 with e_form_filled, 12 with e_other, 15 with
  // e_form_filled. Equal entries all stay.
  std::ranges::sort(disallowed);
  return disallowed;
}

}  // namespace

const char* DisallowedChange::GetTypeAsString() const {
  // Indexed by Type, so the order must follow the enum: e_digital_signature_signed is 1 and gives
  // the second text. A value past the end, such as 6, gives an empty one.
  constexpr const char* kTexts[] = {"Form filled",
                                    "Digital signature signed",
                                    "Page template instantiated",
                                    "Annotation created, updated, or deleted",
                                    "Miscellaneous document change",
                                    "Unknown change"};
  return type < std::size(kTexts) ? kTexts[type] : "";
}

Changes JudgeChanges(const DigitalSignatureField& field, uint64_t signed_size, bool is_strict) {
  Changes changes;
  // Stands for both early returns below; past them, the status is set anew from the list.
  changes.status = PermissionsStatus::unsupported_features;
  if (field.HasSigRefTransformMethod("UR")) {
    DigSigLog("MDP: UR3, unsupported.");
    changes.unsupported_feature = "usage rights signature";
    return changes;
  }
  if (SDF::FindLive(field.GetDocument().GetRoot(), "Legal")) {
    DigSigLog("MDP: legal content attestation, unsupported.");
    changes.unsupported_feature = "legal content attestations";
    return changes;
  }
  try {
    changes.disallowed = FindDisallowed(field, signed_size, is_strict);
  } catch (const Common::Exception& e) {  // what can't be compared may be anything
    DigSigLog("MDP: %s", e.GetMessage().c_str());
    changes.disallowed = {{field.GetSDFObj()->GetObjNum(), DisallowedChange::e_other}};
  }
  // A file without any change since signing also ends as allowed_changes; not_modified isn't set
  // here.
  changes.status =
      changes.disallowed.empty() ? PermissionsStatus::allowed_changes : PermissionsStatus::disallowed_changes;
  for (const DisallowedChange& change : changes.disallowed)
    DigSigLog("MDP: disallowed change, objnum: %d, type: %s", change.object_number, change.GetTypeAsString());
  return changes;
}

}  // namespace qox::PDF
