/*
 * Tests the reading of Outlook messages from the inside out: unpacking RTF, taking HTML out of it,
 * then whole messages. MadeMessage builds the compound files for the latter in memory, and they go
 * through CompoundFile and ReadOutlookMessage like files from a disk.
 */
#include "legacy/mail/outlook/OutlookMessage.h"

#include <gtest/gtest.h>

#include "legacy/cfb/CompoundWriter.h"
#include "legacy/mail/outlook/CompressedRtf.h"
#include "legacy/mail/outlook/HtmlInRtf.h"

namespace qox::Legacy {
namespace {

Bytes AsBytes(const std::string& text) { return {reinterpret_cast<const unsigned char*>(text.data()), text.size()}; }

// The example of [MS-OXRTFCP]
TEST(OutlookMessage, RtfIsUnpacked) {
  // The length is given because the bytes contain zeros, at the first of which a plain literal
  // would end. It is 4 more than the 45 (2d) that the header states.
  std::string packed(
      "\x2d\0\0\0\x2b\0\0\0LZFu\xf1\xc5\xc7\xa7\x03\0\x0a\0rcpg125B\x32\x0a\xf3 hel\x09\0 "
      "bw\x05\xb0ld}\x0a\x80\x0f\xa0",
      49);
  EXPECT_EQ(UnpackRtf(AsBytes(packed)), "{\\rtf1\\ansi\\ansicpg1252\\pard hello world}\r\n");
  // Lies behind the 16 bytes of the header, so the packed data no longer fits its checksum.
  packed[20] = 'x';
  EXPECT_EQ(UnpackRtf(AsBytes(packed)), "") << "the checksum is wrong";
}

TEST(OutlookMessage, HtmlIsTakenOutOfRtf) {
  const std::string rtf =
      R"({\rtf1\ansi\ansicpg1252\fromhtml1 \deff0{\fonttbl{\f0\fcharset0 A;}{\f1\fcharset204 B;}})"
      R"({\*\htmltag64 <p>}\htmlrtf {\htmlrtf0 caf\'e9{\f1\'e4} \u8364 ?{\*\htmltag84 &nbsp;}\htmlrtf \'a0\htmlrtf0)"
      R"({\*\mhtmltag5 x}\htmlrtf }\htmlrtf0 \par a\{b{\*\htmltag72 </p>}})";
  ASSERT_TRUE(HoldsHtml(AsBytes(rtf)));
  EXPECT_EQ(TakeHtml(AsBytes(rtf)), "<p>caféд €&nbsp;\r\na{b</p>");
  EXPECT_FALSE(HoldsHtml(AsBytes(R"({\rtf1\ansi\fromtext x})")));
}

class MadeMessage {
public:
  // Returns the index of the new storage, which is the parent for what goes into it.
  size_t AddStorage(size_t parent, const std::string& name) {
    m_items.push_back({.parent = parent, .name = name, .is_storage = true});
    return m_items.size() - 1;
  }
  void Add(size_t parent, const std::string& name, const std::string& data) {
    m_items.push_back({.parent = parent, .name = name, .data = ByteSpan({data.begin(), data.end()})});
  }
  CompoundFile Save() const { return CompoundFile(WriteCompoundFile(m_items)); }

private:
  // Item 0 is the root, so parent 0 means the top level.
  std::vector<CompoundItem> m_items{{.is_storage = true}};
};

TEST(OutlookMessage, MessagesHoldOthers) {
  // One number of 16 bytes: type 3, the id with its low byte first, four bytes of flags, and the
  // value filled up with zeros to eight.
  const auto number = [](char id_low, char id_high, const std::string& value) {
    return std::string{3, 0, id_low, id_high, 0, 0, 0, 0} + value + std::string(8 - value.size(), '\0');
  };
  // The bytes E3 04 are 0x04E3, which is 1251.
  const std::string cyrillic = number(char(0xFD), 0x3F, "\xE3\x04");  // 1251
  MadeMessage outer;
  outer.Add(0, "__properties_version1.0", std::string(32, '\0') + cyrillic + number(0x17, 0, "\x02"));
  outer.Add(0, "__substg1.0_0037001E", "\xE4\xE0");
  outer.Add(0, "__substg1.0_1000001F", std::string("h\0i\0", 4));
  const size_t names = outer.AddStorage(0, "__nameid_version1.0");
  outer.Add(names, "__substg1.0_00020102", "names");
  // Added before number 0, so that the test of the order below depends on the sorting.
  const size_t second = outer.AddStorage(0, "__attach_version1.0_#00000001");
  outer.Add(second, "__substg1.0_3001001E", "inner");
  const size_t inner = outer.AddStorage(second, "__substg1.0_3701000D");
  outer.Add(inner, "__properties_version1.0", std::string(24, '\0') + cyrillic);
  outer.Add(inner, "__substg1.0_0037001E", "\xE4");
  // Compound files keep streams of less than 4096 bytes in a separate small stream, so this one is
  // long enough to lie in sectors of its own.
  outer.Add(inner, "__substg1.0_1000001E", std::string(5000, 'x'));
  const size_t first = outer.AddStorage(0, "__attach_version1.0_#00000000");
  outer.Add(first, "__substg1.0_3707001E", "a.txt");
  outer.Add(first, "__substg1.0_37010102", "A");

  const CompoundFile file = outer.Save();
  ASSERT_TRUE(IsOutlookMessage(file));
  const Message message = ReadOutlookMessage(file);
  EXPECT_EQ(message.subject + message.body, "даhi");
  EXPECT_EQ(message.importance, Message::Importance::high);
  ASSERT_EQ(message.files.size(), 2u);
  EXPECT_EQ(message.files[0].name, "a.txt");
  EXPECT_EQ(message.files[0].data.AsText(), "A");
  EXPECT_EQ(message.files[1].name, "inner.msg");
  const CompoundFile saved(message.files[1].data);
  // The inner message had a header of 24 bytes. Its code page, and so this letter, is found only
  // if the header was lengthened when it was saved.
  EXPECT_EQ(ReadOutlookMessage(saved).subject, "д");
  EXPECT_EQ(ReadOutlookMessage(saved).body, std::string(5000, 'x'));
  EXPECT_EQ(saved.Read("__nameid_version1.0/__substg1.0_00020102").AsText(), "names");
}

TEST(OutlookMessage, RtfShowsPictures) {
  const std::string rtf = R"({\rtf1 a{\objattph  }b \objattph c})";
  // Width 96 stands at byte 18 and height -48 at 22. No resolution is stated, so 96 pixels an inch
  // make 1440 and 720 twips. The whole has 2 + 16 + 8 + 30 = 56 bytes.
  const std::string bitmap =
      "BM" + std::string(16, '\0') + std::string("\x60\0\0\0\xD0\xFF\xFF\xFF", 8) + std::string(30, '\0');
  MadeMessage message;
  message.Add(0, "__properties_version1.0", std::string(32, '\0'));
  // The size is written as one byte, so the text must stay short. The checksum may be zero, as it
  // isn't compared for "MELA".
  message.Add(0, "__substg1.0_10090102",
              std::string(4, '\0') + static_cast<char>(rtf.size()) + std::string(3, '\0') + "MELA" +
                  std::string(4, '\0') + rtf);
  for (const std::string& content : {bitmap, std::string("other")}) {
    const size_t file = message.AddStorage(0, "__attach_version1.0_#" + std::to_string(content != bitmap));
    message.Add(message.AddStorage(file, "__substg1.0_3701000D"), "CONTENTS", content);
  }
  const Message read = ReadOutlookMessage(message.Save());
  // Of the two blanks behind the first \objattph, one ended the word and goes with it. The second
  // place keeps its word, as its object is no bitmap.
  EXPECT_EQ(read.body, "{\\rtf1 a{{\\pict\\picwgoal1440\\pichgoal720\\bin56 " + bitmap + "} }b \\objattph c}");
  EXPECT_EQ(read.files.size(), 1u) << "the other object is embedded";
}

}  // namespace
}  // namespace qox::Legacy
