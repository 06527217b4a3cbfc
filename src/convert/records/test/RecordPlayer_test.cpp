/*
 * Builds streams of drawing records by hand, turns them into documents with
 * CreateFromDrawingRecords and checks the pages that come out. Records gathers the bytes, and Pack
 * wraps them into a block; blocks can simply be joined to a longer stream. Read then collects text
 * and shapes of a page, and Describe writes the structure tree as one line that can be compared.
 * Lengths in the records are fortieths of a point, so 4000 by 8000 is a page of 100 by 200 points.
 */
#include "convert/records/RecordPlayer.h"

#include <gtest/gtest.h>

#include "pdf/content/ElementReader.h"
#include "pdf/doc/Bookmark.h"
#include "pdf/structure/STree.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

// A record starts with its kind and a number, four bytes each, and is filled up to a multiple of
// eight bytes. What the number counts depends on the kind: bytes for AddText, units of eight bytes
// for AddGlyphs.
class Records {
public:
  void Add(uint32_t kind, int32_t number, std::initializer_list<int32_t> values = {}) {
    Put(kind);
    Put(number);
    for (const int32_t value : values) Put(value);
    Fill();
  }
  void AddText(uint32_t kind, std::string_view text) {
    Add(kind, static_cast<int32_t>(text.size()));
    m_bytes += text;
    Fill();
  }
  void AddFont(std::string_view family) {
    Add(12, 6, {0, 0, 400, 0, 0, 0x3FF00000, static_cast<int32_t>(0xFFFF0000), 0, 0, 0});  // 10 points, red
    // The number leaves out the six values: 28 is the 24 zero bytes and the four of the length.
    // Head and values are 32 bytes, so Add puts no filling before what is appended next.
    Add(13, static_cast<int32_t>(28 + family.size()), {300, 100, 0, 0, 0, 0});
    m_bytes.append(24, '\0');
    Put(static_cast<int32_t>(family.size()));
    m_bytes += family;
    Fill();
  }
  void AddGlyphs(std::string_view text) {
    const auto count = static_cast<int32_t>(text.size());
    // Three units for the head with its four values and three for a glyph of six values: "Word"
    // gives 15, which is 120 bytes and needs no filling.
    Add(14, 3 + 3 * count, {0, 0, count, 0});
    for (int32_t i = 0; i < count; ++i) {
      for (const int32_t value : {i * 240, 0, 1, 240, int32_t{text[i]}, 0}) Put(value);
    }
  }

  // As a block without anything that repeats: a length, 15 in the head and the rest in bytes up to 255, and the bytes.
  std::string Pack() const {
    std::string packed = "\xF0";
    // Needs at least 15 bytes, else this wraps around. Of 400 bytes 385 remain: one byte of 255,
    // then one of 130. The last one is written even if it is 0, because it ends the length.
    size_t more = m_bytes.size() - 15;
    for (; more >= 255; more -= 255) packed += '\xFF';
    packed += static_cast<char>(more);
    packed += m_bytes;
    Records block;
    for (const size_t value : {size_t{0x7F2A8B24}, m_bytes.size(), packed.size()})
      block.Put(static_cast<uint32_t>(value));
    block.m_bytes += packed;
    block.Fill();
    return block.m_bytes;
  }

private:
  template <class T>
  void Put(T value) {
    m_bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
  }
  void Fill() { m_bytes.resize((m_bytes.size() + 7) / 8 * 8); }

  std::string m_bytes;
};

// A red square of 10 points whose corner is 20 points from that of the page, and a link on a word.
Records MakePage() {
  Records page;
  page.Add(15, 0, {4000, 8000});
  page.Add(8, 3, {static_cast<int32_t>(0xFFFF0000), 0});
  page.Add(1, 0, {800, 800});
  page.Add(7, 7, {0, 0, 400, 400});
  page.AddFont("Arial");
  page.AddText(28, "<<P>>");
  page.AddText(21, "{{URL}}https://example.com");
  page.AddGlyphs("Word");
  page.AddText(21, "{{URL_END}}");
  page.AddText(29, "<<P>>");
  page.Add(16, 0);
  return page;
}

struct Seen {
  std::string text;
  Rect path;
};

Seen Read(const PDFDoc& doc, uint32_t page) {
  Seen seen;
  ElementReader reader;
  reader.Begin(doc.GetPage(page));
  while (const Element* element = reader.Next()) {
    if (element->GetType() == Element::e_text) seen.text += element->GetTextString().ConvertToUtf8();
    if (element->GetType() == Element::e_path) element->GetBBox(seen.path);
  }
  return seen;
}

TEST(RecordPlayer, DrawsBlocks) {
  const std::string block = MakePage().Pack();
  const PDFDoc doc = CreateFromDrawingRecords(block + block);
  ASSERT_EQ(doc.GetPageCount(), 2u);
  const Seen seen = Read(doc, 2);
  EXPECT_EQ(seen.text, "Word");
  EXPECT_NEAR(seen.path.x1, 20, 0.01);
  // The square starts 20 points below the top of a page of 200 and is 10 high. As y goes up in
  // PDF, its lower edge is at 200 - 20 - 10.
  EXPECT_NEAR(seen.path.y1, 170, 0.01);
  EXPECT_NEAR(seen.path.x2, 30, 0.01);
  EXPECT_EQ(doc.GetPage(2).GetNumAnnots(), 1u);
}

// A dot is a piece of content and brackets hold a child: "TR(TD)(TD..)" is a row with an empty
// cell and one with two pieces.
std::string Describe(const Struct::SElement& element) {
  std::string text = element.GetType();
  for (uint32_t i = 0; i < element.GetNumKids(); ++i)
    text += element.IsContentItem(i) ? "." : '(' + Describe(element.GetAsStructElem(i)) + ')';
  return text;
}

TEST(RecordPlayer, TellsStructure) {
  Records pages;
  const auto add_text = [&](std::string_view tag) {
    pages.AddText(28, tag);
    pages.AddGlyphs("a");
    pages.AddText(29, tag);
  };
  pages.AddText(21, "{{lang}}en");  // isn't on any page
  pages.Add(15, 0, {4000, 8000});
  pages.AddFont("Arial");
  add_text("<<#H1::3>>Heading");
  // This gets a bookmark, but no element in the tree.
  pages.AddText(28, "<<#NonStruct::4>>Mark");
  add_text("<<P:UL|0_7:5>>");
  add_text("<<P:UL|1_7:6>>");
  pages.AddText(28, "<<Table::8>>");
  pages.AddText(28, "<<TR::0>>{spacer_cols:[0;]}");
  add_text("<<TD::[1,0]>>");
  pages.Add(16, 0);
  pages.Add(15, 0, {4000, 8000});
  // The number 8 continues the table of the page before, so its cell ends up with content from
  // both pages. The cell is the second of its row, which is why an empty one stands in front.
  pages.AddText(28, "<<Table::8>>");
  pages.AddText(28, "<<TR::0>>");
  add_text("<<TD::[1,0]>>");
  pages.AddText(29, "<<Table::8>>");
  add_text("<<Slide::9>>");
  const PDFDoc doc = CreateFromDrawingRecords(pages.Pack());

  ASSERT_EQ(doc.GetPageCount(), 2u);
  EXPECT_EQ(Describe(Struct::STree(doc.GetStructTree()).GetKid(0)),
            "Document(H1.)(UL(LI(LBody(P.)))(UL(LI(LBody(P.)))))(Table(TR(TD)(TD..)))(Slide.)");
  const Bookmark heading = doc.GetFirstBookmark(), group = heading.GetNext();
  EXPECT_EQ(SDF::FindText(heading.GetSDFObj(), "Title").ConvertToUtf8(), "Heading");
  EXPECT_EQ(SDF::FindText(group.GetFirstChild().GetSDFObj(), "Title").ConvertToUtf8(), "Mark");
}

TEST(RecordPlayer, EndsAtDamage) {
  const std::string good = MakePage().Pack();
  EXPECT_EQ(CreateFromDrawingRecords("").GetPageCount(), 0u);
  EXPECT_EQ(CreateFromDrawingRecords(good.substr(0, good.size() / 2)).GetPageCount(), 0u);
  EXPECT_EQ(CreateFromDrawingRecords(good + "no block").GetPageCount(), 1u);

  const std::pair<uint32_t, int32_t> bad[] = {{0, 0},  {26, 0}, {39, 1},    {40, 1},
                                              {41, 0}, {14, 3}, {21, 1000}, {12, -1}};
  for (const auto& [kind, number] : bad) {
    // The finished page and the one opened before the bad record stay, the one behind it isn't
    // reached: 2 pages. The text of 1000 bytes, for example, is longer than what is left of the
    // stream.
    Records page = MakePage();
    page.Add(15, 0, {4000, 4000});
    page.Add(kind, number, {1, 1});
    page.Add(15, 0, {4000, 4000});
    EXPECT_EQ(CreateFromDrawingRecords(page.Pack()).GetPageCount(), 2u) << kind;
  }
}

}  // namespace
}  // namespace qox::PDF
