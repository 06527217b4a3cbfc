/*
 * Checks how lists of modifiers are cut into codes and operands, with bytes written out here, and
 * whether whole documents open with their text and formats complete. The documents come from a
 * folder that the environment names; without it the second test is skipped, while the first needs
 * no files.
 */
#include "legacy/word/file/OldWordFile.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "base/text/Unicode.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/StdFile.h"

namespace qox::Legacy {
namespace {

TEST(Modifiers, CodesOfBothForms) {
  // Gives each modifier as its code in hex and the size of its operand, so one string shows both
  // where the reader stopped and what it took.
  const auto read = [](std::initializer_list<unsigned char> bytes, ModifierForm form) {
    std::string found;
    Modifier modifier;
    const std::vector<unsigned char> list(bytes);
    for (Modifiers modifiers(list, form); modifiers.Next(modifier);) {
      char text[32];
      std::snprintf(text, sizeof text, "%04X:%zu ", modifier.code, modifier.operand.size());
      found += text;
    }
    return found;
  };
  const auto today = ModifierForm::word_97, old = ModifierForm::older;
  // The 16 bits of size behind D608 say 5, one more than the 4 bytes that follow. The last code
  // lacks its operand, so it must not appear.
  EXPECT_EQ(read({0x35, 0x08, 1, 0x08, 0xD6, 5, 0, 1, 2, 3, 4, 0x03, 0xC6, 2}, today), "0835:1 D608:4 ");
  // A size of 255 is no size here: the operand is measured by its two counts, 1 + 4 * 1 + 1 + 3 *
  // 1 = 9.
  EXPECT_EQ(read({0x15, 0xC6, 255, 1, 9, 9, 9, 9, 1, 8, 8, 8, 0x36, 0x08, 0}, today), "C615:9 0836:1 ");
  EXPECT_EQ(read({85, 1, 84, 83, 111, 1, 7, 98, 6}, old), "0835:1 2A33:0 C000:1 2A42:1 ");
  // The same 111 as above, but its operand is two fixed bytes, 1 and 7, instead of a length and
  // one byte. A wrong size would also spoil the 98 behind it.
  EXPECT_EQ(read({111, 1, 7, 98, 6}, ModifierForm::older_far_east), "4000:2 2A42:1 ");
}

std::unique_ptr<OldWordFile> Open(const char* name, StringRef password = "") {
  const char* corpus = std::getenv("LUMOSA_CORPUS");
  if (!corpus) return nullptr;
  Filters::StdFile file(UString(StringRef(std::string(corpus) + "/office/office/" + name)),
                        Filters::StdFile::e_read_mode);
  return std::make_unique<OldWordFile>(std::make_shared<CompoundFile>(Filters::ReadAll(file)), password);
}

// Text in many pieces after quick saves, Word 6 with Cyrillic letters, an encrypted file
TEST(OldWordFile, FormatsCoverTheText) {
  const struct {
    const char *name, *password, *words;
  } cases[] = {{"o_kurs.doc", "", "ВЫСШАЯ КОММЕРЧЕСКАЯ ШКОЛА\r"},
               {"52117.doc", "", "Установка Microsoft Word 6.0\r"},
               {"password_password_cryptoapi.doc", "password", "This is a test\r"}};
  for (const auto& c : cases) {
    const auto file = Open(c.name, c.password);
    if (!file) GTEST_SKIP() << "needs LUMOSA_CORPUS";
    const std::string text = Uni::FromUTF16Native(file->GetText());
    EXPECT_NE(text.find(c.words), std::string::npos) << text.substr(0, 300);
    // Compares only the last end with the text; gaps further in would go unseen.
    EXPECT_EQ(file->GetRuns().back().end, file->GetText().size());
    EXPECT_EQ(file->GetParagraphs().back().end, file->GetText().size());
  }
}

}  // namespace
}  // namespace qox::Legacy
