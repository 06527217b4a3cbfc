/*
 * Tests how CMap programs cut text into codes and map these to CIDs and to Unicode. The fixture
 * writes each program into a stream of a fresh document, and two helpers turn the results into
 * strings, so that a whole mapping is compared at once. Damaged programs and circular parents are
 * tried as well. The last test follows a chain of parents, flattens it, writes it and reads it
 * again.
 */
#include "pdf/font/CMap.h"

#include <gtest/gtest.h>

#include "io/codecs/test/Run.h"
#include "pdf/font/CMapStm.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::Fnt {
namespace {

using namespace std::string_literals;

struct CMapTest : testing::Test {
  RefPtr<SDF::Document> doc = MakeRef<SDF::Document>();

  SDF::Obj& Stream(const std::string& program) {
    return *doc->CreateIndirectStream(program.data(), program.size(), nullptr);
  }
  std::shared_ptr<const CMap> Make(const std::string& program) { return CMap::Create(Stream(program)); }
  // Plain entries are read in a quicker way as long as the end of the program isn't near.
  std::vector<std::shared_ptr<const CMap>> MakeBothWays(const std::string& program) {
    // The first program ends right behind its entries, while 200 spaces push the end away in the
    // second. Both must give the same results.
    return {Make(program), Make(program + std::string(200, ' '))};
  }
};

// The codes and CIDs of a text: "code>cid", with the length when the text ends inside the code.
std::string Codes(const CMap& cmap, StringRef text) {
  std::string result;
  while (!text.empty()) {
    uint32_t code, cid;
    const auto length = static_cast<uint32_t>(cmap.ReadCode(text, code, cid));
    char entry[40];
    std::snprintf(entry, sizeof entry, "%s%X>%u", result.empty() ? "" : " ", code, cid);
    result += entry;
    // A text can end inside a code. The reader then tells the full length, which is more than what
    // is left, so the loop must stop here: a lone 0x81 gives "8100>0 (2)".
    if (length > text.size()) return result + " (" + std::to_string(length) + ')';
    text.TakeFront(length);
  }
  return result;
}

// The room is what the map may write to. It must not exceed the 8 units of the buffer.
std::u16string Text(const CMap& cmap, uint32_t code, size_t room = 8) {
  char16_t units[8];
  int32_t count = 0;
  const bool found = cmap.MapToUnicode(code, {units, room}, count);
  return found ? std::u16string(units, count) : u"?";
}

TEST_F(CMapTest, TextIsCutIntoCodes) {
  // The single entry for 8145 lies inside the range from 8140 and beats it: 7, not 633 + 5 = 638.
  // A is 0x41 - 0x20 + 1 = 34. The last code is a surrogate pair and is read as one character,
  // 0x1F600.
  const std::string program =
      "1 begincodespacerange <00> <80> <8140> <9FFC> endcodespacerange\n"
      "1 begincidrange <20> <7E> 1 endcidrange 1 begincidrange <8140> <817E> 633 endcidrange\n"
      "1 begincidchar <8145> 7 endcidchar 1 begincidchar <D83DDE00> 99 endcidchar";
  // An empty name stands for the program above. Some literals are split before the letter A, as a
  // hex escape would take it for one more digit.
  const struct {
    const char* cmap;
    std::string text, codes;
  } cases[] = {
      {"", "A\x81\x40\x81\x45\xD8\x3D\xDE\x00"s, "41>34 8140>633 8145>7 1F600>99"},
      {"",
       "\x90\x50"
       "A",
       "9050>0 41>34"},  // unmapped, but as long as its code space says
      {"", "\x90 A\xFF", "9020>0 41>34 0>0"},
      {"", "\x81", "8100>0 (2)"},
      {"Identity-H", "\xD8\x3D\xDE\x00\x41"s, "D83D>55357 DE00>56832 41>65"},
      {"Adobe-Korea1-2", "\x00\x29\x00\x46"s, "29>41 46>70"},
      {"GBK2K-H",
       "\x81\x30\x81\x30"
       "A\xB0\xA1",
       "81308130>0 41>34 B0A1>940"},
      {"90ms-RKSJ-V", "\x82\xA0", "82A0>843"},
  };
  for (const auto& own : MakeBothWays(program)) {
    EXPECT_FALSE(own->IsSingleByte());
    for (const auto& c : cases) {
      const auto cmap = *c.cmap ? CMap::CreateFromName(c.cmap) : own;
      EXPECT_EQ(Codes(*cmap, c.text), c.codes) << c.cmap << c.text;
    }
    EXPECT_EQ(own->MapToCID(0x1F600), 99u);
  }
  // In this mode a surrogate pair is one code. D83D before 0041 has no partner, so it stays a code
  // of two bytes.
  EXPECT_EQ(Codes(CMapIdentity(true, CMapIdentity::Codes::UTF16), "\xD8\x3D\xDE\x00\xD8\x3D\x00\x41"s),
            "1F600>128512 D83D>55357 41>65");
}

TEST_F(CMapTest, CodesBecomeText) {
  // Where entries overlap, the first one of a kind holds: 0x90 takes 0x20 + 0x90 = 0xB0 from the
  // first range, and 0x5 keeps its first text. Single entries beat ranges, or 0x5 would be a
  // percent sign. The list has two texts for four codes, so 0x202 has none. In the last range the
  // low surrogate counts up.
  const auto both = MakeBothWays(
      "2 beginbfrange <0000> <00FF> <0020> <0080> <017F> <0000> endbfrange\n"
      "1 beginbfrange <0200> <0203> [<00660069> <0041>] endbfrange\n"
      "3 beginbfchar <0005> <D83DDE00> <0300> <41> <0005> <0042> endbfchar 1 beginbfrange <0400> <0410> <D83DDE00>"
      " endbfrange");
  const struct {
    uint32_t code;
    std::u16string text;
  } cases[] = {{0x10, u"0"},   {0x5, u"\U0001F600"}, {0x90, u"\u00B0"}, {0x100, u"\u0080"},     {0x180, u"?"},
               {0x200, u"fi"}, {0x201, u"A"},        {0x202, u"?"},     {0x401, u"\U0001F601"}, {0x300, u"A"}};
  for (const auto& cmap : both) {
    for (const auto& c : cases) EXPECT_EQ(Text(*cmap, c.code), c.text) << c.code;
    // Text that does not fit is cut, and still counts as found.
    EXPECT_EQ(Text(*cmap, 0x200, 1), u"f");
  }
  EXPECT_EQ(Text(*CMap::CreateFromName("Adobe-Japan1-UCS2"), 843), u"\u3042");
}

TEST_F(CMapTest, DamagedAndHostilePrograms) {
  // In order: a code of five bytes, an empty text, an end that does not match its beginning, and a
  // missing count.
  for (const char* program : {"1 begincidrange <0000000000> <00> 1 endcidrange", "1 beginbfchar <00> <> endbfchar",
                              "1 beginbfchar <00> <0041> endbfrange", "begincidchar <00> 1 endcidchar"}) {
    EXPECT_EQ(Make(program), nullptr) << program;
  }
  // A stream that is its own parent must not be followed forever. Its own entries stay good, as
  // they do below an unknown parent.
  SDF::Obj& own_parent = Stream("1 begincidchar <41> 5 endcidchar");
  own_parent.Put("UseCMap", &own_parent);
  SDF::Obj& unknown_parent = Stream("/Klingon-H usecmap 1 begincidchar <41> 5 endcidchar");
  for (SDF::Obj* stream : {&own_parent, &unknown_parent}) EXPECT_EQ(Codes(*CMap::Create(*stream), "AB"), "41>5 0>0");
  EXPECT_THROW(CMap::CreateFromName("Klingon-H"), CMap::CMapNotFoundExc);
  // Ranges that all overlap take no more than their own room.
  std::string many = "1 begincidrange ";
  // The decimal digits are read as hexadecimal here. The first range starts at 0x10000000 with CID
  // 1, so 0x10000005 gets 1 + 5 = 6. The sixth range, which starts right there, would give 1.
  for (int i = 0; i < 30000; ++i) many += "<" + std::to_string(10000000 + i) + "> <99999999> 1 ";
  EXPECT_EQ(Make(many + "endcidrange")->MapToCID(0x10000005), 6u);
}

TEST_F(CMapTest, AChainOfCMapsIsWrittenAsOne) {
  SDF::Obj& grandparent = Stream(
      "%!PS\n% grandparent\n/H usecmap 1 begincodespacerange <0000> <FFFF> endcodespacerange\n"
      "1 begincidrange <8140> <84BE> 1000 endcidrange");
  SDF::Obj& parent = Stream("% parent\n%%EndComments\n/WMode 1 def 2 begincidchar <8141> 5 <8142> 6 endcidchar");
  parent.Put("UseCMap", &grandparent);
  SDF::Obj& stream = Stream("/CMapName /Own def 1 begincidchar <8141> 7 endcidchar");
  stream.Put("UseCMap", &parent);
  const std::string text = "\x81\x40\x81\x41\x81\x42\x81\x43\x84\xBE\x30\x21";
  // The nearest map wins: 8141 is 7 from the stream itself, 8142 is 6 from the parent, and 8143 is
  // 1003 from the grandparent. 3021 comes from the predefined map H.
  const std::string codes = "8140>1000 8141>7 8142>6 8143>1003 84BE>1894 3021>1125";
  EXPECT_EQ(Codes(*CMap::Create(stream), text), codes);

  std::string header;
  CMapStm cmap(stream);
  cmap.FlattenUseCMap(&header);
  // Comments are collected from the parent upwards, each block between line ends.
  EXPECT_EQ(header, "\n% parent\n\n%!PS\n% grandparent\n\n");
  EXPECT_EQ(Codes(cmap, text), codes);
  cmap.WriteStream(true, header);
  // The chain now ends at the predefined map, which is referred to by name.
  EXPECT_TRUE(stream.FindObj("UseCMap")->IsName("H"));
  EXPECT_EQ(Codes(*CMap::Create(stream), text), codes);
  const std::string program = Filters::ReadAll(*stream.GetDecodedStream());
  // Ranges are split where the first byte of the code changes: 8200 is 0xC0 above 8140, so its
  // part starts at 1000 + 192 = 1192.
  EXPECT_NE(program.find("<8143> <81ff> 1003\n<8200> <82ff> 1192\n"), program.npos) << program;
}

}  // namespace
}  // namespace qox::PDF::Fnt
