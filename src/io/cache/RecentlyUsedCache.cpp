/*
 * Keeps a PNG per recently used document in one folder, with a text list of names and sizes, the
 * latest first. RecentlyUsedCacheImpl holds the list and drops documents from its end while a
 * limit is exceeded; the functions after it share one instance under one lock, which
 * InitializeRecentlyUsedCache must have created. A picture is taken only for a listed document:
 * StoreBitmap copies the pixels, a thread writes them to a draft file, and TakeDraft gives that
 * its final name if the document is still listed.
 */
#include "io/cache/RecentlyUsedCache.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <future>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <sstream>

#include "base/core/Exception.h"
#include "base/sys/PathOps.h"
#include "base/sys/Settings.h"
#include "io/cache/CacheFolder.h"
#include "io/images/ImageCodecs.h"
#include "io/streams/StdFile.h"

namespace qox::Common {
namespace {

constexpr char kSignature[] = "DT_50";
constexpr char kVersion[] = "0.35";
constexpr char kExtension[] = ".png";
constexpr uint32_t kPixelSize = 4;
using namespace std::chrono_literals;

// An error counts as 0, because file_size then returns the largest number there is, which would
// spoil the sums.
uint64_t FileSize(const std::string& path) {
  std::error_code error;
  const uintmax_t size = std::filesystem::file_size(path, error);
  return error ? 0 : size;
}

}  // namespace

// The lock file lies beside the folder, not in it, so neither Sweep nor ResetCache deletes it
// while it is held.
RecentlyUsedCacheImpl::RecentlyUsedCacheImpl(std::string folder)
    : m_folder(std::move(folder)),
      m_record_path(m_folder + "/record.qox"),
      m_lock_file(m_folder + ".lock.qox", os::OpenMode::kAppend) {
  QOX_REQUIRE(m_lock_file.TryLock(), "Another process uses the cache");
  if (!PathOps::Exists(m_record_path)) return;
  ReadList();
  Sweep();
}

// The numbers are the last four words: a name may contain blanks.
bool RecentlyUsedCacheImpl::ParseEntry(const std::string& line, Entry& entry) {
  size_t end = line.size();
  // Steps back over one blank per round: "My file 0 0 0 5120" ends with `end` at 7, just after "My
  // file". At 0 the search must stop, as end - 1 would wrap and start again from the end of the
  // line.
  for (int i = 0; i < 4 && end != std::string::npos; ++i) end = end ? line.rfind(' ', end - 1) : std::string::npos;
  if (end == std::string::npos || end == 0) return false;
  std::istringstream numbers(line.substr(end));
  entry.name = line.substr(0, end);
  for (uint32_t& number : entry.reserved) numbers >> number;
  return static_cast<bool>(numbers >> entry.size);
}

void RecentlyUsedCacheImpl::ReadList() {
  std::ifstream file(m_record_path);
  std::string line;
  // Without the signature the list stays empty, and Sweep then deletes the pictures as belonging
  // to nobody.
  if (!std::getline(file, line) || line != kSignature) return;
  if (!std::getline(file, line) || line != kVersion) {
    os::RemoveContents(m_folder);
    return;
  }
  std::getline(file, line);  // the sum is made anew
  while (std::getline(file, line)) {
    Entry entry;
    // Of two lines with the same name the first counts, which is the more recent one.
    if (ParseEntry(line, entry) && Find(entry.name) == m_entries.end()) m_entries.push_back(std::move(entry));
  }
}

// Deletes files that belong to no document, and forgets documents that have no file.
void RecentlyUsedCacheImpl::Sweep() {
  // Starts as the names of all expected pictures. The loop strikes out those it finds and deletes
  // files that are not among them, such as drafts left by an earlier process; what remains are
  // documents without a picture.
  std::set<std::string> missing;
  for (const Entry& entry : m_entries) missing.insert(entry.name + kExtension);
  for (const auto& file : std::filesystem::directory_iterator(m_folder)) {
    std::error_code error;
    if (file.path() != m_record_path && !missing.erase(file.path().filename()))
      std::filesystem::remove(file.path(), error);
  }
  std::erase_if(m_entries, [&](const Entry& entry) { return missing.contains(entry.name + kExtension); });
  for (const Entry& entry : m_entries) m_total_bytes += entry.size;
  if (!missing.empty()) WriteListToDisk();
}

// The new list takes the place of the old one when it is complete.
void RecentlyUsedCacheImpl::WriteListToDisk() const {
  const std::string draft = m_record_path + "_tmp";
  std::ofstream file(draft, std::ios::binary);
  file << kSignature << '\n' << kVersion << '\n' << m_total_bytes << '\n';
  for (const Entry& entry : m_entries) {
    if (entry.name.find('\n') != std::string::npos) continue;  // would be read as two
    file << entry.name;
    for (const uint32_t number : entry.reserved) file << ' ' << number;
    file << ' ' << entry.size << '\n';
  }
  // Closing writes out what is still buffered, so the test of `file` below also notices a disk
  // that filled up at the end.
  file.close();
  QOX_REQUIRE_AS("ofs.is_open()", file && PathOps::Rename(draft, m_record_path),
                 "Unable to write the record file to disk.");
}

// An empty path means that this name can have no picture: a slash would lead out of the folder.
// Callers must test for it.
std::string RecentlyUsedCacheImpl::BitmapPath(const std::string& name) const {
  if (name.empty() || name.find('/') != std::string::npos) return {};
  return m_folder + "/" + name + kExtension;
}

uint32_t RecentlyUsedCacheImpl::BitmapSize(const std::string& name) const {
  const std::string path = BitmapPath(name);
  return path.empty() ? 0 : static_cast<uint32_t>(std::min<uint64_t>(FileSize(path), UINT32_MAX));
}

std::vector<RecentlyUsedCacheImpl::Entry>::const_iterator RecentlyUsedCacheImpl::Find(const std::string& name) const {
  return std::find_if(m_entries.begin(), m_entries.end(), [&](const Entry& entry) { return entry.name == name; });
}

bool RecentlyUsedCacheImpl::IsOverLimits(uint64_t num_bytes) const {
  const uint64_t used = num_bytes + FileSize(m_record_path);
  std::error_code error;
  const uintmax_t available = std::filesystem::space(m_folder, error).available;
  // The share is taken of the room the cache could have, its own bytes plus the free ones: 30 MB
  // used with 70 MB free are 0.3. If the free room can't be read the share is 1, above every
  // smaller limit. Without any bytes the test for 0 avoids 0 / 0, which would compare as false.
  const double disk = static_cast<double>(used) + (error ? 0 : static_cast<double>(available));
  return disk <= 0 || used > m_max_bytes || m_entries.size() > m_max_documents ||
         static_cast<double>(used) / disk > m_max_fraction;
}

// Returns whether a document had to go.
bool RecentlyUsedCacheImpl::EnforceLimits() {
  m_total_bytes = 0;
  for (Entry& entry : m_entries) {
    // Size 0 means not measured yet, or no picture so far. Other sizes are kept, so whoever
    // replaces a picture must set its entry back to 0.
    if (entry.size == 0) entry.size = BitmapSize(entry.name);
    m_total_bytes += entry.size;
  }
  const size_t old_count = m_entries.size();
  while (!m_entries.empty() && IsOverLimits(m_total_bytes)) {
    const Entry& oldest = m_entries.back();
    if (const std::string path = BitmapPath(oldest.name); !path.empty()) PathOps::Remove(path);
    // Must come before pop_back, which ends the life of `oldest`.
    m_total_bytes -= oldest.size;
    m_entries.pop_back();
  }
  return m_entries.size() != old_count;
}

void RecentlyUsedCacheImpl::SetLimits(uint32_t max_documents, uint64_t max_bytes, double max_fraction) {
  m_max_documents = max_documents;
  m_max_bytes = max_bytes;
  // Clamps to 0 to 1; a NaN fails the comparison and becomes 0 as well.
  m_max_fraction = max_fraction > 0 ? std::min(max_fraction, 1.0) : 0;
  if (EnforceLimits()) WriteListToDisk();
}

void RecentlyUsedCacheImpl::AccessDocument(const UString& name) {
  Entry entry;
  entry.name = name.ConvertToUtf8();
  if (const auto found = Find(entry.name); found != m_entries.end()) m_entries.erase(found);
  // The entry moves to the front before the limits are applied, so it is the last to go. Being new
  // it has size 0, which makes EnforceLimits measure its picture again.
  m_entries.insert(m_entries.begin(), std::move(entry));
  EnforceLimits();
  WriteListToDisk();
}

void RecentlyUsedCacheImpl::AccessDocument(const UString& name, const DocumentId& document) {
  m_open_documents[document] = name.ConvertToUtf8();
  AccessDocument(name);
}

void RecentlyUsedCacheImpl::RenameDocument(const UString& old_name, const UString& new_name) {
  // Acts only when the old name is the one accessed last. The old entry and its picture stay; the
  // new name gets a copy.
  if (m_entries.empty() || m_entries.front().name != old_name.ConvertToUtf8()) return;
  const std::string from = BitmapPath(old_name.ConvertToUtf8());
  const std::string to = BitmapPath(new_name.ConvertToUtf8());
  std::error_code error;
  // Has to precede AccessDocument, which measures the file under the new name.
  if (!from.empty() && !to.empty()) std::filesystem::copy_file(from, to, error);  // an existing one stays
  AccessDocument(new_name);
}

void RecentlyUsedCacheImpl::RemoveDocument(const UString& name) {
  const std::string text = name.ConvertToUtf8();
  if (const auto found = Find(text); found != m_entries.end()) m_entries.erase(found);
  if (const std::string path = BitmapPath(text); !path.empty()) PathOps::Remove(path);
  WriteListToDisk();
}

UString RecentlyUsedCacheImpl::GetBitmapPathIfExists(const UString& name) const {
  const std::string text = name.ConvertToUtf8();
  const std::string path = BitmapPath(text);
  return Find(text) != m_entries.end() && !path.empty() && PathOps::Exists(path) ? UString(path) : UString();
}

RecentlyUsedCacheImpl::Draft RecentlyUsedCacheImpl::NewDraft(const DocumentId& document, const UString& file) {
  const auto open = m_open_documents.find(document);
  // The name given when the document was accessed goes before `file`. An empty path in the result
  // means that no picture is wanted.
  Draft draft{open == m_open_documents.end() ? file.ConvertToUtf8() : open->second, {}};
  if (Find(draft.name) != m_entries.end() && !BitmapPath(draft.name).empty())
    draft.path = m_folder + "/draft" + std::to_string(++m_num_drafts) + ".png_tmp";
  return draft;
}

void RecentlyUsedCacheImpl::TakeDraft(const Draft& draft) {
  // The document may have been removed or evicted while its picture was written; the draft then
  // stays where it is, and WritePicture deletes it.
  const auto entry = std::ranges::find(m_entries, draft.name, &Entry::name);
  if (entry == m_entries.end() || !PathOps::Rename(draft.path, BitmapPath(draft.name))) return;
  // Has the next EnforceLimits measure the new picture; until then it does not count towards the
  // limits.
  entry->size = 0;
}

void RecentlyUsedCacheImpl::ResetCache() {
  // With the list empty, TakeDraft refuses pictures still being written. The names of open
  // documents stay, but NewDraft turns them down until they are accessed again.
  m_entries.clear();
  m_total_bytes = 0;
  os::RemoveContents(m_folder);
  PathOps::CreateDirectories(m_folder);
}

namespace RecentlyUsedCache {
namespace {

// Members are destroyed last to first, so the lock and the cache are still there for threads that
// are just calling TakeDraft.
struct Shared {
  std::mutex lock;
  std::optional<RecentlyUsedCacheImpl> cache;
  std::vector<std::future<void>> writers;  // the last member: the end of the program waits for their threads
};

Shared& GetShared() {
  static Shared shared;
  return shared;
}

// Creates the cache on first use. The caller holds the lock.
RecentlyUsedCacheImpl& GetInstance(Shared& shared) {
  QOX_REQUIRE_AS("SDF::DocImpl::IsDiskCachingEnabledByDefault()", Lumosa::GetSwitches().m_disk_caching,
                 "User disabled Disk Caching in Lumosa");
  if (shared.cache) return *shared.cache;
  try {
    // If the constructor throws, `cache` stays empty and the next call tries again.
    return shared.cache.emplace(MakeCacheFolder("recently_used_cache"));
  } catch (const Exception& e) {
    QOX_FAIL("Unable to create RecentlyUsedCache Singleton: \n%s", e.GetMessage().c_str());
  } catch (const std::exception& e) {
    QOX_FAIL("Unable to create RecentlyUsedCache Singleton: \n%s", e.what());
  }
}

// Does nothing before the cache exists and swallows errors, so callers see a failure only as a
// missing effect. The action runs under the lock, which is not recursive: it must not call
// WithCache again.
template <class Action>
void WithCache(Action action) {
  Shared& shared = GetShared();
  std::lock_guard lock(shared.lock);
  if (!shared.cache) return;
  try {
    action(*shared.cache);
  } catch (const std::exception&) {
  }
}

void WriteFile(const std::string& path, const BitmapRecord& bitmap, std::vector<unsigned char>& pixels) {
  // Swaps the first and third byte of each pixel in place, 10 20 30 FF becoming 30 20 10 FF, to
  // give the order e_rgba. It ignores where rows begin, so the stride must be a multiple of 4.
  for (size_t i = 0; i + kPixelSize <= pixels.size(); i += kPixelSize) std::swap(pixels[i], pixels[i + 2]);
  Filters::ExtBufInputFilter source(pixels.data(), pixels.size());
  Filters::FilterReader reader(source);
  Filters::StdFile file(UString(path), Filters::StdFile::e_write_mode);
  Filters::FilterWriter writer(file);
  Filters::PNG::PNGCompress(writer, reader, bitmap.height, bitmap.width, bitmap.stride, Filters::PNG::e_rgba, 8,
                            nullptr, 96);
  writer.FlushAll();
}

// Runs on a thread of its own.
void WritePicture(const RecentlyUsedCacheImpl::Draft& draft, const BitmapRecord& bitmap,
                  std::vector<unsigned char> pixels) {
  try {
    // The slow part runs without the lock. If it throws, TakeDraft is skipped and an unfinished
    // file never replaces a picture.
    WriteFile(draft.path, bitmap, pixels);
    WithCache([&](RecentlyUsedCacheImpl& cache) { cache.TakeDraft(draft); });
  } catch (const std::exception&) {
  }
  PathOps::Remove(draft.path);  // when it was not taken
}

}  // namespace

void InitializeRecentlyUsedCache(uint32_t max_documents, uint64_t max_bytes, double max_fraction) {
  Shared& shared = GetShared();
  std::lock_guard lock(shared.lock);
  // Called without WithCache, so errors reach the caller here. Once the cache exists, a further
  // call only changes its limits.
  GetInstance(shared).SetLimits(max_documents, max_bytes, max_fraction);
}

void AccessDocument(const UString& name) {
  WithCache([&](RecentlyUsedCacheImpl& cache) { cache.AccessDocument(name); });
}

void AccessDocument(const UString& name, const DocumentId& document) {
  WithCache([&](RecentlyUsedCacheImpl& cache) { cache.AccessDocument(name, document); });
}

void RenameDocument(const UString& old_name, const UString& new_name) {
  WithCache([&](RecentlyUsedCacheImpl& cache) { cache.RenameDocument(old_name, new_name); });
}

void RemoveDocument(const UString& name) {
  WithCache([&](RecentlyUsedCacheImpl& cache) { cache.RemoveDocument(name); });
}

UString GetBitmapPathIfExists(const UString& name) {
  UString path;
  WithCache([&](RecentlyUsedCacheImpl& cache) { path = cache.GetBitmapPathIfExists(name); });
  return path;
}

void ResetCache() {
  WithCache([](RecentlyUsedCacheImpl& cache) { cache.ResetCache(); });
}

bool TakesBitmapOf(const DocumentId& document, const UString& file) {
  bool takes_it = false;
  // Throws the draft away: no file was made, only a number used up. StoreBitmap asks again, as the
  // answer may have changed by then.
  WithCache([&](RecentlyUsedCacheImpl& cache) { takes_it = !cache.NewDraft(document, file).path.empty(); });
  return takes_it;
}

void StoreBitmap(const DocumentId& document, const UString& file, const BitmapRecord& bitmap) {
  WithCache([&](RecentlyUsedCacheImpl& cache) {
    const RecentlyUsedCacheImpl::Draft draft = cache.NewDraft(document, file);
    if (draft.path.empty() || bitmap.bytes_per_pixel != kPixelSize) return;
    std::vector<std::future<void>>& writers = GetShared().writers;
    // Only finished writers may be dropped here. Destroying the future of a running one waits for
    // its thread, which may itself be waiting in TakeDraft for the lock held here.
    std::erase_if(writers, [](const auto& writer) { return writer.wait_for(0s) == std::future_status::ready; });
    // The thread gets its own copy of the pixels, since bitmap.data may be memory of the caller.
    // From the copied record it uses only the measurements.
    writers.push_back(std::async(std::launch::async, WritePicture, draft, bitmap,
                                 std::vector(bitmap.data, bitmap.data + bitmap.size)));
  });
}

}  // namespace RecentlyUsedCache
}  // namespace qox::Common
