// Time stamps (RFC 3161): what is sent to an authority, and what it answers.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "crypto/DigestAlgorithm.h"
#include "crypto/OpenSSLObjects.h"

namespace qox::Common {

// The request in DER. `algorithm` is the object identifier of the digest; the bytes of the nonce are an unsigned
// number, most significant first, and none leave it out. A nonce of 255 bytes and more is an error.
std::vector<uint8_t> CreateTimestampRequest(std::span<const uint8_t> digest, std::span<const uint32_t> algorithm,
                                            std::span<const uint8_t> nonce);

// Why an authority has refused, in one line.
std::string GetTimestampStatusMessage(int64_t status, const TS_STATUS_INFO* info);

struct TimestampToken {
  std::vector<uint8_t> der;       // a CMS signature over what the authority confirms
  std::optional<uint64_t> nonce;  // none when there is none, or one that no request of ours has had
};

// Raises an error unless the answer holds a token, and tells what is wrong. Nothing the token says is checked here.
TimestampToken ReadTimestampResponse(std::span<const uint8_t> response);

struct TimestampServer {
  std::string url;
  std::string user_name;  // sent when there is a password too
  std::string password;
};

// Has an authority stamp a digest. The token answers this very request when `use_nonce` is set; its signature and the
// digest in it are for the caller to check. Every failure is an exception whose text tells the user what went wrong.
TimestampToken RequestTimestamp(const TimestampServer& server, std::span<const uint8_t> digest,
                                Crypto::DigestAlgorithm::Type digest_type, bool use_nonce);

}  // namespace qox::Common
