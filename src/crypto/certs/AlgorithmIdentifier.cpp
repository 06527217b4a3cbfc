/*
 * Writes algorithm identifiers and the parameters of RSASSA-PSS signatures as DER, from the inside
 * out: each identifier becomes a sequence, and the parameters wrap those in tagged fields of an
 * outer sequence.
 */
#include "crypto/certs/AlgorithmIdentifier.h"

namespace qox::Crypto {

DER::Bytes AlgorithmIdentifier::EncodeDER() const {
  return DER::Value(DER::kSequence, {DER::Identifier(m_algorithm.GetRawValue()), m_parameters});
}

RSASSAPSSParams::RSASSAPSSParams()
    : RSASSAPSSParams(AlgorithmIdentifier(ObjectIdentifier::CreateFromPredefined(ObjectIdentifier::e_SHA1)),
                      kUsualSaltLength) {}

// The mask generator takes the encoded digest algorithm as its parameter. It reads the member, as
// the argument has been moved from; this works because digest_algorithm is declared, and so
// initialized, first.
RSASSAPSSParams::RSASSAPSSParams(AlgorithmIdentifier digest, uint32_t salt)
    : digest_algorithm(std::move(digest)),
      mask_gen_algorithm(ObjectIdentifier::CreateFromPredefined(ObjectIdentifier::e_MGF1),
                         digest_algorithm.EncodeDER()),
      salt_length(salt) {}

DER::Bytes RSASSAPSSParams::EncodeDER() const {
  const DER::Bytes fields[] = {digest_algorithm.EncodeDER(), mask_gen_algorithm.EncodeDER(), DER::Unsigned(salt_length),
                               DER::Unsigned(trailer_field)};
  DER::Bytes tagged;
  for (uint8_t i = 0; i < std::size(fields); ++i) {
    // The position in the array is the number of the tag: 0 digest, 1 mask generator, 2 salt
    // length, 3 trailer. Reordering the array would change the meaning of the fields.
    const DER::Bytes field = DER::Value(DER::kContext + i, fields[i]);
    tagged.insert(tagged.end(), field.begin(), field.end());
  }
  return DER::Value(DER::kSequence, tagged);
}

}  // namespace qox::Crypto
