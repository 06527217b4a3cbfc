/*
 * Checks the choice of an installed font by name, style and text. The results depend on the
 * machine, so tests are skipped when the fonts they need are absent. Request builds the query:
 * style comes from the name, coverage from the text, and the flags say how far the search may
 * stray from the name.
 */
#include "graphics/font/InstalledFonts.h"

#include <gtest/gtest.h>

namespace qox::FontSupport {
namespace {

FontFaceInfo Request(StringRef name, StringRef text, uint32_t flags = e_any_name) {
  FontFaceInfo request = FontFaceInfo::FromName(name);
  request.coverage.AddText(text);
  request.request_flags = flags;
  return request;
}

TEST(InstalledFonts, AFontIsFoundByItsNameAndStyle) {
  const InstalledFont* bold = FindInstalledFont(Request("DejaVuSans-Bold", "Ж", 0));
  if (!bold) GTEST_SKIP() << "DejaVu Sans is not installed";
  EXPECT_EQ(bold->names[0], "DejaVu Sans");
  EXPECT_EQ(bold->weight, 700);
  // Without bold in the name the same family must give its regular weight.
  EXPECT_EQ(FindInstalledFont(Request("DejaVuSans", "Ж", 0))->weight, 400);
  EXPECT_EQ(FindInstalledFont(Request("NoSuchFont", "Ж", 0)), nullptr);
  // Even with e_any_name, e_no_last_resort leaves an unknown name without a font.
  EXPECT_EQ(FindInstalledFont(Request("NoSuchFont", "Ж", e_any_name | e_no_last_resort)), nullptr);
}

TEST(InstalledFonts, TextFindsAFontThatHasIt) {
  if (GetInstalledFonts().empty()) GTEST_SKIP() << "no fonts are installed";
  for (const char* text : {"Αθήνα", "Москва", "A"}) {
    const FontFaceInfo request = Request("NoSuchFont", text);
    const InstalledFont* font = FindInstalledFont(request);
    ASSERT_NE(font, nullptr) << text;
    EXPECT_TRUE(font->coverage->Get().Contains(request.coverage)) << text;
  }
  // U+10FFFD is a private use code, so an existing family name must not be enough when the text
  // isn't covered.
  EXPECT_EQ(FindInstalledFont(Request("DejaVuSans", "\U0010FFFD")), nullptr);
}

TEST(InstalledFonts, NamesLeadToFontsOfTheSameKind) {
  const auto find = [](const char* name) {
    // A null result becomes an empty string, so a failed search shows up as a failed comparison
    // and not as a crash.
    const InstalledFont* font = FindInstalledFont(Request(name, "a"));
    return font ? font->names[0] : "";
  };
  if (find("DejaVu Serif") != "DejaVu Serif") GTEST_SKIP() << "DejaVu fonts are not installed";
  EXPECT_NE(find("Georgia").find("Serif"), std::string::npos) << find("Georgia");
  EXPECT_NE(find("Consolas").find("Mono"), std::string::npos) << find("Consolas");
  EXPECT_TRUE(find("Verdana") == "Verdana" || find("Verdana") == "DejaVu Sans") << find("Verdana");
  if (find("Liberation Sans") == "Liberation Sans") {
    EXPECT_EQ(find("Arial"), "Liberation Sans");
    EXPECT_EQ(find("Arial CYR"), "Liberation Sans");
  }
}

}  // namespace
}  // namespace qox::FontSupport
