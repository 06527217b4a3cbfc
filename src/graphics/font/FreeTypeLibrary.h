// Finds and keeps font faces, so that no font is read or opened twice: a cache of faces by their descriptions, of font
// files, and of what fonts cover. It also owns the provider of web fonts.
//
// There is one for the whole library; others may be made. Nothing slow is done under a lock.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "base/memory/LRUObjectCache.h"
#include "graphics/font/FontProvider.h"

namespace qox::FontSupport {
class WebFontProvider;
}

namespace qox::FT {

class FreeTypeLibrary {
public:
  explicit FreeTypeLibrary(std::string cache_directory = {});
  ~FreeTypeLibrary();
  FreeTypeLibrary(const FreeTypeLibrary&) = delete;
  FreeTypeLibrary& operator=(const FreeTypeLibrary&) = delete;

  std::shared_ptr<FreeTypeEngine> GetEngine();  // made at its first use: many programs never open a font

  // A face for the description, made from the data of the request, or from `data` when there is any. Null when there is
  // no data, or the font lacks characters that the description asks for. An empty request stands for the one that the
  // same description led to before, and is filled with it. Raises an error when the data is no font.
  std::shared_ptr<FreeTypeFace> GetFace(FaceRequest& request, const FontSupport::FontFaceInfo& wanted, FaceSize size,
                                        std::shared_ptr<const FontData> data = nullptr,
                                        const Remapping* remapping = nullptr);
  // Only what was found before.
  std::shared_ptr<FreeTypeFace> GetFaceForDescription(const FontSupport::FontFaceInfo& wanted, FaceSize size);

  // What fonts cover, by names that callers choose; an empty coverage for a name that nobody registered.
  void RegisterCoverage(const std::string& name, const FontSupport::CoverageRanges& ranges);
  FontSupport::CoverageRanges GetRegisteredCoverage(const std::string& name) const;

  // Web fonts. A provider keeps working for those who hold it when it is replaced.
  std::shared_ptr<FontSupport::WebFontProvider> GetWebFontProvider();
  std::shared_ptr<FontSupport::WebFontProvider> FindWebFontProvider() const;  // null until somebody asked for it
  std::shared_ptr<FontSupport::WebFontProvider> ResetWebFontProvider();
  bool HasWebFontCatalogue() const;
  // Takes fonts from the first of these folders that has a catalogue ("fonts.json"), unless they come from the web.
  bool UseLocalWebFontCatalogue(const std::vector<std::string>& folders);
  void StopLocalWebFontCatalogue();  // when downloads are enabled
  void SetCachePath(const std::string& directory);

private:
  struct SourceData {  // what is known of a font file
    std::vector<std::weak_ptr<FreeTypeFace>> faces;
    FontSupport::CoverageRanges coverage;
    Remapping remapping;
  };
  using Face = std::shared_ptr<FreeTypeFace>;

  // These need m_lock.
  bool Recall(const FontSupport::FontFaceInfo& wanted, FaceRequest& request);
  Face FindSimilar(const FontSupport::FontFaceInfo& wanted, FaceSize size);
  static Face FindLiveFace(SourceData& source, FaceSize size);
  std::string CacheKey(const FaceRequest& request, const FontSupport::FontFaceInfo& wanted);
  Face Register(const Face& face, const FaceRequest& request, const FontSupport::FontFaceInfo& wanted, FaceSize size);
  void TouchFace(const Face& face);

  std::shared_ptr<FontSupport::WebFontProvider> MakeWebFontProvider();  // needs m_web_lock

  std::mutex m_lock;
  std::shared_ptr<FreeTypeEngine> m_engine;
  std::map<FontSupport::FontFaceInfo, FaceRequest> m_requests;  // by the descriptions that led to them
  std::map<FaceRequest, SourceData> m_sources;
  std::map<std::weak_ptr<Filters::iDataProvider>, size_t, std::owner_less<>> m_provider_numbers;
  std::deque<Face> m_recent_faces;  // keep their fonts open for a while
  LRUObjectCache m_data;

  mutable std::mutex m_coverage_lock;
  std::map<std::string, FontSupport::CoverageRanges> m_coverages;

  mutable std::mutex m_web_lock;
  std::string m_cache_directory;
  std::string m_local_catalogue;  // the URL of its folder
  std::shared_ptr<FontSupport::WebFontProvider> m_web_fonts;
};

// The one of the library, made at its first use.
std::shared_ptr<FreeTypeLibrary> GetFontLibrary();
void ReleaseFontLibrary();

}  // namespace qox::FT

namespace qox::FontSupport {

// Finds the faces that a library knows already.
class CachedFontProvider final : public iFontProvider {
public:
  explicit CachedFontProvider(FT::FreeTypeLibrary& library) : m_library(library) {}  // which must outlive it
  std::shared_ptr<FT::FreeTypeFace> FindFace(const FontFaceInfo& wanted, FT::FaceSize size) override {
    return m_library.GetFaceForDescription(wanted, size);
  }
  StringRef GetName() const override { return "CachedFontProvider"; }

private:
  FT::FreeTypeLibrary& m_library;
};

}  // namespace qox::FontSupport
