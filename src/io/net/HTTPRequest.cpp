// The making of requests.
#include "base/text/Base64Text.h"
#include "io/net/HTTPClient.h"

namespace qox {

RequestData::RequestData(uint32_t method, std::string url, std::string body, HTTPHeaders headers,
                         std::string content_type)
    : method(method),
      url(std::move(url)),
      content_type(std::move(content_type)),
      headers(std::move(headers)),
      body(std::move(body)) {
  Prepare();
}

void NormalizeURL(std::string& url) {
  // A URL that has "://" stays as it is, so a second call changes nothing.
  if (url.find("://") == url.npos) url.insert(0, "https://");
}

// Time-outs set before this call are lost, so they are set after the constructor, which calls it.
// A second call would add Content-Type again.
void RequestData::Prepare() {
  NormalizeURL(url);
  if (!body.empty() && !content_type.empty()) headers.emplace_back("Content-Type", content_type);
  timeouts = {};
}

void RequestData::SetByteRange(uint64_t offset, uint64_t length) {
  // The end is inclusive: offset 0 and length 5 give "bytes=0-4". The length must be at least 1.
  headers.emplace_back("Range", "bytes=" + std::to_string(offset) + "-" + std::to_string(offset + length - 1));
}

void RequestData::AddHeaders(const HTTPHeaders& more) { headers.insert(headers.end(), more.begin(), more.end()); }

void RequestData::AddBasicAuthorization() {
  if (user_name.empty() || password.empty()) return;
  const std::string secret = user_name + ":" + password;
  headers.emplace_back("Authorization", "Basic " + Common::Base64EncodeText(secret.data(), secret.size()));
}

}  // namespace qox
