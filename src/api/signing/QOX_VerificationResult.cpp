/*
 * Opens the outcome of a signature verification to C callers as a tree of read-only handles. A
 * verification result leads to a trust result, which may lead to an embedded timestamp result,
 * which may in turn have a trust result of its own. Because these links can be null, each has a
 * Has function to call before its Get function. Statuses leave as C enums by a plain cast, which
 * the assertions at the top make valid, or as text made from the internal enum. Objects handed out
 * by NewObject get handles of their own, with a Destroy function for each type.
 */
#include "lumosa/QOX_VerificationResult.h"

#include "api/frame/NewObjects.h"
#include "api/frame/SameValues.h"
#include "lumosa/QOX_EmbeddedTimestampVerificationResult.h"
#include "signing/trust/VerificationResult.h"

using namespace qox;
using namespace qox::api;
using PDF::DisallowedChange;
using Timestamp = PDF::EmbeddedTimestampVerificationResult;
using Trust = PDF::TrustVerificationResult;
using Result = PDF::VerificationResult;

// The getters cast the internal enums to the C ones without a table, so the numbers must agree
// pair by pair in the order listed. If an enumerator is renumbered on one side only, the build
// stops here instead of callers receiving a wrong status. A new enumerator has to be added to both
// lists to be covered.
static_assert(SameValues({QOX_SignatureDocumentNoError, QOX_SignatureDocumentCorrupt, QOX_SignatureDocumentNotSigned,
                          QOX_SignatureDocumentByteRangesCorrupt, QOX_SignatureDocumentContentsCorrupt},
                         {PDF::DocumentStatus::no_error, PDF::DocumentStatus::corrupt_file,
                          PDF::DocumentStatus::not_signed, PDF::DocumentStatus::corrupt_byte_ranges,
                          PDF::DocumentStatus::corrupt_contents}));
// Three getters depend on this list: the digest status of a signature, and the CMS and message
// imprint digest statuses of an embedded timestamp.
static_assert(SameValues({QOX_SignatureDigestIncorrect, QOX_SignatureDigestCorrect, QOX_SignatureDigestCheckDisabled,
                          QOX_SignatureDigestCorrectButWeak, QOX_SignatureDigestNoStatus,
                          QOX_SignatureDigestUnknownEncoding, QOX_SignatureDigestUnsupported},
                         {PDF::DigestStatus::incorrect, PDF::DigestStatus::correct, PDF::DigestStatus::disabled,
                          PDF::DigestStatus::correct_but_weak, PDF::DigestStatus::no_status,
                          PDF::DigestStatus::unknown_encoding, PDF::DigestStatus::unsupported_algorithm}));
// Covers the trust status of a verification result as well as that of an embedded timestamp, since
// both are cast to the same C enum.
static_assert(SameValues({QOX_SignatureTrustEstablished, QOX_SignatureTrustNotEstablished,
                          QOX_SignatureTrustCheckDisabled, QOX_SignatureTrustNoStatus, QOX_SignatureTrustUnsupported},
                         {PDF::TrustStatus::established, PDF::TrustStatus::not_established, PDF::TrustStatus::disabled,
                          PDF::TrustStatus::no_status, PDF::TrustStatus::unsupported_features}));
// The C names speak of changes and the internal ones of permissions. QOX_SignatureChangesNone, for
// example, is paired with not_modified.
static_assert(SameValues({QOX_SignatureChangesDisallowed, QOX_SignatureChangesAllowed, QOX_SignatureChangesNone,
                          QOX_SignatureChangesCheckDisabled, QOX_SignatureChangesNoStatus,
                          QOX_SignatureChangesUnsupported},
                         {PDF::PermissionsStatus::disallowed_changes, PDF::PermissionsStatus::allowed_changes,
                          PDF::PermissionsStatus::not_modified, PDF::PermissionsStatus::disabled,
                          PDF::PermissionsStatus::no_status, PDF::PermissionsStatus::unsupported_features}));
// These say which clock a trust check went by, and they are needed to interpret the time returned
// by QOX_TrustVerificationResultGetTimeOfTrustVerification.
static_assert(SameValues({QOX_TrustTimeOfSigning, QOX_TrustTimeOfTimestamp, QOX_TrustTimeNow},
                         {PDF::TrustVerificationResult::e_signing_time, PDF::TrustVerificationResult::e_timestamp_time,
                          PDF::TrustVerificationResult::e_current_time}));
// The names differ more here, so the position is what pairs them: QOX_DisallowedChangeSigned,
// second in its list, stands for e_digital_signature_signed, second in the other.
static_assert(SameValues({QOX_DisallowedChangeFormFilled, QOX_DisallowedChangeSigned,
                          QOX_DisallowedChangePageTemplateInstantiated, QOX_DisallowedChangeAnnotation,
                          QOX_DisallowedChangeOther, QOX_DisallowedChangeUnknown},
                         {PDF::DisallowedChange::e_form_filled, PDF::DisallowedChange::e_digital_signature_signed,
                          PDF::DisallowedChange::e_page_template_instantiated,
                          PDF::DisallowedChange::e_annotation_created_updated_or_deleted,
                          PDF::DisallowedChange::e_other, PDF::DisallowedChange::e_unknown}));

namespace {

// The four overloads differ in their handle type alone, which lets every getter below call Value
// and still reach the right class. Each returns a const reference, so reading a result cannot
// alter it.
const Result& Value(QOX_VerificationResult handle) { return Unwrap<const Result>(handle); }
const Trust& Value(QOX_TrustVerificationResult handle) { return Unwrap<const Trust>(handle); }
const DisallowedChange& Value(QOX_DisallowedChange handle) { return Unwrap<const DisallowedChange>(handle); }
const Timestamp& Value(QOX_EmbeddedTimestampVerificationResult handle) { return Unwrap<const Timestamp>(handle); }

// For texts that come as C strings, which must end in a zero byte. The text goes into a UString
// first because the caller receives a string handle and not the pointer.
QOX_UString NewText(const char* text) { return NewHandle(UString(StringRef(text))); }

}  // namespace

QOX_Exception QOX_VerificationResultGetVerificationStatus(QOX_VerificationResult result, bool* value) {
  // The overall verdict is asked of the result itself. The four statuses below show which part of
  // the verification led to it.
  return Guard([&] { *value = Value(result).GetVerificationStatus(); });
}
QOX_Exception QOX_VerificationResultGetDocumentStatus(QOX_VerificationResult result,
                                                      QOX_SignatureDocumentStatus* value) {
  // Valid because the first assertion above ties the two enums together; the three getters that
  // follow rely on their own assertions in the same way.
  return Guard([&] { *value = static_cast<QOX_SignatureDocumentStatus>(Value(result).document); });
}
QOX_Exception QOX_VerificationResultGetDigestStatus(QOX_VerificationResult result, QOX_SignatureDigestStatus* value) {
  return Guard([&] { *value = static_cast<QOX_SignatureDigestStatus>(Value(result).digest); });
}
QOX_Exception QOX_VerificationResultGetTrustStatus(QOX_VerificationResult result, QOX_SignatureTrustStatus* value) {
  return Guard([&] { *value = static_cast<QOX_SignatureTrustStatus>(Value(result).trust); });
}
QOX_Exception QOX_VerificationResultGetPermissionsStatus(QOX_VerificationResult result,
                                                         QOX_SignatureChangesStatus* value) {
  return Guard([&] { *value = static_cast<QOX_SignatureChangesStatus>(Value(result).permissions); });
}
QOX_Exception QOX_VerificationResultGetDocumentStatusAsString(QOX_VerificationResult result, QOX_UString* value) {
  // GetText is chosen by the type of the internal enum, so the field is passed as it is, without
  // the cast to the C enum. The same holds for the other status texts.
  return Guard([&] { *value = NewText(GetText(Value(result).document)); });
}
QOX_Exception QOX_VerificationResultGetDigestStatusAsString(QOX_VerificationResult result, QOX_UString* value) {
  return Guard([&] { *value = NewText(GetText(Value(result).digest)); });
}
QOX_Exception QOX_VerificationResultGetTrustStatusAsString(QOX_VerificationResult result, QOX_UString* value) {
  return Guard([&] { *value = NewText(GetText(Value(result).trust)); });
}
QOX_Exception QOX_VerificationResultGetPermissionsStatusAsString(QOX_VerificationResult result, QOX_UString* value) {
  return Guard([&] { *value = NewText(GetText(Value(result).permissions)); });
}
QOX_Exception QOX_VerificationResultGetDigitalSignatureField(QOX_VerificationResult result,
                                                             QOX_DigitalSignatureField* value) {
  // The stored field is wrapped as a Field and then as a DigitalSignatureField to get at its SDF
  // object. The braces put that object into the handle struct, which is returned by value. The
  // object is lent and not newly made, so there is no Destroy function for it here, and it must
  // not be used after its document is gone.
  return Guard([&] { *value = {Lend(PDF::DigitalSignatureField(PDF::Field(Value(result).field)).GetSDFObj())}; });
}
QOX_Exception QOX_VerificationResultGetDigestAlgorithm(QOX_VerificationResult result, QOX_DigestAlgorithmType* value) {
  // The number is passed through unchanged, so both enums have to use the same value for an
  // algorithm.
  return Guard([&] { *value = static_cast<QOX_DigestAlgorithmType>(Value(result).digest_algorithm); });
}
QOX_Exception QOX_VerificationResultGetDisallowedChanges(QOX_VerificationResult result, QOX_Vector* value) {
  // The type argument names the handle that each element becomes, so callers get
  // QOX_DisallowedChange items that they can pass to the functions for changes further down.
  return Guard([&] { *value = NewVector<QOX_DisallowedChange>(Value(result).disallowed_changes); });
}
QOX_Exception QOX_VerificationResultGetUnsupportedFeatures(QOX_VerificationResult result, QOX_Vector* value) {
  // No handle type is named here, unlike for the disallowed changes, because these elements are
  // not objects with a handle type of this API.
  return Guard([&] { *value = NewVector(Value(result).unsupported_features); });
}
QOX_Exception QOX_VerificationResultHasTrustVerificationResult(QOX_VerificationResult result, bool* value) {
  // False when the verification left no trust result. Check this before
  // QOX_VerificationResultGetTrustVerificationResult.
  return Guard([&] { *value = Value(result).trust_result != nullptr; });
}
QOX_Exception QOX_VerificationResultGetTrustVerificationResult(QOX_VerificationResult result,
                                                               QOX_TrustVerificationResult* value) {
  // The accessor method is used instead of the trust_result field that the Has function tests, so
  // the case of a null pointer is left to that method.
  return Guard([&] { *value = NewObject<QOX_TrustVerificationResult>(Value(result).GetTrustVerificationResult()); });
}
QOX_Exception QOX_VerificationResultDestroy(QOX_VerificationResult result) { return Destroy<Result>(result); }

QOX_Exception QOX_TrustVerificationResultWasSuccessful(QOX_TrustVerificationResult result, bool* value) {
  return Guard([&] { *value = Value(result).WasSuccessful(); });
}
QOX_Exception QOX_TrustVerificationResultGetResultString(QOX_TrustVerificationResult result, QOX_UString* value) {
  // This text goes straight to NewHandle, whereas NewText is for C strings such as the status
  // names.
  return Guard([&] { *value = NewHandle(Value(result).GetResultString()); });
}
QOX_Exception QOX_TrustVerificationResultGetTimeOfTrustVerification(QOX_TrustVerificationResult result,
                                                                    int64_t* value) {
  // The number alone does not tell what moment it is. Read it together with the enum from the next
  // function, which says whether it is the signing time, the timestamp time or the current time.
  return Guard([&] { *value = Value(result).time; });
}
QOX_Exception QOX_TrustVerificationResultGetTimeOfTrustVerificationEnum(QOX_TrustVerificationResult result,
                                                                        QOX_TrustTime* value) {
  return Guard([&] { *value = static_cast<QOX_TrustTime>(Value(result).time_kind); });
}
QOX_Exception QOX_TrustVerificationResultGetCertPath(QOX_TrustVerificationResult result, QOX_Vector* value) {
  // Each certificate of the path becomes an element with its own QOX_X509Certificate handle.
  return Guard([&] { *value = NewVector<QOX_X509Certificate>(Value(result).GetCertPath()); });
}
QOX_Exception QOX_TrustVerificationResultHasEmbeddedTimestampVerificationResult(QOX_TrustVerificationResult result,
                                                                                bool* value) {
  // A trust result without an embedded timestamp has a null pointer here, and the getter below
  // then refuses the call.
  return Guard([&] { *value = Value(result).timestamp != nullptr; });
}
QOX_Exception QOX_TrustVerificationResultGetEmbeddedTimestampVerificationResult(
    QOX_TrustVerificationResult result, QOX_EmbeddedTimestampVerificationResult* value) {
  return Guard([&] {
    // A reference to the pointer is enough, since the result behind the handle outlives this call.
    const auto& timestamp = Value(result).timestamp;
    // Must come before the dereference below, which would otherwise go through a null pointer. The
    // caller gets an error that names the function to ask first, and *value is left untouched.
    QOX_REQUIRE(timestamp,
                "No embedded timestamp verification result is available. Call HasEmbeddedTimestampVerificationResult "
                "first to check.");
    *value = NewObject<QOX_EmbeddedTimestampVerificationResult>(*timestamp);
  });
}
QOX_Exception QOX_TrustVerificationResultDestroy(QOX_TrustVerificationResult result) { return Destroy<Trust>(result); }

QOX_Exception QOX_DisallowedChangeGetObjNum(QOX_DisallowedChange change, uint32_t* result) {
  // The number identifies the changed object within the document, so that a caller can look it up
  // there.
  return Guard([&] { *result = Value(change).object_number; });
}
QOX_Exception QOX_DisallowedChangeGetType(QOX_DisallowedChange change, QOX_DisallowedChangeType* result) {
  return Guard([&] { *result = static_cast<QOX_DisallowedChangeType>(Value(change).type); });
}
QOX_Exception QOX_DisallowedChangeGetTypeAsString(QOX_DisallowedChange change, QOX_UString* result) {
  // The change supplies its own type name as a C string, so no GetText overload is involved.
  return Guard([&] { *result = NewText(Value(change).GetTypeAsString()); });
}
QOX_Exception QOX_DisallowedChangeDestroy(QOX_DisallowedChange change) { return Destroy<DisallowedChange>(change); }

QOX_Exception QOX_CertificateStatusToString(QOX_CertificateStatus status, QOX_UString* result) {
  // The status is known here just as a RefCountedObject, and the text is the type name that the
  // object reports. Different statuses are therefore told apart by their class and not by a stored
  // value.
  return Guard([&] { *result = NewText(Unwrap<const RefCountedObject>(status).GetTypeName()); });
}
// Uses the same base type as the function above, because the concrete class behind the handle is
// not known here.
QOX_Exception QOX_CertificateStatusDestroy(QOX_CertificateStatus status) { return Destroy<RefCountedObject>(status); }

QOX_Exception QOX_EmbeddedTimestampVerificationResultGetVerificationStatus(
    QOX_EmbeddedTimestampVerificationResult result, bool* value) {
  // Sums up the timestamp as a whole, while the digest and trust getters below give the separate
  // parts.
  return Guard([&] { *value = Value(result).GetVerificationStatus(); });
}
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetCMSDigestStatus(QOX_EmbeddedTimestampVerificationResult result,
                                                                        QOX_SignatureDigestStatus* value) {
  // Concerns the digest of the CMS signature around the timestamp, and not the data that was
  // stamped.
  return Guard([&] { *value = static_cast<QOX_SignatureDigestStatus>(Value(result).cms_digest); });
}
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetMessageImprintDigestStatus(
    QOX_EmbeddedTimestampVerificationResult result, QOX_SignatureDigestStatus* value) {
  // The message imprint is the hash of the stamped data that a timestamp token carries. It is
  // judged apart from the CMS digest: a token can be intact, with a correct CMS digest, and still
  // belong to other data, with an incorrect imprint.
  return Guard([&] { *value = static_cast<QOX_SignatureDigestStatus>(Value(result).imprint_digest); });
}
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetTrustStatus(QOX_EmbeddedTimestampVerificationResult result,
                                                                    QOX_SignatureTrustStatus* value) {
  // The same C enum as for a signature, so callers can treat both trust statuses with the same
  // code.
  return Guard([&] { *value = static_cast<QOX_SignatureTrustStatus>(Value(result).trust); });
}
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetCMSDigestStatusAsString(
    QOX_EmbeddedTimestampVerificationResult result, QOX_UString* value) {
  return Guard([&] { *value = NewText(GetText(Value(result).cms_digest)); });
}
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetMessageImprintDigestStatusAsString(
    QOX_EmbeddedTimestampVerificationResult result, QOX_UString* value) {
  return Guard([&] { *value = NewText(GetText(Value(result).imprint_digest)); });
}
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetTrustStatusAsString(
    QOX_EmbeddedTimestampVerificationResult result, QOX_UString* value) {
  return Guard([&] { *value = NewText(GetText(Value(result).trust)); });
}
QOX_Exception QOX_EmbeddedTimestampVerificationResultHasTrustVerificationResult(
    QOX_EmbeddedTimestampVerificationResult result, bool* value) {
  // The timestamp has its own trust result, separate from the one that led to it, and it may be
  // missing even when the timestamp result exists.
  return Guard([&] { *value = Value(result).trust_result != nullptr; });
}
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetTrustVerificationResult(
    QOX_EmbeddedTimestampVerificationResult result, QOX_TrustVerificationResult* value) {
  // The handle returned is of the same type as the one from a verification result, so its
  // functions, including the one for an embedded timestamp, work on it as well.
  return Guard([&] { *value = NewObject<QOX_TrustVerificationResult>(Value(result).GetTrustVerificationResult()); });
}
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetCMSSignatureDigestAlgorithm(
    QOX_EmbeddedTimestampVerificationResult result, QOX_DigestAlgorithmType* value) {
  // A token can use one algorithm for its CMS signature and another for the message imprint, so
  // neither getter can stand in for the other.
  return Guard([&] { *value = static_cast<QOX_DigestAlgorithmType>(Value(result).cms_algorithm); });
}
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetMessageImprintDigestAlgorithm(
    QOX_EmbeddedTimestampVerificationResult result, QOX_DigestAlgorithmType* value) {
  return Guard([&] { *value = static_cast<QOX_DigestAlgorithmType>(Value(result).imprint_algorithm); });
}
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetUnsupportedFeatures(
    QOX_EmbeddedTimestampVerificationResult result, QOX_Vector* value) {
  return Guard([&] { *value = NewVector(Value(result).unsupported_features); });
}
QOX_Exception QOX_EmbeddedTimestampVerificationResultCopyCtor(QOX_EmbeddedTimestampVerificationResult result,
                                                              QOX_EmbeddedTimestampVerificationResult* copy) {
  // Of the result types here, this is the one that can be copied and assigned through the API. The
  // copy is a Timestamp of its own and needs its own Destroy call.
  return Guard([&] { *copy = CopyObject<Timestamp>(result); });
}
QOX_Exception QOX_EmbeddedTimestampVerificationResultAssign(QOX_EmbeddedTimestampVerificationResult source,
                                                            QOX_EmbeddedTimestampVerificationResult* target) {
  // The source is a handle but the target is a pointer to one, so the caller passes the address of
  // its variable.
  return Guard([&] { AssignObject<Timestamp>(source, target); });
}
QOX_Exception QOX_EmbeddedTimestampVerificationResultDestroy(QOX_EmbeddedTimestampVerificationResult result) {
  return Destroy<Timestamp>(result);
}
