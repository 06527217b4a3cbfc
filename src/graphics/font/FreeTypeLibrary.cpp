/*
 * Turns a font request or description into an open face, reusing files, data and faces that are
 * already there. GetFace searches the maps under m_lock, loads and opens without it, and lets
 * Register take the lock again to publish the result. Sources hold their faces weakly, so a face
 * stays open only through its users or the short list of recent ones. The mutexes aren't
 * recursive: GetEngine and Register must be called without m_lock, while the lookup helpers expect
 * it to be held. Coverage by name and web fonts have locks of their own.
 */
#include "graphics/font/FreeTypeLibrary.h"

#include <algorithm>
#include <filesystem>
#include <list>

#include "base/sys/Settings.h"
#include "graphics/font/FontMatcher.h"
#include "graphics/font/WebFontDownloads.h"
#include "graphics/font/WebFontProvider.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/StdFile.h"

namespace qox::FT {
namespace {

using FontSupport::CoverageRanges;
using FontSupport::FontFaceInfo;
using FontSupport::WebFontProvider;

constexpr uint64_t kDataBudget = 100 << 20;
constexpr size_t kRecentFaces = 8;

// The files of installed fonts, which are the same for all libraries. The last few stay open, as the next document
// mostly wants them, too; what others make of a file can live as long.
class InstalledFiles {
public:
  // Files are told apart by their id, not their path, so two paths to one file share its data.
  // Exceptions pass through to LoadData, which turns them into null.
  std::shared_ptr<const FontData> Open(const std::string& path) {
    const os::File file(path, os::OpenMode::kRead);
    const os::FileId id = file.Id();
    const uint64_t size = file.Size();
    if (size == 0) return nullptr;
    std::lock_guard lock(m_lock);
    auto known = std::ranges::find(m_files, id, &Entry::id);
    // One that was written over is another font now, and may lack the end of the old one.
    if (known != m_files.end() && known->data->Bytes().size() != size) known = m_files.erase(known);
    // After the erase above, `known` is the entry that followed, or the end. Comparing the id
    // again keeps that neighbour from being taken for this file.
    if (known == m_files.end() || known->id != id)
      known = m_files.insert(known, {id, std::make_shared<const FontData>(os::Mapping(file, 0, size, false))});
    // Moves the entry to the front without copying it, so the list runs from the latest use to the
    // oldest and a 17th file pushes out the last one. Faces that share its data keep it alive.
    m_files.splice(m_files.begin(), m_files, known);
    if (m_files.size() > kMost) m_files.pop_back();
    return m_files.front().data;
  }
  void Close() {
    std::lock_guard lock(m_lock);
    m_files.clear();
  }

private:
  static constexpr size_t kMost = 16;
  struct Entry {
    os::FileId id;
    std::shared_ptr<const FontData> data;
  };
  std::mutex m_lock;
  std::list<Entry> m_files;
};

struct GlobalLibrary {
  std::mutex lock;
  std::shared_ptr<FreeTypeLibrary> library;
  InstalledFiles files;
};
GlobalLibrary& GetGlobal() {
  static GlobalLibrary global;
  return global;
}

// Null stands for whatever went wrong: a provider that is gone, no name, no stream, no bytes or an
// exception. The local shared_ptr keeps the provider alive while it is read.
std::shared_ptr<const FontData> LoadData(const FaceRequest& request) {
  const std::shared_ptr<Filters::iDataProvider> provider = request.provider.lock();
  if (!provider || request.data_name.empty()) return nullptr;
  std::vector<unsigned char> bytes;
  try {
    if (provider == GetFileDataProvider()) return GetGlobal().files.Open(request.data_name);
    const std::unique_ptr<Filters::Filter> stream = provider->GetDataForPath(request.data_name.c_str());
    if (!stream) return nullptr;
    bytes = Filters::ReadAll(*stream);
  } catch (const std::exception&) {  // a missing file is a missing font
    return nullptr;
  }
  return bytes.empty() ? nullptr : std::make_shared<const FontData>(std::move(bytes));
}

// Builds a matcher from the file only to see whether that succeeds, then drops it.
bool IsCatalogue(const std::string& path) {
  std::vector<unsigned char> bytes;
  std::error_code error;
  if (!std::filesystem::is_regular_file(path, error) || !Filters::FileIntoBuffer(path.c_str(), bytes)) return false;
  try {
    FontSupport::FontMatcher matcher(JSONValue::ParseJSON({bytes.data(), bytes.size()}));
    return true;
  } catch (const Common::Exception&) {
    return false;
  }
}

}  // namespace

std::shared_ptr<FreeTypeLibrary> GetFontLibrary() {
  GlobalLibrary& global = GetGlobal();
  std::lock_guard lock(global.lock);
  if (!global.library) {
    // This runs under global.lock, so nothing called from here may come back to GetFontLibrary.
    global.library = std::make_shared<FreeTypeLibrary>(Lumosa::GetPersistentCachePath());
    if (!WebFontProvider::GetDefaultLocation().empty()) global.library->GetWebFontProvider();
  }
  return global.library;
}

void ReleaseFontLibrary() {
  GlobalLibrary& global = GetGlobal();
  std::unique_lock lock(global.lock);
  // The move leaves the global pointer empty, so the next GetFontLibrary makes a new library.
  // Callers that still hold the old one keep it alive.
  const std::shared_ptr<FreeTypeLibrary> last = std::move(global.library);
  lock.unlock();  // before the faces are closed
  global.files.Close();
}

FreeTypeLibrary::FreeTypeLibrary(std::string cache_directory)
    : m_data(kDataBudget), m_cache_directory(std::move(cache_directory)) {}

FreeTypeLibrary::~FreeTypeLibrary() = default;

std::shared_ptr<FreeTypeEngine> FreeTypeLibrary::GetEngine() {
  std::lock_guard lock(m_lock);
  if (!m_engine) m_engine = FreeTypeEngine::Create();
  return m_engine;
}

// The request is empty, so only a remembered description, a similar open face or data cached under
// the description's key can lead to a face; LoadData gives null without a name.
FreeTypeLibrary::Face FreeTypeLibrary::GetFaceForDescription(const FontFaceInfo& wanted, FaceSize size) {
  FaceRequest request;
  return GetFace(request, wanted, size);
}

FreeTypeLibrary::Face FreeTypeLibrary::GetFace(FaceRequest& request, const FontFaceInfo& wanted, FaceSize size,
                                               std::shared_ptr<const FontData> data, const Remapping* remapping) {
  // Empty data counts as none, so that the cache and the provider still get their turn.
  if (data && data->Bytes().empty()) data = nullptr;
  if (remapping) request.remapping_name = remapping->name;
  bool is_known = false;
  std::optional<SourceData> known_source;
  {
    std::lock_guard lock(m_lock);
    // A description that led to this request before has passed the coverage test, which is
    // therefore skipped below.
    if (request.data_name.empty()) is_known = Recall(wanted, request);
    if (wanted.any_face)
      if (Face face = FindSimilar(wanted, size)) return face;
    if (const auto source = m_sources.find(request); source != m_sources.end()) {
      if (!is_known && !source->second.coverage.Contains(wanted.coverage)) return nullptr;
      if (const Face face = FindLiveFace(source->second, size)) {
        if (wanted.remember) m_requests.insert_or_assign(wanted, request);
        return face;
      }
      // Copied because m_lock is released before the face is made, and another thread may change
      // or erase the entry meanwhile. The stored remapping also replaces the caller's.
      known_source = SourceData{{}, source->second.coverage, source->second.remapping};
      remapping = known_source->remapping.ranges.empty() ? nullptr : &known_source->remapping;
    }
    if (!data) data = std::static_pointer_cast<const FontData>(m_data.Get(CacheKey(request, wanted)));
  }
  if (!data) data = LoadData(request);
  if (!data) return nullptr;

  // Made without m_lock, which GetEngine takes itself. An error raised for bad data leaves the
  // maps as they were.
  const auto face = std::make_shared<FreeTypeFace>(GetEngine(), data, size, request);
  if (remapping)
    face->SetRemapping(*remapping);
  else if (known_source)
    face->SetCoverage(std::move(known_source->coverage));
  if (!is_known && !face->GetCoverage().Contains(wanted.coverage)) return nullptr;
  return Register(face, request, wanted, size);
}

bool FreeTypeLibrary::Recall(const FontFaceInfo& wanted, FaceRequest& request) {
  const auto found = m_requests.find(wanted);
  if (found == m_requests.end()) return false;
  if (found->second.provider.expired()) {
    // The source goes first, because its key is read from the entry that the next line erases.
    m_sources.erase(found->second);
    m_requests.erase(found);
    return false;
  }
  request = found->second;
  return true;
}

// An open face of any description that is the same but for what it covers.
FreeTypeLibrary::Face FreeTypeLibrary::FindSimilar(const FontFaceInfo& wanted, FaceSize size) {
  // The search runs from `wanted` up to and including a copy whose request_flags are one higher,
  // and takes the first source that covers enough and has a live face of this size.
  FontFaceInfo last = wanted;
  ++last.request_flags;
  const auto end = m_requests.upper_bound(last);
  for (auto i = m_requests.lower_bound(wanted); i != end; ++i) {
    const auto source = m_sources.find(i->second);
    if (source == m_sources.end() || !source->second.coverage.Contains(wanted.coverage)) continue;
    if (Face face = FindLiveFace(source->second, size)) return face;
  }
  return nullptr;
}

FreeTypeLibrary::Face FreeTypeLibrary::FindLiveFace(SourceData& source, FaceSize size) {
  // Expired entries are removed here, so the list doesn't grow as faces come and go. The size is
  // asked of the face itself, since it can change after registration.
  std::erase_if(source.faces, [](const std::weak_ptr<FreeTypeFace>& face) { return face.expired(); });
  for (const std::weak_ptr<FreeTypeFace>& weak : source.faces)
    if (Face face = weak.lock(); face && face->GetSize() == size) return face;
  return nullptr;
}

// Equal names mean different files to different providers.
std::string FreeTypeLibrary::CacheKey(const FaceRequest& request, const FontFaceInfo& wanted) {
  if (request.data_name.empty()) return wanted.GetRequestKey();
  // A new provider gets the count so far: the first 0, the second 1, giving keys such as
  // "1\na.ttf". Entries are never removed, so a number isn't given out twice. The font's name
  // isn't part of the key, as the fonts in one file share its data.
  const size_t number = m_provider_numbers.try_emplace(request.provider, m_provider_numbers.size()).first->second;
  return std::to_string(number) + '\n' + request.data_name;
}

// Another thread may have been faster: then its face is the one for all.
FreeTypeLibrary::Face FreeTypeLibrary::Register(const Face& face, const FaceRequest& request,
                                                const FontFaceInfo& wanted, FaceSize size) {
  // GetFace has released the lock by now, so the sources are searched again before this face is
  // added.
  std::lock_guard lock(m_lock);
  if (face->GetData()->IsOwned())
    m_data.Put(CacheKey(request, wanted), std::const_pointer_cast<FontData>(face->GetData()));
  Face result = face;
  // Without a name there is no source to record; only the data can be found again, by the
  // description's key.
  if (!request.data_name.empty()) {
    SourceData& source = m_sources[request];
    if (Face other = FindLiveFace(source, size))
      result = std::move(other);
    else
      source.faces.push_back(face);
    if (source.coverage.empty()) source.coverage = face->GetCoverage();
    if (source.remapping.ranges.empty()) source.remapping = face->GetRemapping();
    if (wanted.remember) m_requests.insert_or_assign(wanted, request);
  }
  TouchFace(result);
  return result;
}

void FreeTypeLibrary::TouchFace(const Face& face) {
  // Erased first so that a face takes up one place. The ninth face drops the oldest, which closes
  // once nobody else holds it.
  std::erase(m_recent_faces, face);
  m_recent_faces.push_front(face);
  if (m_recent_faces.size() > kRecentFaces) m_recent_faces.pop_back();
}

void FreeTypeLibrary::RegisterCoverage(const std::string& name, const CoverageRanges& ranges) {
  std::lock_guard lock(m_coverage_lock);
  // Repeated calls for one name add up; they don't replace what was registered.
  m_coverages[name].Union(ranges);
}

CoverageRanges FreeTypeLibrary::GetRegisteredCoverage(const std::string& name) const {
  std::lock_guard lock(m_coverage_lock);
  const auto found = m_coverages.find(name);
  return found == m_coverages.end() ? CoverageRanges() : found->second;
}

std::shared_ptr<WebFontProvider> FreeTypeLibrary::MakeWebFontProvider() {
  return m_web_fonts = std::make_shared<WebFontProvider>(*this, m_cache_directory);
}

std::shared_ptr<WebFontProvider> FreeTypeLibrary::GetWebFontProvider() {
  std::lock_guard lock(m_web_lock);
  return m_web_fonts ? m_web_fonts : MakeWebFontProvider();
}

std::shared_ptr<WebFontProvider> FreeTypeLibrary::FindWebFontProvider() const {
  std::lock_guard lock(m_web_lock);
  return m_web_fonts;
}

std::shared_ptr<WebFontProvider> FreeTypeLibrary::ResetWebFontProvider() {
  std::lock_guard lock(m_web_lock);
  return MakeWebFontProvider();
}

bool FreeTypeLibrary::HasWebFontCatalogue() const {
  // The lock is released again before HasFonts runs, and no provider is made just to answer this.
  const std::shared_ptr<WebFontProvider> provider = FindWebFontProvider();
  return provider && provider->HasFonts();
}

bool FreeTypeLibrary::UseLocalWebFontCatalogue(const std::vector<std::string>& folders) {
  const std::shared_ptr<WebFontProvider> provider = FindWebFontProvider();
  if ((provider && provider->GetLocation().starts_with("file:")) || FontSupport::WebFontDownloadsEnabled())
    return false;
  std::string url;
  for (const std::string& folder : folders) {
    const std::filesystem::path path(folder);
    // Both "/a" and "/a/fonts.json" lead to the URL of "/a".
    const std::filesystem::path file = path.filename() == "fonts.json" ? path : path / "fonts.json";
    if (!IsCatalogue(file.string())) continue;
    url = FontSupport::URLOfFolder(file.parent_path().string());
    break;
  }
  std::lock_guard lock(m_web_lock);
  // Stored even when empty, so a search that finds nothing also forgets the earlier catalogue.
  m_local_catalogue = url;
  if (url.empty()) return false;
  MakeWebFontProvider()->SetLocation(url);
  return true;
}

void FreeTypeLibrary::StopLocalWebFontCatalogue() {
  std::lock_guard lock(m_web_lock);
  // Replaces the provider only if it still points to the catalogue chosen here; a location set by
  // others stays.
  if (!m_local_catalogue.empty() && m_web_fonts && m_web_fonts->GetLocation() == m_local_catalogue)
    MakeWebFontProvider();
}

void FreeTypeLibrary::SetCachePath(const std::string& directory) {
  std::lock_guard lock(m_web_lock);
  if (directory == m_cache_directory) return;
  m_cache_directory = directory;
  // The next GetWebFontProvider makes one with the new directory; until then FindWebFontProvider
  // returns null.
  m_web_fonts = nullptr;
}

}  // namespace qox::FT
