/*
 * Gives C callers read access to parsed X.509 certificates, their extensions and the distinguished
 * names of issuer and subject. A certificate comes from a buffer or a file; names, attributes and
 * extensions are then fetched from it as handles of their own types. A call unwraps its handle
 * with Value, reads one thing and writes it through result, all inside Guard, whose return value
 * is the QOX_Exception the caller sees. Since result is assigned last, a call that throws leaves
 * it as it was.
 */
#include "lumosa/QOX_X509Certificate.h"

#include "api/crypto/Identifiers.h"
#include "crypto/certs/Certificate.h"

using namespace qox;
using namespace qox::api;
using Crypto::X501AttributeTypeAndValue;
using Crypto::X501DistinguishedName;
using Crypto::X509Certificate;
using Crypto::X509Extension;

namespace {

// The overloads are told apart by handle type, so the functions below can write Value(x) for
// whichever handle they hold. They return references to the object behind the handle and copy
// nothing. Handles with no overload here, such as QOX_ObjectIdentifier, are served by api::Value,
// which the using declaration below adds to the set.
const X509Certificate& Value(QOX_X509Certificate handle) { return Unwrap<const X509Certificate>(handle); }
const X509Extension& Value(QOX_X509Extension handle) { return Unwrap<const X509Extension>(handle); }
const X501DistinguishedName& Value(QOX_X501DistinguishedName handle) {
  return Unwrap<const X501DistinguishedName>(handle);
}
const X501AttributeTypeAndValue& Value(QOX_X501AttributeTypeAndValue handle) {
  return Unwrap<const X501AttributeTypeAndValue>(handle);
}
using api::Value;

}  // namespace

QOX_Exception QOX_X501AttributeTypeAndValueGetAttributeTypeOID(QOX_X501AttributeTypeAndValue attribute,
                                                               QOX_ObjectIdentifier* result) {
  // The identifier goes out under a handle made for it, separate from the attribute's handle.
  return Guard([&] { *result = NewObject<QOX_ObjectIdentifier>(Value(attribute).type); });
}
QOX_Exception QOX_X501AttributeTypeAndValueGetStringValue(QOX_X501AttributeTypeAndValue attribute,
                                                          QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Value(attribute).value); });
}
QOX_Exception QOX_X501AttributeTypeAndValueDestroy(QOX_X501AttributeTypeAndValue attribute) {
  // The template argument tells Destroy what lies behind the handle, so it has to name the type
  // the handle was made from.
  return Destroy<X501AttributeTypeAndValue>(attribute);
}

QOX_Exception QOX_X501DistinguishedNameHasAttribute(QOX_X501DistinguishedName name, QOX_ObjectIdentifier type,
                                                    bool* result) {
  // Two different overloads work here: the local one unwraps the name, api::Value the identifier.
  return Guard([&] { *result = Value(name).HasAttribute(Value(type)); });
}
QOX_Exception QOX_X501DistinguishedNameGetStringValuesForAttribute(QOX_X501DistinguishedName name,
                                                                   QOX_ObjectIdentifier type, QOX_Vector* result) {
  // One attribute type may occur several times in a name, so the answer is a vector rather than a
  // single string.
  return Guard([&] { *result = NewVector(Value(name).GetStringValuesForAttribute(Value(type))); });
}
QOX_Exception QOX_X501DistinguishedNameGetAllAttributesAndValues(QOX_X501DistinguishedName name, QOX_Vector* result) {
  // The elements are objects, not plain values, so NewVector is told which handle type stands for
  // them. The string vector above needs no such argument.
  return Guard([&] { *result = NewVector<QOX_X501AttributeTypeAndValue>(Value(name).GetAllAttributesAndValues()); });
}
QOX_Exception QOX_X501DistinguishedNameDestroy(QOX_X501DistinguishedName name) {
  return Destroy<X501DistinguishedName>(name);
}

QOX_Exception QOX_X509CertificateCreateFromBuffer(const uint8_t* data, uint64_t size, QOX_X509Certificate* result) {
  // Values joins pointer and length into one range. Parsing runs inside Guard, so data that is
  // refused with an exception is reported through the return value and no certificate handle is
  // written.
  return Guard(
      [&] { *result = NewObject<QOX_X509Certificate>(X509Certificate::CreateFromBuffer(Values(data, size))); });
}
QOX_Exception QOX_X509CertificateCreateFromFile(QOX_UString path, QOX_X509Certificate* result) {
  return Guard([&] { *result = NewObject<QOX_X509Certificate>(X509Certificate::CreateFromFile(Text(path))); });
}
QOX_Exception QOX_X509CertificateDestroy(QOX_X509Certificate certificate) {
  return Destroy<X509Certificate>(certificate);
}
QOX_Exception QOX_X509CertificateGetIssuerField(QOX_X509Certificate certificate, QOX_X501DistinguishedName* result) {
  return Guard([&] { *result = NewObject<QOX_X501DistinguishedName>(Value(certificate).GetIssuerField()); });
}
QOX_Exception QOX_X509CertificateGetSubjectField(QOX_X509Certificate certificate, QOX_X501DistinguishedName* result) {
  return Guard([&] { *result = NewObject<QOX_X501DistinguishedName>(Value(certificate).GetSubjectField()); });
}
QOX_Exception QOX_X509CertificateGetNotBeforeEpochTime(QOX_X509Certificate certificate, int64_t* result) {
  // The time is signed, which leaves room for dates before the epoch. It is passed on as the
  // certificate gives it, with no comparison against the current time.
  return Guard([&] { *result = Value(certificate).GetNotBeforeEpochTime(); });
}
QOX_Exception QOX_X509CertificateGetNotAfterEpochTime(QOX_X509Certificate certificate, int64_t* result) {
  return Guard([&] { *result = Value(certificate).GetNotAfterEpochTime(); });
}
QOX_Exception QOX_X509CertificateGetRawX509VersionNumber(QOX_X509Certificate certificate, uint32_t* result) {
  return Guard([&] { *result = Value(certificate).GetRawX509VersionNumber(); });
}
QOX_Exception QOX_X509CertificateGetSerialNumber(QOX_X509Certificate certificate, QOX_Vector* result) {
  // A serial number may take up to 20 octets, or 160 bits, more than the widest C integer type
  // used here, so it travels as a vector.
  return Guard([&] { *result = NewVector(Value(certificate).GetSerialNumber()); });
}
QOX_Exception QOX_X509CertificateGetExtensions(QOX_X509Certificate certificate, QOX_Vector* result) {
  // As with the attributes of a name, the elements are handed out as handles, here of type
  // QOX_X509Extension.
  return Guard([&] { *result = NewVector<QOX_X509Extension>(Value(certificate).GetExtensions()); });
}
QOX_Exception QOX_X509CertificateGetData(QOX_X509Certificate certificate, QOX_Vector* result) {
  return Guard([&] { *result = NewVector(Value(certificate).GetData()); });
}
QOX_Exception QOX_X509CertificateToString(QOX_X509Certificate certificate, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Value(certificate).ToString()); });
}
QOX_Exception QOX_X509CertificateGetFingerprint(QOX_X509Certificate certificate, QOX_DigestAlgorithmType type,
                                                QOX_UString* result) {
  // The algorithm crosses by number alone, so QOX_DigestAlgorithmType and
  // Crypto::DigestAlgorithm::Type have to number their algorithms alike.
  return Guard([&] {
    *result = NewHandle(Value(certificate).GetFingerprint(static_cast<Crypto::DigestAlgorithm::Type>(type)));
  });
}

QOX_Exception QOX_X509ExtensionIsCritical(QOX_X509Extension extension, bool* result) {
  return Guard([&] { *result = Value(extension).is_critical; });
}
QOX_Exception QOX_X509ExtensionGetObjectIdentifier(QOX_X509Extension extension, QOX_ObjectIdentifier* result) {
  return Guard([&] { *result = NewObject<QOX_ObjectIdentifier>(Value(extension).identifier); });
}
QOX_Exception QOX_X509ExtensionToString(QOX_X509Extension extension, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Value(extension).ToString()); });
}
QOX_Exception QOX_X509ExtensionGetData(QOX_X509Extension extension, QOX_Vector* result) {
  // These are the extension's data as held in the object; ToString above is the call for a
  // readable form.
  return Guard([&] { *result = NewVector(Value(extension).data); });
}
QOX_Exception QOX_X509ExtensionDestroy(QOX_X509Extension extension) { return Destroy<X509Extension>(extension); }
