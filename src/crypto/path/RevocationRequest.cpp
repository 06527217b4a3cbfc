/*
 * Sends one revocation request, directly or through a proxy prefix, and returns the body only for
 * status 200.
 */
#include "crypto/path/RevocationRequest.h"

#include "base/core/Ascii.h"
#include "crypto/HexText.h"
#include "crypto/certs/DigSigLog.h"

namespace qox::Crypto {
namespace {

// Keeps letters, digits and four marks; a space becomes %20. A percent sign becomes %25, so
// escapes already in the address survive one decoding.
std::string EncodeAsParameter(const std::string& url) {
  std::string encoded;
  for (const char c : url) {
    // A negative char would be undefined behaviour in isalnum.
    const auto byte = static_cast<unsigned char>(c);
    if (std::isalnum(byte) || std::string_view("-._~").find(c) != std::string_view::npos)
      encoded += c;
    else
      encoded += '%' + HexText({&byte, 1});
  }
  return encoded;
}

}  // namespace

std::optional<std::string> SendRevocationRequest(RequestData request, const PathOptions& options, uint64_t max_answer) {
  // Kept for the log, since the request's own address may be replaced.
  const std::string server = request.url;
  if (!options.proxy_prefix.empty()) request.url = options.proxy_prefix + EncodeAsParameter(server);
  // Capped because a larger value, such as 3,000,000,000, doesn't fit into a signed 32-bit number.
  request.timeouts.connect = static_cast<int32_t>(std::min<uint32_t>(options.timeout, INT32_MAX));
  request.max_answer = max_answer;
  ResponseData response = PerformHTTPRequestWithDeadline(request);
  const bool is_question = request.method == kHTTPPost;
  if (is_question && response.status == kHTTPTimedOut && response.is_unfinished)  // some servers lose one now and then
    response = PerformHTTPRequestWithDeadline(request);
  if (response.status == 200) return std::move(response.body);
  DigSigLog("No answer from %s; status code: %d; %s", server.c_str(), response.status, response.message.c_str());
  return std::nullopt;
}

}  // namespace qox::Crypto
