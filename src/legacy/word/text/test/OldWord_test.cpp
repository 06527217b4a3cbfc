#include "legacy/word/text/OldWord.h"

#include <gtest/gtest.h>

#include <map>

#include "io/schema/office/w.h"
#include "legacy/cfb/test/MadeCompoundFile.h"
#include "legacy/word/file/OldWordInfo.h"

namespace qox::Legacy {
namespace {

namespace el = XML::w::el;
using Data = std::vector<unsigned char>;

template <class Number>
void Append(Data& data, Number number) {
  const auto* bytes = reinterpret_cast<const unsigned char*>(&number);
  data.insert(data.end(), bytes, bytes + sizeof number);
}

struct Piece {
  std::u16string text;
  uint16_t change = 0;  // an odd number: the list of modifiers with half of it
};

// A document of Word 97 whose formats all stand in the table of pieces
std::unique_ptr<opc::Package> Convert(const std::vector<Piece>& pieces, const std::vector<Data>& lists = {},
                                      std::map<OldWordTable, Data> tables = {}) {
  constexpr size_t kTables = 100, kText = 1024;
  Data main(kText), positions(4), places;
  uint32_t length = 0;
  for (const Piece& piece : pieces) {
    Append(places, uint16_t{0});
    Append(places, static_cast<uint32_t>(main.size()));
    Append(places, piece.change);
    for (const char16_t unit : piece.text) Append(main, unit);
    Append(positions, length += static_cast<uint32_t>(piece.text.size()));
  }
  Data& table = tables[OldWordTable::pieces];
  for (const Data& list : lists) {
    table.push_back(1);
    Append(table, static_cast<uint16_t>(list.size()));
    table.insert(table.end(), list.begin(), list.end());
  }
  table.push_back(2);
  Append(table, static_cast<uint32_t>(positions.size() + places.size()));
  table.insert(table.end(), positions.begin(), positions.end());
  table.insert(table.end(), places.begin(), places.end());

  const auto put = [&main](size_t place, uint32_t number) { std::memcpy(main.data() + place, &number, 4); };
  put(0, 193u << 16 | 0xA5EC);
  put(76, length);
  put(152, kTables);
  Data all(1);
  for (const auto& [kind, data] : tables) {
    put(154 + 8 * static_cast<size_t>(kind), static_cast<uint32_t>(all.size()));
    put(158 + 8 * static_cast<size_t>(kind), static_cast<uint32_t>(data.size()));
    all.insert(all.end(), data.begin(), data.end());
  }
  RunInfo info;
  return ConvertOldWord(CompoundFile(MakeCompoundFile({{u"WordDocument", main}, {u"0Table", all}})), "", info);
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
  constexpr uint16_t kBold = 85 << 1 | 1 << 8;
  const struct {
    std::vector<Piece> pieces;
    const char* text;
  } cases[] = {
      {{{u"Quick"}, {u"ly", kBold}, {u" saved", 1}, {u"\r"}}, "Quick*ly/ saved$"},
      {{{u"a"}, {u"b", 3}, {u"\r"}}, "a*/</>b$"},
      // An object without a picture hides nothing.
      {{{u"a\x13 EMBED X \x14r\x15 b\rc\r"}}, "a{ EMBED X }r b$c$"},
      {{{u"no mark"}}, "no mark$"},
  };
  for (const auto& one : cases) {
    const auto package = Convert(one.pieces, {italics, changed});
    std::string shown;
    Show(package->Related("/officeDocument")->Content().Root(), shown);
    EXPECT_EQ(shown, one.text);
  }
}

// Options that a file is too short to say are those of its version.
TEST(OldWord, OptionsOfOlderPrograms) {
  const auto find = [](const Data& properties, XML::Name option) {
    const auto package = Convert({{u"a\r"}}, {}, {{OldWordTable::document_properties, properties}});
    const XML::Node& root = package->Related("/officeDocument")->Related("/settings")->Content().Root();
    return root.Child(el::settings)->Child(el::compat)->Child(option) != nullptr;
  };
  Data later(544);
  EXPECT_TRUE(find(Data(500), el::doNotUseHTMLParagraphAutoSpacing));
  EXPECT_FALSE(find(later, el::doNotUseHTMLParagraphAutoSpacing));
  EXPECT_TRUE(find(later, el::adjustLineHeightInTable));
  later[512] = 1 << 3 | 1 << 2;
  EXPECT_TRUE(find(later, el::doNotUseHTMLParagraphAutoSpacing));
  EXPECT_FALSE(find(later, el::adjustLineHeightInTable));
}

}  // namespace
}  // namespace qox::Legacy
