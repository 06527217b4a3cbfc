// HTTP and HTTPS: one request, one answer. Nothing is kept between requests. Servers must prove who they are;
// redirects are followed, but never from HTTPS to HTTP.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace qox {

using HTTPHeaders = std::vector<std::pair<std::string, std::string>>;  // names and values in the order of sending

enum HTTPMethod : uint32_t { kHTTPPost, kHTTPGet, kHTTPPut, kHTTPDelete, kHTTPHead };

// In milliseconds; -1 leaves the usual limit: none, then 60, 30 and 30 seconds.
struct HTTPTimeouts {
  int32_t resolve = -1;  // the name of the server
  int32_t connect = -1;
  int32_t send = -1;     // without any progress
  int32_t receive = -1;  // without any progress
};

struct RequestData {
  uint32_t method = kHTTPGet;
  std::string url;
  std::string proxy;  // empty: the one that the environment names
  std::string content_type;
  HTTPHeaders headers;
  std::string body;
  std::string password;
  std::string user_name;
  HTTPTimeouts timeouts;
  uint64_t max_answer = UINT64_MAX;  // a longer body is an error

  RequestData() = default;
  RequestData(uint32_t method, std::string url, std::string body = {}, HTTPHeaders headers = {},
              std::string content_type = {});

  // Completes what was filled in by hand: the scheme of the URL, the header for the type of the body, no time-outs.
  void Prepare();
  void SetByteRange(uint64_t offset, uint64_t length);
  void AddHeaders(const HTTPHeaders& more);
  void AddBasicAuthorization();  // when there are a user name and a password
};

struct ResponseData {
  int32_t status = 0;
  HTTPHeaders headers;  // a value keeps the carriage return at its end
  std::string body;
  std::string message;         // the first word of the status text
  bool is_unfinished = false;  // there was a connection, but no answer came, or not all of it
};

// Outcomes of PerformHTTPRequestWithDeadline in the place of an HTTP status.
enum HTTPOutcome : int32_t { kHTTPTimedOut = 1, kHTTPUnknownFailure = 2, kHTTPFailed = 3 };

void NormalizeURL(std::string& url);  // puts "https://" before a URL without a scheme

// Any answer is a result, whatever its status. Raises std::runtime_error when there is none, or only a part of one; the
// text of a time-out contains "12002".
ResponseData PerformHTTPRequest(const RequestData& request);

// The same within a limit for everything: the time-out for connecting, or else 5 seconds. It raises no error: the
// status is an HTTPOutcome then and the message tells more.
ResponseData PerformHTTPRequestWithDeadline(const RequestData& request);

}  // namespace qox
