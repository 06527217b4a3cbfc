/*
 * Checks writing and reading against each other, mostly by comparing JSON. A document with
 * elements of many kinds is written, read and written again, and the two texts must be the same.
 * States of single elements are taken before and after a change, reduced to their differences and
 * put back, as an undo would do. The last test feeds damaged text to the reader: bad parts are to
 * be dropped or replaced while the rest is kept, and only text that is unusable as a whole is an
 * error.
 */
#include "layout/store/StoredDocument.h"

#include <gtest/gtest.h>

#include <cstring>

#include "base/core/Exception.h"
#include "base/format/BinaryKeyValueSerializer.h"
#include "base/format/JsonSerializer.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/ReadAllBytes.h"
#include "layout/elements/ElementTypes.h"
#include "layout/paginate/fonts/EmbeddedFonts.h"

namespace qox::Layout {
namespace {

std::string Write(const FlowDocument& document) {
  JsonSerializer json;
  WriteDocument(document, json);
  return json.GetText().ToStdString();
}

// Gives a new object each time, so equal shapes have different addresses and can only be
// recognized by their contents.
std::shared_ptr<const Shape> MakeShape(uint32_t color, Area area) {
  auto shape = std::make_shared<Shape>();
  shape->fill = color;
  shape->AddRect(area);
  return shape;
}

// The function owns a copy of the bytes and makes a new filter on each call, since a picture is
// opened again every time it is written.
std::shared_ptr<const ImageSource> MakeImage(const std::string& bytes) {
  return std::make_shared<const ImageSource>(ImageSource{"file.png", [bytes] {
                                                           auto file = std::make_unique<Filters::MemoryFilter>(
                                                               bytes.size(), true);
                                                           std::memcpy(file->GetBuffer(), bytes.data(), bytes.size());
                                                           return file;
                                                         }});
}

// One element of each kind, and most that can be said of them
std::shared_ptr<FlowDocument> MakeDocument() {
  auto document = std::make_shared<FlowDocument>();
  document->about.title = "Of all kinds";
  // A negative key and a count near the top of int32_t, to see that neither is cut.
  document->comments[-5] = {.author = "A", .answers = 2000000000, .reactions = {{"B", "2020-01-01"}}};
  const auto fonts = std::make_shared<EmbeddedFonts>();
  fonts->Add("Mine", true, false, std::make_shared<FT::FontData>(std::vector<unsigned char>(20, 'x')));
  fonts->AddOtherName("Ours", "Mine");
  document->fonts = fonts;

  const auto base = std::make_shared<Style>(), style = std::make_shared<Style>();
  base->Set<&ResolvedFormat::size>(480).SetFlags(e_bold | e_strike, true);
  style->AddBase(base);
  // Turning bold off here has to win over the base, while strike and the size of 480 come through
  // from it.
  style->SetFlags(e_bold, false).Set<&ResolvedParagraph::before>(Points{3.3});
  style->Set<&ResolvedParagraph::tabs>(std::vector<TabStop>{{100, TabAlignment::decimal, "."}});

  Section& section = document->GetBody();
  section.columns = {.count = 2, .own = {{3000, 100}, {2000, 0}}};
  section.page.margins[Direction::left] = 0;
  section.line_numbers = LineNumbers{.step = 5};
  auto header = std::make_shared<Group>();
  // While writing, the page is shown as "1", so the text stored for this field is "Page 1".
  header->Add<Paragraph>(style).Add<Field>(Field::Shows::computed, style).compute = [](const Field::Show& show) {
    return "Page " + show(Field(Field::Shows::page, nullptr));
  };
  section.header.other = header;

  auto& item = section.Add<Paragraph>(style);
  const auto list = std::make_shared<ListStyle>();
  item.item = ListItem{.list = 1, .hidden = {{.level = 1, .style = list}}, .style = list};
  // The item and its hidden level have the same list, so these changes show in both.
  item.item->style->GetLevel(1).marker = {{1, "."}};
  item.item->style->GetLevel(1).marker_room = {400, 100};
  item.part = NamedPart{"7", "Heading"};
  item.Add<TextRun>("“ä” \n\t", style);
  // The length is given because the bytes begin with a zero, where a plain C string would end.
  item.Add<Image>(MakeImage(std::string("\0\xFF data", 7)), Vec{400, 300}).picture.crop[Direction::up] = 0.25;
  item.Add<Anchor>("here", "Here");
  item.Add<RunningText>("name", "text");
  item.Add<Rule>(1000);
  item.Add<LineBreak>(true, false);
  item.Add<Note>(style).Add<Paragraph>(style).Add<Field>(Field::Shows::note_number, style);
  math::Part root{style, math::Root{{{style, math::Text{"x"}}}, {{style, math::Space{0.5}}}}};
  const auto whole = item.Add<Formula>(math::Row{root}).whole;
  // Both formulas carry the same value of whole; that they are equal has to survive, not the value
  // itself.
  item.Add<Formula>(math::Row{root, root}).whole = whole;
  auto& floating = item.Add<FloatingBox>();
  floating.level = 2000000000;
  floating.down.from = FloatPlace::From::column;
  floating.outline = {{0, 0}, {10, 0}, {0, 10}};
  auto& box = floating.Add<Box>();
  // The serial is a new one each time the document is made, yet the written text must not differ.
  box.link = {Element::MakeSerial(), 0};
  box.width = 800;
  // The shapes depend on the size, so it isn't enough to store what is drawn at one size.
  box.draw_shapes = [](Vec size) {
    return std::vector{MakeShape(0xFF00FF00, {10, 10, size.x - 20, size.y - 20}), MakeShape(1, {})};
  };
  Figure& figure = item.Add<Canvas>(Vec{500, 500}).Add<Figure>();
  figure.matrix = {0, 1, -1, 0, 2.5, 3};
  figure.shapes = {MakeShape(0x80FF0000, {0, 0, 10, 10})};
  ResolvedFormat slanted;
  slanted.flags = e_italic;
  figure.letters = std::make_shared<Lettering>(Lettering{"WORD", slanted, nullptr});

  Chart& chart = item.Add<Canvas>(Vec{900, 500}).Add<Figure>().Add<Chart>();
  chart.Add<Box>().Add<Paragraph>(style);
  chart.model.title.box = 1;
  ChartAxis& axis = chart.model.axes.emplace_back();
  axis.id = 7, axis.most = 1e12, axis.names = {{{0, "A"}, {4, "B"}}};
  ChartSeries& series = chart.model.series.emplace_back();
  // The first value lies far outside int32_t, and 0.125 is exact in binary, so both can be
  // compared without rounding.
  series.values = {{0, -2.5e12}, {4, 0.125}};
  series.own = {{.point = 4, .fill = ChartFill{0xFFFF0000, ChartGradient{.stops = {{0, 1}, {1, 2}}}}}};
  series.trendline.Own().kind = ChartTrendline::Kind::power;

  auto& table = section.Add<Group>().Add<Table>();
  table.widths = {{ColumnWidth::percent, 12.5}};
  table.border[Direction::down] = {20, 0, 0xFF000000, LineKind::dots};
  table.Add<TableRow>().Add<TableCell>().SetSpans(2, 3);
  return document;
}

// Goes through the tree from the document itself and returns the first match. Headers hang on
// their section and not in the tree, so the first paragraph found is the one in the body.
template <class T>
T& Find(FlowDocument& document) {
  for (Element* element = &document; element; element = NextInTree(*element, document))
    if (T* found = As<T>(element)) return *found;
  throw std::runtime_error("there is no such element");
}

TEST(StoredDocumentTest, WhatIsWrittenComesBack) {
  auto document = MakeDocument();
  const std::string json = Write(*document);
  // The original is gone before anything is read, so the copy can't lean on its objects.
  document = nullptr;
  const auto read = ReadDocument(json);
  // Writing again shows in one comparison whatever the reader lost or changed among the things
  // that are written.
  EXPECT_EQ(Write(*read), json);
  EXPECT_EQ(Write(*MakeDocument()), json) << "addresses and serials don't show";

  const ResolvedParagraph format = Find<Paragraph>(*read).style->Resolve();
  EXPECT_EQ(format.text.flags, uint32_t{e_strike});
  EXPECT_EQ(format.text.size, 480);
  EXPECT_EQ(format.before.GetPoints().value, 3.3);
  EXPECT_EQ(Find<Paragraph>(*read).style, Find<TextRun>(*read).style) << "what was shared still is";
  const std::vector<unsigned char> data = Filters::ReadAll(*Find<Image>(*read).picture.source->open());
  EXPECT_EQ(std::string(data.begin(), data.end()), std::string("\0\xFF data", 7));
  EXPECT_EQ(Find<TableCell>(*read).GetRowSpan(), 3u);
  EXPECT_EQ(Find<Paragraph>(*read).item->hidden.at(0).level, 1u);
  EXPECT_EQ(Find<FloatingBox>(*read).level, 2000000000);
  // At this size the area is 10, 10, 880, 4980, so the far corner lies at 10 + 880 = 890 and 10 +
  // 4980 = 4990.
  const auto shapes = Find<Box>(*read).draw_shapes({900, 5000});
  EXPECT_EQ(shapes.at(0)->points.at(2), (Vec{890, 4990})) << "the drawing grows with its box";
  EXPECT_EQ(Find<Chart>(*read).model.series.at(0).values.at(0).value, -2.5e12) << "numbers of charts have no limit";
  // Reached through the section, because Find doesn't come to headers.
  const Group& header = *read->GetBody().header.other;
  EXPECT_EQ(As<Field>(AsNode(header.First())->First())->otherwise, "Page 1");
  const auto& formula = Find<Formula>(*read);
  EXPECT_EQ(formula.whole, As<Formula>(formula.Next())->whole);
}

// Plays an undo: the state before is kept, the paragraph is changed, and only what differs is put
// back.
TEST(StoredDocumentTest, WhatDiffersUndoesAChange) {
  const auto shared = std::make_shared<Style>();
  shared->Set<&ResolvedFormat::size>(480).SetFlags(e_italic, true);
  Paragraph paragraph(shared);
  BinaryKeyValueSerializer before, after;
  WriteState(paragraph, before);
  // Own lets the paragraph change its style without touching the shared one, which the last check
  // confirms.
  Own(paragraph.style).Set<&ResolvedFormat::size>(600).Set<&ResolvedFormat::link>("there").SetFlags(e_bold, true);
  paragraph.part = NamedPart{"7", ""};
  WriteState(paragraph, after);
  // Takes out what both states have in common. Otherwise the older state would also carry a null
  // for the font and wipe out the later change to it.
  ASSERT_TRUE(BinaryKeyValueSerializer::Diff(before, after));

  // Made after both states were taken, so the undo must leave it alone.
  Own(paragraph.style).Set<&ResolvedFormat::font>("Later");
  JsonSerializer older;
  before.Replay(older);
  SetState(paragraph, older.GetText());
  const ResolvedFormat format = paragraph.style->Resolve().text;
  EXPECT_EQ(format.size, 480);
  EXPECT_EQ(format.flags, uint32_t{e_italic});
  EXPECT_EQ(format.font, "Later");
  // The older state has a null for the link, which takes the statement away instead of setting an
  // empty link.
  EXPECT_FALSE(paragraph.style->IsStated<&ResolvedFormat::link>());
  EXPECT_FALSE(paragraph.part);
  EXPECT_EQ(shared->Get<&ResolvedFormat::font>(), "Arial") << "others that have the style keep it";
}

// Having no drawing must be written as a null: if the key were just left out, nothing in the older
// state would say that the drawing has to go.
TEST(StoredDocumentTest, BoxesLoseDrawingsThatTheyHadNotBefore) {
  Box box;
  BinaryKeyValueSerializer before, after;
  WriteState(box, before);
  box.draw_shapes = [](Vec) { return std::vector<std::shared_ptr<const Shape>>{std::make_shared<Shape>()}; };
  WriteState(box, after);
  ASSERT_TRUE(BinaryKeyValueSerializer::Diff(before, after));
  JsonSerializer older;
  before.Replay(older);
  SetState(box, older.GetText());
  EXPECT_FALSE(box.draw_shapes);
}

// Making the source doesn't open it, so the error first shows while writing and has to get through
// to the caller.
TEST(StoredDocumentTest, PicturesThatCannotBeReadAreAnError) {
  FlowDocument document;
  const auto lost = std::make_shared<const ImageSource>(
      ImageSource{"lost.png", []() -> std::unique_ptr<Filters::Filter> { QOX_FAIL("The file is gone"); }});
  document.GetBody().Add<Paragraph>(std::make_shared<Style>()).Add<Image>(lost, Vec{400, 300});
  EXPECT_THROW(Write(document), Common::Exception) << "else the copy would lack it";
}

// Each entry is wrong in its own way: a number instead of an element, a paragraph outside any
// section, the unknown type 999, a row outside a table, a paragraph directly in a table, two
// styles that are each other's base, a shape named as a style, and a name without a record.
TEST(StoredDocumentTest, WhatIsDamagedIsSkipped) {
  // 1 is "Type", 3 "Style", 5 "Children", 10 "Bases", 34 "FontSize"; type 14 is a paragraph, 16 a table, 23 a section
  const auto read = ReadDocument(R"({"Document": {"5": [7, {"1": 14}, {"1": 23, "5": [
      {"1": 999, "5": [{"1": 14}]}, {"1": 17}, {"1": 16, "5": [{"1": 14}, {"1": 17}]},
      {"1": 14, "3": "TStyle1", "124": {"126": 4e9}}, {"1": 14, "3": "Shape1"}, {"1": 14, "3": "TStyle7"}]}]},
      "Resources": {"TStyle1": {"10": ["TStyle1", "TStyle2"], "34": 1e300, "72": 77},
                    "TStyle2": {"10": ["TStyle1"], "28": "Two"}, "Shape1": {"Path": [0, 1, 1, 2, 5]}}})");
  // Of the three entries of the document only the section is left.
  ASSERT_EQ(read->First(), read->Last());
  // The unknown element went together with the paragraph in it, and so did the stray row, which
  // makes the table the first child.
  const Table* table = As<Table>(read->GetBody().First());
  ASSERT_TRUE(table);
  EXPECT_EQ(table->CountRows(), 1u);
  const Paragraph* paragraph = As<Paragraph>(table->Next());
  const ResolvedParagraph format = paragraph->style->Resolve();
  // Comes from TStyle2, so the circle of bases is broken without losing what the other style says.
  EXPECT_EQ(format.text.font, "Two");
  EXPECT_EQ(format.text.size, 65520) << "as large as text may be";
  EXPECT_EQ(format.justification, Justification::start);
  // 4e9 is cut to the highest of the 50 levels, which count from 0.
  EXPECT_EQ(paragraph->item->level, 49u);
  // The last two paragraphs name a shape and a record that doesn't exist; both get some style, not
  // a null pointer.
  EXPECT_TRUE(As<Paragraph>(paragraph->Next())->style && As<Paragraph>(read->GetBody().Last())->style);

  // 103 is a formula, 124 what a list knows of its item; neither is a number
  const auto wrong =
      ReadDocument(R"({"Document": {"5": [{"1": 23, "5": [{"1": 14, "124": 7, "5": [{"1": 103, "5": [0]}]}]}]}})");
  // A number where an object belongs still leaves an item and a formula part with styles, so code
  // that uses them needn't check for null.
  EXPECT_TRUE(Find<Paragraph>(*wrong).item->style);
  EXPECT_TRUE(Find<Formula>(*wrong).parts.at(0).style);

  std::string deep;
  // Each turn opens an object and a list, so the brackets nest 800 deep. They are all closed
  // again, which leaves the depth as the only thing wrong.
  for (int i = 0; i < 400; ++i) deep += R"({"1": 8, "5": [)";
  for (int i = 0; i < 400; ++i) deep += "]}";
  // Here there is nothing to keep: no text at all, a list at the top, a document that is a number,
  // and nesting that is too deep.
  for (const std::string& text : {std::string(), std::string("[]"), std::string(R"({"Document": 1})"),
                                  R"({"Document": {"5": [{"1": 23, "5": [)" + deep + "]}]}}"})
    EXPECT_THROW(ReadDocument(text), Common::Exception) << text.substr(0, 50);
}

}  // namespace
}  // namespace qox::Layout
