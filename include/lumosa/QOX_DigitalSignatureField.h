/* Form fields for signatures: how a document is signed, and what its signatures say.
 *
 * A QOX_DigitalSignatureField is a record of the caller's with the field's dictionary, which belongs to the document.
 * QOX_PDFDocCreateDigitalSignatureField makes a new field.
 *
 * A document is signed while it is saved: one of the functions named ...OnNextSave prepares the field, and the next
 * save fills in the signature. One signature a save. Documents that are signed already must be saved with
 * QOX_SDFDocSaveIncremental, whatever is done to them: any other save makes their signatures invalid.
 *
 * The caller frees the texts, vectors and objects that he gets.
 */
#ifndef QOX_DIGITALSIGNATUREFIELD_H
#define QOX_DIGITALSIGNATUREFIELD_H

#include "lumosa/QOX_AlgorithmIdentifier.h"
#include "lumosa/QOX_ByteRange.h"
#include "lumosa/QOX_Date.h"
#include "lumosa/QOX_VerificationOptions.h"
#include "lumosa/QOX_VerificationResult.h"

#ifdef __cplusplus
extern "C" {
#endif

/* How a signature is encoded, by the name in its /SubFilter. */
typedef enum QOX_SignatureSubFilter {
  QOX_SignatureX509RSASHA1,
  QOX_SignaturePKCS7Detached, /* the usual one */
  QOX_SignaturePKCS7SHA1,
  QOX_SignatureCAdESDetached, /* the same with the signer's certificate named in it */
  QOX_SignatureRFC3161,       /* a time stamp of the whole document */
  QOX_SignatureSubFilterUnknown,
  QOX_SignatureSubFilterAbsent
} QOX_SignatureSubFilter;

/* What may be done to a signed document. */
typedef enum QOX_SignaturePermissions {
  QOX_SignatureNoChangesAllowed = 1,
  QOX_SignatureFormFillingSigningAllowed,
  QOX_SignatureAnnotatingFormFillingSigningAllowed,
  QOX_SignatureUnrestricted /* of documents without signatures */
} QOX_SignaturePermissions;

typedef enum QOX_SignatureFieldPermissions {
  QOX_SignatureLockAll,
  QOX_SignatureLockThese,
  QOX_SignatureLockOthers
} QOX_SignatureFieldPermissions;

/* An error unless the field is one for a signature. */
QOX_Exception QOX_DigitalSignatureFieldCreateFromField(const QOX_Field* field, QOX_DigitalSignatureField* result);
QOX_Exception QOX_DigitalSignatureFieldGetSDFObj(const QOX_DigitalSignatureField* field, QOX_Obj* result);

/* True for a signed field, and for one that the next save signs. */
QOX_Exception QOX_DigitalSignatureFieldHasCryptographicSignature(const QOX_DigitalSignatureField* field, bool* result);
/* Does the signature show on a page? */
QOX_Exception QOX_DigitalSignatureFieldHasVisibleAppearance(const QOX_DigitalSignatureField* field, bool* result);

/* What the signature says about itself. All of these need one; what it doesn't say is an empty text. */

QOX_Exception QOX_DigitalSignatureFieldGetSubFilter(const QOX_DigitalSignatureField* field,
                                                    QOX_SignatureSubFilter* result);
QOX_Exception QOX_DigitalSignatureFieldGetSignatureName(const QOX_DigitalSignatureField* field, QOX_UString* result);
QOX_Exception QOX_DigitalSignatureFieldGetLocation(const QOX_DigitalSignatureField* field, QOX_UString* result);
QOX_Exception QOX_DigitalSignatureFieldGetReason(const QOX_DigitalSignatureField* field, QOX_UString* result);
QOX_Exception QOX_DigitalSignatureFieldGetContactInfo(const QOX_DigitalSignatureField* field, QOX_UString* result);
/* By the signer's clock. The year is 0 when it isn't said. */
QOX_Exception QOX_DigitalSignatureFieldGetSigningTime(const QOX_DigitalSignatureField* field, QOX_Date* result);
/* Certificates beside the signature, which only old ones have, in DER. */
QOX_Exception QOX_DigitalSignatureFieldGetCertCount(const QOX_DigitalSignatureField* field, uint32_t* result);
QOX_Exception QOX_DigitalSignatureFieldGetCert(const QOX_DigitalSignatureField* field, uint32_t index,
                                               QOX_Vector* result);
/* A signature that certifies its document is the first one, and says what may be changed. */
QOX_Exception QOX_DigitalSignatureFieldIsCertification(const QOX_DigitalSignatureField* field, bool* result);

/* For a field that the next save signs */
QOX_Exception QOX_DigitalSignatureFieldSetContactInfo(QOX_DigitalSignatureField* field, QOX_UString text);
QOX_Exception QOX_DigitalSignatureFieldSetLocation(QOX_DigitalSignatureField* field, QOX_UString text);
QOX_Exception QOX_DigitalSignatureFieldSetReason(QOX_DigitalSignatureField* field, QOX_UString text);

/* What the signature forbids. The functions that set it come before those that prepare the field. */

QOX_Exception QOX_DigitalSignatureFieldSetDocumentPermissions(QOX_DigitalSignatureField* field,
                                                              QOX_SignaturePermissions permissions);
QOX_Exception QOX_DigitalSignatureFieldGetDocumentPermissions(const QOX_DigitalSignatureField* field,
                                                              QOX_SignaturePermissions* result);
/* The full names of fields; none for QOX_SignatureLockAll. */
QOX_Exception QOX_DigitalSignatureFieldSetFieldPermissions(QOX_DigitalSignatureField* field,
                                                           QOX_SignatureFieldPermissions action,
                                                           const QOX_UString* names, uint32_t count);
/* A vector of QOX_UString: the full names of the fields that can't be changed. */
QOX_Exception QOX_DigitalSignatureFieldGetLockedFields(const QOX_DigitalSignatureField* field, QOX_Vector* result);
/* Does a signature forbid to change this very field? */
QOX_Exception QOX_DigitalSignatureFieldIsLockedByDigitalSignature(const QOX_DigitalSignatureField* field, bool* result);

/* Signing with the next save. A key file is in PKCS #12 and has a private key with its certificates. */

QOX_Exception QOX_DigitalSignatureFieldSignOnNextSave(QOX_DigitalSignatureField* field, QOX_UString key_file,
                                                      QOX_UString password);
QOX_Exception QOX_DigitalSignatureFieldSignOnNextSaveFromBuffer(QOX_DigitalSignatureField* field,
                                                                const uint8_t* key_file, uint32_t size,
                                                                QOX_UString password);
/* By a handler that was given to the document, see QOX_PDFDocAddSignatureHandler. */
QOX_Exception QOX_DigitalSignatureFieldSignOnNextSaveWithCustomHandler(QOX_DigitalSignatureField* field,
                                                                       uint64_t handler);
/* These certify the document, which must not have signatures yet. */
QOX_Exception QOX_DigitalSignatureFieldCertifyOnNextSave(QOX_DigitalSignatureField* field, QOX_UString key_file,
                                                         QOX_UString password);
QOX_Exception QOX_DigitalSignatureFieldCertifyOnNextSaveFromBuffer(QOX_DigitalSignatureField* field,
                                                                   const uint8_t* key_file, uint32_t size,
                                                                   QOX_UString password);
QOX_Exception QOX_DigitalSignatureFieldCertifyOnNextSaveWithCustomHandler(QOX_DigitalSignatureField* field,
                                                                          uint64_t handler);
/* How the field wants to be signed. A handler that can't do what is mandatory refuses to sign. */
QOX_Exception QOX_DigitalSignatureFieldUseSubFilter(QOX_DigitalSignatureField* field, QOX_SignatureSubFilter encoding,
                                                    bool make_mandatory);
QOX_Exception QOX_DigitalSignatureFieldSetPreferredDigestAlgorithm(QOX_DigitalSignatureField* field,
                                                                   QOX_DigestAlgorithmType digest, bool make_mandatory);
/* Takes the signature and its appearance away, also from a field that is only prepared. */
QOX_Exception QOX_DigitalSignatureFieldClearSignature(QOX_DigitalSignatureField* field);

/* Checking signatures */

/* Whatever is wrong is in the result, which the caller frees. An unsaved change of the document doesn't count. */
QOX_Exception QOX_DigitalSignatureFieldVerify(const QOX_DigitalSignatureField* field, QOX_VerificationOptions options,
                                              QOX_VerificationResult* result);
/* Keeps in the document what proved that the certificates were not revoked: the signature can then be checked without
 * the network, also when they have expired. The result must be that of a check without any fault. False when the proof
 * isn't complete. Save the document with QOX_SDFDocSaveIncremental afterwards.
 *
 * Level 1 takes the time of a stamp in the signature only while its authority is still known to be good: the network is
 * needed for that when the proof is old, and nothing helps once the authority's certificate has expired. */
QOX_Exception QOX_DigitalSignatureFieldEnableLTVOfflineVerification(const QOX_DigitalSignatureField* field,
                                                                    QOX_VerificationResult verification, bool* result);
/* The certificate of the signer, trusted or not. */
QOX_Exception QOX_DigitalSignatureFieldGetSignerCertFromCMS(const QOX_DigitalSignatureField* field,
                                                            QOX_X509Certificate* result);
/* The certificates of the signature as paths from the signer to who may have certified him. The vector holds handles of
 * QOX_X509Certificate, which the caller frees one by one. */
QOX_Exception QOX_DigitalSignatureFieldGetCertPathsFromCMS_GetOutterVecSize(const QOX_DigitalSignatureField* field,
                                                                            uint32_t* result);
QOX_Exception QOX_DigitalSignatureFieldGetCertPathsFromCMS(const QOX_DigitalSignatureField* field, QOX_Vector* result,
                                                           uint32_t index);
/* The bytes of the saved file that the signature covers: a vector of QOX_ByteRange. */
QOX_Exception QOX_DigitalSignatureFieldGetByteRanges(const QOX_DigitalSignatureField* field, QOX_Vector* result);

/* Time stamps: see QOX_TimestampingConfiguration.h */

/* Has an authority stamp the document when it is next saved. The options say whether to trust it. */
QOX_Exception QOX_DigitalSignatureFieldTimestampOnNextSave(QOX_DigitalSignatureField* field,
                                                           QOX_TimestampingConfiguration configuration,
                                                           QOX_VerificationOptions options);
/* Has an authority stamp the signature. The data of the result are the signature with its stamp, for
 * QOX_PDFDocSaveCustomSignature; the document stays as it is. */
QOX_Exception QOX_DigitalSignatureFieldGenerateContentsWithEmbeddedTimestamp(
    const QOX_DigitalSignatureField* field, QOX_TimestampingConfiguration configuration,
    QOX_VerificationOptions options, QOX_TimestampingResult* result);

/* Signing with a key that the library never sees, as on a card or of a service:
 *
 * 1. CreateSigDictForCustomSigning, and a save
 * 2. CalculateDigest, and GenerateCMSSignedAttributes with it
 * 3. the caller has these attributes signed
 * 4. GenerateCMSSignature, and QOX_PDFDocSaveCustomSignature
 *
 * All vectors hold bytes. */

/* Prepares the field for a signature of up to `size` bytes. The name becomes its /Filter. */
QOX_Exception QOX_DigitalSignatureFieldCreateSigDictForCustomSigning(QOX_DigitalSignatureField* field,
                                                                     QOX_UString filter_name,
                                                                     QOX_SignatureSubFilter encoding, uint32_t size);
QOX_Exception QOX_DigitalSignatureFieldCreateSigDictForCustomCertification(QOX_DigitalSignatureField* field,
                                                                           QOX_UString filter_name,
                                                                           QOX_SignatureSubFilter encoding,
                                                                           uint32_t size);
QOX_Exception QOX_DigitalSignatureFieldSetSigDictTimeOfSigning(QOX_DigitalSignatureField* field, const QOX_Date* date);
/* Of the bytes that the signature covers, by SHA-1 or SHA-2. */
QOX_Exception QOX_DigitalSignatureFieldCalculateDigest(const QOX_DigitalSignatureField* field,
                                                       QOX_DigestAlgorithmType type, QOX_Vector* result);

/* The attributes that are to be signed: the digest, and further ones in DER. */
QOX_Exception QOX_DigitalSignatureFieldGenerateCMSSignedAttributes(const uint8_t* digest, uint64_t digest_size,
                                                                   const uint8_t* more, uint64_t more_size,
                                                                   QOX_Vector* result);
/* A further one, which names the signer's certificate. QOX_SignatureCAdESDetached demands it. */
QOX_Exception QOX_DigitalSignatureFieldGenerateESSSigningCertPAdESAttribute(QOX_X509Certificate signer,
                                                                            QOX_DigestAlgorithmType type,
                                                                            QOX_Vector* result);
/* The whole signature, from the value that the attributes were signed with. The chain are the certificates above the
 * signer's. */
QOX_Exception QOX_DigitalSignatureFieldGenerateCMSSignature(
    QOX_X509Certificate signer, const QOX_X509Certificate* chain, uint64_t chain_size,
    QOX_ObjectIdentifier digest_algorithm, QOX_ObjectIdentifier signature_algorithm, const uint8_t* signature,
    uint64_t signature_size, const uint8_t* signed_attributes, uint64_t signed_attributes_size, QOX_Vector* result);
/* The same for algorithms with parameters. The options may be null. */
QOX_Exception QOX_DigitalSignatureFieldGenerateCMSSignatureWithAlgoId(
    QOX_X509Certificate signer, const QOX_X509Certificate* chain, uint64_t chain_size,
    QOX_AlgorithmIdentifier digest_algorithm, QOX_AlgorithmIdentifier signature_algorithm, const uint8_t* signature,
    uint64_t signature_size, const uint8_t* signed_attributes, uint64_t signed_attributes_size,
    QOX_CMSSignatureOptions options, QOX_Vector* result);
/* The whole signature of a digest with a PKCS #12 file. In PAdES mode it names the signer's certificate. */
QOX_Exception QOX_DigitalSignatureFieldSignDigestPath(const uint8_t* digest, uint64_t digest_size, QOX_UString key_file,
                                                      QOX_UString password, bool pades_mode,
                                                      QOX_DigestAlgorithmType type, QOX_Vector* result);
QOX_Exception QOX_DigitalSignatureFieldSignDigestBuffer(const uint8_t* digest, uint64_t digest_size,
                                                        const uint8_t* key_file, uint64_t key_file_size,
                                                        QOX_UString password, bool pades_mode,
                                                        QOX_DigestAlgorithmType type, QOX_Vector* result);

/* What a signature has that isn't signed itself: time stamps of it, which the caller has obtained. */
QOX_Exception QOX_CMSSignatureOptionsCreate(QOX_CMSSignatureOptions* result);
QOX_Exception QOX_CMSSignatureOptionsAddTimestampToken(QOX_CMSSignatureOptions options, const uint8_t* token,
                                                       uint64_t size);
/* Null is allowed. */
QOX_Exception QOX_CMSSignatureOptionsDestroy(QOX_CMSSignatureOptions options);

/* Writes what signing and checking signatures do into a file, until the program ends. False when there is such a file
 * already: that one stays. */
QOX_Exception QOX_DigitalSignatureFieldSetDigSigLogFilename(QOX_UString path, bool* result);

#ifdef __cplusplus
}
#endif

#endif
