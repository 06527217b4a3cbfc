/*
 * Stores the list of installed fonts in a cache file and reads it back while it still holds. A
 * stored list is accepted only if its format, the environment and the change times of all watched
 * paths match. WatchPlaces has to fill in those paths before WriteFontList, which writes nothing
 * without them. Coverage is handed out as views into the mapped file, so the list that was read
 * keeps the mapping.
 */
#include "graphics/font/FontListFile.h"

#include <sys/stat.h>

#include <clocale>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <functional>

#include "base/core/Exception.h"
#include "base/sys/PathOps.h"
#include "base/sys/Settings.h"
#include "io/cache/CacheFolder.h"
#include "os/Files.h"
#include "os/Random.h"

namespace qox::FontSupport {
namespace {

constexpr uint32_t kFormat = 0x38544e46;  // another one whenever fonts are ranked otherwise
constexpr size_t kFiles = 16;             // for programs and users with environments of their own
constexpr uint64_t kSecond = 1'000'000'000;
// 20 milliseconds.
constexpr uint64_t kClockStep = kSecond / 50;  // the times of files lag behind the clock

uint64_t ToNanoseconds(const timespec& time) {
  return static_cast<uint64_t>(time.tv_sec) * kSecond + static_cast<uint64_t>(time.tv_nsec);
}

// Takes the time of the last status change, which moves on renaming and new permissions as well as
// new content. A path that can't be examined gives 0, so its later appearance counts as a change.
uint64_t FindChange(const std::string& path) {
  struct stat info;
  return stat(path.c_str(), &info) == 0 ? ToNanoseconds(info.st_ctim) : 0;
}

// All that decides which settings Fontconfig reads and which languages it prefers. Settings may name programs, too.
std::string DescribeEnvironment() {
  std::error_code error;
  // With an error code the call doesn't throw; on failure the name is just empty.
  std::string text = std::filesystem::read_symlink("/proc/self/exe", error).filename();
  const char* locale = std::setlocale(LC_CTYPE, nullptr);
  text += '\n' + std::string(locale ? locale : "");
  for (const char* name :
       {"FONTCONFIG_FILE", "FONTCONFIG_PATH", "FONTCONFIG_SYSROOT", "HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME",
        "XDG_DATA_DIRS", "XDG_CURRENT_DESKTOP", "FC_LANG", "LC_ALL", "LC_CTYPE", "LANG"}) {
    const char* value = std::getenv(name);
    // Unset variables add an empty line, so that each value keeps its place and the same value in
    // two different variables gives two different texts.
    text += '\n' + std::string(value ? value : "");
  }
  return text;
}

std::string FindPath(const std::string& environment) {
  // Different environments may get the same number. They then overwrite each other's file, and
  // ReadFontList notices by comparing the whole text.
  const size_t number = std::hash<std::string>()(environment) % kFiles;
  return Common::MakeCacheFolder("fonts") + "/installed-" + std::to_string(number);
}

// In the byte order of the machine, as memcpy reads it back.
void Put(std::string& out, uint32_t number) { out.append(reinterpret_cast<const char*>(&number), sizeof number); }

void Put(std::string& out, std::string_view text) {
  Put(out, static_cast<uint32_t>(text.size()));
  out += text;
}

template <class T>
void PutArray(std::string& out, const std::vector<T>& items) {
  // The length in front counts bytes, not items.
  Put(out, std::string_view(reinterpret_cast<const char*>(items.data()), items.size() * sizeof(T)));
}

// Walks through the bytes without owning them, so they must outlive it and the views from Take and
// Text. All reads go through Take, which checks the length.
class Reader {
public:
  explicit Reader(std::string_view bytes) : m_rest(bytes) {}

  std::string_view Take(size_t count) {
    QOX_REQUIRE(count <= m_rest.size(), "The list of fonts is cut off");
    const std::string_view taken = m_rest.substr(0, count);
    m_rest.remove_prefix(count);
    return taken;
  }
  uint32_t Number() {
    uint32_t number;
    // Texts of any length come before, so a number may lie at an odd address: it is copied, not
    // read in place.
    std::memcpy(&number, Take(sizeof number).data(), sizeof number);
    return number;
  }
  std::string_view Text() { return Take(Number()); }
  std::string String() { return std::string(Text()); }

private:
  std::string_view m_rest;
};

bool ReadPlaces(Reader& reader, FontList& list) {
  for (uint32_t count = reader.Number(); count > 0; --count) {
    std::string path = reader.String();
    // Two declarations in a row fix the order of the reads: low half first, as Compose writes it.
    const uint64_t low = reader.Number(), changed = uint64_t{reader.Number()} << 32 | low;
    // One changed path is enough to give up the whole list.
    if (FindChange(path) != changed) return false;
    list.places.push_back({std::move(path), changed});
  }
  return true;
}

void ReadFonts(Reader& reader, std::string_view coverage, FontList& list) {
  for (uint32_t count = reader.Number(); count > 0; --count) {
    InstalledFont& font = list.fonts.emplace_back();
    for (uint32_t names = reader.Number(); names > 0; --names) font.names.push_back(reader.String());
    QOX_REQUIRE(!font.names.empty(), "A font without a name");
    font.file = reader.String();
    font.index = static_cast<int32_t>(reader.Number());
    font.weight = static_cast<int32_t>(reader.Number());
    font.italic = reader.Number() != 0;
    // Read on its own, because the order in which arguments are evaluated isn't fixed. Both
    // numbers count bytes within the block of all ranges. A start behind its end makes substr
    // throw, which ReadFontList catches.
    const uint32_t begin = reader.Number();
    font.coverage = std::make_shared<InstalledCoverage>(coverage.substr(begin, reader.Number()));
  }
}

// Rankings name fonts by their position in the list, so ReadFonts has to run first for the check
// below.
void ReadRankings(Reader& reader, FontList& list) {
  for (uint32_t count = reader.Number(); count > 0; --count) {
    std::vector<uint32_t>& ranking = list.rankings[reader.String()];
    const std::string_view bytes = reader.Text();
    ranking.resize(bytes.size() / sizeof(uint32_t));
    // An empty vector may have a null pointer, which memcpy doesn't allow even for no bytes.
    if (!ranking.empty()) std::memcpy(ranking.data(), bytes.data(), ranking.size() * sizeof(uint32_t));
    for (const uint32_t font : ranking) QOX_REQUIRE(font < list.fonts.size(), "A font that isn't in the list");
  }
}

std::string Compose(const FontList& list, const std::string& environment) {
  std::string out;
  Put(out, kFormat);
  // The ranges of all fonts go into one block right behind the format and the block's length, so
  // it starts at byte 8. Behind texts of varying length it could start at an address unfit for
  // 32-bit numbers.
  std::vector<CodeRange> coverage;
  for (const InstalledFont& font : list.fonts) {
    const std::vector<CodeRange>& ranges = font.coverage->Get().Ranges();
    coverage.insert(coverage.end(), ranges.begin(), ranges.end());
  }
  PutArray(out, coverage);
  Put(out, environment);
  Put(out, static_cast<uint32_t>(list.places.size()));
  for (const FontList::WatchedPath& place : list.places) {
    Put(out, place.path);
    Put(out, static_cast<uint32_t>(place.changed));
    Put(out, static_cast<uint32_t>(place.changed >> 32));
  }
  Put(out, static_cast<uint32_t>(list.fonts.size()));
  // Goes through the fonts in the same order as the loop that filled the block. With ranges of 8
  // bytes, a font with three of them gets start 0 and size 24, and the next one starts at 24.
  for (uint32_t begin = 0; const InstalledFont& font : list.fonts) {
    Put(out, static_cast<uint32_t>(font.names.size()));
    for (const std::string& name : font.names) Put(out, name);
    Put(out, font.file);
    for (const int32_t number : {font.index, font.weight, int32_t{font.italic}})
      Put(out, static_cast<uint32_t>(number));
    const auto size = static_cast<uint32_t>(font.coverage->Get().Ranges().size() * sizeof(CodeRange));
    Put(out, begin);
    Put(out, size);
    begin += size;
  }
  Put(out, static_cast<uint32_t>(list.rankings.size()));
  for (const auto& [key, ranking] : list.rankings) {
    Put(out, key);
    PutArray(out, ranking);
  }
  return out;
}

}  // namespace

// The start has to be taken before the fonts are listed, or a change in between goes unnoticed.
void WatchPlaces(FontList& list, const std::vector<std::string>& paths, const timespec& start) {
  list.places.clear();
  for (const std::string& path : paths) {
    const uint64_t changed = FindChange(path);
    // A path that changed after the start or shortly before it might change again without a new
    // time. With a start at 10.000 s, a change at 9.985 s is too recent, as 10.005 is not below
    // 10. The list then has no places and isn't stored.
    if (changed + kClockStep >= ToNanoseconds(start)) return list.places.clear();
    list.places.push_back({path, changed});
  }
}

bool ReadFontList(FontList& list) {
  if (!Lumosa::GetSwitches().m_disk_caching) return false;
  try {
    const std::string environment = DescribeEnvironment();
    std::error_code error;
    const os::File file(FindPath(environment), os::OpenMode::kRead, error);
    if (!file.IsOpen()) return false;
    // Filled apart from the caller's list, which stays as it was if anything fails halfway.
    FontList read;
    read.file = os::Mapping(file, 0, file.Size(), false);
    Reader reader({reinterpret_cast<const char*>(read.file.data()), read.file.size()});
    // Checked before all else, as the layout of the rest depends on it.
    if (reader.Number() != kFormat) return false;
    const std::string_view coverage = reader.Text();
    // The environment and the paths are compared before the fonts are built, so an outdated file
    // costs little.
    if (reader.Text() != environment || !ReadPlaces(reader, read)) return false;
    ReadFonts(reader, coverage, read);
    ReadRankings(reader, read);
    list = std::move(read);
    return true;
  } catch (const std::exception&) {
    // A damaged file counts as none.
    return false;
  }
}

void WriteFontList(const FontList& list) noexcept {
  if (list.places.empty() || !Lumosa::GetSwitches().m_disk_caching) return;
  std::string draft;
  try {
    const std::string environment = DescribeEnvironment(), path = FindPath(environment);
    uint64_t number;
    os::FillRandom(&number, sizeof number);
    // The random number keeps programs that write at the same time from sharing a draft.
    draft = path + '-' + std::to_string(number);
    os::File file(draft, os::OpenMode::kNew);
    const std::string bytes = Compose(list, environment);
    file.WriteAt(0, bytes.data(), bytes.size());
    file.Close();
    // The file gets its final name only once it is complete and closed, so that readers don't meet
    // a half-written one.
    os::Move(draft, path);
  } catch (const std::exception&) {
    // The name is still empty if the failure came before it was chosen; otherwise the draft must
    // not be left behind.
    if (!draft.empty()) PathOps::Remove(draft);
  }
}

}  // namespace qox::FontSupport
