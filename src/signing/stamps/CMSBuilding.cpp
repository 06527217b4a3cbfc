/*
 * Builds CMS signatures in DER from the inside out: a helper returns finished bytes, which the
 * next one wraps in a tag and a length. GenerateCMSSignedAttributes gives the bytes that are to be
 * signed elsewhere, and GenerateCMSSignature takes the same bytes back together with the signature
 * value. AddUnsignedAttribute walks down a finished signature to its signer and makes the values
 * around it anew on the way back, because their lengths grow.
 */
#include "signing/stamps/CMSBuilding.h"

#include "base/core/Exception.h"
#include "crypto/EVPMessageDigestAlgorithmWrapper.h"

namespace qox::PDF {

using namespace Crypto::DER;
using Crypto::ObjectIdentifier;

namespace {

constexpr uint32_t kData[] = {1, 2, 840, 113549, 1, 7, 1};
constexpr uint32_t kSignedData[] = {1, 2, 840, 113549, 1, 7, 2};
constexpr uint32_t kContentType[] = {1, 2, 840, 113549, 1, 9, 3};
constexpr uint32_t kMessageDigest[] = {1, 2, 840, 113549, 1, 9, 4};
constexpr uint32_t kSigningCertificate[] = {1, 2, 840, 113549, 1, 9, 16, 2, 12};
constexpr uint32_t kSigningCertificateV2[] = {1, 2, 840, 113549, 1, 9, 16, 2, 47};
constexpr uint32_t kTimestampToken[] = {1, 2, 840, 113549, 1, 9, 16, 2, 14};

// The value must be whole DER already. The set has just this one element, so there is nothing to
// put in order.
Bytes MakeAttribute(std::span<const uint32_t> type, std::span<const unsigned char> value) {
  return Value(kSequence, {Identifier(type), Value(kSet, value)});
}

// As the certificate has it: other programs compare the bytes.
Bytes IssuerOf(const Crypto::X509Certificate& certificate) {
  return Crypto::EncodeDER<i2d_X509_NAME>(X509_get_issuer_name(certificate.Get()));
}
Bytes SerialOf(const Crypto::X509Certificate& certificate) {
  return Crypto::EncodeDER<i2d_ASN1_INTEGER>(X509_get0_serialNumber(certificate.Get()));
}

Bytes Join(const std::vector<Bytes>& values) {
  Bytes joined;
  for (const Bytes& value : values) joined.insert(joined.end(), value.begin(), value.end());
  return joined;
}

Bytes MakeUnsignedAttributes(const std::vector<Bytes>& attributes) {
  // CMS wants at least one attribute in this set. With none, the optional part is left out, and
  // the empty bytes add nothing to the signer's sequence.
  return attributes.empty() ? Bytes() : SetOf(kContext + 1, {attributes.begin(), attributes.end()});
}

// What was signed as a set goes into the signature under another tag.
Bytes ReformatCMSSignedAttrsForEmbedding(std::span<const unsigned char> attributes) {
  try {
    // Just the outer tag changes, from SET to [0]. The content stays byte for byte, so that a
    // verifier who puts the SET tag back hashes what was signed.
    return Value(kContext, ContentOf(kSet, attributes));
  } catch (const Common::Exception& e) {
    QOX_FAIL("Failed to reformat CMS signed attributes for embedding: %s", e.GetMessage().c_str());
  }
}

Bytes MakeSignerInfo(const CMSParts& parts) {
  // Version 1 goes with a signer who is named by issuer and serial number.
  return Value(kSequence,
               {Unsigned(1), Value(kSequence, {IssuerOf(parts.signer), SerialOf(parts.signer)}),
                parts.digest_algorithm.EncodeDER(), ReformatCMSSignedAttrsForEmbedding(parts.signed_attributes),
                parts.signature_algorithm.EncodeDER(), Value(kOctetString, parts.signature),
                MakeUnsignedAttributes(parts.unsigned_attributes)});
}

// The values that fill a content.
std::vector<std::span<const uint8_t>> SplitAll(std::span<const unsigned char> content) {
  std::vector<std::span<const uint8_t>> values = Split(content);
  size_t size = 0;
  for (const auto& value : values) size += value.size();
  // Values of 10 and 20 bytes in a content of 31 leave one byte that belongs to none, which is an
  // error here. An empty content has no values and passes.
  QOX_REQUIRE(size == content.size(), "The signature or its attributes are not in DER");
  return values;
}

// The parts of a value that must have some.
std::vector<std::span<const uint8_t>> PartsOf(uint8_t tag, std::span<const unsigned char> value) {
  auto parts = SplitAll(ContentOf(tag, value));
  // WithLast and AddUnsignedAttribute take the front or the back of the result without asking, and
  // rely on this.
  QOX_REQUIRE(!parts.empty(), "The signature lacks a part");
  return parts;
}

// Makes a value of its parts anew, of which `change` has altered the last one.
template <class Change>
Bytes WithLast(uint8_t tag, std::span<const unsigned char> value, Change change) {
  const auto parts = PartsOf(tag, value);
  // The parts are views into the value, so the distance between them is a length. With parts at 0,
  // 3 and 18, the first 18 bytes are copied as they are, and just the part at 18 goes through
  // `change`.
  const auto before = ContentOf(tag, value).first(parts.back().data() - parts.front().data());
  return Value(tag, {before, change(parts.back())});
}

}  // namespace

Bytes GenerateCMSSignedAttributes(std::span<const unsigned char> digest, std::span<const unsigned char> more) {
  // Both need names of their own: the list below holds views of them until SetOf has copied the
  // bytes.
  const Bytes content_type = MakeAttribute(kContentType, Identifier(kData)),
              message_digest = MakeAttribute(kMessageDigest, Value(kOctetString, digest));
  std::vector<std::span<const uint8_t>> attributes = SplitAll(more);
  attributes.insert(attributes.end(), {content_type, message_digest});
  return SetOf(kSet, std::move(attributes));
}

Bytes GenerateESSSigningCertPAdESAttribute(const Crypto::X509Certificate& certificate,
                                           Crypto::DigestAlgorithm::Type digest_type) {
  if (digest_type > Crypto::DigestAlgorithm::e_sha512)
    QOX_FAIL("%s: unsupported or invalid digest algorithm.",
             "qox::PDF::DigitalSignatureField::GenerateESSSigningCertPAdESAttribute");
  const bool is_old = digest_type == Crypto::DigestAlgorithm::e_sha1;  // the first version knows no other
  const Bytes digest = CalculateDigest(certificate.GetData(), digest_type);
  // The old attribute has no place for an algorithm. Empty bytes leave it out of the sequence
  // below.
  const Bytes algorithm =
      is_old ? Bytes()
             : Crypto::AlgorithmIdentifier(ObjectIdentifier::CreateFromDigestAlgorithm(digest_type)).EncodeDER();
  const Bytes issuer = Value(kSequence, Value(kContext + 4, IssuerOf(certificate)));  // as one of several names
  const Bytes identifier =
      Value(kSequence, {algorithm, Value(kOctetString, digest), Value(kSequence, {issuer, SerialOf(certificate)})});
  // The inner sequence is the list of certificates, here of one, and the outer one is the
  // attribute's value.
  const Bytes value = Value(kSequence, Value(kSequence, identifier));
  return is_old ? MakeAttribute(kSigningCertificate, value) : MakeAttribute(kSigningCertificateV2, value);
}

Bytes MakeTimestampAttribute(std::span<const unsigned char> token) { return MakeAttribute(kTimestampToken, token); }

Bytes GenerateCMSSignature(const CMSParts& parts) {
  // The signer's certificate comes first. A chain that has it too would put it in twice.
  std::vector<Bytes> certificates = {parts.signer.GetData()};
  for (const Crypto::X509Certificate& certificate : parts.chain) certificates.push_back(certificate.GetData());
  // The content is named as data but not included, so the signature is a detached one.
  const Bytes signed_data = Value(
      kSequence, {Unsigned(1), Value(kSet, parts.digest_algorithm.EncodeDER()), Value(kSequence, Identifier(kData)),
                  Value(kContext, Join(certificates)), Value(kSet, MakeSignerInfo(parts))});
  return Value(kSequence, {Identifier(kSignedData), Value(kContext, signed_data)});
}

Bytes AddUnsignedAttribute(std::span<const unsigned char> cms, const Bytes& attribute) {
  const auto values = Split(cms);  // the room behind a signature is filled with zeros
  QOX_REQUIRE(!values.empty(), "The signature is not in DER");
  const auto add = [&](std::span<const unsigned char> signer) {
    // The first byte of the last part is its tag. If it isn't [1], the signer has no unsigned
    // attributes yet, and a set with this one goes behind the signature value.
    if (PartsOf(kSequence, signer).back()[0] != kContext + 1)
      return Value(kSequence, {ContentOf(kSequence, signer), Value(kContext + 1, attribute)});
    return WithLast(kSequence, signer, [&](std::span<const unsigned char> attributes) {
      auto all = SplitAll(ContentOf(kContext + 1, attributes));
      all.push_back(attribute);
      return SetOf(kContext + 1, std::move(all));
    });
  };
  // The steps down are the outer sequence, its [0], the signed data in it, and there the set of
  // signers, which comes last. Of several signers just the last would get the attribute. The
  // result ends with the signature, without the zeros behind it.
  return WithLast(kSequence, values[0], [&](std::span<const unsigned char> content) {
    return WithLast(kContext, content, [&](std::span<const unsigned char> signed_data) {
      return WithLast(kSequence, signed_data,
                      [&](std::span<const unsigned char> signers) { return WithLast(kSet, signers, add); });
    });
  });
}

}  // namespace qox::PDF
