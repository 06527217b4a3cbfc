/*
 * Picks a web font for a description and delivers its bytes. FindFace first asks the library for a
 * face it already has; otherwise FindFont loads the catalogue and chooses a file through a style
 * sheet or a matcher. The URL goes to the library with this provider as the source of the data,
 * which GetDataForPath fetches and unpacks. Catalogue and style sheets don't change once loaded
 * and are shared by pointer. m_lock guards the members but is released before a fetch; it is not
 * recursive, so no method may call GetLocation while holding it.
 */
#include "graphics/font/WebFontProvider.h"

#include <filesystem>
#include <optional>

#include "base/core/Exception.h"
#include "base/sys/PathOps.h"
#include "graphics/font/FontMatcher.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "graphics/font/WebFontDownloads.h"
#include "graphics/font/WebFontStylesheet.h"
#include "io/codecs/Codecs.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/StdFile.h"

namespace qox::FontSupport {
namespace {

constexpr StringRef kCacheName = "Hq7RmT2pXe9LcW4n";  // part of the names of all caches of web fonts
// SetCacheDirectory deletes a cache whose "version.id" holds something else, so a new value here
// discards the caches written under the old one.
constexpr StringRef kCacheVersion = "2.0";

struct Entry {
  std::string css;          // the style sheet
  std::string starts_with;  // of the family's name
  std::string language;
  uint32_t flags = 0;  // e_serif, e_monospace
  CoverageRanges coverage;
};

Entry ReadEntry(const JSONValue& json) {
  Entry entry;
  entry.css = json.Get("css").GetString();
  entry.starts_with = json.Get("startsWith").GetString();
  entry.language = json.Get("lang").GetString().substr(0, 7);
  entry.coverage = CoverageRanges::ParseRangeText(json.Get("coverage").GetStringRef());
  if (json.Get("serif").GetBool()) entry.flags |= e_serif;
  if (json.Get("mono").GetBool()) entry.flags |= e_monospace;
  return entry;
}

struct DefaultLocation {
  std::mutex lock;
  std::string url;
};
// Created on first use, so it is ready even for callers that run during static initialization.
DefaultLocation& GetDefault() {
  static DefaultLocation location;
  return location;
}

bool IsLocal(const std::string& location) { return location.starts_with("file:"); }

}  // namespace

std::string URLOfFolder(const std::string& path) {
  std::string url = "file://";
  for (const char c : std::filesystem::absolute(path).lexically_normal().string()) {
    constexpr char kHex[] = "0123456789ABCDEF";
    // A byte above 0x7F may be negative as a char; unsigned, its two halves stay within kHex: 0xC3
    // gives "%C3".
    const auto byte = static_cast<unsigned char>(c);
    if (byte > ' ' && byte < 0x7F && !StringRef("%?#\"<>\\^`{|}").Contains(c))
      url += c;
    else
      url.append({'%', kHex[byte >> 4], kHex[byte & 15]});
  }
  return url.ends_with('/') ? url : url + '/';
}

std::string URLOfLocation(std::string location) {
  const bool has_drive = location.size() >= 3 && location[1] == ':' && location[0] != ':' && location[2] != ':';
  if (has_drive) location = "file:///" + location;
  if (location.starts_with('/') && !location.starts_with("//")) return URLOfFolder(location);
  if (!location.empty() && location.back() != '/' && location.back() != '\\') location += '/';
  return location;
}

struct WebFontProvider::Catalogue {
  std::vector<Entry> entries;  // each a family with a style sheet
  bool is_damaged = false;
  // Newer catalogues match names to files themselves.
  std::optional<FontMatcher> lookup;
  std::optional<FontMatcher> download;  // for clients who can't unpack fonts

  // Entries from "fonts" and matchers from "fontList" may both be there; FindFont then goes by the
  // entries.
  Catalogue(const JSONValue& json, bool is_local) {
    const JSONValue& version = json.Get("versionMajor");
    if (json.Get("fontList").GetArray() && version.IsNumber() && version.GetInt() >= 2) ReadMatchers(json, is_local);
    const JSONValue fonts = json.Get("fonts");
    if (!fonts.GetArray()) return;
    for (const JSONValue& font : *fonts.GetArray()) {
      // The first item that is no dictionary ends the reading. Entries before it stay in the list,
      // but FindFont then takes a fixed style sheet instead of searching them.
      is_damaged = font.GetType() != JSONValue::eDict;
      if (is_damaged) break;
      entries.push_back(ReadEntry(font));
    }
  }

  void ReadMatchers(const JSONValue& json, bool is_local) {
    try {
      // Should a constructor throw, its optional stays empty, and the entries under "fonts" can
      // still be read.
      lookup.emplace(json);
      download.emplace(json);
    } catch (const Common::Exception&) {
      return;
    }
    // Only `download` loses the packed formats: `lookup` serves FindFont, whose files
    // GetDataForPath can unpack.
    for (StringRef format : {"brotli", "lzma", "flate"}) download->RemoveFormat(format);
    if (!is_local) return;
    lookup->PreferUncompressedFormats();
    download->PreferUncompressedFormats();
  }

  // Only one candidate is tried for its looks. When it lacks characters, the first entry that has
  // them wins, whatever its style. Null means that no entry covers the text.
  const Entry* FindEntry(const FontFaceInfo& wanted) const {
    const Entry* candidate = FindCandidate(wanted);
    if (candidate && candidate->coverage.Contains(wanted.coverage)) return candidate;
    for (const Entry& entry : entries)
      if (entry.coverage.Contains(wanted.coverage)) return &entry;
    return nullptr;
  }

private:
  // Language comes before fixed pitch, fixed pitch before the start of the name, and the name
  // before serifs. Coverage plays no part here; FindEntry checks it.
  const Entry* FindCandidate(const FontFaceInfo& wanted) const {
    const auto find = [this](auto fits) -> const Entry* {
      for (const Entry& entry : entries)
        if (fits(entry)) return &entry;
      return nullptr;
    };
    const std::string language = wanted.GetLanguageTag();
    if (!language.empty())
      if (const Entry* entry = find([&](const Entry& e) { return e.language == language; })) return entry;
    if (wanted.IsMonospace())
      if (const Entry* entry = find([](const Entry& e) { return e.flags & e_monospace; })) return entry;
    // An empty prefix would match every family, so it is left out.
    if (const Entry* entry =
            find([&](const Entry& e) { return !e.starts_with.empty() && wanted.family.starts_with(e.starts_with); }))
      return entry;
    // Unlike the other searches, this one takes the last match.
    const Entry* last_serif = nullptr;
    if (wanted.style_flags & e_serif)
      for (const Entry& entry : entries)
        if (entry.flags & e_serif) last_serif = &entry;
    return last_serif;
  }
};

WebFontProvider::WebFontProvider(FT::FreeTypeLibrary& library, const std::string& cache_directory)
    : m_library(library) {
  SetCacheDirectory(cache_directory);
}

WebFontProvider::~WebFontProvider() = default;

std::string WebFontProvider::GetDefaultLocation() {
  std::lock_guard lock(GetDefault().lock);
  return GetDefault().url;
}

void WebFontProvider::SetDefaultLocation(std::string url) {
  std::lock_guard lock(GetDefault().lock);
  GetDefault().url = std::move(url);
}

void WebFontProvider::SetLocation(std::string url) {
  std::lock_guard lock(m_lock);
  m_location = std::move(url);
}

std::string WebFontProvider::GetLocation() const {
  std::lock_guard lock(m_lock);
  // m_lock is held while the lock of the default is taken. The methods of the default take only
  // their own lock, so the two can't deadlock.
  return m_location.empty() ? GetDefaultLocation() : m_location;
}

std::string WebFontProvider::GetCacheDirectory() const {
  std::lock_guard lock(m_lock);
  return m_cache_directory;
}

void WebFontProvider::SetCacheDirectory(StringRef directory) {
  std::lock_guard lock(m_lock);
  const std::string path = directory.empty() ? "" : JoinPath(directory, kCacheName).GetStringRef().ToStdString();
  // On the first call m_cache_directory is empty, which RemoveCacheDirectory ignores. Setting the
  // same directory again keeps a cache of the right version.
  if (path != m_cache_directory) RemoveCacheDirectory(m_cache_directory);
  m_cache_directory.clear();
  if (path.empty()) return;
  const std::string version_file = path + "/version.id";
  std::vector<unsigned char> version;
  if (!Filters::FileIntoBuffer(version_file.c_str(), version) ||
      StringRef(version.data(), version.size()) != kCacheVersion)
    RemoveCacheDirectory(path);
  // The path is adopted only after the version file is written; if that fails, the provider goes
  // on without a cache.
  if (PathOps::CreateDirectories(path) &&
      Filters::WriteBufferToFile(UString(StringRef(version_file)), kCacheVersion.Bytes(), kCacheVersion.size()))
    m_cache_directory = path;
}

void WebFontProvider::RemoveCacheDirectory(StringRef path) {
  if (path.empty()) return;
  // A path that contains the name is taken for a cache and goes as a whole; in another, only what
  // matches the name is deleted.
  if (path.Find(kCacheName) != StringRef::kNotFound)
    PathOps::Remove(path);
  else
    PathOps::RemoveMatching(path, kCacheName);
}

std::shared_ptr<const WebFontProvider::Catalogue> WebFontProvider::LoadCatalogue() {
  {
    // The block lets go of the lock before GetLocation takes it again.
    std::lock_guard lock(m_lock);
    if (m_catalogue) return m_catalogue;
  }
  const std::string location = GetLocation();
  // The name is appended as it is, so the location needs its slash at the end. A failed fetch
  // leaves m_catalogue null, and the next call tries again.
  const auto bytes = location.empty() ? nullptr : FetchUrl(location + "fonts.json", IsLocal(location));
  if (!bytes) return nullptr;
  auto catalogue = std::make_shared<const Catalogue>(
      JSONValue::ParseJSON({bytes->Bytes().data(), bytes->Bytes().size()}), IsLocal(location));
  std::lock_guard lock(m_lock);
  // Several threads may have fetched the catalogue at the same time. The first to get here wins
  // and the others drop theirs, so all use the same one.
  if (!m_catalogue) m_catalogue = std::move(catalogue);
  return m_catalogue;
}

bool WebFontProvider::HasFonts() {
  const auto catalogue = LoadCatalogue();
  return catalogue && (!catalogue->entries.empty() || (catalogue->lookup && !catalogue->lookup->GetFonts().empty()));
}

std::shared_ptr<const WebFontStylesheet> WebFontProvider::LoadStylesheet(const std::string& url) {
  {
    std::lock_guard lock(m_lock);
    if (const auto found = m_stylesheets.find(url); found != m_stylesheets.end()) return found->second;
  }
  const auto bytes = FetchUrl(url, IsLocal(GetLocation()));
  if (!bytes) return nullptr;
  auto sheet = std::make_shared<const WebFontStylesheet>(StringRef(bytes->Bytes().data(), bytes->Bytes().size()));
  std::lock_guard lock(m_lock);
  // If another thread stored this sheet meanwhile, try_emplace keeps that one and it is returned.
  return m_stylesheets.try_emplace(url, std::move(sheet)).first->second;
}

WebFontProvider::Choice WebFontProvider::FindFont(const FontFaceInfo& wanted) {
  const auto catalogue = LoadCatalogue();
  if (!catalogue) return {};
  const std::string location = GetLocation();
  Choice choice;
  if (!catalogue->entries.empty()) {
    std::string css = "OpenSans.css";
    if (!catalogue->is_damaged) {
      const Entry* entry = catalogue->FindEntry(wanted);
      if (!entry || entry->css.empty()) return {};
      css = entry->css;
      choice.remapping.name = entry->starts_with;
    }
    const auto sheet = LoadStylesheet(location + css);
    if (!sheet) return {};
    choice.url = sheet->FindFont(wanted);
    choice.remapping.ranges = sheet->GetRemappedRanges();
  } else if (catalogue->lookup) {
    FontMatcher::Result match = catalogue->lookup->Match(wanted, location);
    choice.url = std::move(match.url);
    if (match.font) choice.remapping = {match.font->GetFamily(), match.font->GetRemappedRanges()};
  }
  if (!choice.url.empty()) choice.url = MakeAbsolute(location, choice.url);
  return choice;
}

// With a location on "http:", "//host/a.ttf" gets "http:" in front; for every other location, a
// local folder included, it gets "https:". The same choice replaces the scheme of a URL that
// starts with "http:". One with "https:" or "file:" is kept, and a bare name is joined to the
// location.
std::string WebFontProvider::MakeAbsolute(const std::string& location, const std::string& url) {
  const std::string scheme = location.starts_with("http:") ? "http:" : "https:";
  if (url.starts_with("//")) return scheme + url;
  if (url.starts_with('/')) return ResolveReference(location, url);
  if (url.starts_with("http:")) return scheme + url.substr(5);
  if (url.starts_with("http") || url.starts_with("file:")) return url;
  return JoinPath(location, url).GetStringRef().ToStdString();
}

std::shared_ptr<FT::FreeTypeFace> WebFontProvider::FindFace(const FontFaceInfo& wanted, FT::FaceSize size) {
  if (auto face = m_library.GetFaceForDescription(wanted, size)) return face;
  const Choice choice = FindFont(wanted);
  if (choice.url.empty()) return nullptr;
  FT::FaceRequest request;
  // shared_from_this throws unless a shared_ptr owns the provider, so a provider on the stack
  // can't be used here.
  request.provider = std::static_pointer_cast<Filters::iDataProvider>(shared_from_this());
  // "a.ttc?v=2#Mono" gives the data name "a.ttc" and the font name "Mono".
  request.data_name = choice.url.substr(0, choice.url.find_first_of("?#"));
  if (const size_t hash = choice.url.find('#'); hash != std::string::npos)
    request.font_name = choice.url.substr(hash + 1);
  // Without ranges there is nothing to translate, so null is passed even when the remapping has a
  // name.
  return m_library.GetFace(request, wanted, size, nullptr,
                           choice.remapping.ranges.empty() ? nullptr : &choice.remapping);
}

std::unique_ptr<Filters::Filter> WebFontProvider::GetDataForPath(const char* url) {
  const auto bytes = FetchUrl(url, IsLocal(GetLocation()));
  if (!bytes) return nullptr;
  auto stream = Filters::ExtSharedBufInputFilter::CreateFromCopy(bytes->Bytes().data(), bytes->Bytes().size());
  // The end of the name decides on the filter. FindFace has cut off "?" and "#" with what follows,
  // which would hide a suffix such as ".brotli". FetchUrl keeps the packed bytes, so each call
  // unpacks anew.
  const StringRef name = url;
  if (name.EndsWith(".brotli")) return std::make_unique<Filters::BrotliDecode>(std::move(stream));
  if (name.EndsWith(".lzma")) return std::make_unique<Filters::LZMADecode>(std::move(stream));
  if (name.EndsWith(".flate")) return std::make_unique<Filters::FlateDecode>(std::move(stream));
  return stream;
}

// Needs a catalogue with matchers; style sheets are not consulted. Unlike FindFont, it matches
// with an empty location and returns the matcher's URL without MakeAbsolute.
std::string WebFontProvider::SelectWebFont(StringRef request, StringRef text) {
  const JSONValue json = JSONValue::ParseJSON(request);
  QOX_REQUIRE_AS("req_json.is_dictionary()", json.GetType() == JSONValue::eDict, "poorly formed json string");
  QOX_REQUIRE_AS("req_json.HasKey(\"family\")", json.Contains("family"), "font request should at least have a family");
  FontFaceInfo wanted = FontFaceInfo::FromName(json.Get("family").GetStringRef());
  wanted.coverage.AddText(text);
  const auto catalogue = LoadCatalogue();
  return catalogue && catalogue->download ? catalogue->download->Match(wanted, "").url : std::string();
}

}  // namespace qox::FontSupport
