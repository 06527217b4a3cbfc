/*
 * Makes small binary Word files in memory, converts them and checks the XML parts that come out.
 * Pieces of text, lists of formats and raw tables go through MakeWordFile into a CompoundFile, and
 * ConvertOldWord turns that into a package whose parts are reached by their relations, from
 * "/officeDocument" on. Show flattens a part to a short string, so that one comparison covers
 * text, formats and paragraphs.
 */
#include "legacy/word/text/OldWord.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "io/schema/Schema.h"
#include "io/schema/office/w.h"
#include "legacy/word/text/test/MadeWordFile.h"

namespace qox::Legacy {
namespace {

namespace el = XML::w::el;
using Data = std::vector<unsigned char>;

// Leaves the fourth member of MadeDocument at its default. Tests that need it use the overload
// below that takes a whole MadeDocument.
std::unique_ptr<opc::Package> Convert(const std::vector<MadePiece>& pieces, const std::vector<Data>& lists = {},
                                      std::map<OldWordTable, Data> tables = {}) {
  RunInfo info;
  return ConvertOldWord(CompoundFile(MakeWordFile({pieces, lists, std::move(tables)})), "", info);
}

// Bold text stands in stars, text in italics in slashes, both also in front of what they were before a change.
void Show(const XML::Node& node, std::string& text) {
  const XML::Name name = node.GetName();
  if (name == el::b) text += "*";
  if (name == el::i) text += "/";
  if (name == el::rPrChange) text += "<";
  if (name == el::t) text += node.Text().ToStdString();
  if (name == el::instrText) text += "{" + node.Text().ToStdString() + "}";
  for (const XML::Node* child = node.First(); child; child = child->Next()) Show(*child, text);
  if (name == el::rPrChange) text += ">";
  if (name == el::p) text += "$";
}

TEST(OldWord, TextAndItsPieces) {
  const Data italics{0x36, 0x08, 1},
      changed{0x36, 0x08, 1, 0x83, 0x2A, 1, 0x35, 0x08, 1, 0x89, 0xCA, 7, 1, 0, 0, 0, 0, 0, 0};
  // A number whose lowest bit is 0 holds one format itself: its index from bit 1 on, here 85, and
  // its value from bit 8 on, here 1, together 426. An odd number picks a list instead: 1 the
  // first, 3 the second.
  constexpr uint16_t kBold = 85 << 1 | 1 << 8;
  const struct {
    std::vector<MadePiece> pieces;
    const char* text;
  } cases[] = {
      {{{u"Quick"}, {u"ly", kBold}, {u" saved", 1}, {u"\r"}}, "Quick*ly/ saved$"},
      {{{u"a"}, {u"b", 3}, {u"\r"}}, "a*/</>b$"},
      // An object without a picture hides nothing.
      {{{u"a\x13 EMBED X \x14r\x15 b\rc\r"}}, "a{ EMBED X }r b$c$"},
      {{{u"no mark"}}, "no mark$"},
  };
  // The last case has no paragraph mark at its end, yet its text must still come out as a closed
  // paragraph.
  for (const auto& one : cases) {
    const auto package = Convert(one.pieces, {italics, changed});
    std::string shown;
    Show(package->Related("/officeDocument")->Content().Root(), shown);
    EXPECT_EQ(shown, one.text);
  }
}

TEST(OldWord, FramesWithoutHeightStandBesideTheirText) {
  // Both formats begin with the same three bytes, so the other anchor comes from the four bytes
  // that `at_height` adds.
  const Data across{0x1B, 0x26, 0x40}, at_height{0x1B, 0x26, 0x40, 0x19, 0x84, 100, 0};
  for (const auto& [format, anchor] : {std::pair{across, "text"}, {at_height, "margin"}}) {
    const auto package = Convert({{u"a\r", 1}}, {format});
    const XML::Node& root = package->Related("/officeDocument")->Content().Root();
    const XML::Node* frame = Descend(&root, el::document, el::body, el::p, el::pPr, el::framePr);
    ASSERT_TRUE(frame);
    EXPECT_EQ(XML::Schema::Literal(*frame->Get(XML::w::FramePr::vAnchor)), anchor);
  }
}

// Options that a file is too short to say are those of its version.
TEST(OldWord, OptionsOfOlderPrograms) {
  // Tells whether the element of the option exists, not which value it has. The settings and their
  // `compat` element must be there even when the option isn't, as the chain goes through them
  // unchecked.
  const auto find = [](const Data& properties, XML::Name option) {
    const auto package = Convert({{u"a\r"}}, {}, {{OldWordTable::document_properties, properties}});
    const XML::Node& root = package->Related("/officeDocument")->Related("/settings")->Content().Root();
    return root.Child(el::settings)->Child(el::compat)->Child(option) != nullptr;
  };
  // Zeros up to byte 544 include byte 512, which states both options. The 500 bytes of the first
  // check end before it, so there the version decides.
  Data later(544);
  EXPECT_TRUE(find(Data(500), el::doNotUseHTMLParagraphAutoSpacing));
  EXPECT_FALSE(find(later, el::doNotUseHTMLParagraphAutoSpacing));
  EXPECT_TRUE(find(later, el::adjustLineHeightInTable));
  // Setting both bits turns both answers round: one option appears and the other goes. So one of
  // the bits switches its option on, the other switches its option off.
  later[512] = 1 << 3 | 1 << 2;
  EXPECT_TRUE(find(later, el::doNotUseHTMLParagraphAutoSpacing));
  EXPECT_FALSE(find(later, el::adjustLineHeightInTable));
}

// The text begins with the font: a head of 96 bytes that tells the sizes, and 4 bytes.
TEST(OldWord, FontsComeAlong) {
  // Two code units make one 32-bit number, low half first: {100, 0} is 100, the 96 bytes of the
  // head and 4 of data. 48 units fill those 96 bytes, and "ab" is the data.
  std::u16string font{100, 0, 4, 0, 0, 1};
  font.resize(48);
  font += u"ab\r";
  Data fonts, embedded(22);
  Data entry(39);
  for (const char c : {'M', '\0', 'y', '\0', '\0', '\0'}) entry.push_back(static_cast<unsigned char>(c));
  // One entry, led by its length: 39 bytes and 6 of the name make 45, which must fit into this
  // single byte.
  fonts = {1, 0, 0, 0, static_cast<unsigned char>(entry.size())};
  fonts.insert(fonts.end(), entry.begin(), entry.end());
  embedded[2] = 1;
  // The second byte of a little-endian number that begins at byte 10: 4 * 256.
  embedded[11] = 4;  // 1024
  embedded[16] = 2;
  const auto package = Convert({{font}}, {}, {{OldWordTable::fonts, fonts}, {OldWordTable::embedded_fonts, embedded}});
  const opc::Part* part = package->Related("/officeDocument")->Related("/fontTable");
  ASSERT_TRUE(part->Related("/font"));
  // The length is given because the zero bytes would end a plain C string early. The head must be
  // gone.
  EXPECT_EQ(part->Related("/font")->Data().AsText(), StringRef("a\0b\0", 4));
}

TEST(OldWord, TextToInsertComesAlong) {
  const auto number = [](std::initializer_list<uint32_t> numbers) {
    Data data;
    for (const uint32_t n : numbers) AppendNumber(data, n);
    return data;
  };
  // The numbers are bounds of texts: 0 to 4 is "one" with its mark, 4 to 8 is "two". The last
  // paragraph, 8 to 9, belongs to no entry and must not be shown.
  const MadeDocument auto_text{{{u"one\rtwo\r\r"}},
                               {},
                               {{OldWordTable::auto_text_names, {0xFF, 0xFF, 2, 0, 0, 0, 1, 0, 'A', 0, 1, 0, 'B', 0}},
                                {OldWordTable::auto_texts, number({0, 4, 8, 9})}}};
  RunInfo info;
  const auto package = ConvertOldWord(CompoundFile(MakeWordFile({{{u"a\r"}}}, auto_text)), "", info);
  opc::Part* part = package->Related("/officeDocument")->Related("/glossaryDocument");
  ASSERT_TRUE(part);
  std::string shown;
  Show(part->Content().Root(), shown);
  EXPECT_EQ(shown, "one$two$");
  EXPECT_NE(part->Data().AsText().ToStdString().find(R"(<w:name w:val="B"/>)"), std::string::npos);
}

Data ListNumbers(std::initializer_list<uint32_t> numbers) {
  Data data;
  for (const uint32_t number : numbers) AppendNumber(data, number);
  return data;
}

std::unique_ptr<opc::Package> Convert(const MadeDocument& document) {
  RunInfo info;
  return ConvertOldWord(CompoundFile(MakeWordFile(document)), "", info);
}

TEST(OldWord, NotesThatShareTheirText) {
  // A thousand notes name the same 11 characters. Written out for each note, a small file would
  // grow a thousandfold, so the converter has to stop early; the count of '9' tells how many
  // copies it made.
  Data texts;
  for (int i = 0; i < 1000; ++i) {
    AppendNumber(texts, 0u);
    AppendNumber(texts, 11u);
  }
  const auto package =
      Convert(MadeDocument{{{u"a\r0123456789\r"}}, {}, {{OldWordTable::footnote_texts, texts}}, {{1, 11}}});
  std::string shown;
  Show(package->Related("/officeDocument")->Related("/footnotes")->Content().Root(), shown);
  EXPECT_EQ(std::ranges::count(shown, '9'), 11);
}

TEST(OldWord, LongFormatsOfLongTextAreLeftOut) {
  // The list is 3000 bytes long. One letter still gets its format, but 3000 letters with the same
  // list come out plain, which keeps the work from growing with the product of both lengths.
  Data bold;
  for (int i = 0; i < 1000; ++i) bold.insert(bold.end(), {0x35, 0x08, 1});
  const auto package = Convert({{u"a", 1}, {std::u16string(3000, u'b'), 1}, {u"\r"}}, {bold});
  std::string shown;
  Show(package->Related("/officeDocument")->Content().Root(), shown);
  EXPECT_EQ(shown.substr(0, 4), "*abb");
}

// The body has a box, in whose text stands one of a header, which holds itself; and a picture far outside the file.
TEST(OldWord, BoxesThatHoldThemselves) {
  const Data special{0x55, 0x08, 1, 0x03, 0x6A, 0xF0, 0xFF, 0xFF, 0xFF};
  Data drawings = ListNumbers({0xF000000F, 0});
  drawings.push_back(0);
  // Records are a head of 8 bytes, kind and size, with the size counting what follows: 36 covers
  // nine numbers, 28 the last seven. A number added inside must raise the sizes around it too.
  const Data drawing = ListNumbers({0xF002000F, 36, 0xF004000F, 28, 0xF00A0CA2, 8, 7, 0xA00, 0xF00D0000, 4, 0x10000});
  drawings.insert(drawings.end(), drawing.begin(), drawing.end());
  // Positions in the text come first, one more than there are records: two positions and one
  // record of 26 bytes for the body, three and two for the header. Each record begins with 7, the
  // number of the shape in `drawing`.
  Data anchor = ListNumbers({0, 1, 7}), anchors = ListNumbers({0, 2, 3, 7}), text = ListNumbers({0, 2});
  anchor.resize(8 + 26);
  anchors.resize(12 + 26);
  AppendNumber(anchors, 7u);
  anchors.resize(12 + 2 * 26);
  text.resize(8 + 22);
  const auto package = Convert(MadeDocument{{{u"\b\1", 1}, {u"\r"}, {u"\b", 1}, {u"\r"}, {u"\b", 1}, {u"\r"}},
                                            {special},
                                            {{OldWordTable::drawings, drawings},
                                             {OldWordTable::main_shapes, anchor},
                                             {OldWordTable::header_shapes, anchors},
                                             {OldWordTable::text_box_texts, text},
                                             {OldWordTable::header_text_box_texts, text}},
                                            {{6, 2}, {7, 2}}});
  std::string shown;
  Show(package->Related("/officeDocument")->Content().Root(), shown);
  // Two paragraphs in total, that of the body and one of a box. Going round the circle once more
  // would add another "$".
  EXPECT_EQ(shown, "$$");
}

TEST(OldWord, KeysLeadToMacros) {
  // The bytes 0x41, 2 are one little-endian number and come out as "0241".
  const Data keys{0, 17, 1, 0, 5, 0, 2,    0, 'G', 0, 'o', 0, 0, 0, 3, 1, 0,
                  0, 0,  0, 0, 0, 0, 0x41, 2, 0,   0, 0,   0, 2, 0, 5, 0};
  const auto package = Convert({{u"a\r"}}, {}, {{OldWordTable::customizations, keys}});
  const opc::Part* part = package->Related("/officeDocument")->Related("/keyMapCustomizations");
  ASSERT_TRUE(part);
  EXPECT_NE(
      part->Data().AsText().ToStdString().find(R"(<wne:keymap wne:kcmPrimary="0241"><wne:macro wne:macroName="Go"/>)"),
      std::string::npos);
}

}  // namespace
}  // namespace qox::Legacy
