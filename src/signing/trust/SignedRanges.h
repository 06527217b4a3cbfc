// The bytes of a file that a signature covers: all but the signature itself, up to the end of the file as it was then.
#pragma once

#include "crypto/OpenSSLObjects.h"
#include "signing/trust/VerificationResult.h"

namespace qox::PDF {

struct SignedRanges {
  ByteRange before, behind;  // the signature, a string of hexadecimal digits with its brackets
  bool is_whole_file;        // nothing came later

  uint64_t GetSignedSize() const { return behind.offset + behind.size; }
};

// Raises no error for a damaged signature, but tells what is wrong: nothing then.
std::optional<SignedRanges> FindSignedRanges(const DigitalSignatureField& field, DocumentStatus& status);

// The bytes as OpenSSL reads them, in pieces.
Crypto::BioPtr OpenSignedBytes(SDF::Document& doc, const SignedRanges& ranges);
// Their digest, by SHA-1 or SHA-2.
std::vector<unsigned char> DigestSignedBytes(SDF::Document& doc, const SignedRanges& ranges,
                                             Crypto::DigestAlgorithm::Type type);

// Of a field that was saved with room for its signature. An error when its ranges make no sense.
std::vector<unsigned char> DigestSignedBytes(const DigitalSignatureField& field, Crypto::DigestAlgorithm::Type type);

}  // namespace qox::PDF
