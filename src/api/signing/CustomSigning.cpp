// The functions for signature fields that check signatures, stamp them, or put together what others have signed.
#include "api/crypto/Identifiers.h"
#include "api/docinfo/DateHandle.h"
#include "api/signing/SignatureFields.h"
#include "api/signing/Timestamps.h"
#include "crypto/KeyFile.h"
#include "crypto/SignDigest.h"
#include "lumosa/QOX_DigitalSignatureField.h"
#include "signing/field/SignOnSave.h"
#include "signing/stamps/CMSBuilding.h"
#include "signing/trust/SignedRanges.h"
#include "signing/verify/OfflineEvidence.h"
#include "signing/verify/SignerCertificates.h"
#include "signing/verify/Verification.h"

using namespace qox;
using namespace qox::api;
using Crypto::X509Certificate;
using PDF::DigitalSignatureField;
using PDF::SignatureKind;
using Digest = Crypto::DigestAlgorithm::Type;
using UnsignedAttributes = std::vector<std::vector<unsigned char>>;  // what the options of a signature are

namespace {

// Shared body for approval and certification signatures, which differ only in kind. The cast of
// encoding relies on the static_assert in QOX_DigitalSignatureField.cpp that both enums have equal
// values, so a new sub filter has to be added to both.
QOX_Exception PrepareCustom(QOX_DigitalSignatureField* field, SignatureKind kind, QOX_UString filter_name,
                            QOX_SignatureSubFilter encoding, uint32_t size) {
  return Guard([&] {
    PDF::CreateSigDictForCustomSigning(Value(field), kind, Text(filter_name),
                                       static_cast<DigitalSignatureField::SubFilterType>(encoding), size);
  });
}

// Copies the certificates in the order given, so the handles stay with the caller. A size of 0
// gives an empty chain; the signer is not added.
std::vector<X509Certificate> Chain(const QOX_X509Certificate* handles, uint64_t size) {
  std::vector<X509Certificate> chain;
  for (const QOX_X509Certificate handle : Values(handles, size)) chain.push_back(Unwrap<const X509Certificate>(handle));
  return chain;
}

// Last step of both SignDigest functions. It signs a digest that is already computed, so type has
// to name the algorithm that made it. The raw pointers from get() are only borrowed: signer keeps
// ownership and has to live until the CMS bytes are built, which holds because the callers pass
// the parsed key file within the same expression.
std::vector<unsigned char> SignDigest(std::span<const uint8_t> digest, const Common::KeyMaterial& signer,
                                      bool pades_mode, QOX_DigestAlgorithmType type) {
  return Common::GenerateCMSImpl(digest, signer.key.get(), signer.certificate.get(), signer.ca_certificates.get(),
                                 pades_mode, static_cast<Digest>(type));
}

}  // namespace

QOX_Exception QOX_DigitalSignatureFieldVerify(const QOX_DigitalSignatureField* field, QOX_VerificationOptions options,
                                              QOX_VerificationResult* result) {
  return Guard([&] { *result = NewObject<QOX_VerificationResult>(PDF::Verify(Value(field), Value(options))); });
}
// Builds on an earlier verification: the handle is of the type QOX_DigitalSignatureFieldVerify
// returns. It is only read here, so it stays with the caller. What *result reports is separate
// from the returned exception, so look at both.
QOX_Exception QOX_DigitalSignatureFieldEnableLTVOfflineVerification(const QOX_DigitalSignatureField* field,
                                                                    QOX_VerificationResult verification, bool* result) {
  return Guard([&] {
    *result = PDF::EnableLTVOfflineVerification(Value(field), Unwrap<const PDF::VerificationResult>(verification));
  });
}
QOX_Exception QOX_DigitalSignatureFieldGetSignerCertFromCMS(const QOX_DigitalSignatureField* field,
                                                            QOX_X509Certificate* result) {
  return Guard([&] { *result = NewObject<QOX_X509Certificate>(PDF::GetSignerCertFromCMS(Value(field))); });
}
// Tells how many paths QOX_DigitalSignatureFieldGetCertPathsFromCMS can be asked for. Both
// functions ask for the whole set of paths on each call, so fetching 3 paths after the count means
// 4 such requests.
QOX_Exception QOX_DigitalSignatureFieldGetCertPathsFromCMS_GetOutterVecSize(const QOX_DigitalSignatureField* field,
                                                                            uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(PDF::GetCertPathsFromCMS(Value(field)).size()); });
}
QOX_Exception QOX_DigitalSignatureFieldGetCertPathsFromCMS(const QOX_DigitalSignatureField* field, QOX_Vector* result,
                                                           uint32_t index) {
  return Guard([&] {
    const auto paths = PDF::GetCertPathsFromCMS(Value(field));
    // Valid indexes run from 0 to size - 1: with 2 paths, index 2 is refused, and with no path
    // every index is.
    QOX_REQUIRE(index < paths.size(), "Index is too large.");
    *result = NewVector<QOX_X509Certificate>(paths[index]);
  });
}
QOX_Exception QOX_DigitalSignatureFieldGetByteRanges(const QOX_DigitalSignatureField* field, QOX_Vector* result) {
  return Guard([&] {
    std::vector<QOX_ByteRange> ranges;
    for (const ByteRange& range : Value(field).GetByteRanges()) ranges.push_back({range.offset, range.size});
    *result = NewHandle(std::make_unique<PolyVectorByteRange>(std::move(ranges)));
  });
}

QOX_Exception QOX_DigitalSignatureFieldTimestampOnNextSave(QOX_DigitalSignatureField* field,
                                                           QOX_TimestampingConfiguration configuration,
                                                           QOX_VerificationOptions options) {
  return Guard([&] {
    // Nothing is stamped yet: the field is tied to a handler that does its work at the next save.
    // Ownership of the handler is given away here and the caller gets no id for it, as with the
    // key file forms of SignOnNextSave.
    PDF::SignOnNextSave(Value(field), SignatureKind::time_stamp,
                        std::make_unique<PDF::DocTimeStampSignatureHandler>(Value(configuration), Value(options)));
  });
}
// Unlike QOX_DigitalSignatureFieldTimestampOnNextSave, this makes the contents during the call and
// hands the outcome back as a result object.
QOX_Exception QOX_DigitalSignatureFieldGenerateContentsWithEmbeddedTimestamp(
    const QOX_DigitalSignatureField* field, QOX_TimestampingConfiguration configuration,
    QOX_VerificationOptions options, QOX_TimestampingResult* result) {
  return Guard([&] {
    *result = NewObject<QOX_TimestampingResult>(
        PDF::GenerateContentsWithEmbeddedTimestamp(Value(field), Value(configuration), Value(options)));
  });
}

// First step when the signature is made outside the library: the dictionary has to be in place
// before there are signed bytes for QOX_DigitalSignatureFieldCalculateDigest. The digest then goes
// into GenerateCMSSignedAttributes, and the attributes, together with the caller's signature, into
// GenerateCMSSignature.
QOX_Exception QOX_DigitalSignatureFieldCreateSigDictForCustomSigning(QOX_DigitalSignatureField* field,
                                                                     QOX_UString filter_name,
                                                                     QOX_SignatureSubFilter encoding, uint32_t size) {
  return PrepareCustom(field, SignatureKind::approval, filter_name, encoding, size);
}
QOX_Exception QOX_DigitalSignatureFieldCreateSigDictForCustomCertification(QOX_DigitalSignatureField* field,
                                                                           QOX_UString filter_name,
                                                                           QOX_SignatureSubFilter encoding,
                                                                           uint32_t size) {
  return PrepareCustom(field, SignatureKind::certification, filter_name, encoding, size);
}
QOX_Exception QOX_DigitalSignatureFieldSetSigDictTimeOfSigning(QOX_DigitalSignatureField* field, const QOX_Date* date) {
  return Guard([&] { Value(field).SetSigDictTimeOfSigning(Value(date)); });
}
QOX_Exception QOX_DigitalSignatureFieldCalculateDigest(const QOX_DigitalSignatureField* field,
                                                       QOX_DigestAlgorithmType type, QOX_Vector* result) {
  // By the PDF rules the signed bytes leave out the signature's own contents, which is why the
  // finished CMS can be written there later without changing this digest.
  return Guard([&] { *result = NewVector(PDF::DigestSignedBytes(Value(field), static_cast<Digest>(type))); });
}

// Works on bytes alone, with no field or document. In CMS the signature covers the encoded signed
// attributes, when there are some, and not the document digest itself; so the caller signs the
// returned bytes and must hand the same bytes to GenerateCMSSignature.
QOX_Exception QOX_DigitalSignatureFieldGenerateCMSSignedAttributes(const uint8_t* digest, uint64_t digest_size,
                                                                   const uint8_t* more, uint64_t more_size,
                                                                   QOX_Vector* result) {
  return Guard([&] {
    *result = NewVector(PDF::GenerateCMSSignedAttributes(Values(digest, digest_size), Values(more, more_size)));
  });
}
// An ESS signing certificate attribute ties the signature to one certificate by a hash of it. Its
// bytes are meant to be signed too, so they belong in the more argument of
// GenerateCMSSignedAttributes.
QOX_Exception QOX_DigitalSignatureFieldGenerateESSSigningCertPAdESAttribute(QOX_X509Certificate signer,
                                                                            QOX_DigestAlgorithmType type,
                                                                            QOX_Vector* result) {
  return Guard([&] {
    *result = NewVector(
        PDF::GenerateESSSigningCertPAdESAttribute(Unwrap<const X509Certificate>(signer), static_cast<Digest>(type)));
  });
}
// No key is used here: the caller brings finished signature bytes and the function wraps them.
// Both algorithms are given by object identifier alone, so one that needs parameters, such as
// RSASSA-PSS, calls for the WithAlgoId form. The empty braces at the end mean no unsigned
// attributes.
QOX_Exception QOX_DigitalSignatureFieldGenerateCMSSignature(
    QOX_X509Certificate signer, const QOX_X509Certificate* chain, uint64_t chain_size,
    QOX_ObjectIdentifier digest_algorithm, QOX_ObjectIdentifier signature_algorithm, const uint8_t* signature,
    uint64_t signature_size, const uint8_t* signed_attributes, uint64_t signed_attributes_size, QOX_Vector* result) {
  return Guard([&] {
    *result = NewVector(PDF::GenerateCMSSignature({Unwrap<const X509Certificate>(signer),
                                                   Chain(chain, chain_size),
                                                   Crypto::AlgorithmIdentifier(Value(digest_algorithm)),
                                                   Crypto::AlgorithmIdentifier(Value(signature_algorithm)),
                                                   Values(signature, signature_size),
                                                   Values(signed_attributes, signed_attributes_size),
                                                   {}}));
  });
}
// Null options mean no unsigned attributes, the same as in the function above. Otherwise the list
// is copied, so the options handle stays with the caller and still has to be destroyed.
QOX_Exception QOX_DigitalSignatureFieldGenerateCMSSignatureWithAlgoId(
    QOX_X509Certificate signer, const QOX_X509Certificate* chain, uint64_t chain_size,
    QOX_AlgorithmIdentifier digest_algorithm, QOX_AlgorithmIdentifier signature_algorithm, const uint8_t* signature,
    uint64_t signature_size, const uint8_t* signed_attributes, uint64_t signed_attributes_size,
    QOX_CMSSignatureOptions options, QOX_Vector* result) {
  return Guard([&] {
    *result = NewVector(
        PDF::GenerateCMSSignature({Unwrap<const X509Certificate>(signer), Chain(chain, chain_size),
                                   Value(digest_algorithm), Value(signature_algorithm),
                                   Values(signature, signature_size), Values(signed_attributes, signed_attributes_size),
                                   options ? Unwrap<const UnsignedAttributes>(options) : UnsignedAttributes()}));
  });
}
QOX_Exception QOX_DigitalSignatureFieldSignDigestPath(const uint8_t* digest, uint64_t digest_size, QOX_UString key_file,
                                                      QOX_UString password, bool pades_mode,
                                                      QOX_DigestAlgorithmType type, QOX_Vector* result) {
  return Guard([&] {
    *result = NewVector(
        SignDigest(Values(digest, digest_size), Common::ParsePKCS12(Text(key_file), Text(password)), pades_mode, type));
  });
}
QOX_Exception QOX_DigitalSignatureFieldSignDigestBuffer(const uint8_t* digest, uint64_t digest_size,
                                                        const uint8_t* key_file, uint64_t key_file_size,
                                                        QOX_UString password, bool pades_mode,
                                                        QOX_DigestAlgorithmType type, QOX_Vector* result) {
  return Guard([&] {
    *result =
        NewVector(SignDigest(Values(digest, digest_size),
                             Common::ParsePKCS12(Values(key_file, key_file_size), Text(password)), pades_mode, type));
  });
}

// Starts as an empty list, which has the same effect on GenerateCMSSignatureWithAlgoId as null
// options.
QOX_Exception QOX_CMSSignatureOptionsCreate(QOX_CMSSignatureOptions* result) {
  return Guard([&] { *result = NewObject<QOX_CMSSignatureOptions>(UnsignedAttributes()); });
}
// Unsigned attributes lie outside what the signature covers, so a timestamp of the signature can
// be added after signing. Each call appends one attribute, without a check for duplicates; if
// building it raises, the list stays as it was.
QOX_Exception QOX_CMSSignatureOptionsAddTimestampToken(QOX_CMSSignatureOptions options, const uint8_t* token,
                                                       uint64_t size) {
  return Guard(
      [&] { Unwrap<UnsignedAttributes>(options).push_back(PDF::MakeTimestampAttribute(Values(token, size))); });
}
QOX_Exception QOX_CMSSignatureOptionsDestroy(QOX_CMSSignatureOptions options) {
  return Destroy<UnsignedAttributes>(options);
}
