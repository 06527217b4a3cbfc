/*
 * Builds a small document whose fonts are whole, without data, damaged or not embedded at all, and
 * checks the report made from it, first as plain lines and then as parts of the JSON text. The
 * whole font is a copy of the first installed one, so the test is skipped where there is none.
 */
#include "layout/paginate/fonts/FontReport.h"

#include <gtest/gtest.h>

#include "base/format/JsonSerializer.h"
#include "graphics/font/InstalledFonts.h"
#include "layout/paginate/fonts/EmbeddedFonts.h"

namespace qox::Layout {
namespace {

TEST(FontReportTest, TellsWhatEmbeddedFontsLack) {
  const auto& installed = FontSupport::GetInstalledFonts();
  if (installed.empty()) GTEST_SKIP() << "no fonts are installed";
  const os::File file(installed.front().file, os::OpenMode::kRead);
  const auto data = std::make_shared<const FT::FontData>(os::Mapping(file, 0, file.Size(), false));
  const auto fonts = std::make_shared<EmbeddedFonts>();
  // Only the bold style is added, yet bold italic text is expected to find it too.
  fonts->Add("Whole", true, false, data);
  fonts->Add("Empty", false, false, nullptr);
  // These bytes count as data but make no usable font, so the text in it is missed.
  fonts->Add("Broken", false, false, std::make_shared<const FT::FontData>(std::vector<unsigned char>(99, 'x')));

  FlowDocument document;
  document.fonts = fonts;
  const auto add = [&](ContentNode& node, const char* font, uint32_t flags, const char* text) {
    const auto style = std::make_shared<Style>();
    style->Set<&ResolvedFormat::font>(font).SetFlags(flags, true);
    node.Add<Paragraph>(style).Add<TextRun>(text, style);
  };
  Section& body = document.GetBody();
  // Five characters count, the space doesn't. Only U+E123, which is 57635 in the JSON, is expected
  // to be missed, and 1 of 5 gives the fraction 0.2.
  add(body, "Whole", e_bold, "abba \uE123");
  add(body, "Whole", e_bold | e_italic, "a");
  add(body, "Empty", 0, "  ");
  // The byte FF can't occur in UTF-8, so counting stops after the x.
  add(body, "Empty", e_italic, "x\xFF y");
  add(body, "Broken", 0, "b");
  const auto header = std::make_shared<Group>();
  add(*header, "Somebody's", 0, "hh");
  // Both point to one group, whose two letters must count as 2 and not as 4.
  body.header.first = body.header.other = header;

  const FontReport report = MakeFontReport(document);
  std::string told;
  for (const FontReport::Font& font : report.fonts)
    told += font.GetFullName() + ' ' + std::to_string(font.Count()) + ' ' + std::to_string(font.CountMissed()) +
            (font.is_embedded ? font.has_data ? " data" : " empty" : "") + '\n';
  EXPECT_EQ(told,
            "Somebody's 2 2\n"
            "Broken 1 1 data\n"
            "Whole Bold 5 1 data\n"
            "Whole BoldItalic 1 0 data\n"
            "Empty 0 0 empty\n"
            "Empty Italic 1 1 empty\n");
  JsonSerializer json;
  report.Write(json);
  const std::string text = json.GetText().ToStdString();
  EXPECT_NE(text.find("\"codepointsInDoc\": [97, 98, 57635]"), text.npos) << text;
  EXPECT_NE(text.find("\"textFractionMissing\": 0.2"), text.npos);
  EXPECT_NE(text.find("\"requiresFontSubstitution\": true"), text.npos);
}

}  // namespace
}  // namespace qox::Layout
