// What a signature forbids those who come later: changes of the document, by a level, and of certain fields.
//
//   before signing, in the field:      /Lock << /Action /All, /Include or /Exclude  /Fields [names]  /P level >>
//   afterwards, in the signature:      /Reference [<< /TransformMethod /DocMDP (the level) or /FieldMDP (the fields)
//                                      /TransformParams << /P /Action /Fields >> >>]
#pragma once

#include "signing/field/DigitalSignatureField.h"

namespace qox::PDF {

enum DocumentPermissions : uint32_t {
  e_no_changes_allowed = 1,
  e_formfilling_signing_allowed,
  e_annotating_formfilling_signing_allowed,
  e_unrestricted  // of documents without signatures only
};
enum FieldPermissions : uint32_t { e_lock_all, e_include, e_exclude };  // all fields, these, all but these

void SetDocumentPermissions(DigitalSignatureField field, DocumentPermissions level);
void SetFieldPermissions(DigitalSignatureField field, FieldPermissions action, const std::vector<UString>& names);

// Of the signature, or of the lock that it will have.
DocumentPermissions GetDocumentPermissions(const DigitalSignatureField& field);
std::vector<UString> GetLockedFields(const DigitalSignatureField& field);  // their full names, in order

// Raises an error when a signature can't say what the lock says. Asked before the signature is made.
void RequireValidLock(const DigitalSignatureField& field);
// Takes the lock over into the signature. A certifying one always has a level.
void AddReferences(const DigitalSignatureField& field, bool certifies);

// By the strictest of its signatures.
DocumentPermissions GetDigitalSignaturePermissions(SDF::Document& doc);
// Whether a signature of the document forbids to change the field.
bool IsLockedByDigitalSignature(const Field& field);

}  // namespace qox::PDF
