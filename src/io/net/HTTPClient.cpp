/*
 * Carries one HTTP request through libcurl, whose functions are looked up at run time and called
 * through Curl(). The constructor of Exchange turns the request into options of an easy handle;
 * Perform then runs the transfer, while curl calls back into the same object to collect headers
 * and body and to notice a stall. Failures become exceptions, and the variant with a deadline
 * turns these into a status. The handle keeps raw pointers into the request and the Exchange, so
 * neither may move or die before the transfer ends.
 */
#include "io/net/HTTPClient.h"

#include <curl/curl.h>
#include <dlfcn.h>

#include <chrono>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string_view>

#include "base/core/StringRef.h"

namespace qox {
namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

constexpr char kTimeoutMark[] = "12002";  // callers look for it
constexpr long kMaxRedirects = 10;

// libcurl is loaded for the first request: it brings thirty other libraries, and most programs never ask a server.
struct CurlLibrary {
  // It is never unloaded: a request that gives up while the system still looks for the server's name leaves that search
  // to its own thread.
  void* const handle = dlopen("libcurl.so.4", RTLD_LAZY | RTLD_NODELETE);

  template <class Function>
  Function Find(const char* name) const {
    // A null handle would make dlsym search the libraries already in the program, so it is tested
    // first; dlerror then tells why dlopen failed.
    void* const function = handle ? dlsym(handle, name) : nullptr;
    if (!function) throw std::runtime_error(std::string("WinHttpOpen error") + dlerror());
    return reinterpret_cast<Function>(function);
  }

// The types come from curl's header, so calls stay checked. These fields are initialised in order
// after handle, which must stay above them; one missing function makes the whole construction
// throw.
#define CURL_FUNCTION(name) decltype(&curl_##name) name = Find<decltype(&curl_##name)>("curl_" #name)
  CURL_FUNCTION(global_init);
  CURL_FUNCTION(easy_init);
  CURL_FUNCTION(easy_setopt);
  CURL_FUNCTION(easy_perform);
  CURL_FUNCTION(easy_getinfo);
  CURL_FUNCTION(easy_strerror);
  CURL_FUNCTION(easy_cleanup);
  CURL_FUNCTION(slist_append);
  CURL_FUNCTION(slist_free_all);
  CURL_FUNCTION(url);
  CURL_FUNCTION(url_set);
  CURL_FUNCTION(url_strerror);
  CURL_FUNCTION(url_cleanup);
#undef CURL_FUNCTION
};

const CurlLibrary& Curl() {
  static const CurlLibrary library;
  return library;
}

void StartCurl() {
  // The result is kept for the whole process: after a failed start each later request throws here
  // as well.
  static const CURLcode started = Curl().global_init(CURL_GLOBAL_DEFAULT);
  if (started != CURLE_OK) throw std::runtime_error("WinHttpOpen error" + std::string(Curl().easy_strerror(started)));
}

template <auto kFree>
struct Freer {
  template <class T>
  void operator()(T* object) const noexcept {
    (Curl().*kFree)(object);
  }
};

const char* Verb(uint32_t method) {
  constexpr const char* kVerbs[] = {"POST", "GET", "PUT", "DELETE", "HEAD"};
  return method <= kHTTPHead ? kVerbs[method] : "GET";
}

// -1 gives the usual limit and other negative values give 0, which means none: Limit(-1, 30000) is
// 30000, Limit(-5, 30000) is 0.
long Limit(int32_t timeout, long usual) { return timeout == -1 ? usual : std::max<long>(timeout, 0); }

class Exchange {
public:
  // A deadline of 0 is none.
  Exchange(const RequestData& request, milliseconds deadline);
  ResponseData Perform();
  bool HasConnected() const;

private:
  template <class T>
  void Set(CURLoption option, T value) {
    // easy_setopt takes variable arguments and can't convert them: T must be exactly what the
    // option reads, hence 1L and the casts to long or curl_off_t.
    const CURLcode code = Curl().easy_setopt(m_curl.get(), option, value);
    if (code != CURLE_OK) Fail(code);
  }
  void SetURL();
  void SetBody();
  void SetHeaders();
  void AddHeaderLine(const std::string& line);
  void TakeHeaderLine(std::string_view line);
  void TakeBody(std::string_view bytes) {
    // Subtracting can't wrap, as the body never exceeds max_answer, while a sum could pass
    // UINT64_MAX. With a limit of 10 and 8 bytes held, 2 more fit and 3 throw.
    if (bytes.size() > m_request.max_answer - m_response.body.size()) throw std::length_error("The answer is too long");
    m_response.body += bytes;
  }
  bool IsStalled(curl_off_t received, curl_off_t sent, bool is_sending);
  [[noreturn]] void Fail(CURLcode code) const;

  // What curl calls. No exception may pass through it.
  template <void (Exchange::*kTake)(std::string_view)>
  static size_t Deliver(const char* data, size_t, size_t size, void* self) {
    try {
      (static_cast<Exchange*>(self)->*kTake)({data, size});
      return size;
    } catch (const std::exception&) {
      return CURL_WRITEFUNC_ERROR;
    }
  }
  // A result of true becomes 1 and makes curl abort. With 300 of 1000 bytes sent the limit for
  // sending applies, with all of them sent the one for receiving.
  static int ReportProgress(void* self, curl_off_t, curl_off_t received, curl_off_t to_send, curl_off_t sent) {
    return static_cast<Exchange*>(self)->IsStalled(received, sent, sent < to_send);
  }

  const RequestData& m_request;
  const bool m_has_deadline;
  Clock::time_point m_last_progress = Clock::now();
  curl_off_t m_transferred = 0;
  bool m_stalled = false;
  ResponseData m_response;
  char m_error[CURL_ERROR_SIZE] = "";
  // Destroyed from the bottom up: the handle goes first, while the list and the URL that it points
  // to still exist.
  std::unique_ptr<curl_slist, Freer<&CurlLibrary::slist_free_all>> m_headers;
  std::unique_ptr<CURLU, Freer<&CurlLibrary::url_cleanup>> m_url;
  std::unique_ptr<CURL, Freer<&CurlLibrary::easy_cleanup>> m_curl;
};

Exchange::Exchange(const RequestData& request, milliseconds deadline)
    : m_request(request), m_has_deadline(deadline.count() > 0) {
  StartCurl();
  m_curl.reset(Curl().easy_init());
  if (!m_curl) throw std::runtime_error("WinHttpOpen error");
  Set(CURLOPT_ERRORBUFFER, m_error);
  Set(CURLOPT_NOSIGNAL, 1L);
  Set(CURLOPT_QUICK_EXIT, 1L);  // don't wait for the search of a name

  SetURL();
  Set(CURLOPT_PROTOCOLS_STR, "http,https");
  Set(CURLOPT_MAXREDIRS, kMaxRedirects);
  Set(CURLOPT_HTTP_VERSION, long{CURL_HTTP_VERSION_1_1});  // later ones change the case of header names
  if (!request.proxy.empty()) Set(CURLOPT_PROXY, request.proxy.c_str());
  Set(CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);

  const long connect = Limit(request.timeouts.connect, 60000);
  // curl counts the search for the name as part of connecting, so both limits are added: 300 and
  // 200 make 500, and -1 for resolve adds nothing.
  if (connect > 0) Set(CURLOPT_CONNECTTIMEOUT_MS, connect + Limit(request.timeouts.resolve, 0));
  Set(CURLOPT_TIMEOUT_MS, static_cast<long>(deadline.count()));

  SetBody();
  SetHeaders();

  Set(CURLOPT_WRITEDATA, this);
  Set(CURLOPT_WRITEFUNCTION, &Deliver<&Exchange::TakeBody>);
  Set(CURLOPT_HEADERDATA, this);
  Set(CURLOPT_HEADERFUNCTION, &Deliver<&Exchange::TakeHeaderLine>);
  Set(CURLOPT_NOPROGRESS, 0L);
  Set(CURLOPT_XFERINFODATA, this);
  Set(CURLOPT_XFERINFOFUNCTION, &ReportProgress);
}

void Exchange::SetURL() {
  m_url.reset(Curl().url());
  if (!m_url) throw std::bad_alloc();
  const CURLUcode code =
      Curl().url_set(m_url.get(), CURLUPART_URL, m_request.url.c_str(), CURLU_URLENCODE | CURLU_ALLOW_SPACE);
  if (code != CURLUE_OK) throw std::runtime_error(std::string("WinHttpCrackUrl error\n") + Curl().url_strerror(code));
  Set(CURLOPT_CURLU, m_url.get());
  // A request that starts without encryption may be led to either scheme, others to https alone.
  const bool is_plain = StringRef(m_request.url).ConsumePrefixIgnoreCase("http:");
  Set(CURLOPT_REDIR_PROTOCOLS_STR, is_plain ? "http,https" : "https");
}

void Exchange::SetBody() {
  const uint32_t method = m_request.method;
  if (method == kHTTPHead) {
    Set(CURLOPT_NOBODY, 1L);
  } else if (method == kHTTPPost || method == kHTTPPut || !m_request.body.empty()) {
    // The size is given because the body may hold zero bytes. curl doesn't copy the body but reads
    // it from the request during the transfer. An empty POST or PUT still states a length of 0.
    Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(m_request.body.size()));
    Set(CURLOPT_POSTFIELDS, m_request.body.data());
  }
  // POSTFIELDS turns the request into a POST and NOBODY into a HEAD; for the rest the verb is
  // replaced, as for a PUT or a GET with a body.
  if (method != kHTTPPost && method != kHTTPHead) Set(CURLOPT_CUSTOMREQUEST, Verb(method));
  // What was to be stored or deleted here must not be stored or deleted elsewhere: the caller sees the redirect.
  if (method != kHTTPPut && method != kHTTPDelete) Set(CURLOPT_FOLLOWLOCATION, 1L);
}

void Exchange::SetHeaders() {
  AddHeaderLine("Expect:");  // no question before a long body
  bool has_type = false;
  for (const auto& [name, value] : m_request.headers) {
    has_type |= StringRef(name).EqualsIgnoreCase("Content-Type");
    AddHeaderLine(value.empty() ? name + ";" : name + ": " + value);  // the semicolon sends an empty header
  }
  if (!has_type) AddHeaderLine("Content-Type:");  // curl would call the body a form
  Set(CURLOPT_HTTPHEADER, m_headers.get());
}

void Exchange::AddHeaderLine(const std::string& line) {
  curl_slist* const longer = Curl().slist_append(m_headers.get(), line.c_str());
  if (!longer) throw std::bad_alloc();
  // Once the list has a line, both pointers are equal: reset without release would free the list
  // that it is about to keep.
  m_headers.release();
  m_headers.reset(longer);
}

// Each answer on the way, such as a redirect, begins with a status line: the last one counts.
void Exchange::TakeHeaderLine(std::string_view line) {
  // Only the line feed goes, so values keep their carriage return: "Old: 1\r\n" gives "Old" and
  // "1\r".
  if (line.ends_with('\n')) line.remove_suffix(1);
  if (line.starts_with("HTTP/")) {
    m_response.headers.clear();
    const StringRef status_and_text = StringRef(line).SplitAtChar(' ').second;
    m_response.message = status_and_text.SplitAtChar(' ').second.NextToken(" \r").first.ToStdString();
    return;
  }
  const size_t end = line.find_first_of(": ");
  if (end == line.npos) return;
  const size_t value = line.find_first_not_of(" \t", end + 1);
  m_response.headers.emplace_back(line.substr(0, end), value == line.npos ? "" : line.substr(value));
}

// Whether nothing has moved for too long. Connecting has a limit of its own.
bool Exchange::IsStalled(curl_off_t received, curl_off_t sent, bool is_sending) {
  const Clock::time_point now = Clock::now();
  // Until the connection stands, each call restarts the clock, so the limit counts from then on.
  if (received + sent != m_transferred || !HasConnected()) {
    m_transferred = received + sent;
    m_last_progress = now;
  }
  const long limit = Limit(is_sending ? m_request.timeouts.send : m_request.timeouts.receive, 30000);
  return m_stalled = limit > 0 && now - m_last_progress >= milliseconds(limit);
}

// The time stays 0 until the connection, with its encryption, is ready for the request. A refused
// certificate therefore counts as not connected.
bool Exchange::HasConnected() const {
  curl_off_t time = 0;
  Curl().easy_getinfo(m_curl.get(), CURLINFO_PRETRANSFER_TIME_T, &time);
  return time > 0;
}

void Exchange::Fail(CURLcode code) const {
  // Connecting has no limit below the deadline.
  if (code == CURLE_OPERATION_TIMEDOUT && m_has_deadline) throw std::runtime_error(kTimeoutMark);

  // The first line names the stage and the second the reason. A stall gives "The server has
  // stopped answering (12002)" below "WinHttpReceiveResponse error".
  std::string text = HasConnected()                       ? "WinHttpReceiveResponse error\n"
                     : code == CURLE_UNSUPPORTED_PROTOCOL ? "WinHttpCrackUrl error\n"
                                                          : "WinHttpConnect error\n";
  text += m_stalled ? "The server has stopped answering" : *m_error ? m_error : Curl().easy_strerror(code);
  if (m_stalled || code == CURLE_OPERATION_TIMEDOUT) text += std::string(" (") + kTimeoutMark + ")";
  throw std::runtime_error(text);
}

ResponseData Exchange::Perform() {
  if (const CURLcode code = Curl().easy_perform(m_curl.get()); code != CURLE_OK) Fail(code);
  long status = 0;
  Curl().easy_getinfo(m_curl.get(), CURLINFO_RESPONSE_CODE, &status);
  m_response.status = static_cast<int32_t>(status);
  return std::move(m_response);
}

}  // namespace

ResponseData PerformHTTPRequest(const RequestData& request) { return Exchange(request, milliseconds(0)).Perform(); }

ResponseData PerformHTTPRequestWithDeadline(const RequestData& request) {
  const milliseconds deadline(request.timeouts.connect > 0 ? request.timeouts.connect : 5000);
  ResponseData failure;
  // Outside the try block, so that the handler can still ask it about the connection. It stays
  // empty when the constructor throws, and then is_unfinished is false.
  std::optional<Exchange> exchange;
  try {
    return exchange.emplace(request, deadline).Perform();
  } catch (const std::exception& e) {
    failure.message = e.what();
    failure.is_unfinished = exchange && exchange->HasConnected();
    failure.status = failure.message.find(kTimeoutMark) != std::string::npos ? kHTTPTimedOut : kHTTPFailed;
  } catch (...) {
    failure.status = kHTTPUnknownFailure;
  }
  return failure;
}

}  // namespace qox
