// What Fontconfig said about the installed fonts, kept on the disk for the next process: to ask it takes longer than to
// draw a page.
//
// A file is good as long as Fontconfig's settings, the folders of fonts and the environment are what they were. It
// holds, as native 32-bit numbers and as texts with their size in front:
//
//   format, coverage of all fonts, environment
//   places    count, then of each: path, time of its last change (two numbers)
//   fonts     count, then of each: names (with their count), file, index, weight, whether it is italic,
//             where its coverage begins and how many bytes it has
//   rankings  count, then of each: its key, the numbers of the fonts
#pragma once

#include <ctime>
#include <map>
#include <string>
#include <vector>

#include "graphics/font/InstalledFonts.h"
#include "os/Files.h"

namespace qox::FontSupport {

struct FontList {
  struct WatchedPath {
    std::string path;
    uint64_t changed;  // in nanoseconds; 0: nothing is there
  };

  std::vector<InstalledFont> fonts;
  std::map<std::string, std::vector<uint32_t>> rankings;  // which fonts the settings prefer, by what was asked
  os::Mapping file;                 // where the coverage of the fonts lies; most of it is never read
  std::vector<WatchedPath> places;  // what the list depends on; none when it can't be kept
};

// Notes when `paths` were changed last. When that was after `start`, the list may lack the change and is not kept.
void WatchPlaces(FontList& list, const std::vector<std::string>& paths, const timespec& start);

// False when there is no such file, or it is out of date.
bool ReadFontList(FontList& list);
void WriteFontList(const FontList& list) noexcept;  // a failure only costs the next process its time

}  // namespace qox::FontSupport
