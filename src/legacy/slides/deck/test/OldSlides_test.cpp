/*
 * Checks the conversion from end to end: a small deck is built in memory, converted, and the trees
 * of its slides are read back. Texts are compared as short strings that Show makes of runs, fields
 * and links; places, fills, tables and sizes are read from single attributes. The last test
 * damages and cuts files to see that errors stay within bounds. Asking a part for its content is
 * what makes its page, so errors may come at that point and not during the conversion.
 */
#include "legacy/slides/deck/OldSlides.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/schema/Schema.h"
#include "io/schema/office/a.h"
#include "io/schema/office/p.h"
#include "legacy/slides/deck/test/MadeDeck.h"

namespace qox::Legacy {
namespace {

namespace a = XML::a;
using XML::Node;

Data MakeHeader(uint32_t type) { return MakeAtom(SlideRecord::text_header, Join(type)); }
Data MakeBytes(const char* text) { return MakeAtom(SlideRecord::text_bytes, MakeText(text)); }
// Goes by the length of the string and not by a terminator, so units of zero within it are kept.
// One of the texts below relies on that.
Data MakeWide(const std::u16string& text) {
  Data data;
  for (const char16_t unit : text) data = Concat({data, Join(unit)});
  return data;
}

// Keep info in front of package: members are initialized in this order, and the conversion that
// makes the package already writes warnings to info.
struct Slides {
  explicit Slides(const MadeDeck& deck) : package(ConvertOldSlides(CompoundFile(deck.Make()), "", info)) {}

  RunInfo info;
  std::unique_ptr<opc::Package> package;

  // Parts are numbered from 1 in the order of the slides.
  opc::Part* Find(size_t number) const { return package->Find("/ppt/slides/slide" + std::to_string(number) + ".xml"); }
};

// Paragraphs end with $ and begin with a > for each level. In front of a run stand what it states of its language, size
// and colour, and a link.
void Show(const Node& node, const opc::Part& part, std::string& text) {
  // What a node says of itself is added before its children are visited, and the $ after them.
  // That gives the order in which the marks stand in the expected strings.
  const XML::Name name = node.GetName();
  if (name == a::el::pPr) text.append(node.Get(a::TextParagraphProperties::lvl).value_or(0), '>');
  if (name == a::el::rPr)
    if (const auto language = node.Get(a::TextCharacterProperties::lang)) text += "(" + language->ToStdString() + ")";
  if (name == a::el::rPr)
    if (const auto size = node.Get(a::TextCharacterProperties::sz)) text += "[" + std::to_string(*size / 100) + "]";
  if (name == a::el::schemeClr) text += "{" + XML::Schema::Literal(*node.Get(a::SchemeColor::val)).ToStdString() + "}";
  if (name == a::el::hlinkClick) text += "<" + part.Link(*node.Get(a::Hyperlink::r_id)).ToStdString() + ">";
  if (name == a::el::fld) text += "#";
  if (name == a::el::br) text += "|";
  if (name == a::el::t) text += node.Text().ToStdString();
  // The list style of a body has properties of its own for each level, which would look like those
  // of runs.
  for (const Node* child = node.First(); child; child = child->Next())
    if (child->GetName() != a::el::lstStyle) Show(*child, part, text);
  if (name == a::el::p) text += "$";
}

// Joins the texts of the shapes that have a body of text directly; other nodes of the page are
// passed over.
std::string ShowText(opc::Part& part) {
  std::string text;
  const Node* shapes = Descend(&part.Content().Root(), XML::p::el::sld, XML::p::el::cSld, XML::p::el::spTree);
  for (const Node* shape = shapes ? shapes->First() : nullptr; shape; shape = shape->Next())
    if (const Node* body = shape->Child(XML::p::el::txBody)) Show(*body, part, text);
  return text;
}

// Each case puts the records of one text box, and maybe an outline, on a slide. The document holds
// link 7 and a footer for all of them, though only some cases use these.
TEST(OldSlides, TextsOfBoxesAndOfTheOutline) {
  constexpr uint32_t kSize = 1 << 17, kColour = 1 << 18;
  // The paragraph format covers ten characters, the nine of "ab\rcdef\x0Bg" and the end of the
  // text. The runs take 2, 1 and 6 of them: "ab" with size 30, the paragraph break with nothing,
  // and the rest in the colour that is expected as bg2.
  const Data formats = MakeAtom(SlideRecord::text_formats, Join(10u, uint16_t{0}, 0u,  // one paragraph format
                                                                2u, kSize, uint16_t{30}, 1u, 0u, 6u,
                                                                kColour,  // three runs, the second states nothing
                                                                0x02000000u));
  // The second number, 7, is that of the link, and the same one stands in the link_data below.
  const Data action =
      MakeContainer(SlideRecord::action, {MakeAtom(SlideRecord::action_data, Join(0u, 7u, uint32_t{4}, uint32_t{8}))});
  // From character 1 up to but not including 3, which are the letters "in" of "linked".
  const Data range = MakeAtom(SlideRecord::link_range, Join(1u, 3u));
  const Data links = MakeContainer(
      SlideRecord::external_objects,
      {MakeContainer(SlideRecord::link, {MakeAtom(SlideRecord::link_data, Join(7u)),
                                         MakeAtom(SlideRecord::string, MakeWide(u"https://example.org/"), 1)})});
  const Data settings = MakeContainer(SlideRecord::footers,
                                      {MakeAtom(SlideRecord::footers_data, Join(uint16_t{0}, uint16_t{32})),
                                       MakeAtom(SlideRecord::string, MakeWide(u"Foot"), 2)},
                                      3);
  const struct {
    std::vector<Data> box, outline;
    const char* text;
  } cases[] = {
      {{MakeHeader(4), MakeBytes("ab\rcdef\x0Bg"), formats}, {}, "[30]ab${bg2}cdef|{bg2}{bg2}g$"},
      {{MakeHeader(4), MakeBytes("No * of *"), MakeAtom(SlideRecord::number_field, Join(3u)),
        MakeAtom(SlideRecord::footer_field, Join(8u))},
       {},
       "No ## of Foot$"},
      {{MakeHeader(4), MakeAtom(SlideRecord::text_units, MakeWide({u'a', 0, u'\r', u'b'})),
        MakeAtom(SlideRecord::text_levels, Join(3u, uint16_t{0}, 2u, uint16_t{2})),
        MakeAtom(SlideRecord::text_languages, Join(5u, 3u, uint16_t{0}, uint16_t{0x0804}))},
       {},
       "(zh-CN)a$>>(zh-CN)b$"},
      {{MakeAtom(SlideRecord::outline_text, Join(1u))},
       {MakeHeader(0), MakeBytes("Title"), MakeHeader(1), MakeBytes("linked"), action, range},
       "l<https://example.org/>inked$"},
      {{MakeAtom(SlideRecord::outline_text, Join(5u))}, {MakeHeader(0), MakeBytes("Title")}, "$"},
  };
  for (const auto& one : cases) {
    const Slides slides(
        {.slides = {{.shapes = {{.text = one.box}}, .outline = one.outline}}, .document = {links, settings}});
    EXPECT_EQ(ShowText(*slides.Find(1)), one.text);
  }
}

// For slides that have a shape: the first one of the page is returned, and there is no check for
// an empty page.
const Node& FindShape(opc::Part& slide) {
  return *Descend(&slide.Content().Root(), XML::p::el::sld, XML::p::el::cSld, XML::p::el::spTree)->First();
}

// The record has the sides of the unturned shape where it lies on its side: 576 by 288 units, an inch to the right.
TEST(OldSlides, PlacesOfTurnedShapes) {
  constexpr uint32_t kMirrored = 0x40;
  const struct {
    int degrees;
    uint32_t flags;
    int turned_by;
    bool on_side;
  } cases[] = {{0, 0, 0, false},           {44, 0, 44, false},   {45, 0, 45, true},  {-45, kMirrored, 45, false},
               {45, kMirrored, -45, true}, {135, 0, 135, false}, {270, 0, 270, true}};
  for (const auto& one : cases) {
    const Slides slides(
        {.slides = {{.shapes = {{.flags = one.flags, .options = {{4, static_cast<uint32_t>(one.degrees) << 16}}}}}}});
    const Node& place = *Descend(&FindShape(*slides.Find(1)), XML::p::el::spPr, a::el::xfrm);
    // The new format counts in 60000ths of a degree; 45 becomes 2700000. No attribute means no
    // turn.
    EXPECT_EQ(place.Get(a::Transform2D::rot).value_or(0), one.turned_by * 60000);
    EXPECT_EQ(place.Child(a::el::ext)->Get(a::PositiveSize2D::cx), one.on_side ? 457200 : 914400);
    // The centre stays where it is when the sides are swapped. It lies at 457200, and half of the
    // new width of 457200 is 228600, so the left side moves from 0 to 228600.
    EXPECT_EQ(place.Child(a::el::off)->Get(a::Point2D::x), one.on_side ? 228600 : 0);
  }
}

// The colours of a gradient keep their direction on the page when the shape is turned.
TEST(OldSlides, FillsTurnWithTheirShapesWhenTheySaySo) {
  // Flags come in pairs: the low half has the value, the same bit in the high half says that the
  // value is stated. Without kTurns the flag isn't stated at all, and the fill must not turn.
  constexpr uint32_t kIsFilled = 0x00100010, kTurns = 0x00200020;
  for (const uint32_t turns : {0u, kTurns}) {
    const Slides slides(
        {.slides = {{.shapes = {{.options = {{4, 90u << 16}, {384, 7}, {385, 0xFF}, {447, kIsFilled | turns}}}}}}});
    const Node* fill = Descend(&FindShape(*slides.Find(1)), XML::p::el::spPr, a::el::gradFill);
    ASSERT_TRUE(fill);
    EXPECT_EQ(fill->Get(a::GradientFillProperties::rotWithShape), turns != 0);
  }
}

// The group counts 100 by 100 units of its own but is anchored at 576 by 288 of the slide. Its one
// cell fills the group, so the column must be an inch wide and the row half an inch high, each
// side with its own scale.
TEST(OldSlides, TablesMayBeStretched) {
  const Data own = MakeContainer(
      RecordType::shape_container,
      {MakeAtom(RecordType::group_bounds, Join(0, 0, 100, 100)), MakeAtom(RecordType::shape, Join(1026u, 1u)),
       MakeAtom(RecordType::options, Join(uint16_t{927}, 1u), 1, 3),
       MakeAtom(RecordType::client_anchor, Join(int16_t{0}, int16_t{0}, int16_t{576}, int16_t{288}))});
  const Data cell = MakeContainer(
      RecordType::shape_container,
      {MakeAtom(RecordType::shape, Join(1027u, 0u), 1), MakeAtom(RecordType::child_anchor, Join(0, 0, 100, 100))});
  const Slides slides({.slides = {{.groups = {MakeContainer(RecordType::group_container, {own, cell})}}}});
  const Node* table = Descend(&FindShape(*slides.Find(1)), a::el::graphic, a::el::graphicData, a::el::tbl);
  ASSERT_TRUE(table);
  EXPECT_EQ(Descend(table, a::el::tblGrid, a::el::gridCol)->Get(a::TableCol::w), 914400);
  EXPECT_EQ(table->Child(a::el::tr)->Get(a::TableRow::h), 457200);
}

// Levels follow the one before them. Titles in plain boxes bring their style along.
TEST(OldSlides, SizesComeFromTheTypeOfTheText) {
  constexpr uint32_t kSize = 1 << 17;
  // Two levels: the first states size 44, the second has two empty masks and states nothing.
  const Data titles = MakeAtom(SlideRecord::master_style, Join(uint16_t{2}, 0u, kSize, uint16_t{44}, 0u, 0u));
  const MadeShape title{.text = {MakeHeader(0), MakeBytes("a")}}, plain{.text = {MakeHeader(4), MakeBytes("a")}};
  // Gives the size that the shape's own list style states for a level, or 0 if it states none. The
  // shape is taken by value, as its placeholder is changed here.
  const auto find_size = [&](MadeShape shape, uint8_t placeholder, XML::Name level) {
    shape.placeholder = placeholder;
    const Slides slides({.master = {.more = {titles}}, .slides = {{.shapes = {shape}}}});
    const Node* stated =
        Descend(&FindShape(*slides.Find(1)), XML::p::el::txBody, a::el::lstStyle, level, a::el::defRPr);
    return stated ? stated->Get(a::TextCharacterProperties::sz).value_or(0) : 0;
  };
  constexpr uint8_t kTitle = 13;
  EXPECT_EQ(find_size(title, 0, a::el::lvl1pPr), 4400);
  // Level 2 has no size in the master's record and takes the 44 of level 1.
  EXPECT_EQ(find_size(title, 0, a::el::lvl2pPr), 4400);
  // A title in a title placeholder states nothing, since it inherits its size from the master.
  EXPECT_EQ(find_size(title, kTitle, a::el::lvl1pPr), 0);
  // Plain text in such a placeholder would inherit the size of titles, so its own 18 points must
  // be stated.
  EXPECT_EQ(find_size(plain, kTitle, a::el::lvl1pPr), 1800);
}

TEST(OldSlides, DamageCostsItself) {
  const MadeSlide slide{.shapes = {{.text = {MakeHeader(4), MakeBytes("here")}}}};
  // 0 damages the master, 1 the first slide. In both cases there is one warning, and the second
  // slide keeps its number and its text.
  for (const size_t damaged : {0, 1}) {
    const Slides slides({.slides = {slide, slide}, .damaged = damaged});
    EXPECT_EQ(slides.info.warnings.size(), 1u);
    EXPECT_EQ(ShowText(*slides.Find(2)), "here$");
    if (damaged == 1) {
      // The part of the damaged slide exists, but making its page fails, and only when the content
      // is asked for.
      EXPECT_THROW(slides.Find(1)->Content(), Common::Exception);
    }
  }
  const Data file = MadeDeck{.slides = {slide, slide}}.Make();
  // Cuts the file at many places. The step is odd, so the cuts fall within records and blocks and
  // not just on their borders.
  for (size_t size = 0; size < file.size(); size += 61) {
    RunInfo info;
    try {
      const auto package =
          ConvertOldSlides(CompoundFile(Data(file.begin(), file.begin() + static_cast<ptrdiff_t>(size))), "", info);
      // Runs the makers too, as the conversion alone would leave most of the records unread. A cut
      // file may convert or raise an exception of this library; an exception of another kind fails
      // the test.
      for (opc::Part* part : package->GetParts()) part->Content();
    } catch (const Common::Exception&) {
    }
  }
}

}  // namespace
}  // namespace qox::Legacy
