/*
 * Runs requests against servers on this machine and checks both what they receive and what comes
 * back. Plain HTTP uses a LocalServer whose function supplies the answer; the two tests of
 * encryption start openssl from a shell and read its port from its output. ErrorOf turns a failure
 * without deadline into text, while the variant with a deadline is judged by its status.
 */
#include "io/net/HTTPClient.h"

#include <gtest/gtest.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/wait.h>

#include <chrono>

#include "io/net/WebResource.h"
#include "io/net/test/LocalServer.h"
#include "io/streams/test/TempFolder.h"

namespace qox {
namespace {

// What a failed request says; "" when it went well.
std::string ErrorOf(const RequestData& request) {
  try {
    PerformHTTPRequest(request);
    return "";
  } catch (const std::runtime_error& e) {
    return e.what();
  }
}

}  // namespace

TEST(HTTPClient, SendsWhatTheRequestHolds) {
  std::string seen;
  LocalServer server([&](const std::string& request) {
    seen = request;
    return "HTTP/1.1 206 Partial Content\r\nName:value\r\nContent-Length: 5\r\n\r\nhello";
  });

  // The length 3 keeps the zero byte, which shows that the body is sent by its size.
  RequestData post(kHTTPPost, server.Url("/a b?q=1"), std::string("x\0y", 3), {{"Twice", "1"}, {"Twice", "2"}},
                   "application/timestamp-query");
  post.user_name = "user";
  post.AddBasicAuthorization();  // no password, no header
  EXPECT_EQ(PerformHTTPRequest(post).status, 206);
  EXPECT_TRUE(seen.starts_with("POST /a%20b?q=1 HTTP/1.1\r\n")) << seen;
  EXPECT_TRUE(seen.ends_with(std::string("\r\n\r\nx\0y", 7)));
  EXPECT_NE(seen.find("Twice: 1\r\nTwice: 2\r\n"), std::string::npos);
  EXPECT_EQ(seen.find("Authorization"), std::string::npos);
  const size_t type = seen.find("Content-Type: application/timestamp-query\r\n");
  // Found at the same place from both ends, the header isn't sent twice.
  EXPECT_EQ(seen.find("Content-Type"), type);
  EXPECT_EQ(seen.rfind("Content-Type"), type);

  // A type without a body gives no header, neither from Prepare nor from curl.
  RequestData get(kHTTPGet, server.Url("/"), {}, {}, "text/plain");
  get.SetByteRange(0, 5);
  get.user_name = "user";
  get.password = "secret";
  get.AddBasicAuthorization();
  const ResponseData response = PerformHTTPRequest(get);
  EXPECT_NE(seen.find("Range: bytes=0-4\r\nAuthorization: Basic dXNlcjpzZWNyZXQ=\r\n"), std::string::npos) << seen;
  EXPECT_EQ(seen.find("Content-Type"), std::string::npos);
  EXPECT_EQ(response.body, "hello");
  EXPECT_EQ(response.message, "Partial");
  EXPECT_EQ(response.headers, (HTTPHeaders{{"Name", "value\r"}, {"Content-Length", "5\r"}}));

  const ResponseData head = PerformHTTPRequest(RequestData(kHTTPHead, server.Url("/")));
  EXPECT_TRUE(seen.starts_with("HEAD / "));
  EXPECT_EQ(head.headers, response.headers);
  EXPECT_EQ(head.body, "");
}

TEST(HTTPClient, FollowsRedirectsAndRefusesHalfAnswers) {
  LocalServer server([&](const std::string& request) -> std::string {
    const std::string path = request.substr(0, request.find(" HTTP"));
    if (path == "GET /old") return "HTTP/1.1 302 Found\r\nLocation: /chunks\r\nOld: 1\r\nContent-Length: 0\r\n\r\n";
    if (path == "PUT /old") return "HTTP/1.1 302 Found\r\nLocation: /chunks\r\nContent-Length: 0\r\n\r\n";
    if (path == "GET /loop") return "HTTP/1.1 302 Found\r\nLocation: /loop\r\nContent-Length: 0\r\n\r\n";
    if (path == "GET /file") return "HTTP/1.1 302 Found\r\nLocation: file:///etc/passwd\r\nContent-Length: 0\r\n\r\n";
    const std::string chunked = "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n";
    if (path == "GET /chunks") return chunked + "3\r\nabc\r\n2\r\nde\r\n0\r\n\r\n";
    // The second chunk announces 5 bytes and has 2; the next answer announces 10 and has 3.
    if (path == "GET /cut-chunks") return chunked + "3\r\nabc\r\n5\r\nde";
    if (path == "GET /cut") return "HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nabc";
    if (path == "GET /empty") return "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n";
    return "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\ngone";
  });
  const auto get = [&](const char* path) { return RequestData(kHTTPGet, server.Url(path)); };

  const ResponseData redirected = PerformHTTPRequest(get("/old"));
  EXPECT_EQ(redirected.body, "abcde");
  // The headers of the redirect, such as Old, went when the second status line came.
  EXPECT_EQ(redirected.headers, (HTTPHeaders{{"Transfer-Encoding", "chunked\r"}}));
  EXPECT_EQ(PerformHTTPRequest(RequestData(kHTTPPut, server.Url("/old"), "new")).status, 302);
  // One goes past the 10 redirects allowed, one leads to a scheme that redirects may not use, and
  // two end too early.
  for (const char* path : {"/loop", "/file", "/cut-chunks", "/cut"}) EXPECT_NE(ErrorOf(get(path)), "") << path;
  EXPECT_EQ(PerformHTTPRequest(get("/none")).status, 404);

  FlexVector<unsigned char, 0> buffer;
  FetchWebResource(server.Url("/old").c_str(), buffer);
  EXPECT_EQ(buffer.GetStringRef(), "abcde");
  // Three ways to fail: a cut body, a status other than 200, and no bytes. The buffer keeps its
  // content through all of them.
  for (const char* path : {"/cut", "/none", "/empty"})
    EXPECT_FALSE(TryFetchWebResource(server.Url(path).c_str(), buffer)) << path;
  EXPECT_EQ(buffer.GetStringRef(), "abcde");
}

TEST(HTTPClient, GivesUpOnSilentServers) {
  LocalServer server([](const std::string&) { return ""; });
  RequestData request(kHTTPGet, server.Url("/"));
  // Set after the constructor, which resets the time-outs. It becomes the deadline for the whole
  // request.
  request.timeouts.connect = 300;
  const auto start = std::chrono::steady_clock::now();
  const ResponseData late = PerformHTTPRequestWithDeadline(request);
  EXPECT_EQ(late.status, kHTTPTimedOut);
  EXPECT_EQ(late.message, "12002");
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(20));  // silence itself has a limit of 30

  // Without a deadline the stall counts: 100 ms with nothing received. The mark stands within a
  // longer text here, hence the search.
  request.timeouts.receive = 100;
  EXPECT_NE(ErrorOf(request).find("12002"), std::string::npos);
  // Neither http nor https: it fails without the mark, so it isn't taken for a time-out.
  EXPECT_EQ(PerformHTTPRequestWithDeadline(RequestData(kHTTPGet, "ftp://127.0.0.1/")).status, kHTTPFailed);
}

TEST(HTTPClient, RefusesServersThatCannotProveWhoTheyAre) {
  Filters::TempFolder folder;
  setenv("no_proxy", "*", 1);
  // The certificate names the right address, so only its missing trust can be the reason to
  // refuse.
  folder.Run(
      "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=127.0.0.1 "
      "-addext subjectAltName=IP:127.0.0.1 -keyout key -out certificate");
  // Port 0 lets the system choose. The loop waits up to about 30 seconds, 300 times 0.1, for the
  // line with the port, and sed takes the digits at its end.
  const std::string port = folder.Run(
      ": >log; { timeout 60 openssl s_server -4 -accept 127.0.0.1:0 -naccept 1 -www -key key -cert certificate >log "
      "2>&1 & }; "
      "for i in $(seq 300); do grep -q ACCEPT log && break; sleep 0.1; done; "
      "sed -n 's/.*ACCEPT.*:\\([0-9]*\\)$/\\1/p' log | tr -d '\\n'");
  ASSERT_NE(port, "");
  const std::string error = ErrorOf(RequestData(kHTTPGet, "https://127.0.0.1:" + port + "/"));
  EXPECT_NE(error.find("certificate"), std::string::npos) << error;
}

// An encrypted answer may not lead to an open one. The server's certificate is trusted in a process that has a list of
// its own, which takes the rights to mount a file.
TEST(HTTPClient, WhatIsEncryptedStaysSo) {
  bool was_asked = false;
  LocalServer open_server([&](const std::string&) {
    was_asked = true;
    return "HTTP/1.1 200 OK\r\n\r\n";
  });
  const Filters::TempFolder folder;
  // The server sends these files as they are, so they hold their own status lines and headers.
  folder.File("here", "HTTP/1.0 200 OK\r\n\r\n");
  folder.File("away", "HTTP/1.0 302 Found\r\nLocation: " + open_server.Url("/") + "\r\n\r\n");
  const std::string port = folder.Run(
      "openssl req -x509 -nodes -newkey ec -pkeyopt ec_paramgen_curve:P-256 -subj /CN=a -addext "
      "subjectAltName=IP:127.0.0.1 -keyout key -out pem >log 2>&1; openssl s_server -accept 0 -cert pem -key key -HTTP "
      "</dev/null >said 2>&1 & echo $! >pid; for i in $(seq 50); do grep -q ACCEPT said && break; sleep .1; done; "
      "sed -n 's/ACCEPT.*://p' said | tr -d '\\n'");
  constexpr int kAnswered = 0, kFailed = 1, kNoRights = 2;
  const auto ask = [&](const char* file) {
    // A child, so that the mount stays out of the other tests. It has a single thread, which
    // unshare needs for a new user namespace, and leaves by _exit without running the cleanup
    // inherited from the parent.
    const pid_t child = fork();
    if (child == 0) {
      if (unshare(CLONE_NEWUSER | CLONE_NEWNS) != 0 ||
          mount(folder.Path("pem").ConvertToUtf8().c_str(), "/etc/ssl/certs/ca-certificates.crt", nullptr, MS_BIND,
                nullptr) != 0)
        _exit(kNoRights);
      const RequestData request(kHTTPGet, "https://127.0.0.1:" + port + "/" + file);
      _exit(PerformHTTPRequestWithDeadline(request).status == 200 ? kAnswered : kFailed);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return WEXITSTATUS(status);
  };
  const int here = ask("here"), away = ask("away");
  // Comes before the skip, which would otherwise leave the server running.
  folder.Run("kill $(cat pid)");
  if (here == kNoRights) GTEST_SKIP();
  // The first file shows that the certificate is trusted, so the failure of the second comes from
  // its redirect.
  EXPECT_EQ(here, kAnswered);
  EXPECT_EQ(away, kFailed);
  EXPECT_FALSE(was_asked);
}

}  // namespace qox
