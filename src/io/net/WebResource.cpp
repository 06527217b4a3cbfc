#include "io/net/WebResource.h"

#include <stdexcept>

#include "io/net/HTTPClient.h"

namespace qox {
namespace {

// Far more than any picture or font takes: addresses come from documents, and a hostile server may never end.
constexpr uint64_t kMaxSize = 256 << 20;

}  // namespace

void FetchWebResource(const char* url, FlexVector<unsigned char, 0>& buffer) {
  RequestData request(kHTTPGet, url, {}, {{"Cache-Control", "max-age=0"}});
  request.max_answer = kMaxSize;
  const ResponseData response = PerformHTTPRequest(request);
  if (response.status != 200) throw std::runtime_error("HTTP error " + std::to_string(response.status));
  if (response.body.empty()) throw std::runtime_error("Resource is empty");
  buffer.Clear();
  buffer.Append(reinterpret_cast<const unsigned char*>(response.body.data()), response.body.size());
}

bool TryFetchWebResource(const char* url, FlexVector<unsigned char, 0>& buffer) {
  try {
    FetchWebResource(url, buffer);
    return true;
  } catch (const std::exception&) {
    return false;
  }
}

}  // namespace qox
