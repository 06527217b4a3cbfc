/*
 * Tests URI parsing with a table of texts and expected parts, then opens file, web and data URIs
 * through a provider. The web cases talk to a LocalServer and the file case to a temporary folder,
 * so nothing outside this machine is needed.
 */
#include "io/net/URIUtil.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/net/test/LocalServer.h"
#include "io/streams/test/SmallWindows.h"
#include "io/streams/test/TempFolder.h"

namespace qox {

TEST(ParsedURI, CutsItsParts) {
  const struct {
    const char* text;
    uint32_t options;
    URIScheme kind;
    const char *scheme, *authority, *path, *fragment;
  } cases[] = {
      {"HTTPS://host/a%20b?q=%31#part", 1, URIScheme::kHTTPS, "HTTPS", "host", "/a b", "part"},
      {"http://host", 1, URIScheme::kHTTP, "http", "host", "", ""},
      {"file:///c:/a", 1, URIScheme::kFile, "file", "", "c:/a", ""},
      {"file:///c:/a", 0, URIScheme::kFile, "file", "", "/c:/a", ""},
      {"file://fonts/a", 3, URIScheme::kFile, "file", "", "fonts/a", ""},
      {"c:/a", 4, URIScheme::kUnknown, "", "", "c:/a", ""},
      {"c:/a", 1, URIScheme::kUnknown, "c", "", "/a", ""},
      {"a/b:c", 1, URIScheme::kUnknown, "", "", "a/b:c", ""},
      {"a%zz#x", 1, URIScheme::kUnknown, "", "", "", "x"},
  };
  for (const auto& c : cases) {
    const ParsedURI uri(c.text, c.options);
    EXPECT_EQ(uri.SchemeKind(), c.kind) << c.text;
    EXPECT_EQ(uri.Scheme(), c.scheme) << c.text;
    EXPECT_EQ(uri.Authority(), c.authority) << c.text;
    EXPECT_EQ(uri.Path(), c.path) << c.text;
    EXPECT_EQ(uri.Fragment(), c.fragment) << c.text;
  }
}

TEST(URIDataProvider, OpensWhatTheURINames) {
  Filters::TempFolder folder;
  const std::string file = folder.File("a b", "from a file").ConvertToUtf8();
  LocalServer server([&](const std::string& request) -> std::string {
    // The space after "/a" ends the path, so "/ab" would get the 404. The body of that answer must
    // not come through as data.
    if (request.starts_with("GET /a ")) return "HTTP/1.1 200 OK\r\n\r\nfrom the web";
    return "HTTP/1.1 404 Not Found\r\n\r\ngone";
  });
  URIDataProvider provider;
  const auto read = [&](const std::string& uri) { return Filters::Rest(*provider.GetDataForPath(uri.c_str())); };
  // Replaces the final " b" of the file name by "%20b", so the file is found only if the path gets
  // decoded.
  EXPECT_EQ(read("file://localhost" + file.substr(0, file.size() - 2) + "%20b"), "from a file");
  EXPECT_EQ(read(server.Url("/a")), "from the web");
  EXPECT_EQ(read(server.Url("/b")), "");
  EXPECT_EQ(read("data:text/plain;base64,SGVsbG8="), "Hello");
  EXPECT_EQ(read("data:,a%20b"), "a b");

  const std::pair<const char*, const char*> bad[] = {
      {"a/b", "URI is missing a scheme."},
      {nullptr, "URI is missing a scheme."},
      {"file://other/a", "File URI must use localhost or empty hostname: 'other'."},
      {"ftp://host/a", "Unrecognized URI scheme: 'ftp'."},
      {"data:no comma", "Invalid data URI"},
  };
  for (const auto& [uri, message] : bad) {
    try {
      // Must throw. Without the failure on the next line, a URI that is wrongly accepted would
      // pass unnoticed.
      provider.GetDataForPath(uri);
      ADD_FAILURE() << uri;
    } catch (const Common::Exception& e) {
      EXPECT_EQ(e.GetMessage(), message);
    }
  }
}

}  // namespace qox
