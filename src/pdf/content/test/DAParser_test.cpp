/*
 * Checks default appearance strings, the short content that gives form fields their font and
 * colour. One test parses them into the state of an element and into the parser's own fields; the
 * other rewrites the font and size in such a string and compares the text that results.
 */
#include "pdf/content/DAParser.h"

#include <gtest/gtest.h>

#include "ContentTrace.h"

namespace qox::PDF {
namespace {

TEST(DAParser, SetsTheStateOfText) {
  ContentDoc doc;
  SDF::Obj* helvetica = doc.AddFont("Helv");
  helvetica->PutName("Subtype", "Type1");
  helvetica->PutName("BaseFont", "Helvetica");
  ElementBuilderImpl element;
  DAParser parser;
  // The doubled slash still has to find Helv, and BT and Td must not disturb the parser. The red
  // component of 2 is expected to come out as 1.
  parser.Parse(element, SDF::Str(StringRef("//Helv 12 Tf 2 0 0 rg 0.5 G 3 Tc BT 4 0 Td")), {nullptr, doc.resources});
  const GState& state = element.GetGState();
  EXPECT_EQ(state.GetFontObj(), helvetica);
  EXPECT_EQ(state.GetFontSize(), 12);
  EXPECT_EQ(state.GetFillColorSpace().GetType(), ColorSpace::e_device_rgb);
  EXPECT_EQ(state.GetFillColor()[0], 1);
  EXPECT_EQ(state.GetStrokeColor()[0], 0.5);
  EXPECT_EQ(parser.font_name, "Helvetica");
  EXPECT_EQ(parser.char_spacing, 3);
  // No TL was given, so the leading stays at -1.
  EXPECT_EQ(parser.leading, -1);

  // An unknown font is no error: the state ends up without one, and the name from the string
  // remains.
  parser.Parse(element, SDF::Str(StringRef("/F9 9 Tf")), {doc.resources});
  EXPECT_FALSE(state.GetFont());
  EXPECT_EQ(parser.font_name, "F9");
  // Missing operands, and names that the resources do not hold, throw instead.
  for (const char* text : {"12 Tf", "0 0 sc", "/Missing cs", "/Missing scn"})
    EXPECT_THROW(parser.Parse(element, SDF::Str(StringRef(text)), {doc.resources}), Common::Exception) << text;
}

TEST(DAParser, ReplacesFontsAndSizes) {
  // An empty font or size keeps what the string has; if it has none, helv and 12 are filled in.
  // Text around the Tf stays, and a space in a new name is written as #20.
  const struct {
    const char* text;
    std::optional<std::string> font;
    std::optional<double> size;
    const char* result;
  } kCases[] = {
      {"0 g /Helv 12 Tf", "Cour", {}, "0 g /Cour 12 Tf"},
      {"0 g", {}, {}, "0 g /helv 12 Tf"},
      {"/Helv 10.5 Tf", {}, 8, "/Helv 8 Tf"},
      {"0 g/A#20B 9 Tf 1 Tr", {}, 0, "0 g /A#20B 0 Tf 1 Tr"},
      {"0 g //Helvetica 12 Tf", "My Font", {}, "0 g /My#20Font 12 Tf"},
      {"", "Cour", 7, "/Cour 7 Tf"},
  };
  for (const auto& c : kCases) EXPECT_EQ(DAParser().UpdateDAStringFont(c.text, c.font, c.size), c.result) << c.text;
}

}  // namespace
}  // namespace qox::PDF
