/*
 * Checks how preference files are read, how settings draw on them, and how the log keeps within
 * its size. Files and logs are written under temporary names.
 */
#include "editor/formats/Preferences.h"

#include <gtest/gtest.h>

#include "editor/EditError.h"
#include "editor/formats/EditLog.h"
#include "editor/formats/EditSettings.h"
#include "io/streams/TempFile.h"

namespace qox::PDF::Editor {
namespace {

const std::string kHead = "MIROK PREFS\nOWNER:UlvexServer\nVERSION: 401\n";

TEST(Preferences, ReadsValuesAsTheyAreWritten) {
  // A later [A] adds to the earlier one, and KEY replaces key, so three entries remain. In Key2,
  // \x20ac is hexadecimal for the euro sign, \101 is octal for 65, "A", and a backslash at the end
  // of a line joins the next.
  const Preferences read(kHead +
                         "[A] more\r\n key = a\\;b\\\\; rest\r\nKey2=\\x20ac\\101\\n\\\n;\nKEY=c;\n[-- END --]\n"
                         "; [no section]\n[A]\nlast=1;\n[-- END --]");
  EXPECT_EQ(read.version, 401);
  const Preferences::Section expected = {{"KEY", "c"}, {"Key2", "\u20acA\n"}, {"last", "1"}};
  EXPECT_EQ(read.GetSection("A"), expected);
  EXPECT_EQ(*read.Find("A", "LAST"), "1");
  // Names of sections depend on case, while those of keys don't.
  EXPECT_EQ(read.Find("a", "last"), nullptr);
  // In turn: no head, a blank before it, a value without its semicolon, a section without its end.
  for (const std::string& damaged : std::vector<std::string>{"", ' ' + kHead, kHead + "[A]\nb=c", kHead + "[A]\nb=c;"})
    EXPECT_THROW(Preferences{damaged}, EditError);
}

TEST(Preferences, FilesThatIncludeThemselvesAreReadOnce) {
  SDF::TempFile file;
  const std::string path = file.MakeUniquePath(".cfg").ConvertToUtf8(), name = path.substr(path.rfind('/') + 1);
  const std::string text = kHead + "#include folder\\" + name + "\n[Settings]\nDo Tabs= TRUE;\n[-- END --]\n";
  ASSERT_TRUE(
      Filters::WriteBufferToFile(UString(path), reinterpret_cast<const unsigned char*>(text.data()), text.size()));
  const EditSettings settings(Preferences::ReadFile(path));
  EXPECT_TRUE(settings.IsOn("do tabs"));
  EXPECT_FALSE(settings.IsOn("Do Columns"));  // a file states all that is on
  EXPECT_TRUE(EditSettings().IsOn("Do Columns"));
  EXPECT_EQ(settings.Get("Max Pages Per Block"), "200");
}

TEST(EditLog, LosesItsOldestLines) {
  SDF::TempFile file;
  const UString path = file.MakeUniquePath(".log");
  EditSettings settings;
  AddToLog(settings, "nowhere");
  settings.Set("Log File", path.ConvertToUtf8());
  settings.Set("SPOOLER/Max. Log Size (kB)", "2");
  settings.Set("SPOOLER/Log Trunc. Size (kB)", "1");
  // Each line takes 5 bytes, so 5000 are written against a limit of 2 * 1024.
  for (int i = 1000; i < 2000; ++i) AddToLog(settings, std::to_string(i));
  std::vector<unsigned char> text;
  ASSERT_TRUE(Filters::FileIntoBuffer(path, text));
  EXPECT_LE(text.size(), 2048u);
  EXPECT_EQ(text.size() % 5, 0u);  // whole lines
  EXPECT_EQ(std::string(text.end() - 5, text.end()), "1999\n");
}

}  // namespace
}  // namespace qox::PDF::Editor
