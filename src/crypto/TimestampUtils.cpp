/*
 * Builds a time stamp request in DER, posts it over HTTP and takes the answer apart with OpenSSL.
 * RequestTimestamp runs the whole path: it draws a nonce, sends the request, has the answer read
 * and compares the nonces. Reading goes from the status to the shape of the token, and keeps only
 * the token's encoding and its nonce. Making a request and reading a response need no network and
 * can be used alone.
 */
#include "crypto/TimestampUtils.h"

#include <openssl/rand.h>

#include <limits>

#include "base/core/Exception.h"
#include "crypto/Der.h"
#include "crypto/LibraryContext.h"
#include "io/net/HTTPClient.h"

namespace qox::Common {
namespace {

constexpr size_t kMaxStatusText = 1 << 20;

// The texts of the authority in one; nothing when they are too long.
std::optional<std::string> JoinTexts(const STACK_OF(ASN1_UTF8STRING) * texts) {
  std::string joined;
  for (int i = 0; i < sk_ASN1_UTF8STRING_num(texts); ++i) {
    const ASN1_UTF8STRING* const text = sk_ASN1_UTF8STRING_value(texts, i);
    if (i > 0) joined += '/';
    joined.append(reinterpret_cast<const char*>(ASN1_STRING_get0_data(text)), ASN1_STRING_length(text));
    // Tested after each text, so the string may pass the limit by one text before it is given up.
    // A null stack has the count -1 and gives an empty string.
    if (joined.size() > kMaxStatusText) return std::nullopt;
  }
  return joined;
}

// Bits that have no name in the table are passed over: bits 0 and 2 give "badAlg,badRequest",
// while bit 3 alone gives "unspecified", as null does.
std::string ListFailures(const ASN1_BIT_STRING* failures) {
  constexpr std::pair<int, const char*> kNames[] = {
      {0, "badAlg"},
      {2, "badRequest"},
      {5, "badDataFormat"},
      {14, "timeNotAvailable"},
      {15, "unacceptedPolicy"},
      {16, "unacceptedExtension"},
      {17, "addInfoNotAvailable"},
      {25, "systemFailure"},
  };
  std::string list;
  for (const auto& [bit, name] : kNames) {
    if (!failures || !ASN1_BIT_STRING_get_bit(failures, bit)) continue;
    if (!list.empty()) list += ',';
    list += name;
  }
  return list.empty() ? "unspecified" : list;
}

std::string PostRequest(const TimestampServer& server, const std::vector<uint8_t>& request) {
  // The DER goes into the body byte for byte; built from two iterators, the string also keeps zero
  // bytes.
  RequestData post(kHTTPPost, server.url, {request.begin(), request.end()}, {{"Cache-Control", "max-age=0"}},
                   "application/timestamp-query");
  post.user_name = server.user_name;
  post.password = server.password;
  post.AddBasicAuthorization();
  ResponseData response = PerformHTTPRequest(post);
  // Other codes end here, so that the error page of a server is not decoded as a time stamp and
  // reported as a malformed one.
  QOX_REQUIRE(response.status == 200 || response.status == 201, "Network failure (status code %d).", response.status);
  QOX_REQUIRE(!response.body.empty(), "Empty timestamp response.");
  return std::move(response.body);
}

}  // namespace

std::vector<uint8_t> CreateTimestampRequest(std::span<const uint8_t> digest, std::span<const uint32_t> algorithm,
                                            std::span<const uint8_t> nonce) {
  QOX_REQUIRE(nonce.size() < std::numeric_limits<uint8_t>::max(), "Nonce too long.");
  using namespace Crypto;
  constexpr uint8_t kTrue[] = {0xFF};
  const DER::Bytes imprint = DER::Value(
      DER::kSequence, {DER::Value(DER::kSequence, DER::Identifier(algorithm)), DER::Value(DER::kOctetString, digest)});
  // The order of the fields is fixed by the standard. An empty nonce adds no bytes, as the field
  // is optional; the last one has to be written because it counts as false when it is left out.
  return DER::Value(DER::kSequence, {DER::Unsigned(1), imprint, nonce.empty() ? DER::Bytes() : DER::Unsigned(nonce),
                                     DER::Value(DER::kBoolean, kTrue)});  // with the certificate of the authority
}

std::string GetTimestampStatusMessage(int64_t status, const TS_STATUS_INFO* info) {
  constexpr const char* kNames[] = {"granted", "grantedWithMods",   "rejection",
                                    "waiting", "revocationWarning", "revocationNotification"};
  // The status comes from the authority and may lie outside the table. ASN1_INTEGER_get gives -1
  // for a number that it can't represent, which also ends as "unknown code".
  const char* const name = status >= 0 && status < std::ssize(kNames) ? kNames[status] : "unknown code";
  const std::optional<std::string> text = JoinTexts(TS_STATUS_INFO_get0_text(info));
  // Status 2 without texts and with failure bit 0 ends in "status code: rejection, status text: ,
  // failure codes: badAlg". Texts that are too long show as "unspecified", and then no failure
  // codes are listed.
  return std::string("Bad timestamp response status; status code: ") + name +
         ", status text: " + text.value_or("unspecified") +
         ", failure codes: " + (text ? ListFailures(TS_STATUS_INFO_get0_failure_info(info)) : "");
}

TimestampToken ReadTimestampResponse(std::span<const uint8_t> body) {
  const Crypto::ErrorQueueGuard errors;
  QOX_REQUIRE(body.size() < std::numeric_limits<int32_t>::max(), "Timestamp response too large.");
  const uint8_t* from = body.data();
  const Crypto::Owner<TS_RESP, TS_RESP_free> response(d2i_TS_RESP(nullptr, &from, static_cast<long>(body.size())));
  QOX_REQUIRE(response, "Could not decode timestamp response.");

  // This pointer, the stamp and the token below all belong to the response and end with it.
  const TS_STATUS_INFO* const info = TS_RESP_get_status_info(response.get());
  const int64_t status = ASN1_INTEGER_get(TS_STATUS_INFO_get0_status(info));
  // Only "granted" and "grantedWithMods" come with a token. The message is passed as an argument
  // of "%s", because it holds texts of the authority in which a percent sign must not be read as a
  // format.
  QOX_REQUIRE(status == 0 || status == 1, "%s", GetTimestampStatusMessage(status, info).c_str());
  TS_TST_INFO* const stamp = TS_RESP_get_tst_info(response.get());
  QOX_REQUIRE(stamp, "Could not get tSTInfo from TimeStampToken");
  PKCS7* const token = TS_RESP_get_token(response.get());
  QOX_REQUIRE(token, "Could not retrieve timestamp token.");
  // The type is tested first, since the signers and the content asked for next are parts of signed
  // data.
  QOX_REQUIRE(PKCS7_type_is_signed(token), "Invalid TimeStampToken: has wrong content type; must be 'signed'.");
  QOX_REQUIRE(sk_PKCS7_SIGNER_INFO_num(PKCS7_get_signer_info(token)) == 1,
              "Invalid TimeStampToken: has wrong number of signerInfos; must be 1.");
  QOX_REQUIRE(!PKCS7_get_detached(token),
              "Invalid TimeStampToken: is detached signature -- has no verifiable content.");

  // Encoded into bytes of its own, as the token is freed with the response on return.
  TimestampToken result{Crypto::EncodeDER<i2d_PKCS7>(token), std::nullopt};
  QOX_REQUIRE(!result.der.empty(), "Could not decode timestamp token.");
  // Fails for a missing nonce, a negative one and one of more than 64 bits. The result then has
  // none, and the error that OpenSSL queued goes with the guard.
  if (uint64_t nonce; ASN1_INTEGER_get_uint64(&nonce, TS_TST_INFO_get_nonce(stamp))) result.nonce = nonce;
  return result;
}

TimestampToken RequestTimestamp(const TimestampServer& server, std::span<const uint8_t> digest,
                                Crypto::DigestAlgorithm::Type digest_type, bool use_nonce) {
  // Eight bytes, because the answer's nonce is read into 64 bits: a longer one could not be
  // compared. With no bytes the request leaves the field out.
  std::vector<uint8_t> nonce(use_nonce ? 8 : 0);
  QOX_REQUIRE(RAND_bytes_ex(Crypto::GetLibraryContext(), nonce.data(), nonce.size(), 0) == 1,
              "Could not generate nonce.");
  const std::string response =
      PostRequest(server, CreateTimestampRequest(digest, Crypto::DigestAlgorithm::GetOID(digest_type), nonce));
  TimestampToken token = ReadTimestampResponse({reinterpret_cast<const uint8_t*>(response.data()), response.size()});
  if (use_nonce) {
    uint64_t sent = 0;
    // Compared as numbers, since an encoded integer loses its leading zeros: the bytes 00 00 00 00
    // 00 00 01 02 are sent and come back as 258.
    for (const uint8_t byte : nonce) sent = sent << 8 | byte;
    QOX_REQUIRE(token.nonce, "Could not retrieve nonce");
    QOX_REQUIRE(token.nonce == sent, "Nonce value retrieved from timestamp token is wrong.");
  }
  return token;
}

}  // namespace qox::Common
