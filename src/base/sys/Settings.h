// What the QOX_Lumosa... setters store for the library as a whole, and what code everywhere reads.
#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>
#include <vector>

namespace qox::Lumosa {

// Guards what the whole library shares: the resource document, the colour engine, font substitutions.
std::recursive_mutex& GetGlobalsLock() noexcept;

// These keep their values when the library stops. Documents copy the values of the caches when they are created.
struct Switches {
  std::atomic<bool> m_use_gdi{true};  // whether the system's drawing services may be used
  std::atomic<bool> m_javascript{false};
  std::atomic<bool> m_disk_caching{true};
  std::atomic<uint64_t> m_viewer_cache_size{512u << 20};
  std::atomic<bool> m_viewer_cache_on_disk{true};
};
Switches& GetSwitches() noexcept;

// The font file for composite fonts that a document does not embed, by character collection: 0 any other, 1 Japan1,
// 2 Japan2, 3 GB1, 4 CNS1, 5 Korea1. False, and nothing changes, when the file can't be opened.
bool SetFontSubst(int ordering, const std::string& file);
std::string GetFontSubst(int ordering);

// Paths. They are there from their first use until the library stops; from then until it starts again, what is read is
// empty and what is set is lost.
void CreatePaths();
void ReleasePaths() noexcept;

void StoreResourcesPath(const std::string& path);  // takes the place of the one before in the search paths, too
std::string GetResourcesPath();

// Where resource files and add-on programs are looked up, in this order. The current folder is among them: start
// programs from absolute paths only.
void AddResourceSearchPath(const std::string& path);  // with a file comes the folder that it lies in
std::vector<std::string> GetResourceSearchPaths();

void SetTempPath(const std::string& path);  // ignored when nothing is there
std::string GetTempPath();
// The library's own folder below the temporary path, with "/" at the end. It is made when missing and open to this user
// only; when a stranger's folder is in the way, it gets another name.
std::string GetTempFilesFolder();

void SetPersistentCachePath(const std::string& path);
std::string GetPersistentCachePath();

}  // namespace qox::Lumosa
