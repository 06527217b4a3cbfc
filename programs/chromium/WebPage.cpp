/*
 * Opens a page in the browser, loads the job's address and writes the page to a PDF file. The
 * constructor has to attach to the page and set the event handler first; then Load and Print
 * follow in this order. While they wait in m_browser, HandleEvent runs: it answers requests that
 * the browser holds back, and updates the flags and m_requests that Load looks at about once a
 * second. From these, Load decides whether to stop scripts or to start again without servers that
 * say nothing.
 */
#include "WebPage.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <initializer_list>
#include <string_view>
#include <utility>

namespace {

using namespace std::chrono_literals;

constexpr auto kServerPatience = 8s, kScriptPatience = 5s;  // with those that say nothing, and those that don't end

// {"name": value, ...} of texts, numbers, truths and other values
class Details : public rapidjson::Document {
public:
  Details() { SetObject(); }
  Details& Add(const char* name, const std::string& text) {
    AddMember(Json(name, GetAllocator()), Json(text.c_str(), text.size(), GetAllocator()), GetAllocator());
    return *this;
  }
  // For a literal, the template below would be a better match than the std::string version.
  Details& Add(const char* name, const char* text) { return Add(name, std::string(text)); }
  template <class Value>
  Details& Add(const char* name, Value value) {
    AddMember(Json(name, GetAllocator()), Json(value), GetAllocator());
    return *this;
  }
  // Copies the value into this document's allocator. A Details given as it is would match the
  // template instead, so callers cast it to const Json& first.
  Details& Add(const char* name, const Json& value) {
    AddMember(Json(name, GetAllocator()), Json(value, GetAllocator()), GetAllocator());
    return *this;
  }
};

std::string GetText(const Json& object, const char* name) {
  // A missing member and one that isn't text both give "", which callers take as none.
  const auto found = object.FindMember(name);
  return found != object.MemberEnd() && found->value.IsString() ? found->value.GetString() : "";
}

bool IsFile(std::string_view address) { return address.starts_with("file:"); }
bool IsWeb(std::string_view address) { return address.starts_with("http:") || address.starts_with("https:"); }

// "https://host:1/path" -> "https://host:1"
std::string GetServer(const std::string& address) {
  const size_t host = address.find("//");
  // The search starts after the two slashes, or it would stop at them. Without any of the three
  // characters, the whole address is the server.
  return host == address.npos ? "" : address.substr(0, address.find_first_of("/?#", host + 2));
}

// "YWI=" -> "ab"
std::string DecodeBase64(std::string_view text) {
  std::string bytes;
  bytes.reserve(text.size() / 4 * 3);
  uint32_t bits = 0;
  int count = 0;
  for (const char c : text) {
    constexpr std::string_view kDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    static const auto values = [&] {
      std::array<uint8_t, 256> list{};
      for (size_t i = 0; i < kDigits.size(); ++i) list[static_cast<unsigned char>(kDigits[i])] = i;
      return list;
    }();
    if (c == '=') break;
    // The lowest count bits are those not yet given out. For "YWI=", Y (24) and W (22) make 1558
    // with 12 bits; shifted by 4 that is 97, "a". I (8) makes 10 bits with the 4 left, and the
    // byte above the last 2 is 98, "b".
    bits = bits << 6 | values[static_cast<unsigned char>(c)];
    if ((count += 6) >= 8) bytes += static_cast<char>(bits >> (count -= 8));
  }
  return bytes;
}

}  // namespace

WebPage::WebPage(Browser& browser, const Job& job) : m_browser(browser), m_job(job) {
  const auto target = browser.Call("Target.createTarget", Details().Add("url", "about:blank"));
  // With flatten, messages for the page use the same pipes and name their session at the top
  // level, where Send writes it.
  const auto session = browser.Call("Target.attachToTarget",
                                    Details().Add("targetId", GetText(target, "targetId")).Add("flatten", true));
  browser.SetSession(GetText(session, "sessionId"));
  // This comes before Fetch.enable: from then on requests are held until they are answered, and
  // Take drops events that have no handler. The handler keeps this, so the object must outlive all
  // reading from the browser.
  browser.on_event = [this](const std::string& method, const Json& event) { HandleEvent(method, event); };
  browser.Call("Page.enable");
  browser.Call("Network.enable");
  browser.Call("Fetch.enable", Details().Add("handleAuthRequests", !job.GetText("userName").empty()));
  if (!job.has_scripts) browser.Call("Emulation.setScriptExecutionDisabled", Details().Add("value", true));
  SetHeaders();
}

void WebPage::SetHeaders() {
  const auto given = m_job.page.FindMember("extraHttpHeaders");
  if (given == m_job.page.MemberEnd() || !given->value.IsObject()) return;
  Details headers;
  for (const auto& [name, value] : given->value.GetObject()) {
    if (!value.IsString()) continue;
    if (std::string_view(name.GetString()) != "Cookie") {
      headers.Add(name.GetString(), value);
      continue;
    }
    std::string_view cookies = value.GetString();  // "a=1;b=2": browsers ignore such a header
    while (!cookies.empty()) {
      const std::string_view cookie = cookies.substr(0, cookies.find(';'));
      // The last cookie has no semicolon after it, hence the limit. "a=1;b=2" loses 4 characters,
      // then 3 rather than 4, and is empty.
      cookies.remove_prefix(std::min(cookie.size() + 1, cookies.size()));
      const size_t equals = std::min(cookie.find('='), cookie.size() - 1);
      m_browser.Call("Network.setCookie", Details()
                                              .Add("name", std::string(cookie.substr(0, equals)))
                                              .Add("value", std::string(cookie.substr(equals + 1)))
                                              .Add("url", m_job.address));
    }
  }
  m_browser.Call("Network.setExtraHTTPHeaders", Details().Add("headers", static_cast<const Json&>(headers)));
}

void WebPage::HandleEvent(const std::string& method, const Json& event) {
  if (method == "Fetch.requestPaused") return DecideRequest(event);
  if (method == "Fetch.authRequired") return SignIn(event);
  // A load event counts once the request for the new page has been let through. One from
  // about:blank or from the page before a reload thus doesn't end the wait.
  if (method == "Page.loadEventFired") m_is_loaded = m_has_begun;
  if (method == "Inspector.targetCrashed") throw Failure(kCrash, "The page has crashed");
  const std::string id = GetText(event, "requestId");
  if (method == "Network.requestWillBeSent") {
    const std::string address = GetText(event["request"], "url");
    // The request for a document has the id of its loader and isn't noted, so a slow page isn't
    // taken for a silent server. A redirect comes with the same id and replaces the server and the
    // time.
    if (id != GetText(event, "loaderId") && IsWeb(address)) m_requests[id] = {GetServer(address), Clock::now()};
  } else if (method == "Network.responseReceived" || method == "Network.dataReceived") {
    if (const auto found = m_requests.find(id); found != m_requests.end()) found->second.last_sign = Clock::now();
  } else if (method == "Network.loadingFinished" || method == "Network.loadingFailed") {
    m_requests.erase(id);
  }
}

void WebPage::DecideRequest(const Json& event) {
  const std::string id = GetText(event, "requestId"), type = GetText(event, "resourceType");
  // Frames inside the page also ask for a "Document"; the id of the frame tells them apart.
  const bool is_whole_page = type == "Document" && GetText(event, "frameId") == m_frame;
  const char* const reason = FindReasonToFail(GetText(event["request"], "url"), type, is_whole_page);
  // One of the two has to be sent for each request, or it stays held and the page never finishes.
  // Send is used because this runs while messages are being read.
  if (reason)
    m_browser.Send("Fetch.failRequest", Details().Add("requestId", id).Add("errorReason", reason));
  else
    m_browser.Send("Fetch.continueRequest", Details().Add("requestId", id));
}

// Pages may show pictures of this machine, but not what its other files say, and a file can't send its reader
// elsewhere.
const char* WebPage::FindReasonToFail(const std::string& address, const std::string& type, bool is_whole_page) {
  // The first request for the whole page is the navigation that Navigate asked for, and passes
  // whatever its address. Parts of the page don't reach the exchange, so they can't set
  // m_has_begun.
  if (is_whole_page && !std::exchange(m_has_begun, true)) return nullptr;
  if (m_job.may_read_files) return m_has_web || !IsWeb(address) ? nullptr : "Aborted";
  if (is_whole_page && IsFile(m_job.address)) return "Aborted";
  if (IsFile(address)) {
    const bool is_for_looks = type == "Image" || type == "Stylesheet" || type == "Font" || type == "Media";
    return is_for_looks ? nullptr : "AccessDenied";
  }
  return is_whole_page || (m_has_web && !m_silent.contains(GetServer(address))) ? nullptr : "Aborted";
}

// Only the page's own server learns the password, and once.
void WebPage::SignIn(const Json& event) {
  const Json& question = event["authChallenge"];
  // The insertion comes last, so just challenges that get the password are recorded. If the same
  // request asks again, the password was refused; insert then gives false and the sign-in is
  // cancelled instead of going round forever.
  const bool is_ours = GetText(question, "source") != "Proxy" &&
                       GetText(question, "origin") == GetServer(m_job.address) &&
                       m_signed_in.insert(GetText(event, "requestId")).second;
  Details answer;
  answer.Add("response", is_ours ? "ProvideCredentials" : "CancelAuth");
  if (is_ours) answer.Add("username", m_job.GetText("userName")).Add("password", m_job.GetText("userPassword"));
  m_browser.Send("Fetch.continueWithAuth", Details()
                                               .Add("requestId", GetText(event, "requestId"))
                                               .Add("authChallengeResponse", static_cast<const Json&>(answer)));
}

Clock::time_point WebPage::GetEnd() const {
  // The time counts from each call: with a timeout of 30000, loading may take 30 seconds and
  // making the PDF another 30.
  return m_job.timeout < 0 ? Clock::time_point::max() : Clock::now() + std::chrono::milliseconds(m_job.timeout);
}

void WebPage::Navigate(Clock::time_point end) {
  // All this is reset before Page.navigate, because events of the new page already arrive during
  // that call. m_silent stays, since it is the reason for loading again.
  m_is_loaded = m_has_begun = false;
  m_requests.clear();
  // DecideRequest compares with this id, so it must be known before the navigation starts.
  m_frame = GetText(m_browser.Call("Page.getFrameTree")["frameTree"]["frame"], "id");
  const auto answer = m_browser.Call("Page.navigate", Details().Add("url", m_job.address), end);
  const std::string error = GetText(answer, "errorText");
  if (!error.empty()) throw Failure(error == "net::ERR_ACCESS_DENIED" ? kNoRight : kNavigation, error);
}

void WebPage::Load() {
  const auto end = GetEnd();
  Navigate(end);
  // Waiting ends at least once a second, so that scripts and servers are checked even when no
  // event comes.
  while (!m_browser.WaitFor([this] { return m_is_loaded; }, std::min(end, Clock::now() + 1s))) {
    if (Clock::now() >= end) throw Failure(kTimeout, "The page took too long");
    StopEndlessScripts();
    // The end stays the same, so loading again doesn't prolong the timeout.
    if (FindSilentServers()) Navigate(end);
  }
  if (m_job.script_time > 0) Rest(m_job.script_time);
  if (m_job.print_delay > 0) Rest(m_job.print_delay);
}

// Pictures on them keep the page from being finished, so it is loaded again without. A page that always finds new ones
// gets nothing more from the web.
bool WebPage::FindSilentServers() {
  constexpr size_t kMostServers = 20;
  const size_t known = m_silent.size();
  for (const auto& [id, request] : m_requests)
    if (Clock::now() - request.last_sign > kServerPatience) m_silent.insert(request.server);
  if (m_silent.size() > kMostServers) m_has_web = false;
  // True just when a server is new, so the same one can't cause a second reload.
  return m_silent.size() > known;
}

void WebPage::StopEndlessScripts() {
  // The page can answer this question when no script is running. Load asks again about every
  // second once the last one is answered; if an answer is more than 5 seconds late, the script is
  // ended. The question stays open meanwhile, and m_asked starts anew to give the page another 5
  // seconds.
  if (m_question == 0 || m_browser.IsAnswered(m_question)) {
    m_question = m_browser.Send("Runtime.evaluate", Details().Add("expression", "0"));
    m_asked = Clock::now();
  } else if (Clock::now() - m_asked > kScriptPatience) {
    m_browser.Send("Runtime.terminateExecution");
    m_browser.Send("Emulation.setScriptExecutionDisabled", Details().Add("value", true));  // timers start the next one
    m_asked = Clock::now();
  }
}

void WebPage::Rest(int milliseconds) {
  // The condition is never true, so this lasts the full time, unless a Failure ends it. Unlike a
  // plain sleep it goes on handling events, so requests that scripts make meanwhile are answered.
  m_browser.WaitFor([] { return false; }, Clock::now() + std::chrono::milliseconds(milliseconds));
}

void WebPage::Print() {
  // Printing needs the page to be free of running scripts, so this goes on until the question is
  // answered, ending scripts on the way.
  do StopEndlessScripts();
  while (!m_browser.WaitFor([this] { return m_browser.IsAnswered(m_question); }, Clock::now() + 1s));

  Details wish;
  // Members that the job lacks are left out, and the browser's defaults hold for them.
  for (const char* name : {"paperWidth", "paperHeight", "marginTop", "marginBottom", "marginLeft", "marginRight",
                           "landscape", "printBackground", "scale"})
    if (const auto found = m_job.page.FindMember(name); found != m_job.page.MemberEnd()) wish.Add(name, found->value);
  const std::string header = m_job.GetText("headerTemplate"), footer = m_job.GetText("footerTemplate");
  if (!header.empty() || !footer.empty()) {
    constexpr char kNothing[] = "<span></span>";  // else the browser has ones of its own
    wish.Add("displayHeaderFooter", true);
    wish.Add("headerTemplate", header.empty() ? kNothing : header);
    wish.Add("footerTemplate", footer.empty() ? kNothing : footer);
  }
  // As a stream, the PDF can be fetched in pieces instead of in one huge message.
  wish.Add("generateTaggedPDF", true).Add("generateDocumentOutline", true).Add("transferMode", "ReturnAsStream");
  const std::string stream = GetText(m_browser.Call("Page.printToPDF", wish, GetEnd()), "stream");

  // Opened after printing, so that a failure up to there leaves an existing output as it was.
  const int file = open(m_job.output.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  if (file < 0) throw Failure(kOpenOutput, "The output can't be opened");
  for (bool is_end = false; !is_end;) {
    const auto piece = m_browser.Call("IO.read", Details().Add("handle", stream).Add("size", 1 << 20));
    const std::string bytes = DecodeBase64(GetText(piece, "data"));
    // The last piece may bring data along with the end, so the loop stops after writing it.
    is_end = piece["eof"].GetBool();
    for (size_t done = 0; done < bytes.size();) {
      const ssize_t size = write(file, bytes.data() + done, bytes.size() - done);
      if (size <= 0) throw Failure(kWriteOutput, "The output can't be written");
      done += size;
    }
  }
  // Some file systems report a failed write as late as here.
  if (close(file) != 0) throw Failure(kWriteOutput, "The output can't be written");
}
