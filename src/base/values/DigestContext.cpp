/*
 * Runs one of five digest algorithms, chosen by number at run time. Init puts the matching context
 * into a variant, Update feeds whichever context is there, and Final goes by the stored number.
 * Before Init, and after an unknown number, the variant is empty: Update then ignores its data,
 * and Final writes nothing.
 */
#include "base/values/DigestContext.h"

namespace qox {

void DigestContext::Init(uint32_t kind) noexcept {
  m_kind = kind;
  switch (kind) {
    case kSHA1:
      m_context.emplace<SHA1Context>();
      break;
    case kSHA256:
      Sha256Init(&m_context.emplace<Sha256Context>());
      break;
    case kSHA384:
      // Shares its context type with SHA-512, so the variant cannot tell the two apart; that is
      // why Final needs m_kind.
      Sha384Init(&m_context.emplace<Sha512Context>());
      break;
    case kSHA512:
      Sha512Init(&m_context.emplace<Sha512Context>());
      break;
    case kMD5:
      m_context.emplace<MD5Context>();
      break;
    default:
      m_context.emplace<std::monostate>();
  }
}

void DigestContext::Update(const uint8_t* data, size_t size) noexcept {
  // get_if gives null for every type but the current one, so at most one of these calls runs.
  if (auto* sha1 = std::get_if<SHA1Context>(&m_context)) SHA1Update(sha1, data, size);
  if (auto* sha256 = std::get_if<Sha256Context>(&m_context)) Sha256Update(sha256, data, size);
  if (auto* sha512 = std::get_if<Sha512Context>(&m_context)) Sha512Update(sha512, data, size);
  if (auto* md5 = std::get_if<MD5Context>(&m_context)) MD5Update(md5, data, size);
}

size_t DigestContext::Final(uint8_t* digest) noexcept {
  // Init sets m_kind and the context together, so get_if finds the right type in each case. The
  // caller's buffer must have room for the size returned, at most 64 bytes.
  switch (m_kind) {
    case kSHA1:
      SHA1Final(digest, std::get_if<SHA1Context>(&m_context));
      return 20;
    case kSHA256:
      Sha256Final(std::get_if<Sha256Context>(&m_context), digest);
      return 32;
    case kSHA384:
      Sha384Final(std::get_if<Sha512Context>(&m_context), digest);
      return 48;
    case kSHA512:
      Sha512Final(std::get_if<Sha512Context>(&m_context), digest);
      return 64;
    case kMD5:
      MD5Final(digest, std::get_if<MD5Context>(&m_context));
      return 16;
    default:
      return 0;
  }
}

}  // namespace qox
