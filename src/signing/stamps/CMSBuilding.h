// Signatures in CMS whose value comes from elsewhere, as from a card: first the attributes that are to be signed, then,
// with their signature, the whole.
//
//   SignedData { 1, { digest algorithm }, { data }, [0] certificates, { SignerInfo } }
//   SignerInfo { 1, { issuer, serial number }, digest algorithm, [0] signed attributes, signature algorithm, signature
//                value, [1] unsigned attributes }
#pragma once

#include "crypto/Der.h"
#include "crypto/certs/AlgorithmIdentifier.h"
#include "crypto/certs/Certificate.h"

namespace qox::PDF {

using Crypto::DER::Bytes;

// What the signer signs: the digest of the document, and more attributes, each in DER. None is not an error.
Bytes GenerateCMSSignedAttributes(std::span<const unsigned char> digest, std::span<const unsigned char> more);
// The attribute that names the signer's certificate, which PAdES demands.
Bytes GenerateESSSigningCertPAdESAttribute(const Crypto::X509Certificate& certificate,
                                           Crypto::DigestAlgorithm::Type digest_type);
// The attribute for a time stamp of the signature. It is not signed.
Bytes MakeTimestampAttribute(std::span<const unsigned char> token);

struct CMSParts {
  const Crypto::X509Certificate& signer;
  const std::vector<Crypto::X509Certificate>& chain;
  const Crypto::AlgorithmIdentifier& digest_algorithm;
  const Crypto::AlgorithmIdentifier& signature_algorithm;
  std::span<const unsigned char> signature;
  std::span<const unsigned char> signed_attributes;
  std::vector<Bytes> unsigned_attributes;
};
Bytes GenerateCMSSignature(const CMSParts& parts);

// The signature, which has one signer, with another attribute. Every other byte stays. An error for one that isn't in
// DER.
Bytes AddUnsignedAttribute(std::span<const unsigned char> cms, const Bytes& attribute);

}  // namespace qox::PDF
