/*
 * Holds the library-wide settings in three stores, each with its own protection: the paths behind
 * the mutex of PathsHolder, the font substitutions behind GetGlobalsLock, and the switches as
 * atomics. The getters and setters of paths go through WithPaths, which does nothing once
 * ReleasePaths has dropped the Paths object; CreatePaths then makes a fresh one with default
 * values. Search paths are counted, so that replacing the resources path takes away only what it
 * had added.
 */
#include "base/sys/Settings.h"

#include <algorithm>
#include <array>
#include <memory>

#include "base/core/Exception.h"
#include "base/sys/PathOps.h"
#include "os/Files.h"
#include "os/PrivateFolder.h"
#include "os/Random.h"

namespace qox::Lumosa {
namespace {

// Each path once, in the order in which they came; it goes when it was removed as often as it was added.
class SearchPaths {
public:
  void Add(const std::string& path) {
    const auto found = Find(path);
    if (found == m_entries.end()) {
      m_entries.push_back({path, 1});
    } else {
      ++found->uses;
    }
  }
  void Remove(const std::string& path) {
    const auto found = Find(path);
    if (found != m_entries.end() && --found->uses == 0) m_entries.erase(found);
  }
  std::vector<std::string> List() const {
    std::vector<std::string> paths;
    for (const Entry& entry : m_entries) paths.push_back(entry.path);
    return paths;
  }

private:
  struct Entry {
    std::string path;
    int uses;
  };
  std::vector<Entry>::iterator Find(const std::string& path) {
    return std::find_if(m_entries.begin(), m_entries.end(), [&](const Entry& entry) { return entry.path == path; });
  }

  std::vector<Entry> m_entries;
};

// Installed as part of a package of Node.js or Python, the library finds the add-on modules that lie beside it.
void AddPathsBesideLibrary(SearchPaths& paths) {
  const std::string folder = os::ModuleFolder();
  // From "/x/node_modules/p/lib" two steps up lead to "/x/node_modules"; from "/x/site-packages/p"
  // one step leads to "/x/site-packages". The paths are added as text, whether or not the folders
  // exist.
  for (const auto& [package_folder, modules] : {std::pair("node_modules", "/../../data-extraction/lib"),
                                                std::pair("site-packages", "/../brisel_data_extraction/lib")}) {
    if (folder.find(package_folder) == std::string::npos) continue;
    for (const char* part : {"", "/TabularData", "/VADoveRezoreReravudid"}) paths.Add(folder + modules + part);
  }
}

struct Paths {
  Paths() {
    // This use is never taken back, since Remove is called only for places that StoreResourcesPath
    // has added, so the current folder stays in the list.
    search_paths.Add("./");
    AddPathsBesideLibrary(search_paths);
  }

  std::string resources;
  std::vector<std::string> resources_places;  // what the resources path has added to the search paths
  std::string cache;
  std::string temp = os::TempFolder();
  SearchPaths search_paths;
};

struct PathsHolder {
  std::mutex mutex;
  std::unique_ptr<Paths> paths = std::make_unique<Paths>();
};

PathsHolder& Holder() {
  static PathsHolder holder;
  return holder;
}

// Runs `use` on the paths, alone; gives an empty result when the library has been stopped.
template <class Use>
auto WithPaths(Use use) -> decltype(use(std::declval<Paths&>())) {
  // The mutex isn't recursive, so what runs under it must not call the functions here that lock it
  // again. The lambdas return copies, so their results stay valid after the lock is released.
  PathsHolder& holder = Holder();
  std::lock_guard lock(holder.mutex);
  if (holder.paths) return use(*holder.paths);
  // For a lambda that returns nothing this is void(), which is a valid return.
  return decltype(use(std::declval<Paths&>()))();
}

constexpr int kOrderings = 6;
// Callers hold GetGlobalsLock while they use the reference.
std::array<std::string, kOrderings>& FontSubsts() {
  static std::array<std::string, kOrderings> files;
  return files;
}

std::vector<std::string> PlacesOf(const std::string& path) {
  if (path.empty()) return {};
  if (!PathOps::Exists(path) || PathOps::IsDirectory(path)) return {path};
  // For "fonts/a.ttf" that is the file and "fonts/"; for a bare "a.ttf" it is the file and "./",
  // which then has one more use.
  return {path, SplitLastPathComponent(path).first.ToStdString()};
}

}  // namespace

std::recursive_mutex& GetGlobalsLock() noexcept {
  static std::recursive_mutex lock;
  return lock;
}

Switches& GetSwitches() noexcept {
  static Switches switches;
  return switches;
}

bool SetFontSubst(int ordering, const std::string& file) {
  QOX_REQUIRE(ordering >= 0 && ordering < kOrderings, "Unknown character ordering");
  std::error_code error;
  if (!os::File(file, os::OpenMode::kRead, error).IsOpen()) return false;
  std::lock_guard lock(GetGlobalsLock());
  FontSubsts()[ordering] = file;
  return true;
}

std::string GetFontSubst(int ordering) {
  std::lock_guard lock(GetGlobalsLock());
  // Raises std::out_of_range for an unknown ordering.
  return FontSubsts().at(ordering);
}

void CreatePaths() {
  PathsHolder& holder = Holder();
  std::lock_guard lock(holder.mutex);
  if (!holder.paths) holder.paths = std::make_unique<Paths>();
}

void ReleasePaths() noexcept {
  PathsHolder& holder = Holder();
  std::lock_guard lock(holder.mutex);
  holder.paths.reset();
}

void StoreResourcesPath(const std::string& path) {
  // PlacesOf asks the file system before the mutex is taken.
  WithPaths([&, places = PlacesOf(path)](Paths& paths) {
    // Adding comes before removing: when the same path is stored again, its uses go from 1 to 2
    // and back to 1, and it keeps its place. The other way round it could be erased and come back
    // at the end.
    for (const std::string& place : places) paths.search_paths.Add(place);
    for (const std::string& place : paths.resources_places) paths.search_paths.Remove(place);
    paths.resources_places = places;
    paths.resources = path;
  });
}

std::string GetResourcesPath() {
  return WithPaths([](Paths& paths) { return paths.resources; });
}

void AddResourceSearchPath(const std::string& path) {
  WithPaths([places = PlacesOf(path)](Paths& paths) {
    for (const std::string& place : places) paths.search_paths.Add(place);
  });
}

std::vector<std::string> GetResourceSearchPaths() {
  return WithPaths([](Paths& paths) { return paths.search_paths.List(); });
}

void SetTempPath(const std::string& path) {
  if (!PathOps::Exists(path)) return;
  WithPaths([&](Paths& paths) { paths.temp = path; });
}

std::string GetTempPath() {
  return WithPaths([](Paths& paths) { return paths.temp; });
}

std::string GetTempFilesFolder() {
  std::string folder = GetTempPath();
  PathOps::CreateDirectories(folder);
  if (!folder.empty() && folder.back() != '/') folder += '/';
  folder += "kavello";
  for (int number = 1; number < 20; ++number) {
    // The plain name comes first, then the name with 2 to 19 behind it.
    const std::string candidate = number == 1 ? folder : folder + std::to_string(number);
    if (os::MakePrivateFolder(candidate)) return candidate + "/";
  }
  // Folders of strangers are in the way. Nobody knows this one beforehand, and what is to be written there fails.
  uint64_t number;
  os::FillRandom(&number, sizeof number);
  return folder + '-' + std::to_string(number) + '/';
}

void SetPersistentCachePath(const std::string& path) {
  WithPaths([&](Paths& paths) { paths.cache = path; });
}

std::string GetPersistentCachePath() {
  return WithPaths([](Paths& paths) { return paths.cache; });
}

}  // namespace qox::Lumosa
