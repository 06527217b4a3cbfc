/*
 * Creates, reads and frees object identifiers, algorithm identifiers and RSASSA-PSS parameters for
 * C callers. The pieces build on each other: an ObjectIdentifier names an algorithm, an
 * AlgorithmIdentifier joins one with optional encoded parameters, and RSASSAPSSParams holds
 * algorithm identifiers of its own. Value turns a handle into a reference to the object behind it,
 * and NewObject puts a new value behind a fresh handle that the caller must later destroy.
 */
#include "lumosa/QOX_AlgorithmIdentifier.h"

#include "api/crypto/Identifiers.h"
#include "api/frame/SameValues.h"

using namespace qox;
using namespace qox::api;
using Crypto::AlgorithmIdentifier;
using Crypto::ObjectIdentifier;
using Crypto::RSASSAPSSParams;
using Digest = Crypto::DigestAlgorithm::Type;

// Predefined numbers go to CreateFromPredefined without a translation table, so the build stops if
// the public and internal MGF1 values differ.
static_assert(SameValues({QOX_ObjectIdentifierMGF1}, {ObjectIdentifier::e_MGF1}));

QOX_Exception QOX_ObjectIdentifierCreateFromPredefined(QOX_ObjectIdentifierPredefined value,
                                                       QOX_ObjectIdentifier* result) {
  return Guard([&] { *result = NewObject<QOX_ObjectIdentifier>(ObjectIdentifier::CreateFromPredefined(value)); });
}
QOX_Exception QOX_ObjectIdentifierCreateFromIntArray(const uint32_t* numbers, uint32_t count,
                                                     QOX_ObjectIdentifier* result) {
  return Guard([&] {
    // Values pairs the pointer with its count, and the braces below copy that range into a
    // container, so the caller's array may go away afterwards. The identifier 1.2.840 is passed as
    // 1, 2, 840 with a count of 3.
    const auto arcs = Values(numbers, count);
    *result = NewObject<QOX_ObjectIdentifier>(ObjectIdentifier({arcs.begin(), arcs.end()}));
  });
}
QOX_Exception QOX_ObjectIdentifierCreateFromDigestAlgorithm(QOX_DigestAlgorithmType type,
                                                            QOX_ObjectIdentifier* result) {
  // The public digest type is cast, not mapped, so both enums must keep the same numbers.
  return Guard([&] {
    *result = NewObject<QOX_ObjectIdentifier>(ObjectIdentifier::CreateFromDigestAlgorithm(static_cast<Digest>(type)));
  });
}
QOX_Exception QOX_ObjectIdentifierDestroy(QOX_ObjectIdentifier identifier) {
  return Destroy<ObjectIdentifier>(identifier);
}
QOX_Exception QOX_ObjectIdentifierGetRawValue(QOX_ObjectIdentifier identifier, QOX_Vector* result) {
  // The numbers are copied into a PolyVectorUInt32 whose ownership passes to the returned handle,
  // so changing that vector leaves the identifier alone.
  return Guard([&] { *result = NewHandle(std::make_unique<PolyVectorUInt32>(Value(identifier).GetRawValue())); });
}

QOX_Exception QOX_AlgorithmIdentifierCreateFromPredefined(QOX_ObjectIdentifierPredefined value,
                                                          QOX_AlgorithmIdentifier* result) {
  return Guard([&] {
    *result = NewObject<QOX_AlgorithmIdentifier>(AlgorithmIdentifier(ObjectIdentifier::CreateFromPredefined(value)));
  });
}
QOX_Exception QOX_AlgorithmIdentifierCreateFromObjectIdentifier(QOX_ObjectIdentifier identifier,
                                                                QOX_AlgorithmIdentifier* result) {
  return Guard([&] { *result = NewObject<QOX_AlgorithmIdentifier>(AlgorithmIdentifier(Value(identifier))); });
}
QOX_Exception QOX_AlgorithmIdentifierCreateFromDigestAlgorithm(QOX_DigestAlgorithmType type,
                                                               QOX_AlgorithmIdentifier* result) {
  return Guard([&] {
    *result = NewObject<QOX_AlgorithmIdentifier>(
        AlgorithmIdentifier(ObjectIdentifier::CreateFromDigestAlgorithm(static_cast<Digest>(type))));
  });
}
QOX_Exception QOX_AlgorithmIdentifierCreateFromPredefinedAndParams(QOX_ObjectIdentifierPredefined value,
                                                                   QOX_AlgorithmParams parameters,
                                                                   QOX_AlgorithmIdentifier* result) {
  return Guard([&] {
    // The parameters are encoded now, and the identifier receives only the bytes. Changing the
    // salt length on the parameters handle afterwards does not reach this identifier; create a new
    // one instead.
    Crypto::DER::Bytes encoded = Value(parameters).EncodeDER();
    *result = NewObject<QOX_AlgorithmIdentifier>(
        AlgorithmIdentifier(ObjectIdentifier::CreateFromPredefined(value), std::move(encoded)));
  });
}
QOX_Exception QOX_AlgorithmIdentifierCreateFromObjectIdentifierAndParams(QOX_ObjectIdentifier identifier,
                                                                         QOX_AlgorithmParams parameters,
                                                                         QOX_AlgorithmIdentifier* result) {
  return Guard([&] {
    *result = NewObject<QOX_AlgorithmIdentifier>(AlgorithmIdentifier(Value(identifier), Value(parameters).EncodeDER()));
  });
}
QOX_Exception QOX_AlgorithmIdentifierCreateFromDigestAlgorithmAndParams(QOX_DigestAlgorithmType type,
                                                                        QOX_AlgorithmParams parameters,
                                                                        QOX_AlgorithmIdentifier* result) {
  return Guard([&] {
    Crypto::DER::Bytes encoded = Value(parameters).EncodeDER();
    *result = NewObject<QOX_AlgorithmIdentifier>(AlgorithmIdentifier(
        ObjectIdentifier::CreateFromDigestAlgorithm(static_cast<Digest>(type)), std::move(encoded)));
  });
}
QOX_Exception QOX_AlgorithmIdentifierDestroy(QOX_AlgorithmIdentifier identifier) {
  return Destroy<AlgorithmIdentifier>(identifier);
}

QOX_Exception QOX_RSASSAPSSParamsCreate(QOX_RSASSAPSSParams* result) {
  return Guard([&] { *result = NewObject<QOX_RSASSAPSSParams>(RSASSAPSSParams()); });
}
QOX_Exception QOX_RSASSAPSSParamsCreateFromAlgoIdAndSaltLen(QOX_AlgorithmIdentifier digest_algorithm,
                                                            uint32_t salt_length, QOX_RSASSAPSSParams* result) {
  // Only the digest and salt length come from the caller. The mask generation algorithm and
  // trailer field are left to the constructor and can be changed through their setters.
  return Guard(
      [&] { *result = NewObject<QOX_RSASSAPSSParams>(RSASSAPSSParams(Value(digest_algorithm), salt_length)); });
}
// Parameters are destroyed as RSASSAPSSParams, the type that both Create functions above put
// behind the handle. Another kind of parameters would need its own way to the right destructor.
QOX_Exception QOX_AlgorithmParamsDestroy(QOX_AlgorithmParams parameters) {
  return Destroy<RSASSAPSSParams>(parameters);
}
QOX_Exception QOX_RSASSAPSSParamsGetDigestAlgorithm(QOX_RSASSAPSSParams parameters, QOX_AlgorithmIdentifier* result) {
  // The caller gets a copy behind its own handle. It has to be destroyed separately, and changing
  // the field itself takes a call to the setter.
  return Guard([&] { *result = NewObject<QOX_AlgorithmIdentifier>(Value(parameters).digest_algorithm); });
}
QOX_Exception QOX_RSASSAPSSParamsSetDigestAlgorithm(QOX_RSASSAPSSParams parameters, QOX_AlgorithmIdentifier algorithm) {
  // Assigns the digest field alone. The mask generation algorithm keeps its value, so a change
  // meant for both needs the other setter too.
  return Guard([&] { Value(parameters).digest_algorithm = Value(algorithm); });
}
QOX_Exception QOX_RSASSAPSSParamsGetMaskGenAlgorithm(QOX_RSASSAPSSParams parameters, QOX_AlgorithmIdentifier* result) {
  return Guard([&] { *result = NewObject<QOX_AlgorithmIdentifier>(Value(parameters).mask_gen_algorithm); });
}
QOX_Exception QOX_RSASSAPSSParamsSetMaskGenAlgorithm(QOX_RSASSAPSSParams parameters,
                                                     QOX_AlgorithmIdentifier algorithm) {
  return Guard([&] { Value(parameters).mask_gen_algorithm = Value(algorithm); });
}
QOX_Exception QOX_RSASSAPSSParamsGetSaltLength(QOX_RSASSAPSSParams parameters, uint32_t* result) {
  return Guard([&] { *result = Value(parameters).salt_length; });
}
QOX_Exception QOX_RSASSAPSSParamsSetSaltLength(QOX_RSASSAPSSParams parameters, uint32_t length) {
  // Counts for encodings made after this call; identifiers created earlier hold bytes encoded with
  // the previous length.
  return Guard([&] { Value(parameters).salt_length = length; });
}
QOX_Exception QOX_RSASSAPSSParamsGetTrailerField(QOX_RSASSAPSSParams parameters, uint32_t* result) {
  return Guard([&] { *result = Value(parameters).trailer_field; });
}
QOX_Exception QOX_RSASSAPSSParamsSetTrailerField(QOX_RSASSAPSSParams parameters, uint32_t value) {
  return Guard([&] { Value(parameters).trailer_field = value; });
}
