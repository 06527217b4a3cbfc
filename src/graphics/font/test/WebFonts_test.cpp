/*
 * Checks the way from a wanted font to a web font file, first in parts and then as a whole.
 * FontMatcher picks a file from a JSON catalogue and WebFontStylesheet picks one from CSS rules;
 * both can remap symbol codes. WebFontProvider is then run on a local folder and on a small HTTP
 * server in the same process, and has to return real faces. The tests with faces read the URW
 * fonts from the system's font folder.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "graphics/font/FontMatcher.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "graphics/font/WebFontDownloads.h"
#include "graphics/font/WebFontProvider.h"
#include "graphics/font/WebFontStylesheet.h"
#include "io/net/test/LocalServer.h"
#include "io/streams/test/TempFolder.h"

namespace qox::FontSupport {
namespace {

constexpr FT::FaceSize kSize{64000, 72};
const std::string kFonts = "/usr/share/fonts/opentype/urw-base35/";

// The entries pictures and alias have no files and use those of their parent, sans. The pattern of
// type All takes the names that no other pattern matches.
constexpr char kCatalogue[] = R"({"versionMajor": 2, "fontList": [
  {"id": "sans", "family": "Nimbus Sans", "coverage": "U+20-17F", "ext": ["brotli", "otf"], "rootURL": "sans/",
   "variants": {"500": "Regular", "700": "Bold", "700I": "BoldItalic"}},
  {"id": "mono", "family": "Mono", "coverage": "U+20-7F", "mono": true, "ext": ["otf"], "variants": {"400": "Mono#0"}},
  {"id": "pictures", "family": "Symbol", "parent": "sans", "remappedRanges": "U+41-U+43:U+61, U+20-U+21:U+30"},
  {"id": "alias", "family": "Alias", "parent": "sans"}],
 "matchPatterns": [
  {"type": "wildcard", "match": "Arial*", "target": "sans"},
  {"type": "String", "match": "Courier", "target": "mono"},
  {"type": "String", "match": "Symbol", "target": "pictures"},
  {"type": "String", "match": "Alias", "target": "alias"},
  {"type": "All", "target": "sans"}]})";

// Style comes from the name, and the code points of the text become the coverage that the font
// must have.
FontFaceInfo Wanted(const char* name, const char* text = "", uint32_t flags = 0) {
  FontFaceInfo wanted = FontFaceInfo::FromName(name);
  wanted.coverage.AddText(text);
  wanted.request_flags = flags;
  return wanted;
}

TEST(FontMatcher, PicksFiles) {
  FontMatcher matcher(JSONValue::ParseJSON(kCatalogue));
  struct Case {
    FontFaceInfo wanted;
    const char* url;
  };
  FontFaceInfo plain_name;  // the style is in the name only
  plain_name.family = "Arial Bold";
  // Courier leads to mono, whose one weight is 400. Without e_nearest_weight that doesn't fit a
  // plain name, and the match goes on to sans, which has 500. U+3042 lies outside the coverage of
  // both fonts, so the URL is empty. In Mono#0 the extension goes in front of the number sign.
  const Case cases[] = {
      {Wanted("Arial"), "sans/Regular.brotli"},
      {Wanted("Arial Bold"), "sans/Bold.brotli"},
      {plain_name, "sans/Bold.brotli"},
      {Wanted("Arial Light", "", e_nearest_weight), "sans/Regular.brotli"},
      {Wanted("Arial", "\u3042"), ""},
      {Wanted("Courier"), "sans/Regular.brotli"},
      {Wanted("Courier", "", e_nearest_weight), "/base/Mono.otf#0"},
      {Wanted("Unheard"), "sans/Regular.brotli"},
      {Wanted("Unheard", "", e_no_last_resort), ""},
      {Wanted("Alias", "Ab", e_no_last_resort), "sans/Regular.brotli"},
      {Wanted("Symbol", "\uF042"), "sans/Regular.brotli"},
  };
  for (const Case& c : cases) EXPECT_EQ(matcher.Match(c.wanted, "/base/").url, c.url) << c.wanted.GetRequestKey();
  EXPECT_EQ(matcher.Match(Wanted("Symbol"), "").font->GetRemappedRanges().size(), 2u);
  // The catalogue names brotli before otf, so the first match above takes brotli until this call.
  matcher.PreferUncompressedFormats();
  EXPECT_EQ(matcher.Match(Wanted("Arial"), "/base/").url, "sans/Regular.otf");
}

TEST(FontMatcher, RefusesMalformedCatalogues) {
  // In turn: no object, no fontList, no matchPatterns, an entry with nothing but an id, an unknown
  // parent, and an unknown pattern type.
  for (const char* json :
       {"[]", R"({"matchPatterns": []})", R"({"fontList": []})", R"({"fontList": [{"id": "a"}], "matchPatterns": []})",
        R"({"fontList": [{"id": "a", "parent": "b"}], "matchPatterns": []})",
        R"({"fontList": [], "matchPatterns": [{"type": "Guess"}]})"})
    EXPECT_THROW(FontMatcher(JSONValue::ParseJSON(json)), Common::Exception) << json;
}

TEST(SubstituteFont, ResolvesReferences) {
  struct Case {
    const char *base, *reference, *url;
  };
  // One slash keeps the scheme and host, with the port; two slashes keep the scheme alone. An
  // empty reference gives the base, and a plain relative one comes back without it.
  for (const Case& c : {Case{"https://a.b:80/c/d/", "/e", "https://a.b:80/e"},
                        {"http://a/b", "//c/d", "http://c/d"},
                        {"file:///a/b/", "/c", "file:///c"},
                        {"https://a", "/b", "https://a/b"},
                        {"https://a/", "", "https://a/"},
                        {"https://a/", "b", "b"}})
    EXPECT_EQ(ResolveReference(c.base, c.reference), c.url) << c.base << " " << c.reference;
}

constexpr char kStylesheet[] = R"(/* Fonts */
@font-face { font-family: 'Sans'; font-weight: 400; src: url(a.woff) format('woff'), url("a.ttf") format("truetype"); }
@font-face { font-family: 'Sans'; font-weight: 700; src: url(b.brotli) format('brotli truetype'); }
@font-face { font-family: 'Sans'; font-style: italic; font-weight: bold; src: url(c.otf) format('opentype'); }
@font-face { font-family: 'Sans'; src: url(d.woff2) format('woff2'); }
@font-face { font-family: 'Exact'; src: url(e.ttf) format('ttf'); }
)";

TEST(WebFontStylesheet, PicksTheClosestRule) {
  const WebFontStylesheet sheet(kStylesheet);
  // Sans Italic gets the bold c.otf, not the upright a.ttf: slope counts more than weight. Sans
  // skips the woff file and takes the ttf next to it.
  for (auto [name, url] : {std::pair("Sans", "a.ttf"),
                           {"Sans Bold", "b.brotli"},
                           {"Sans Italic", "c.otf"},
                           {"Exact", "a.ttf"}})  // behind a rule without any usable file
    EXPECT_EQ(sheet.FindFont(Wanted(name)), url) << name;

  const std::string range = "unicode-range: U+F020-F100; symbol-range: U+20-100;\n";
  const WebFontStylesheet symbols(range + kStylesheet);
  // A is U+0041, outside the unicode-range, so no rule fits.
  EXPECT_EQ(symbols.FindFont(Wanted("Sans", "A")), "");
  ASSERT_EQ(symbols.GetRemappedRanges().size(), 1u);
  EXPECT_EQ(symbols.GetRemappedRanges()[0].first, 0x20u);
  // The end is exclusive here too: 0x100 - 0x20 is 224.
  EXPECT_EQ(symbols.GetRemappedRanges()[0].count, 224u);
  EXPECT_TRUE(WebFontStylesheet("no rules").IsEmpty());
}

TEST(WebFontProvider, ServesALocalFolder) {
  const Filters::TempFolder folder;
  const std::string path = folder.Path("my fonts").ConvertToUtf8();
  std::filesystem::create_directories(path + "/sans");
  // The bold file is the one file copied, so a request for the regular font has to fail below.
  std::filesystem::copy(kFonts + "NimbusSans-Bold.otf", path + "/sans/Bold.otf");
  folder.File("my fonts/fonts.json", kCatalogue);
  // An empty object is JSON but no catalogue. The search for a folder must pass over it, and over
  // the folder that doesn't exist, to reach the third.
  folder.File("fonts.json", "{}");

  FT::FreeTypeLibrary library(folder.Path("cache").ConvertToUtf8());
  EXPECT_FALSE(library.HasWebFontCatalogue());
  ASSERT_TRUE(library.UseLocalWebFontCatalogue({"/no/such/folder", path + "/..", path}));
  EXPECT_TRUE(library.HasWebFontCatalogue());
  const auto fonts = library.GetWebFontProvider();
  const auto face = fonts->FindFace(Wanted("Arial Bold", "Ab"), kSize);
  ASSERT_TRUE(face);
  EXPECT_EQ(face->GetFullName(), "Nimbus Sans Bold");
  EXPECT_EQ(fonts->FindFace(Wanted("Arial"), kSize), nullptr);  // its file is missing
  EXPECT_EQ(fonts->SelectWebFont(R"({"family": "Arial-Bold"})", "Ab"), "sans/Bold.otf");
  EXPECT_EQ(fonts->SelectWebFont(R"({"family": "Arial-Bold"})", "\u3042"), "");
  // The description must be an object and must have a family.
  EXPECT_THROW(fonts->SelectWebFont("[]", ""), Common::Exception);
  EXPECT_THROW(fonts->SelectWebFont("{}", ""), Common::Exception);

  const FontFaceInfo symbol = Wanted("Symbol Bold", "\uF042");
  const auto stand_in = fonts->FindFace(symbol, kSize);
  ASSERT_TRUE(stand_in);
  // 0xF042 stands for 0x42, the second code of U+41-U+43, which is mapped to U+61 onwards: 0x61 +
  // 1 is 0x62.
  EXPECT_EQ(stand_in->MapSymbolCode(0xF042), 0x62u);

  EXPECT_EQ(folder.Contents("cache/Hq7RmT2pXe9LcW4n/version.id"), "2.0");
  WebFontProvider::RemoveCacheDirectory(folder.Path("cache").ConvertToUtf8());
  // is_empty throws for a missing path, so the cache folder itself has to remain.
  EXPECT_TRUE(std::filesystem::is_empty(folder.Path("cache").ConvertToUtf8()));
}

TEST(WebFontProvider, DownloadsOnlyWhenAllowed) {
  const Filters::TempFolder folder;
  // Atomic because the handler may run on another thread than the test.
  std::atomic<int> requests = 0;
  LocalServer server([&](const std::string& request) {
    ++requests;
    // Skips the five characters of "GET /" and reads up to the next space: "GET /sans.css
    // HTTP/1.1" gives sans.css.
    const std::string path = request.substr(5, request.find(' ', 5) - 5);
    std::string body;
    if (path == "fonts.json")
      body = R"({"fonts": [{"css": "local.css", "startsWith": "Local"}, {"css": "sans.css", "coverage": "U+20-7F"}]})";
    if (path == "sans.css") body = "@font-face { font-family: Sans; src: url(sans/a.otf) format('otf'); }";
    if (path == "local.css") body = "@font-face { src: url(file://" + kFonts + "NimbusSans-Bold.otf) format('otf'); }";
    if (path == "sans/a.otf") {
      std::ifstream font(kFonts + "NimbusSans-Regular.otf", std::ios::binary);
      body.assign(std::istreambuf_iterator<char>(font), {});
    }
    // A path that left the body empty is answered with 404.
    return "HTTP/1.1 " + std::string(body.empty() ? "404 None" : "200 OK") +
           "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
  });
  FT::FreeTypeLibrary library;
  const auto fonts = library.GetWebFontProvider();
  EXPECT_EQ(fonts->FindFace(Wanted("Foo", "A"), kSize), nullptr);  // there is no server
  fonts->SetLocation(server.Url("/"));
  // The server is known now but downloads are still off, so the count must stay 0.
  EXPECT_EQ(fonts->FindFace(Wanted("Foo", "A"), kSize), nullptr);
  EXPECT_EQ(requests, 0);
  WebFontDownloadsEnabled() = true;
  const auto face = fonts->FindFace(Wanted("Foo", "A"), kSize);
  EXPECT_EQ(fonts->FindFace(Wanted("Local"), kSize), nullptr);  // a server names no files of this machine
  // Switched off before the assertion, which would leave the test on failure and keep downloads on
  // for the tests that follow.
  WebFontDownloadsEnabled() = false;
  ASSERT_TRUE(face);
  EXPECT_EQ(face->GetFullName(), "Nimbus Sans Regular");
  // Another name falls to the same stylesheet entry. The face comes from what was already loaded,
  // as downloads are off.
  EXPECT_EQ(fonts->FindFace(Wanted("Bar", "AB"), kSize), face);
  // One request each for fonts.json, sans.css, sans/a.otf and local.css; nothing is asked for
  // twice.
  EXPECT_EQ(requests, 4);
}

}  // namespace
}  // namespace qox::FontSupport
