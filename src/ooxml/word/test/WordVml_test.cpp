/*
 * Checks what VML shapes become in the layout: canvases, figures, boxes and their properties.
 * Shape and Pict build the markup, WordFile reads it as a small document, and the tests walk the
 * tree that comes out. Draw sums up the outlines as text in whole points, which the tests of
 * paths, arcs, groups and shape types compare. The others look into the tree itself, for
 * gradients, wrapping, insets, chained text, links, list pictures and letters. Lengths in the tree
 * count 40 to a point, so 100pt is 4000.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "layout/elements/boxes/Box.h"
#include "layout/elements/boxes/FloatingBox.h"
#include "layout/elements/insets/Canvas.h"
#include "ooxml/word/test/WordFile.h"

namespace qox::OOXML {
namespace {

std::string Pict(const std::string& shapes) {
  return "<w:pict xmlns:v='urn:schemas-microsoft-com:vml' xmlns:o='urn:schemas-microsoft-com:office:office'>" + shapes +
         "</w:pict>";
}

std::string Shape(const std::string& name, const std::string& style, const std::string& attributes = "",
                  const std::string& content = "") {
  return "<v:" + name + " style='" + style + "' " + attributes + ">" + content + "</v:" + name + ">";
}

// The places that the shapes of a paragraph go through, in points from the corner of their canvas
std::string Draw(const std::string& shapes) {
  const auto document = WordFile(Paragraph("<w:r>" + Pict(shapes) + "</w:r>")).Read();
  std::string places;
  const auto* paragraph = Layout::AsNode(document->GetBody().First());
  for (const Layout::Element* element = paragraph->First(); element;
       element = Layout::NextInTree(*element, *paragraph)) {
    const auto* figure = Layout::As<Layout::Figure>(element);
    if (!figure) continue;
    for (const auto& shape : figure->shapes)
      for (const Layout::Vec point : shape->points) {
        // Mult overwrites both numbers, so it gets copies and the shape stays as it is. Rounding
        // to whole points hides small differences: 10.5 path units at ten to a point show as 1.
        double x = point.x, y = point.y;
        figure->matrix.Mult(&x, &y);
        places += std::to_string(std::lround(x / 40)) + "," + std::to_string(std::lround(y / 40)) + " ";
      }
    places += "; ";
  }
  return places;
}

TEST(WordVml, PathsAndFormulas) {
  // With an adj of 200 the formulas give @0 = 200, @1 = 1000 + 0 - 200 = 800 and @2 = 200 * -1.5 /
  // -3 = 100. @3 builds on a formula that isn't there and gives 0, as does @77 in a path.
  const auto draw = [](const std::string& path, const std::string& adjustments = "") {
    return Draw(Shape("shape", "width:100pt;height:50pt",
                      "coordsize='1000,500' adj='" + adjustments + "' path='" + path + "'",
                      "<v:formulas><v:f eqn='val #0'/><v:f eqn='sum width 0 @0'/><v:f eqn='prod @0 -1.5 -3'/>"
                      "<v:f eqn='sum @9'/></v:formulas>"));
  };
  // Ten path units make a point, 1000 over 100pt. Numbers left out are 0, so "m,100" starts at
  // 0,10. A minus begins a new number: "20-30" is 20 and -30, and the y missing behind it is 0. r
  // counts from the point before: from 100,100 the steps 100,0 and 0,100 lead to 200,100 and
  // 200,200.
  const std::tuple<const char*, const char*> kCases[] = {{"m0,0l1000,500xe", "0,0 100,50 ; "},
                                                         {"m,100l100,,200,300e", "0,10 10,0 20,30 ; "},
                                                         {"m10.5 20-30l1e", "1,2 -3,0 0,0 ; "},
                                                         {"m100,100r100,,,100xe", "10,10 20,10 20,20 ; "},
                                                         {"m0,0l@0,@2,@1,@3,@77,0e", "0,0 20,10 80,0 0,0 ; "},
                                                         {"M5,5l100,0nfem0,0l200,200nse", "0,0 20,20 0,0 10,0 ; "},
                                                         {"m0,0ha5,5l100,0xe", "0,0 10,0 ; "}};
  // Unknown letters such as M and ha are passed over with their numbers, so "M5,5l100,0" starts at
  // 0,0 and not at 5,5. In that path the part without a fill comes out behind the one without a
  // stroke.
  for (const auto& [path, places] : kCases) EXPECT_EQ(draw(path, "200"), places) << path;
  // Nothing stands before the comma, so the first value is 0 and the 5 is the second, which no
  // formula uses.
  EXPECT_EQ(draw("m0,0l@0,0e", ",5"), "0,0 0,0 ; ");
}

// An arc of a type, from the left end of its ellipse to the upper one: against the clock it takes the long way.
TEST(WordVml, ArcsTakeTheirWay) {
  const auto count_curves = [](const std::string& path) {
    // Each point brings one comma. A chain of n curves has 1 + 3n points, and the whole-number
    // division drops the start: 10 points give 3 curves. Each curve covers a quarter of the
    // ellipse.
    const std::string places = Draw(Shape("shape", "width:100pt;height:50pt", "coordsize='10,10' path='" + path + "'"));
    return std::ranges::count(places, ',') / 3;
  };
  EXPECT_EQ(count_curves("wr0,0,10,10,0,5,5,0e"), 1);
  EXPECT_EQ(count_curves("ar0,0,10,10,0,5,5,0e"), 3);
  // The sweep is 360 * 65536, a full turn in 65536ths of a degree, so it takes four quarters.
  EXPECT_EQ(count_curves("al5,5,5,5,0,23592960xe"), 4);
  EXPECT_EQ(count_curves("m5,0qx10,5,5,10,0,5,5,0xe"), 4);
}

// A gradient with a focus between its ends goes there and back.
TEST(WordVml, GradientsTurnBack) {
  // Stops run from fillcolor to color2, or through colors where that is given. A focus of 25%
  // turns at 100 - 25 = 75: the stops are squeezed into 0 to 75 and come back mirrored up to 100,
  // so the last color stands twice at the turn. A negative focus begins at the other end: -50% has
  // yellow outside and red at 50.
  const std::tuple<const char*, const char*> kCases[] = {
      {"", "0:ff0000 100:ffff00 "},
      {"focus='100%'", "0:ff0000 100:ffff00 "},
      {"focus='25%'", "0:ff0000 75:ffff00 75:ffff00 100:ff0000 "},
      {"focus='-50%'", "0:ffff00 50:ff0000 50:ff0000 100:ffff00 "},
      {"colors='0 red;.5 white;1 blue'", "0:ff0000 50:ffffff 100:0000ff "},
      {"colors='0 red;.5 white;1 blue' focus='50%'", "0:ff0000 25:ffffff 50:0000ff 50:0000ff 75:ffffff 100:ff0000 "}};
  for (const auto& [attributes, stops] : kCases) {
    const std::string fill = std::string("<v:fill type='gradient' color2='yellow' ") + attributes + "/>";
    const auto document =
        WordFile(Paragraph("<w:r>" + Pict(Shape("rect", "width:9pt;height:9pt", "fillcolor='red'", fill)) + "</w:r>"))
            .Read();
    const auto* canvas = Layout::AsNode(Layout::AsNode(document->GetBody().First())->First());
    std::string found;
    for (const auto& [place, color] : Layout::As<Layout::Figure>(canvas->First())->shapes[0]->fill_gradient->stops) {
      char text[40];
      // The top byte of a color is its opacity, which the mask keeps out of the comparison.
      std::snprintf(text, sizeof text, "%g:%06x ", place * 100, color & 0xFFFFFF);
      found += text;
    }
    EXPECT_EQ(found, stops) << attributes;
  }
}

TEST(WordVml, GroupsDissolve) {
  const std::string square = Draw(Shape("rect", "width:20pt;height:20pt"));
  EXPECT_EQ(square, "0,0 20,0 20,20 0,20 ; ");
  const std::string turned = Draw(Shape("rect", "width:20pt;height:20pt;rotation:90"));
  EXPECT_EQ(turned, "20,0 20,20 0,20 0,0 ; ");

  const auto group = [](const std::string& style, const std::string& content) {
    return Shape("group", style, "coordorigin='-100,50' coordsize='200,400'", content);
  };
  // The group counts from -100 to 100 across and from 50 to 450 down, so a child with this style
  // fills it exactly.
  const std::string whole = "left:-100;top:50;width:200;height:400";
  std::string inner = Shape("rect", whole);
  // Each round wraps the content in one more group that fills its parent, which may change
  // nothing. 5898240fd is 90 * 65536, so the turned group must match the rectangle turned by 90
  // degrees.
  for (int levels = 1; levels <= 6; ++levels) {
    EXPECT_EQ(Draw(group("width:20pt;height:20pt", inner)), square) << levels;
    EXPECT_EQ(Draw(group("width:20pt;height:20pt;rotation:5898240fd", inner)), turned) << levels;
    inner = group(whole, inner);
  }
  // Two mirrorings cancel each other, and even the order of the points is that of the plain
  // square.
  EXPECT_EQ(Draw(group("width:20pt;height:20pt;flip:x", group(whole + ";flip:x", Shape("rect", whole)))), square);
  EXPECT_EQ(Draw(group("width:20pt;height:20pt", Shape("line", "", "from='-100,50' to='100,450'"))), "0,0 20,20 ; ");
  // It is turned first and mirrored then.
  EXPECT_EQ(Draw(Shape("line", "width:20pt;height:20pt;rotation:90;flip:x")), "0,0 20,20 ; ");
}

TEST(WordVml, ShapesShareNothingButTheirType) {
  const std::string type =
      "<v:shapetype id='t' coordsize='100,100' adj='10' path='m@0,0l100,100e'><v:formulas><v:f eqn='val #0'/>"
      "</v:formulas></v:shapetype><v:shapetype id='t' path='m0,0e'/>";
  const std::string size = "width:100pt;height:100pt";
  // Of two types with the same id the first counts, and shapes that share an id don't mix. An adj
  // of 10 on a coordsize of 100 starts the line at 10,0 in a shape of 100pt and at 1,0 in one of
  // 10pt. The 50 of the second shape doesn't reach the third.
  EXPECT_EQ(Draw(type + Shape("shape", size, "id='a' type='#t'") + Shape("shape", size, "id='a' type='#t' adj='50'") +
                 Shape("shape", "width:10pt;height:10pt", "id='a' type='#t'")),
            "10,0 100,100 ; 50,0 100,100 ; 1,0 10,10 ; ");
}

TEST(WordVml, TextComesAsCloseAsTheOutlineAllows) {
  const auto read = [](const std::string& style, const std::string& corners, const std::string& wrap) {
    const std::string shape =
        Shape("rect", "position:absolute;width:100pt;height:50pt;" + style, "wrapcoords='" + corners + "'",
              "<w10:wrap xmlns:w10='urn:schemas-microsoft-com:office:word' type='" + wrap + "'/>");
    const auto document = WordFile(Paragraph("<w:r>" + Pict(shape) + "</w:r>")).Read();
    return Layout::As<Layout::FloatingBox>(Layout::AsNode(document->GetBody().First())->First())->outline;
  };
  // Corners count in 21600ths of the shape: 21600 across 100pt is 4000, and 10800 down 50pt is
  // 1000. The 5 that ends the second list has no partner and is dropped.
  const std::vector<Layout::Vec> triangle{{0, 0}, {4000, 1000}, {0, 2000}};
  EXPECT_EQ(read("", "0 0 21600 10800 0 21600", "tight"), triangle);
  EXPECT_EQ(read("", "0,0,21600,10800,0,21600,5", "through"), triangle);
  // The outline turns with its shape into a box 2000 wide and 4000 high. A corner x,y goes to 2000
  // - y,x, so 4000,1000 becomes 1000,4000.
  EXPECT_EQ(read("rotation:90", "0 0 21600 10800 0 21600", "tight"),
            (std::vector<Layout::Vec>{{2000, 0}, {1000, 4000}, {0, 0}}));
  // Square wrapping leaves the corners unused, and tight wrapping without corners has no outline
  // either.
  EXPECT_TRUE(read("", "0 0 21600 10800 0 21600", "square").empty());
  EXPECT_TRUE(read("", "", "tight").empty());
}

TEST(WordVml, TurnedTextKeepsItsDistanceFromTheSameEdges) {
  const std::string shape = Shape("rect", "width:100pt;height:50pt", "",
                                  "<v:textbox inset='1pt,2pt,3pt,4pt' style='layout-flow:vertical'><w:txbxContent>" +
                                      Paragraph(MakeRun("a")) + "</w:txbxContent></v:textbox>");
  const auto document = WordFile(Paragraph("<w:r>" + Pict(shape) + "</w:r>")).Read();
  const Layout::Box* box = nullptr;
  for (const Layout::Element* at = document.get(); at && !box; at = Layout::NextInTree(*at, *document))
    box = Layout::As<Layout::Box>(at);
  ASSERT_TRUE(box);
  // The insets are those of the shape's left, top, right and bottom: 40, 80, 120 and 160 units.
  // The padding is that of the turned text, whose left side lies at the shape's top and whose
  // bottom lies at the shape's left.
  EXPECT_EQ(box->padding, (Layout::Sides<Layout::Unit>{{80, 120, 160, 40}})) << "its lines begin on top";
}

// Word names the box itself where there is no next one.
TEST(WordVml, TextGoesOnInTheNextBox) {
  std::string shapes;
  // The chain is a, b, "a c". An id may hold a blank, and a box outside the chain may stand
  // between its members.
  for (const auto& [id, next] : {std::pair("a", "#b"), std::pair("alone", "#alone"), std::pair("b", "#a c"),
                                 std::pair("a c", "#a c"), std::pair("lost", "#nowhere")})
    shapes += Shape("rect", "position:absolute", std::string("id='") + id + "'",
                    std::string("<v:textbox style='mso-next-textbox:") + next + "'><w:txbxContent/></v:textbox>");
  const auto document = WordFile(Paragraph("<w:r>" + Pict(shapes) + "</w:r>")).Read();
  std::vector<Layout::TextLink> links;
  const auto* paragraph = Layout::AsNode(document->GetBody().First());
  for (const Layout::Element* box = paragraph->First(); box; box = box->Next())
    links.push_back(Layout::As<Layout::Box>(Layout::AsNode(box)->First())->link);
  ASSERT_EQ(links.size(), 5u);
  EXPECT_TRUE(links[0].text && links[2].text == links[0].text && links[3].text == links[0].text);
  EXPECT_EQ(std::tuple(links[0].part, links[2].part, links[3].part), std::tuple(0u, 1u, 2u));
  // A text of 0 means no chain. That holds for a box that names just itself and for one whose next
  // box doesn't exist.
  EXPECT_EQ(links[1].text + links[4].text, 0u);
}

TEST(WordVml, ShapesLeadWhereTheTextAroundThemDoes) {
  // A shape without an href takes the link around it, written with @ before the anchor. Its own
  // href wins over that.
  for (const auto& [own, link] : {std::pair{"", "@m"}, {"href='http://x/'", "http://x/"}}) {
    const auto document =
        WordFile(Paragraph("<w:hyperlink w:anchor='m'><w:r>" + Pict(Shape("rect", "width:20pt;height:10pt", own)) +
                           "</w:r></w:hyperlink>"))
            .Read();
    const auto* canvas = Layout::As<Layout::Canvas>(Layout::AsNode(document->GetBody().First())->First());
    ASSERT_TRUE(canvas);
    EXPECT_EQ(canvas->link, link);
  }
}

TEST(WordVml, PicturesMarkItems) {
  const auto document =
      WordFile(Paragraph(MakeRun("a"), "<w:numPr><w:numId w:val='1'/></w:numPr>"))
          .AddRaw("numbering",
                  "<w:numbering " + kWord + "><w:numPicBullet w:numPicBulletId='7'>" +
                      Pict(Shape("shape", "width:20pt;height:10pt", "", "<v:imagedata r:id='rId1'/>")) +
                      "</w:numPicBullet><w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'><w:lvlText w:val='-'/>"
                      "<w:lvlPicBulletId w:val='7'/></w:lvl><w:lvl w:ilvl='1'><w:lvlPicBulletId w:val='8'/></w:lvl>"
                      "</w:abstractNum><w:num w:numId='1'><w:abstractNumId w:val='0'/></w:num></w:numbering>",
                  "image", "p")
          .Read();
  const auto& item = Layout::As<Layout::Paragraph>(document->GetBody().First())->item;
  // Level 0 names picture 7, which is defined, and its 20pt by 10pt become 800 by 400. Level 1
  // names 8, which isn't, and goes without a picture.
  ASSERT_TRUE(item && item->style->GetLevel(0).picture);
  EXPECT_EQ(item->style->GetLevel(0).picture->area, (Layout::Area{0, 0, 800, 400}));
  EXPECT_FALSE(item->style->GetLevel(1).picture);
}

TEST(WordVml, LettersFillTheirShape) {
  const auto document = WordFile(Paragraph("<w:r>" +
                                           Pict(Shape("shape", "position:absolute;width:100pt;height:20pt;z-index:-5",
                                                      "fillcolor='silver' stroked='f'",
                                                      "<v:fill opacity='.5'/><v:textpath style='font-family:\"Times\"' "
                                                      "string='Draft'/>")) +
                                           "</w:r>"))
                            .Read();
  const auto& floating = *Layout::As<Layout::FloatingBox>(Layout::AsNode(document->GetBody().First())->First());
  // This comes from the negative z-index.
  EXPECT_TRUE(floating.is_behind_text);
  const auto& figure = *Layout::As<Layout::Figure>(Layout::AsNode(floating.First())->First());
  ASSERT_TRUE(figure.letters);
  EXPECT_EQ(figure.letters->text, "Draft");
  EXPECT_EQ(figure.letters->format.font, "Times");
  // Silver is C0C0C0, and the opacity of .5 becomes 0x80 in the top byte.
  EXPECT_EQ(figure.letters->format.color, 0x80C0C0C0);
}

}  // namespace
}  // namespace qox::OOXML
