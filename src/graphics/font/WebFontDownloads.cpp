/*
 * Hands out the files of web fonts by URL, from memory when it can. FetchUrl reads "file:/" URLs
 * from the disk each time; for others it asks the one Downloads object of the process and
 * downloads only what is missing there. Callers share the bytes, so a file that drops out of
 * memory lives on while someone holds it.
 */
#include "graphics/font/WebFontDownloads.h"

#include <filesystem>
#include <list>
#include <map>
#include <mutex>

#include "io/net/URIUtil.h"
#include "io/net/WebResource.h"
#include "io/streams/StdFile.h"

namespace qox::FontSupport {
namespace {

using Bytes = std::shared_ptr<const FT::FontData>;

// A file of exactly 204800 bytes is large already.
constexpr size_t kLarge = 200 << 10;
constexpr size_t kNumLarge = 2;

class Downloads {
public:
  Bytes Find(const std::string& url) {
    std::lock_guard lock(m_lock);
    if (const auto found = m_small.find(url); found != m_small.end()) return found->second;
    for (auto entry = m_large.begin(); entry != m_large.end(); ++entry) {
      if (entry->first != url) continue;
      // Splice relinks the node without copying it, so `entry` stays valid for the return.
      m_large.splice(m_large.begin(), m_large, entry);
      return entry->second;
    }
    return nullptr;
  }

  void Store(const std::string& url, const Bytes& bytes) {
    std::lock_guard lock(m_lock);
    if (bytes->Bytes().size() < kLarge || url.ends_with(".css") || url.ends_with(".json")) {
      m_small[url] = bytes;
      return;
    }
    // Two threads that miss the same URL both download and store it; without this, the list would
    // hold it twice.
    std::erase_if(m_large, [&url](const auto& entry) { return entry.first == url; });
    m_large.emplace_front(url, bytes);
    if (m_large.size() > kNumLarge) m_large.pop_back();
  }

private:
  std::mutex m_lock;
  std::map<std::string, Bytes> m_small;
  std::list<std::pair<std::string, Bytes>> m_large;  // the one used last comes first
};

Downloads& GetDownloads() {
  static Downloads downloads;
  return downloads;
}

Bytes ReadLocalFile(const std::string& url) {
  const ParsedURI uri(url, ParsedURI::kDropSlashOfDrive);
  const std::string path = uri.Path().ToStdString();
  std::error_code error;
  std::vector<unsigned char> bytes;
  // With an error code, is_regular_file returns false on failure instead of throwing.
  if (!std::filesystem::is_regular_file(path, error) || !Filters::FileIntoBuffer(path.c_str(), bytes) || bytes.empty())
    return nullptr;
  return std::make_shared<FT::FontData>(std::move(bytes));
}

}  // namespace

std::atomic<bool>& WebFontDownloadsEnabled() noexcept {
  static std::atomic<bool> enabled = false;
  return enabled;
}

Bytes FetchUrl(const std::string& url, bool allow_local) {
  if (url.starts_with("file:/")) return allow_local ? ReadLocalFile(url) : nullptr;
  if (Bytes known = GetDownloads().Find(url)) return known;
  FlexVector<unsigned char, 0> body;
  // A failure is not remembered, so the next call tries again.
  if (!WebFontDownloadsEnabled() || !TryFetchWebResource(url.c_str(), body)) return nullptr;
  const auto bytes = std::make_shared<FT::FontData>(std::vector<unsigned char>(body.begin(), body.end()));
  GetDownloads().Store(url, bytes);
  return bytes;
}

}  // namespace qox::FontSupport
