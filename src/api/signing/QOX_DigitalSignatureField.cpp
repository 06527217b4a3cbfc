/*
 * Gives C callers access to a single signature field: reading and writing its signature
 * dictionary, setting what it locks, and arranging for it to be signed. Value turns a
 * QOX_DigitalSignatureField into the C++ field that does the work, and Guard turns a raise into
 * the returned exception, where null means success. Signing is put off: the functions attach a key
 * or a handler id to the field, and the signature is made at the next save. Approval and
 * certification take the same path and differ only in SignatureKind.
 */
#include "lumosa/QOX_DigitalSignatureField.h"

#include "api/docinfo/DateHandle.h"
#include "api/frame/SameValues.h"
#include "api/signing/SignatureFields.h"
#include "crypto/certs/DigSigLog.h"
#include "sdf/security/DocSecurity.h"
#include "signing/field/SignOnSave.h"
#include "signing/field/SignatureLock.h"
#include "signing/field/StdSignatureHandler.h"

using namespace qox;
using namespace qox::api;
using PDF::DigitalSignatureField;
using PDF::SignatureKind;

// The lists are compared by position, which lets the functions below cast between the C and C++
// enums without a switch. Unknown and absent are listed as well, since the result of GetSubFilter
// is cast too.
static_assert(SameValues({QOX_SignatureX509RSASHA1, QOX_SignaturePKCS7Detached, QOX_SignaturePKCS7SHA1,
                          QOX_SignatureCAdESDetached, QOX_SignatureRFC3161, QOX_SignatureSubFilterUnknown,
                          QOX_SignatureSubFilterAbsent},
                         {DigitalSignatureField::e_adbe_x509_rsa_sha1, DigitalSignatureField::e_adbe_pkcs7_detached,
                          DigitalSignatureField::e_adbe_pkcs7_sha1, DigitalSignatureField::e_ETSI_CAdES_detached,
                          DigitalSignatureField::e_ETSI_RFC3161, DigitalSignatureField::e_unknown,
                          DigitalSignatureField::e_absent}));
// Also covers the cast in Documents.cpp, where the permissions of the whole document are returned.
static_assert(SameValues({QOX_SignatureNoChangesAllowed, QOX_SignatureFormFillingSigningAllowed,
                          QOX_SignatureAnnotatingFormFillingSigningAllowed, QOX_SignatureUnrestricted},
                         {PDF::e_no_changes_allowed, PDF::e_formfilling_signing_allowed,
                          PDF::e_annotating_formfilling_signing_allowed, PDF::e_unrestricted}));
// "These" pairs with include and "others" with exclude: the names are either the fields to lock or
// the fields to leave open.
static_assert(SameValues({QOX_SignatureLockAll, QOX_SignatureLockThese, QOX_SignatureLockOthers},
                         {PDF::e_lock_all, PDF::e_include, PDF::e_exclude}));

namespace {

// Common path of the four text getters; key is the entry's name in the signature dictionary.
// RequireTexts comes first, so a field it refuses is never asked for the entry.
QOX_Exception GetText(const QOX_DigitalSignatureField* field, SDF::Key key, QOX_UString* result) {
  return Guard([&] {
    SDF::RequireTexts(Value(field).GetSDFObj());
    *result = NewHandle(Value(field).GetSigDictText(key));
  });
}
// Writes under the same key that GetText reads, so each of the three setters has a matching
// getter.
QOX_Exception SetText(QOX_DigitalSignatureField* field, SDF::Key key, QOX_UString text) {
  return Guard([&] { Value(field).SetSigDictText(key, Text(text)); });
}

// The key file is parsed now, not at the save, so a wrong path or password shows up in this call.
// Parsing happens while the arguments are built, so the field is not yet marked for signing if it
// fails.
QOX_Exception SignWithFile(QOX_DigitalSignatureField* field, SignatureKind kind, QOX_UString key_file,
                           QOX_UString password) {
  return Guard([&] {
    PDF::SignOnNextSave(
        Value(field), kind,
        std::make_unique<SDF::StdSignatureHandler>(Common::ParsePKCS12(Text(key_file), Text(password))));
  });
}
// Differs from SignWithFile only in where the key file's bytes come from.
QOX_Exception SignWithBuffer(QOX_DigitalSignatureField* field, SignatureKind kind, const uint8_t* key_file,
                             uint32_t size, QOX_UString password) {
  return Guard([&] {
    PDF::SignOnNextSave(
        Value(field), kind,
        std::make_unique<SDF::StdSignatureHandler>(Common::ParsePKCS12(Values(key_file, size), Text(password))));
  });
}

}  // namespace

QOX_Exception QOX_DigitalSignatureFieldCreateFromField(const QOX_Field* field, QOX_DigitalSignatureField* result) {
  return Guard([&] {
    // The general field is rebuilt from its leaf node, and the signature field is made over it.
    // The object in the result is lent, so the caller does not own it.
    const PDF::Field given(ObjectOf(Unwrap<const QOX_Field>(field).mp_leaf_node));
    *result = {Lend(DigitalSignatureField(given).GetSDFObj())};
  });
}
QOX_Exception QOX_DigitalSignatureFieldGetSDFObj(const QOX_DigitalSignatureField* field, QOX_Obj* result) {
  // Returns the stored handle itself without building a field, so the caller gets exactly what the
  // struct holds.
  return Guard([&] { *result = Unwrap<const QOX_DigitalSignatureField>(field).mp_field_dict; });
}
QOX_Exception QOX_DigitalSignatureFieldHasCryptographicSignature(const QOX_DigitalSignatureField* field, bool* result) {
  return Guard([&] { *result = Value(field).HasCryptographicSignature(); });
}
QOX_Exception QOX_DigitalSignatureFieldHasVisibleAppearance(const QOX_DigitalSignatureField* field, bool* result) {
  return Guard([&] { *result = Value(field).HasVisibleAppearance(); });
}

QOX_Exception QOX_DigitalSignatureFieldGetSubFilter(const QOX_DigitalSignatureField* field,
                                                    QOX_SignatureSubFilter* result) {
  return Guard([&] { *result = static_cast<QOX_SignatureSubFilter>(Value(field).GetSubFilter()); });
}
// Unlike location, reason and contact info, the name has no setter here.
QOX_Exception QOX_DigitalSignatureFieldGetSignatureName(const QOX_DigitalSignatureField* field, QOX_UString* result) {
  return GetText(field, "Name", result);
}
QOX_Exception QOX_DigitalSignatureFieldGetLocation(const QOX_DigitalSignatureField* field, QOX_UString* result) {
  return GetText(field, "Location", result);
}
QOX_Exception QOX_DigitalSignatureFieldGetReason(const QOX_DigitalSignatureField* field, QOX_UString* result) {
  return GetText(field, "Reason", result);
}
QOX_Exception QOX_DigitalSignatureFieldGetContactInfo(const QOX_DigitalSignatureField* field, QOX_UString* result) {
  return GetText(field, "ContactInfo", result);
}
QOX_Exception QOX_DigitalSignatureFieldGetSigningTime(const QOX_DigitalSignatureField* field, QOX_Date* result) {
  // Writes into the caller's date through a reference, so there is no new handle to free.
  return Guard([&] { Value(result) = Value(field).GetSigningTime(); });
}
QOX_Exception QOX_DigitalSignatureFieldGetCertCount(const QOX_DigitalSignatureField* field, uint32_t* result) {
  return Guard([&] { *result = Value(field).GetCertCount(); });
}
QOX_Exception QOX_DigitalSignatureFieldGetCert(const QOX_DigitalSignatureField* field, uint32_t index,
                                               QOX_Vector* result) {
  return Guard([&] { *result = NewVector(Value(field).GetCert(index)); });
}
QOX_Exception QOX_DigitalSignatureFieldIsCertification(const QOX_DigitalSignatureField* field, bool* result) {
  return Guard([&] { *result = Value(field).IsCertification(); });
}
QOX_Exception QOX_DigitalSignatureFieldSetContactInfo(QOX_DigitalSignatureField* field, QOX_UString text) {
  return SetText(field, "ContactInfo", text);
}
QOX_Exception QOX_DigitalSignatureFieldSetLocation(QOX_DigitalSignatureField* field, QOX_UString text) {
  return SetText(field, "Location", text);
}
QOX_Exception QOX_DigitalSignatureFieldSetReason(QOX_DigitalSignatureField* field, QOX_UString text) {
  return SetText(field, "Reason", text);
}

QOX_Exception QOX_DigitalSignatureFieldSetDocumentPermissions(QOX_DigitalSignatureField* field,
                                                              QOX_SignaturePermissions permissions) {
  return Guard([&] { PDF::SetDocumentPermissions(Value(field), static_cast<PDF::DocumentPermissions>(permissions)); });
}
QOX_Exception QOX_DigitalSignatureFieldGetDocumentPermissions(const QOX_DigitalSignatureField* field,
                                                              QOX_SignaturePermissions* result) {
  return Guard([&] { *result = static_cast<QOX_SignaturePermissions>(PDF::GetDocumentPermissions(Value(field))); });
}
// The action gives the names their meaning: with QOX_SignatureLockThese and the name "Total" that
// field alone is locked, with QOX_SignatureLockOthers all but that one. QOX_SignatureLockAll needs
// no names.
QOX_Exception QOX_DigitalSignatureFieldSetFieldPermissions(QOX_DigitalSignatureField* field,
                                                           QOX_SignatureFieldPermissions action,
                                                           const QOX_UString* names, uint32_t count) {
  return Guard([&] {
    std::vector<UString> texts;
    // The list keeps the order and any duplicates of the caller's names; a count of 0 gives an
    // empty list.
    for (const QOX_UString name : Values(names, count)) texts.push_back(UString(Text(name).View()));
    PDF::SetFieldPermissions(Value(field), static_cast<PDF::FieldPermissions>(action), texts);
  });
}
QOX_Exception QOX_DigitalSignatureFieldGetLockedFields(const QOX_DigitalSignatureField* field, QOX_Vector* result) {
  return Guard([&] { *result = NewVector(PDF::GetLockedFields(Value(field))); });
}
QOX_Exception QOX_DigitalSignatureFieldIsLockedByDigitalSignature(const QOX_DigitalSignatureField* field,
                                                                  bool* result) {
  // Locks apply to form fields of any kind, so the signature field is passed as a plain PDF::Field
  // over the same object.
  return Guard([&] { *result = PDF::IsLockedByDigitalSignature(PDF::Field(Value(field).GetSDFObj())); });
}

// In PDF a document may carry several approval signatures, while a certification, arranged by the
// Certify functions below, is the single author signature that goes with the permissions on later
// changes.
QOX_Exception QOX_DigitalSignatureFieldSignOnNextSave(QOX_DigitalSignatureField* field, QOX_UString key_file,
                                                      QOX_UString password) {
  return SignWithFile(field, SignatureKind::approval, key_file, password);
}
QOX_Exception QOX_DigitalSignatureFieldSignOnNextSaveFromBuffer(QOX_DigitalSignatureField* field,
                                                                const uint8_t* key_file, uint32_t size,
                                                                QOX_UString password) {
  return SignWithBuffer(field, SignatureKind::approval, key_file, size, password);
}
// The id is one that QOX_PDFDocAddSignatureHandler or its key file variants returned, so the
// handler has to be added to the document first.
QOX_Exception QOX_DigitalSignatureFieldSignOnNextSaveWithCustomHandler(QOX_DigitalSignatureField* field,
                                                                       uint64_t handler) {
  return Guard([&] { PDF::SignOnNextSave(Value(field), SignatureKind::approval, handler); });
}
QOX_Exception QOX_DigitalSignatureFieldCertifyOnNextSave(QOX_DigitalSignatureField* field, QOX_UString key_file,
                                                         QOX_UString password) {
  return SignWithFile(field, SignatureKind::certification, key_file, password);
}
QOX_Exception QOX_DigitalSignatureFieldCertifyOnNextSaveFromBuffer(QOX_DigitalSignatureField* field,
                                                                   const uint8_t* key_file, uint32_t size,
                                                                   QOX_UString password) {
  return SignWithBuffer(field, SignatureKind::certification, key_file, size, password);
}
QOX_Exception QOX_DigitalSignatureFieldCertifyOnNextSaveWithCustomHandler(QOX_DigitalSignatureField* field,
                                                                          uint64_t handler) {
  return Guard([&] { PDF::SignOnNextSave(Value(field), SignatureKind::certification, handler); });
}
QOX_Exception QOX_DigitalSignatureFieldUseSubFilter(QOX_DigitalSignatureField* field, QOX_SignatureSubFilter encoding,
                                                    bool make_mandatory) {
  return Guard([&] {
    PDF::UseSubFilter(Value(field), static_cast<DigitalSignatureField::SubFilterType>(encoding), make_mandatory);
  });
}
QOX_Exception QOX_DigitalSignatureFieldSetPreferredDigestAlgorithm(QOX_DigitalSignatureField* field,
                                                                   QOX_DigestAlgorithmType digest,
                                                                   bool make_mandatory) {
  return Guard([&] {
    PDF::SetPreferredDigestAlgorithm(Value(field), static_cast<Crypto::DigestAlgorithm::Type>(digest), make_mandatory);
  });
}
QOX_Exception QOX_DigitalSignatureFieldClearSignature(QOX_DigitalSignatureField* field) {
  return Guard([&] { Value(field).ClearSignature(); });
}

// Takes no field or document, so the log name is not bound to one. A null exception tells only
// that nothing was raised; the outcome of setting the name is in *result.
QOX_Exception QOX_DigitalSignatureFieldSetDigSigLogFilename(QOX_UString path, bool* result) {
  return Guard([&] { *result = Crypto::SetDigSigLogFilename(Text(path)); });
}
