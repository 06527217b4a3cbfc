// Small pages are drawn on white, and their pixels looked at.
#include "render/page/RenderPage.h"

#include <gtest/gtest.h>

#include "graphics/cms/ColorManagement.h"
#include "pdf/content/ElementReaderImpl.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

// A page of 40 by 40 pixels with all that is needed to draw on it. Tests put resources in by name,
// call Draw with content and look at single pixels. Nothing is wiped between two calls of Draw, so
// the second one paints over the first, and errors pile up as well.
struct Canvas : TextObjects {
  static constexpr int kSize = 40;

  explicit Canvas(int components = 3) : target{nullptr, kSize, kSize, 0, components} {
    target.stride = ptrdiff_t{kSize} * target.PixelSize();
    // 255 is white in each kind of pixel, since four components hold their inks inverted: 255
    // means no ink. The stride has to be set first, because the size comes from it.
    bytes.assign(static_cast<size_t>(target.stride * kSize), 255);
    target.first_row = bytes.data();
    // Messages are joined without a break, so comparing errors with one whole message also shows
    // that it came just once.
    page.SetErrorReport([this](const char* text) { errors += text; });
  }

  SDF::Obj* Stream(const std::string& content) {
    return doc->CreateIndirectStream(content.data(), content.size(), nullptr);
  }
  // The form has no resources of its own; names in its content are found among those of the page.
  // What lies outside the 40 by 40 box is cut off.
  SDF::Obj* Form(const std::string& content) {
    SDF::Obj* form = Stream(content);
    form->PutName("Subtype", "Form");
    form->PutRect("BBox", 0, 0, kSize, kSize);
    return form;
  }
  SDF::Obj* Group(const std::string& content, bool isolated = false, bool knockout = false) {
    SDF::Obj* form = Form(content);
    SDF::Obj* group = form->PutDict("Group");
    group->PutName("S", "Transparency");
    group->PutBool("I", isolated);
    group->PutBool("K", knockout);
    return form;
  }
  // The dictionary of a category is made when its first name is added. Names are looked up while
  // drawing, so a content stream may be made before the resources it uses.
  void Add(const char* category, const char* name, SDF::Obj* resource) {
    SDF::Obj* names = resources->FindObj(category);
    (names ? names : resources->PutDict(category))->Put(name, resource);
  }
  SDF::Obj* AddState(const char* name) {
    SDF::Obj* state = doc->CreateIndirectDict();
    Add("ExtGState", name, state);
    return state;
  }

  // The page's y goes up, as does that of the pixels here.
  void Draw(const std::string& content) {
    // The scope has to last until Render is done, as the page pulls its elements from the reader.
    const IPDFElementReader::Scope scope = reader.ScopedBegin(*Stream(content), resources);
    page.Render(target, reader, {}, {0, 0, kSize, kSize});
  }
  // Three or more digits a pixel: red, green and blue, or the bytes as they are
  std::string At(int x, int y) const {
    const uint8_t* p = target.Pixel(x, y);
    std::string text;
    for (int i = 0; i < target.components; ++i) {
      // Pixels of three components are stored as blue, green and red, so the index is turned round
      // for them.
      text += (i ? " " : "") + std::to_string(p[target.components == 3 ? 2 - i : i]);
    }
    return text;
  }

  SDF::Obj* resources = doc->CreateIndirectDict();
  PixelTarget target;
  std::vector<uint8_t> bytes;
  std::string errors;
  ElementReaderImpl reader;
  RenderPage page;
};

const std::string kWhite = "255 255 255", kRed = "255 0 0", kGreen = "0 255 0", kBlue = "0 0 255";

TEST(RenderPage, PathsAreFilledStrokedAndClipped) {
  // The line at 20 with a width of 4 covers 18 to 22: row 21 is blue and row 23 is white. With
  // dashes of 5, column 7 lies in the first gap. A phase of 1e30 must neither hang nor spoil the
  // line that follows.
  const struct {
    const char* content;
    int x, y;
    std::string color;
  } kCases[] = {
      {"1 0 0 rg 10 10 20 20 re f", 15, 15, kRed},
      {"1 0 0 rg 10 10 20 20 re f", 5, 15, kWhite},
      {"1 0 0 rg 0 0 30 30 re 10 10 10 10 re f*", 15, 15, kWhite},
      {"1 0 0 rg 0 0 30 30 re 10 10 10 10 re f", 15, 15, kRed},
      {"0 0 1 RG 4 w 0 20 m 40 20 l S", 20, 21, kBlue},
      {"0 0 1 RG 4 w 0 20 m 40 20 l S", 20, 23, kWhite},
      {"0 0 1 RG 4 w [5 5] 0 d 0 20 m 40 20 l S", 7, 20, kWhite},
      {"[5 5] 1e30 d 0 20 m 40 20 l S [] 0 d 0 0 1 RG 4 w 0 30 m 40 30 l S", 20, 30, kBlue},
      {"10 10 m 30 10 l 20 30 l h W n 1 0 0 rg 0 0 40 40 re f", 20, 15, kRed},
      {"10 10 m 30 10 l 20 30 l h W n 1 0 0 rg 0 0 40 40 re f", 12, 28, kWhite},
      // Each has a rule of its own.
      {"0 0 1 rg 0 0 30 30 re 10 10 10 10 re W* f 1 0 0 rg 0 0 40 40 re f", 15, 15, kBlue},
      // The clip of the outer state counts again after the inner one is gone.
      {"q 0 0 m 20 0 l 20 40 l 0 40 l h W n q 0 0 m 40 0 l 40 20 l 0 20 l h W n 0 1 0 rg 0 0 40 40 re f Q "
       "1 0 0 rg 0 20 40 20 re f Q",
       10, 30, kRed},
      {"q 0 0 m 21 3 l 20 40 l 0 40 l h W n q 0 0 m 40 0 l 40 20 l 0 20 l h W n Q 1 0 0 rg 0 0 40 40 re f Q", 30, 30,
       kWhite},
  };
  for (const auto& c : kCases) {
    Canvas canvas;
    canvas.Draw(c.content);
    EXPECT_EQ(canvas.At(c.x, c.y), c.color) << c.content;
  }
}

// The fill is not seen through the stroke on it.
TEST(RenderPage, TranslucentStrokesKnockOutTheirFill) {
  Canvas canvas;
  canvas.AddState("Half")->PutNumber("CA", 0.5);
  // The stroke reaches 4 to each side of the edge at 10, so from 6 to 14. Column 8 has only white
  // below it and column 12 also has the fill, yet both must show the same half blue.
  canvas.Draw("/Half gs 1 0 0 rg 0 0 1 RG 8 w 10 10 20 20 re B");
  EXPECT_EQ(canvas.At(8, 20), "127 127 255");
  EXPECT_EQ(canvas.At(12, 20), "127 127 255");
  EXPECT_EQ(canvas.At(20, 20), kRed);
}

TEST(RenderPage, ClipsAreTheSameHoweverTheyAreMade) {
  const std::string shape = "1 0 0 rg 0 0 m 40 37 l 11 40 l f ";
  // Slanted edges leave many pixels partly covered, so that a difference in rounding between the
  // three ways would show in the bytes.
  Canvas box, path, group;
  box.Draw("7 5 21 23 re W n " + shape);
  path.Draw("7 5 m 28 5 l 28 28 l 7 28 l h W n " + shape);
  group.Add("XObject", "G", group.Group("7 5 21 23 re W n " + shape, true));
  // The outer clip is wider than the one in the group and must not change anything, though it
  // moves the area on which the group is drawn.
  group.Draw("3 2 33 36 re W n /G Do");
  EXPECT_EQ(box.bytes, path.bytes);
  EXPECT_EQ(box.bytes, group.bytes);
}

TEST(RenderPage, GroupsArePaintedAsOne) {
  for (const int components : {1, 3, 4}) {
    Canvas canvas(components);
    canvas.AddState("Half")->PutNumber("ca", 0.5);
    canvas.Add("XObject", "G", canvas.Group("0 g 0 0 20 20 re f 10 0 20 20 re f"));
    canvas.Draw("/Half gs /G Do");
    // Column 15 lies in both boxes and column 5 in one. If the half were applied to each box and
    // not to the group, the overlap would be darker.
    EXPECT_EQ(canvas.At(5, 5), canvas.At(15, 5)) << components;
    EXPECT_EQ(canvas.At(35, 5), canvas.At(35, 35)) << components;
    // The last byte is the black ink where there are four components, and it darkens in the other
    // pixels too. Half of black on white leaves about 127.
    const int last = canvas.target.Pixel(5, 5)[components - 1];
    EXPECT_NEAR(last, 127, 1) << components;
  }
}

// A spot ink goes through groups as cyan does, which is part of the pixels.
TEST(RenderPage, InksAreKeptApartThroughGroups) {
  for (const bool isolated : {false, true}) {
    Canvas canvas(4);
    canvas.Add("ColorSpace", "S", canvas.Make("[/Separation /Gold /DeviceCMYK]"));
    // The function goes in as the fourth entry of the colour space. It puts three zeros below the
    // tint, so 0.8 turns into 0 0 0 0.8, all of it black, which keeps the ink's substitute away
    // from cyan.
    canvas.resources->FindObj("ColorSpace")
        ->FindObj("S")
        ->PushBack(
            canvas.MakeStream("/FunctionType 4 /Domain [0 1] /Range [0 1 0 1 0 1 0 1]", "{0 exch 0 exch 0 exch}"));
    canvas.AddState("Half")->PutNumber("ca", 0.5);
    canvas.Add("XObject", "Inner", canvas.Group("/S cs 0.8 scn 0 0 20 40 re f 0.8 0 0 0 k 20 0 20 40 re f", isolated));
    SDF::Obj* outer = canvas.Group("/Half gs /Inner Do", isolated);
    canvas.Add("XObject", "Outer", outer);
    SeparationChannels inks;
    // The channels must be set before drawing; the plane of an ink is added when the page uses it.
    canvas.page.SetChannels(&inks);
    canvas.Draw("/S cs 0.2 scn 0 0 20 40 re f 0.2 0 0 0 k 20 0 20 40 re f /Outer Do");
    ASSERT_EQ(inks.size(), 1u);
    const int cyan = 255 - canvas.target.Pixel(30, 20)[0], gold = inks[0]->plane[20 * Canvas::kSize + 10];
    // Half of 0.8 over half of 0.2 makes 0.5, or 128 of 255. The left part of the page has the
    // spot ink and the right part cyan, with the same numbers.
    EXPECT_NEAR(cyan, 128, 1) << isolated;
    EXPECT_NEAR(gold, cyan, 1) << isolated;
  }
}

// A pattern paints its inks into their planes, within its shape, and hides the inks below as other paint does.
TEST(RenderPage, PatternsKeepInksApart) {
  for (const bool overprint : {false, true}) {
    Canvas canvas(4);
    const std::string tint = "{0 exch 0 exch 0 exch}",
                      domain = "/FunctionType 4 /Domain [0 1] /Range [0 1 0 1 0 1 0 1]";
    for (const char* const name : {"Gold", "Silver"}) {
      canvas.Add("ColorSpace", name, canvas.Make(std::string("[/Separation /") + name + " /DeviceCMYK]"));
      canvas.resources->FindObj("ColorSpace")->FindObj(name)->PushBack(canvas.MakeStream(domain, tint));
    }
    SDF::Obj* const pattern = canvas.MakeStream("/PatternType 1 /PaintType 1 /BBox [0 0 4 4] /XStep 4 /YStep 4",
                                                "/Gold cs 0.8 scn 0 0 4 4 re f");
    // The cell looks up its colour space in its own resources, so it is given those of the page.
    pattern->Put("Resources", canvas.resources);
    canvas.Add("Pattern", "P", pattern);
    canvas.AddState("Over")->PutBool("op", overprint);
    SeparationChannels inks;
    canvas.page.SetChannels(&inks);
    canvas.Draw(
        "0.6 0 0 0 k 0 0 40 40 re f /Over gs /Silver cs 0.4 scn 0 0 40 40 re f /Pattern cs /P scn 0 0 m 40 0 l 0 "
        "40 l f");
    ASSERT_EQ(inks.size(), 2u);
    // The planes are in the order in which the inks are first used: 0 is Silver, 1 is Gold. Unlike
    // the pixels, a plane holds the amount of ink itself, so 0 means none.
    const auto amount = [&](size_t ink, size_t x) { return inks[ink]->plane[20 * Canvas::kSize + x]; };
    EXPECT_NEAR(amount(1, 5), 204, 1);
    EXPECT_EQ(amount(1, 35), 0);
    // 0.4 of 255 is 102. It stays below the pattern with overprint and is wiped out without it.
    // Column 35 is outside the triangle on row 20 and keeps its Silver in both cases.
    EXPECT_NEAR(amount(0, 5), overprint ? 102 : 0, 1);
    EXPECT_NEAR(amount(0, 35), 102, 1);
    // The cyan of 0.6 is 153 of 255, stored inverted as 102, and has the same fate as Silver.
    EXPECT_EQ(canvas.At(5, 20), overprint ? "102 255 255 255" : "255 255 255 255");
  }
}

// In a knockout group the later element replaces the earlier one, over what lies below the group.
TEST(RenderPage, KnockoutGroupsReplace) {
  for (const bool isolated : {false, true}) {
    Canvas canvas;
    canvas.AddState("Half")->PutNumber("ca", 0.5);
    canvas.Add("XObject", "G",
               canvas.Group("1 0 0 rg 0 0 40 40 re f /Half gs 0 0 1 rg 0 0 20 40 re f", isolated, true));
    canvas.Draw("/G Do");
    // Half blue on white. If the red of the same group were still below, green would be 0 here and
    // not 127.
    EXPECT_EQ(canvas.At(10, 20), "127 127 255") << isolated;
    EXPECT_EQ(canvas.At(30, 20), kRed) << isolated;
  }
}

TEST(RenderPage, SoftMasksHideWhatTheirGroupLeavesDark) {
  const struct {
    const char *kind, *group, *outside;  // colours under the white half of the group, and beside the group
  } kCases[] = {{"Luminosity", "1 g 0 0 20 40 re f", "255 255 255"}, {"Alpha", "0 g 0 0 20 40 re f", "255 255 255"}};
  for (const auto& c : kCases) {
    Canvas canvas;
    SDF::Obj* mask = canvas.AddState("Masked")->PutDict("SMask");
    mask->PutName("S", c.kind);
    mask->Put("G", canvas.Group(c.group));
    // Two fills under one mask: column 2 is reached by the first one only and column 15 by the
    // second, so the mask has to work for both.
    canvas.Draw("/Masked gs 1 0 0 rg 0 0 10 40 re f 5 0 35 40 re f");
    EXPECT_EQ(canvas.At(2, 20), kRed) << c.kind;
    EXPECT_EQ(canvas.At(15, 20), kRed) << c.kind;
    EXPECT_EQ(canvas.At(30, 20), c.outside) << c.kind;
  }
}

// The letter is a square that fills most of the page.
TEST(RenderPage, TextIsPaintedOrClipsAsItsModeSays) {
  const struct {
    const char* mode;
    std::string inside, edge, outside;
  } kCases[] = {
      {"0", kRed, kRed, kWhite},     {"1", kWhite, kBlue, kWhite},  {"2", kRed, kBlue, kWhite},
      {"3", kWhite, kWhite, kWhite}, {"4", kGreen, kGreen, kWhite}, {"5", kGreen, kGreen, kWhite},
      {"7", kGreen, kGreen, kWhite},
  };
  for (const auto& c : kCases) {
    Canvas canvas;
    canvas.Add("Font", "F", canvas.Make("<< /Type /Font /Subtype /Type1 /BaseFont /ZapfDingbats >>"));
    // Modes 4 to 7 add the letters to the clip. The green box after the text then shows the clip's
    // shape, and covers whatever the text itself has painted there.
    const bool clips = *c.mode > '3';
    canvas.Draw(std::string("1 0 0 rg 0 0 1 RG 6 w BT /F 40 Tf ") + c.mode + " Tr 4 6 Td (n) Tj ET " +
                (clips ? "0 1 0 rg 0 0 40 40 re f" : ""));
    EXPECT_EQ(canvas.At(20, 20), c.inside) << c.mode;
    EXPECT_EQ(canvas.At(7, 20), c.edge) << c.mode;
    EXPECT_EQ(canvas.At(1, 1), c.outside) << c.mode;
  }
}

TEST(RenderPage, TextShowsWithoutItsBegin) {
  Canvas canvas;
  canvas.Add("Font", "F", canvas.Make("<< /Type /Font /Subtype /Type1 /BaseFont /ZapfDingbats >>"));
  // This leaves a size of 1 and a place outside the page behind. The next content has no BT to
  // start afresh, and must still not go on from there.
  canvas.Draw("BT /F 1 Tf 90 90 Td (n) Tj ET");  // a page before it
  canvas.Draw("1 0 0 rg /F 40 Tf 4 6 Td (n) Tj ET");
  EXPECT_EQ(canvas.At(20, 20), kRed);
}

// A text that begins within a text goes on with it, however often.
TEST(RenderPage, TextsDontNest) {
  Canvas canvas;
  canvas.Add("Font", "F", canvas.Make("<< /Type /Font /Subtype /Type1 /BaseFont /ZapfDingbats >>"));
  std::string begins;
  // So many that a level of the call stack for each would not do.
  for (int i = 0; i < 300000; ++i) begins += "BT ";
  canvas.Draw(begins + "1 0 0 rg /F 40 Tf 4 6 Td (n) Tj ET");
  EXPECT_EQ(canvas.At(20, 20), kRed);
}

// The glyph is content: a box over half of its width, in the colour of the text.
TEST(RenderPage, GlyphsMayBeContent) {
  Canvas canvas;
  SDF::Obj* font = canvas.Make(
      "<< /Type /Font /Subtype /Type3 /FontBBox [0 0 10 10] /FontMatrix [0.1 0 0 0.1 0 0] /FirstChar 97 /LastChar 97 "
      "/Widths [10] /Encoding << /Differences [97 /box] >> /CharProcs << >> >>");
  // After d1 the glyph takes the colour of the text, so its own green must not appear.
  font->FindObj("CharProcs")->Put("box", canvas.Stream("10 0 0 0 10 10 d1 0 1 0 rg 0 0 5 10 re f"));
  canvas.Add("Font", "F", font);
  // A glyph of 10 units is 20 pixels wide: 10 times 0.1 times 20. The box fills the left half, so
  // the two letters cover columns 0 to 10 and 20 to 30.
  canvas.Draw("1 0 0 rg BT /F 20 Tf 4 Tr (aa) Tj ET 0 0 1 rg 0 30 40 10 re f");  // such text never clips
  for (const int x : {5, 25}) EXPECT_EQ(canvas.At(x, 10), kRed) << x;
  for (const int x : {15, 35}) EXPECT_EQ(canvas.At(x, 10), kWhite) << x;
  EXPECT_EQ(canvas.At(20, 35), kBlue);
}

// Cells repeat after their step, even if that is no whole number of pixels.
TEST(RenderPage, PatternsKeepTheirStep) {
  Canvas canvas;
  canvas.Add(
      "Pattern", "P",
      canvas.MakeStream("/PatternType 1 /PaintType 2 /BBox [0 0 4.4 40] /XStep 4.4 /YStep 40", "0 0 2.2 40 re f"));
  canvas.Add("ColorSpace", "Lines", canvas.Make("[/Pattern /DeviceRGB]"));
  canvas.Draw("/Lines cs 1 0 0 /P scn 0 0 39 40 re f");
  int lines = 0;
  // A line is counted where a light pixel is followed by a dark one, judged by the blue byte. Nine
  // lines start at 0, 4.4 and so on up to 35.2; the first has no light pixel before it, which
  // leaves 8. A step rounded to 4 would give 9.
  for (int x = 1; x < 40; ++x) lines += canvas.target.Pixel(x, 20)[0] < 128 && canvas.target.Pixel(x - 1, 20)[0] >= 128;
  EXPECT_EQ(lines, 8);
}

// The open side of the path is the only one that leads to the right part of the page.
TEST(RenderPage, PatternsReachTheClosingSideOfTheirPath) {
  Canvas canvas;
  canvas.Add(
      "Pattern", "P",
      canvas.MakeStream("/PatternType 1/PaintType 1/TilingType 1/BBox[0 0 40 40]/XStep 40/YStep 40/Resources<<>>",
                        "1 0 0 rg 0 0 15 40 re f 0 1 0 rg 15 0 25 40 re f"));
  // On row 30 the path goes from 15 to about 22, and its right edge there is the closing side from
  // 35 60 back to 5 -10. The drawn sides alone stay left of 17.5 within the page, so an area
  // measured from them would miss column 20.
  canvas.Draw("/Pattern cs /P scn 5 -10 m 20 50 l 35 60 l f");
  EXPECT_EQ(canvas.At(20, 30), kGreen);
}

// A group that is mixed in inks needs a tile of its own, though it lies where the page does.
TEST(RenderPage, PatternsHaveTheColoursOfTheirGroup) {
  Canvas canvas;
  canvas.Add("Pattern", "P",
             canvas.MakeStream("/PatternType 1/PaintType 1/TilingType 1/BBox[0 0 4 4]/XStep 4/YStep 4"
                               "/Resources<<>>",
                               "1 0 0 rg 0 0 4 4 re f"));
  SDF::Obj* const group = canvas.Group("/Pattern cs /P scn 0 0 40 40 re f", true);
  group->FindObj("Group")->PutName("CS", "DeviceCMYK");
  canvas.Add("XObject", "G", group);
  Lumosa::SetColorManagement(CMS::e_lcms);  // without it groups have the colours of their page
  canvas.Draw("/G Do");
  const std::string alone = canvas.At(20, 20);
  // The page uses the pattern first, in its own colours. A tile kept from that must not be taken
  // for the group, which has to look as it did alone.
  canvas.Draw("/Pattern cs /P scn 0 0 40 40 re f /G Do");
  EXPECT_EQ(canvas.At(20, 20), alone);
  // The setting is global, so it is put back for the tests that follow.
  Lumosa::SetColorManagement(CMS::e_no_engine);
}

// A tile with more fonts than are kept
TEST(RenderPage, TextIsFilledWithPatternsOfText) {
  Canvas canvas;
  std::string content = "BT ";
  for (int i = 0; i < 40; ++i) {
    const std::string name = "F" + std::to_string(i);
    canvas.Add("Font", name.c_str(), canvas.Make("<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>"));
    content += "/" + name + " 4 Tf (i) Tj ";
  }
  SDF::Obj* const pattern =
      canvas.MakeStream("/PatternType 1/PaintType 1/TilingType 1/BBox[0 0 40 40]/XStep 40/YStep 40",
                        "0 1 0 rg 0 0 40 40 re f " + content + "ET");
  // The pattern shares the resources of the page, so its tile goes through all 40 fonts while the
  // page is showing text in F0, one of them.
  pattern->Put("Resources", canvas.resources);
  canvas.Add("Pattern", "P", pattern);
  for (const bool caching : {true, false}) {
    canvas.page.Options().caching = caching;
    canvas.Draw("/Pattern cs /P scn BT /F0 20 Tf (HHH) Tj ET");
    EXPECT_EQ(canvas.errors, "");
  }
}

// One pattern has too many cells, the other one patterns within patterns, each of which is seen several times.
TEST(RenderPage, PatternsThatWouldTakeForEverAreGivenUp) {
  const auto entries = [](int box, int step) {
    const std::string size = std::to_string(box), steps = std::to_string(step);
    return "/PatternType 1 /PaintType 1 /BBox [0 0 " + size + ' ' + size + "] /XStep " + steps + " /YStep " + steps;
  };
  Canvas canvas;
  // Cells of 2000000 with a step of 1 overlap so much that a single pixel lies in a huge number of
  // them.
  canvas.Add("Pattern", "Wide", canvas.MakeStream(entries(2000000, 1), "0 0 1 1 re f"));
  SDF::Obj* pattern = canvas.MakeStream(entries(13, 13), "0 0 5 5 re f");
  // Built from the inside out. A cell of 13 is seen up to four times along each side of the page,
  // and that multiplies with each of the 40 levels.
  for (int i = 0; i < 40; ++i) {
    SDF::Obj* const outer = canvas.MakeStream(entries(13, 13), "/Pattern cs /P scn 0 0 13 13 re f");
    outer->PutDict("Resources")->PutDict("Pattern")->Put("P", pattern);
    pattern = outer;
  }
  canvas.Add("Pattern", "Deep", pattern);
  canvas.Draw("/Pattern cs /Wide scn 0 0 40 40 re f /Deep scn 0 0 40 40 re f 1 0 0 rg 0 0 10 10 re f");
  // The message has to come first, but others may follow it.
  EXPECT_EQ(canvas.errors.find("Error: too many cells in pattern"), 0u);
  EXPECT_EQ(canvas.At(5, 5), kRed);
}

// Each level needs room on the stack, and threads may have small ones.
TEST(RenderPage, PatternsWithinPatternsEndSomewhere) {
  Canvas canvas;
  SDF::Obj* pattern = nullptr;
  for (int i = 0; i < 300; ++i) {
    SDF::Obj* const outer = canvas.MakeStream("/PatternType 1 /PaintType 1 /BBox [0 0 40 40] /XStep 40 /YStep 40",
                                              "/Pattern cs /P scn 0 0 40 40 re f");
    // The innermost pattern gets no resources, so its P leads nowhere; the limit on depth has to
    // be met before that.
    if (pattern) outer->PutDict("Resources")->PutDict("Pattern")->Put("P", pattern);
    pattern = outer;
  }
  canvas.Add("Pattern", "P", pattern);
  canvas.Draw("/Pattern cs /P scn 0 0 40 40 re f 1 0 0 rg 0 0 10 10 re f");
  EXPECT_EQ(canvas.errors, "Error: Content is nested too deeply");
  EXPECT_EQ(canvas.At(5, 5), kRed);
}

// Each form shows the next one twice: the innermost would be drawn 2^28 times.
TEST(RenderPage, FormsThatWouldTakeForEverAreGivenUp) {
  for (bool are_groups : {false, true}) {
    Canvas canvas;
    for (int i = 0; i < 28; ++i) {
      const std::string next = "/F" + std::to_string(i + 1) + " Do ";
      SDF::Obj* form = are_groups ? canvas.Group(next + next) : canvas.Form(next + next);
      canvas.Add("XObject", ("F" + std::to_string(i)).c_str(), form);
    }
    canvas.Add("XObject", "F28", canvas.Form("0 1 0 rg 0 0 10 10 re f"));
    canvas.Draw("/F0 Do 0 0 1 rg 20 20 10 10 re f");
    // Green shows that the innermost form was painted before the drawing was given up, and blue
    // that the page went on afterwards.
    EXPECT_EQ(canvas.At(5, 5), kGreen);
    EXPECT_EQ(canvas.At(25, 25), kBlue);
    EXPECT_NE(canvas.errors.find("nested too often"), std::string::npos);
  }
}

// Soft masks whose groups are painted under the next mask, twice
TEST(RenderPage, MasksThatWouldTakeForEverAreGivenUp) {
  Canvas canvas;
  for (int i = 0; i < 28; ++i) {
    const std::string next = "q /M" + std::to_string(i + 1) + " gs 0 0 40 40 re f Q ";
    SDF::Obj* mask = canvas.AddState(("M" + std::to_string(i)).c_str())->PutDict("SMask");
    mask->PutName("S", "Alpha");
    // Another place, so that the second one isn't known yet
    mask->Put("G", canvas.Group(next + "1 0 0 1 1 0 cm " + next));
  }
  // A state without a mask ends the chain.
  canvas.AddState("M28");
  canvas.Draw("q /M0 gs 1 0 0 rg 0 0 40 40 re f Q 0 0 1 rg 20 20 10 10 re f");
  EXPECT_EQ(canvas.At(25, 25), kBlue);
  EXPECT_NE(canvas.errors.find("nested too often"), std::string::npos);
}

// From red on the left to blue on the right
TEST(RenderPage, ShadingsOfAllTypesFillTheirAreaWithoutSeams) {
  const std::string kMesh =
      "/BitsPerCoordinate 8 /BitsPerComponent 8 /BitsPerFlag 8 /Decode [0 40 0 40 0 1] /ShadingType ";
  const struct {
    // The data has zero bytes in it, so each string is given its length; otherwise it would end at
    // the first of them.
    std::string entries, data;
  } kCases[] = {
      {"/ShadingType 2 /Coords [1 0 39 0] /Extend [true true]", ""},
      {"/ShadingType 3 /Coords [-10000 20 10001 -10000 20 10039] /Extend [true true]", ""},
      {kMesh + "4",
       {"\0\0\0\0"
        "\0\0\xFF\0"
        "\0\xFF\0\xFF"
        "\1\xFF\xFF\xFF",
        16}},
      {kMesh + "5 /VerticesPerRow 2",
       {"\0\0\0"
        "\0\xFF\0"
        "\xFF\0\xFF"
        "\xFF\xFF\xFF",
        12}},
      {kMesh + "6",
       {"\0"
        "\0\0\0\x55\0\xAA\0\xFF"
        "\x55\xFF\xAA\xFF\xFF\xFF"
        "\xFF\xAA\xFF\x55\xFF\0"
        "\xAA\0\x55\0"
        "\0\0\xFF\xFF",
        29}},
  };
  for (const auto& c : kCases) {
    Canvas canvas;
    const std::string colors =
        "/ColorSpace /DeviceRGB /Function << /FunctionType 2 /N 1 /Domain [0 1] /C0 [1 0 0] /C1 [0 0 1] >>";
    canvas.Add("Shading", "S", canvas.MakeStream(colors + c.entries, c.data));
    canvas.Draw("/S sh");
    EXPECT_EQ(canvas.errors, "") << c.entries;
    for (int y = 0; y < Canvas::kSize; ++y) {
      for (int x = 0; x < Canvas::kSize; ++x) {
        const uint8_t* const p = canvas.target.Pixel(x, y);
        // Neither red nor blue has any green, but the white page has 255. A pixel that is left
        // out, or a seam that lets the page through, therefore fails here.
        ASSERT_EQ(p[1], 0) << c.entries << x << ' ' << y;
        // Blue grows with the column: the middle of column 20 is at 20.5, which makes about 131.
        // The tolerance leaves room for shadings that run from 1 to 39 instead of 0 to 40.
        ASSERT_NEAR(p[0], 255 * (x + 0.5) / 40, 12) << c.entries << x << ' ' << y;
      }
    }
  }
}

// One number can't be the red, green and blue of a mesh.
TEST(RenderPage, MeshesWhoseFunctionLacksComponentsAreRefused) {
  Canvas canvas;
  canvas.Add("Shading", "S",
             canvas.MakeStream("/ShadingType 4 /ColorSpace /DeviceRGB /BitsPerCoordinate 8 /BitsPerComponent 8 "
                               "/BitsPerFlag 8 /Decode [0 40 0 40 0 1] "
                               "/Function << /FunctionType 2 /N 1 /Domain [0 1] /C0 [1] /C1 [0] >>",
                               {"\0\0\0\0\0\xFF\0\0\0\0\xFF\0", 12}));
  canvas.Draw("/S sh");
  // Nothing but this one message is expected, so the shading is refused as a whole and not once
  // for each triangle.
  EXPECT_EQ(canvas.errors, "Error: Bad Function entry in Type 4 shading");
}

TEST(RenderPage, AnErrorCostsOneElement) {
  Canvas canvas;
  // The form shows itself, which is passed over without a message, and then a name that doesn't
  // exist, which gives the only one. The blue box after both must still be painted.
  SDF::Obj* self = canvas.Form("0 1 0 rg 0 0 10 10 re f /Self Do /Missing Do 0 0 1 rg 10 0 10 10 re f");
  canvas.Add("XObject", "Self", self);
  canvas.Draw("/Self Do 1 0 0 rg 20 0 10 10 re f");
  EXPECT_EQ(canvas.At(5, 5), kGreen);
  EXPECT_EQ(canvas.At(15, 5), kBlue);
  EXPECT_EQ(canvas.At(25, 5), kRed);
  EXPECT_EQ(canvas.errors, "Error: Missing resource");
}

// Cancelled at any element, within clips, forms and groups, a page leaves nothing behind for the next one.
TEST(RenderPage, CancelledPagesLeaveNoTrace) {
  const std::string content =
      "q 0 0 m 9 3 l 5 9 l h W n /Half gs 1 0 0 rg 0 0 40 40 re f /G Do Q 0 0 1 rg 0 0 40 40 re f";
  // Declared before the canvas so that it outlives the page, which keeps a pointer to it.
  std::atomic<bool> cancel = false;
  Canvas canvas;
  canvas.AddState("Half")->PutNumber("ca", 0.5);
  canvas.Add("XObject", "G", canvas.Group("5 5 m 30 8 l 9 20 l h W n 0 1 0 rg 0 0 40 40 re f", true, true));
  canvas.page.SetCancel(&cancel);
  for (int stop = 0; stop < 8; ++stop) {
    {
      // Each round has a reader of its own, which is gone before the next page is drawn.
      ElementReaderImpl reader;
      const IPDFElementReader::Scope scope = reader.ScopedBegin(*canvas.Stream(content), canvas.resources);
      ASSERT_TRUE(canvas.page.Begin(canvas.target, reader, {}, {0, 0, 40, 40}));
      // Stops after 0 to 7 elements, so that the cancel comes at a different depth of clips and
      // groups in each round.
      for (int i = 0; i < stop; ++i) canvas.page.RenderNext();
      cancel = true;
      EXPECT_FALSE(canvas.page.RenderNext());
      cancel = false;
    }
    canvas.Draw("1 0 0 rg 0 0 40 40 re f");
    // This pixel is outside both triangles and would stay as it was if a clip were left over; a
    // leftover alpha of one half would mix the red with the colour below.
    EXPECT_EQ(canvas.At(35, 35), kRed) << stop;
  }
}

}  // namespace
}  // namespace qox::PDF
