/*
 * Checks that a font list written to the persistent cache is read back equal, and is refused once
 * a watched place has changed or the file is cut short. The fixture gives each test a fresh folder
 * with a written list of one font. WatchPlaces has to run before WriteFontList, since the state of
 * the places is saved with the list.
 */
#include "graphics/font/FontListFile.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "base/sys/Settings.h"

namespace qox::FontSupport {
namespace {

namespace fs = std::filesystem;

class FontListFile : public testing::Test {
protected:
  void SetUp() override {
    // mkdtemp writes the real name over the X characters, so this must be a writable array.
    char path[] = "/tmp/font-list-XXXXXX";
    m_folder = mkdtemp(path);
    fs::create_directory(m_folder / "installed");
    Lumosa::SetPersistentCachePath(m_folder);
    // Pairs of a first code and a count: A to Z, then 64 Cyrillic letters from U+0410.
    const uint32_t ranges[] = {0x41, 26, 0x410, 64};
    m_list.fonts.push_back(
        {{"Sans", "Sans Bold"},
         "/fonts/sans.ttc",
         3,
         700,
         true,
         std::make_shared<InstalledCoverage>(std::string_view(reinterpret_cast<const char*>(ranges), sizeof ranges))});
    m_list.rankings["Serif"] = {0};
    WatchFrom(2);
    WriteFontList(m_list);
  }
  void TearDown() override {
    Lumosa::SetPersistentCachePath(m_before);
    fs::remove_all(m_folder);
  }
  void WatchFrom(int seconds_from_now) {
    // A start in the future makes folders created a moment ago count as unchanged; a start in the
    // past makes them too new to be watched.
    const timespec start{time(nullptr) + seconds_from_now, 0};
    WatchPlaces(m_list, {m_folder / "installed", m_folder / "settings"}, start);
  }

  // Initialized before SetUp runs, so it holds the path from before the test.
  const std::string m_before = Lumosa::GetPersistentCachePath();
  fs::path m_folder;
  FontList m_list;
};

TEST_F(FontListFile, TheNextProcessReadsWhatWasWritten) {
  FontList read;
  ASSERT_TRUE(ReadFontList(read));
  ASSERT_EQ(read.fonts.size(), 1u);
  const InstalledFont& font = read.fonts[0];
  EXPECT_EQ(font.names, m_list.fonts[0].names);
  EXPECT_EQ(font.file, "/fonts/sans.ttc");
  EXPECT_EQ(std::tuple(font.index, font.weight, font.italic), std::tuple(3, 700, true));
  EXPECT_EQ(font.coverage->Get(), m_list.fonts[0].coverage->Get());
  EXPECT_EQ(read.rankings, m_list.rankings);
}

TEST_F(FontListFile, InstalledFontsAndNewSettingsAreNoticed) {
  FontList read;
  // The first name adds a file to a watched folder, the second creates a watched path that didn't
  // exist.
  for (const char* name : {"installed/new.ttf", "settings"}) {
    std::this_thread::sleep_for(std::chrono::milliseconds(20));  // the clock of files has long steps
    std::ofstream(m_folder / name) << "new";
    EXPECT_FALSE(ReadFontList(read)) << name;
    WatchFrom(2);
    WriteFontList(m_list);
    EXPECT_TRUE(ReadFontList(read)) << name;
  }
  WatchFrom(-1);  // what changed while the fonts were listed
  EXPECT_TRUE(m_list.places.empty());
}

TEST_F(FontListFile, ACutFileIsNone) {
  const fs::path file = fs::directory_iterator(m_folder / "fonts")->path();
  // Tries each length from one byte less than the whole down to an empty file.
  for (auto size = fs::file_size(file); size-- > 0;) {
    fs::resize_file(file, size);
    FontList read;
    ASSERT_FALSE(ReadFontList(read)) << size;
  }
}

}  // namespace
}  // namespace qox::FontSupport
