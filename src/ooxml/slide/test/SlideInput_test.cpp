/*
 * Checks how slides become pages: what they inherit from layout and master, which of them yield
 * pages, and how clicks, columns, warped text and notes come out. Each test fills a SlideFile with
 * small pieces of XML, sets options where it needs them, and then reads the whole presentation at
 * once. Most compare the text that Describe makes of a page; the others look into the figures,
 * boxes and comments themselves. Layout and master are set even where they are empty, since every
 * slide hangs on them.
 */
#include "ooxml/slide/test/SlideFile.h"

namespace qox::Slides {
namespace {

// A page without texts gives an empty string, so the count of strings is still that of the pages.
std::vector<std::string> DescribePages(SlideFile& file) {
  std::vector<std::string> pages;
  for (const auto& page : file.Read()) pages.push_back(Describe(*page));
  return pages;
}

// Sizes are stated in hundredths of a point: 44 becomes sz='4400'. The color is a name of the
// scheme, so it shows which color map was used.
std::string MakeStyle(int size, const std::string& color) {
  return "<a:lvl1pPr><a:defRPr sz='" + std::to_string(size * 100) + "'><a:solidFill><a:schemeClr val='" + color +
         "'/></a:solidFill></a:defRPr></a:lvl1pPr>";
}

TEST(SlideInput, PlaceholdersTakeWhatTheyLackFromLayoutAndMaster) {
  SlideFile file;
  file.properties = "<p:defaultTextStyle>" + MakeStyle(7, "accent2") + "</p:defaultTextStyle>";
  // The map turns accent1 into accent6, so body text in 70AD47 proves that the master's map was
  // applied.
  file.master = MakeTree(MakeShape("<p:ph type='title'/>", "never seen", MakePlace(10, 20, 300, 40)) +
                         MakeShape("<p:ph type='body' idx='1'/>", "never seen", MakePlace(10, 80, 300, 200))) +
                "<p:clrMap bg1='lt1' tx1='dk1' accent1='accent6'/><p:txStyles><p:titleStyle>" + MakeStyle(44, "tx1") +
                "</p:titleStyle><p:bodyStyle>" + MakeStyle(30, "accent1") + "</p:bodyStyle></p:txStyles>";
  // The centered title states a style but no place, the body a place but no style, so each has to
  // get the other from the master.
  file.layout = MakeTree(MakeShape("<p:ph type='ctrTitle'/>", "never seen", "", MakeStyle(50, "bg1")) +
                         MakeShape("<p:ph type='body' idx='12'/>", "never seen", MakePlace(400, 80, 90, 90)));
  // The title takes its place 10,20 from the master and 50 points in white from the layout. Number
  // 12 finds the layout's body at 400,80; number 99 has no match there and finds it by its type.
  // Both take 30 points from the master's body style. What a shape states itself wins. The date
  // finds no pattern with a place and is left out, and the plain shape gets the presentation's
  // default of 7 points in accent2.
  file.Add(MakeTree(MakeShape("<p:ph type='title'/>", "title") + MakeShape("<p:ph idx='12'/>", "by its number") +
                    MakeShape("<p:ph type='body' idx='99'/>", "by its kind") +
                    MakeShape("<p:ph type='title'/>", "own", MakePlace(1, 2, 30, 4), MakeStyle(9, "tx1")) +
                    MakeShape("<p:ph type='dt'/>", "without a place") +
                    MakeShape("", "plain", MakePlace(5, 6, 70, 80))));
  EXPECT_EQ(DescribePages(file),
            std::vector<std::string>{"title 10,20 50 FFFFFF; by its number 400,80 30 70AD47; by its kind 400,80 30 "
                                     "70AD47; own 1,2 9 000000; plain 5,6 7 ED7D31"});
}

TEST(SlideInput, SlidesThatCantBeReadAreEmptyPages) {
  SlideFile file;
  file.layout = file.master = MakeTree("");
  const std::string shape = MakeShape("", "seen", MakePlace(0, 0, 50, 50));
  file.Add(MakeTree(shape));
  file.Add("");
  // The data is replaced after the slide was listed, so the part is there but its XML breaks off
  // within a tag.
  file.Add(MakeTree(shape)).SetData(ByteSpan({'<', 'p'}));
  file.Add(MakeTree(shape), "show='0'");
  file.AddMissing();
  file.Add(MakeTree(shape));
  // Six entries give five pages: the hidden slide gives none, while the empty, the damaged and the
  // missing one each keep an empty page, so later slides keep their order.
  EXPECT_EQ(DescribePages(file), (std::vector<std::string>{"seen 0,0 18 000000", "", "", "", "seen 0,0 18 000000"}));
  EXPECT_EQ(file.info.warnings.size(), 3u);
}

TEST(SlideInput, ShapesOfMasterAndLayoutLieBelow) {
  SlideFile file;
  // All shapes have the same place, so only the order tells which lies lower.
  const auto make = [](const std::string& text) { return MakeTree(MakeShape("", text, MakePlace(0, 0, 9, 9))); };
  file.master = make("master"), file.layout = make("layout");
  file.Add(make("slide"));
  file.Add(make("alone"), "showMasterSp='0'");
  const std::string look = " 0,0 18 000000";
  // The slide that turns off the master's shapes loses those of the layout too.
  EXPECT_EQ(DescribePages(file),
            (std::vector<std::string>{"master" + look + "; layout" + look + "; slide" + look, "alone" + look}));
}

// The nearest background that paints anything counts, in the colours of the slide.
TEST(SlideInput, BackgroundsGiveWay) {
  // The shape tree is empty, so any fill found on the page is that of a background.
  const auto make = [](const std::string& fill) {
    return "<p:cSld><p:bg><p:bgPr>" + fill + "</p:bgPr></p:bg><p:spTree/></p:cSld>";
  };
  const std::string nothing = make("<a:noFill/>");
  SlideFile file;
  file.master = make("<a:solidFill><a:srgbClr val='111111'/></a:solidFill>") + "<p:clrMap bg2='accent1'/>";
  file.layout = make("<a:solidFill><a:schemeClr val='bg2'/></a:solidFill>");
  file.Add(nothing);
  // The override belongs to the slide, yet it must change how the layout's bg2 is read: accent2,
  // ED7D31, instead of the master's accent1, 4472C4.
  file.Add(nothing + "<p:clrMapOvr><a:overrideClrMapping bg2='accent2'/></p:clrMapOvr>");
  file.Add(make("<a:solidFill><a:srgbClr val='222222'/></a:solidFill>"));
  std::vector<uint32_t> colors;
  // All fills of all pages are gathered, so exactly three of them also proves that backgrounds
  // aren't painted over each other. The master's 111111 must not appear.
  for (const auto& page : file.Read())
    for (const auto* one = Layout::AsNode(page->GetBody().First())->First(); one; one = one->Next())
      for (const auto& shape : Layout::As<Layout::Figure>(one)->shapes) colors.push_back(shape->fill);
  EXPECT_EQ(colors, (std::vector<uint32_t>{0xFF4472C4, 0xFFED7D31, 0xFF222222}));
}

TEST(SlideInput, ClicksShowAndHideShapes) {
  // One click that sets the visibility of the shape with this id.
  const auto click = [](const std::string& id, const std::string& state) {
    return "<p:par><p:cTn nodeType='clickEffect'><p:childTnLst><p:set><p:cBhvr><p:cTn/><p:tgtEl><p:spTgt spid='" + id +
           "'/></p:tgtEl><p:attrNameLst><p:attrName>style.visibility</p:attrName></p:attrNameLst></p:cBhvr><p:to>"
           "<p:strVal val='" +
           state + "'/></p:to></p:set></p:childTnLst></p:cTn></p:par>";
  };
  SlideFile file;
  file.options.shows_animations = true;
  file.layout = file.master = MakeTree("");
  const std::string place = MakePlace(0, 0, 9, 9);  // the id of a shape is the length of its text
  file.Add(MakeTree(MakeShape("", "a", place) + MakeShape("", "bb", place)) + "<p:timing><p:tnLst>" +
           click("1", "hidden") + click("2", "visible") + click("1", "visible") + "</p:tnLst></p:timing>");
  file.Add(MakeTree(MakeShape("", "a", place)));
  const std::string a = "a 0,0 18 000000", b = "bb 0,0 18 000000";
  // The first slide gives a page for its start and one for each of three clicks. "bb" is missing
  // at the start because its first effect shows it. Then "a" goes, "bb" comes, and "a" returns
  // below "bb", as the order of the shapes has it. The second slide has no clicks and gives one
  // page.
  EXPECT_EQ(DescribePages(file), (std::vector<std::string>{a, "", b, a + "; " + b, a}));
}

TEST(SlideInput, TextsHaveColumnsOrFillTheirShapes) {
  SlideFile file;
  file.layout = file.master = MakeTree("");
  // `room` goes on from inside the opened a:bodyPr tag, so it must close the element itself.
  const auto add = [&](const std::string& room) {
    std::string shape = MakeShape("", "text", MakePlace(0, 0, 300, 50));
    const std::string plain = "<a:bodyPr/>";
    file.Add(MakeTree(shape.replace(shape.find(plain), plain.size(), "<a:bodyPr" + room)));
  };
  // Without insets at the sides, the columns and their gap alone decide where the second one
  // begins.
  add(" numCol='2' spcCol='127000' lIns='0' rIns='0'/>");
  add("><a:prstTxWarp prst='textPlain'/></a:bodyPr>");
  std::vector<const Layout::Figure*> figures;
  // The pages must be kept, since the figures below are plain pointers into them.
  const auto pages = file.Read();
  for (const auto& page : pages)
    figures.push_back(Layout::As<Layout::Figure>(Layout::AsNode(page->GetBody().First())->Last()));
  const auto *first = Layout::As<Layout::Box>(figures[0]->First()), *second = Layout::As<Layout::Box>(first->Next());
  ASSERT_NE(second, nullptr);
  // The gap of 127000 EMU is 10 points, or 400 units of the layout.
  EXPECT_EQ(second->indent, first->width + 400);
  EXPECT_EQ(second->link.text, first->link.text) << "the second one goes on with the text";
  ASSERT_NE(figures[1]->letters, nullptr);
  EXPECT_EQ(figures[1]->letters->text, "text");
  // Warped text is drawn as letters of the figure and must not stand in it a second time as
  // content.
  EXPECT_EQ(figures[1]->First(), nullptr);
}

TEST(SlideInput, NotesAreCommentsWithoutTheNumberOfTheirPage) {
  SlideFile file;
  file.options.shows_notes = true;
  file.layout = file.master = MakeTree("");
  opc::Part& slide = file.Add(MakeTree(""));
  file.AddRelated(slide, "notesSlide", "notes",
                  MakeTree(MakeShape("<p:ph type='body'/>", "say this") + MakeShape("<p:ph type='sldNum'/>", "1")));
  // These notes hold nothing but the page number, so they must not make a comment.
  file.AddRelated(file.Add(MakeTree("")), "notesSlide", "notes", MakeTree(MakeShape("<p:ph type='sldNum'/>", "2")));
  const auto pages = file.Read();
  ASSERT_EQ(pages.size(), 2u);
  // Checked before the first comment is taken, which would not exist in an empty map.
  ASSERT_EQ(pages[0]->comments.size(), 1u);
  EXPECT_EQ(pages[0]->comments.begin()->second.text, "say this");
  EXPECT_TRUE(pages[1]->comments.empty());
}

}  // namespace
}  // namespace qox::Slides
