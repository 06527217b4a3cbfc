// Fonts from a server, or from a folder that is laid out like one: a catalogue ("fonts.json"), style sheets and font
// files, which may be compressed (".brotli", ".lzma", ".flate").
//
// Any number of threads may use a provider. It is not locked while something is fetched.
#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "graphics/font/FontProvider.h"
#include "io/packages/DataProvider.h"

namespace qox::FontSupport {

class WebFontStylesheet;

// The URL of a folder on this machine, with "/" at its end.
std::string URLOfFolder(const std::string& path);
// The same for what a client names: a URL, or the path of a folder.
std::string URLOfLocation(std::string location);

class WebFontProvider : public iFontProvider,
                        public Filters::iDataProvider,
                        public std::enable_shared_from_this<WebFontProvider> {
public:
  // The library must outlive the provider. Without a cache directory nothing is kept on the disk.
  WebFontProvider(FT::FreeTypeLibrary& library, const std::string& cache_directory);
  ~WebFontProvider() override;

  // The URL of the folder with the catalogue, with "/" at its end. A provider without its own takes the one of the
  // process. While that is empty too, there are no web fonts. A catalogue that is loaded stays.
  void SetLocation(std::string url);
  std::string GetLocation() const;
  static std::string GetDefaultLocation();
  static void SetDefaultLocation(std::string url);

  std::string GetCacheDirectory() const;  // empty without one
  void SetCacheDirectory(StringRef directory);
  // Deletes the cache, or all caches of web fonts that lie in this directory.
  static void RemoveCacheDirectory(StringRef path);

  bool HasFonts();  // loads the catalogue

  std::shared_ptr<FT::FreeTypeFace> FindFace(const FontFaceInfo& wanted, FT::FaceSize size) override;
  StringRef GetName() const override { return "WebFontProvider"; }
  std::unique_ptr<Filters::Filter> GetDataForPath(const char* url) override;

  // The URL of the font file for a request such as {"family": "Arial Bold"} that covers the text; empty when there is
  // none. Raises an error when the request is malformed.
  std::string SelectWebFont(StringRef request, StringRef text);

private:
  struct Catalogue;
  struct Choice {
    std::string url;
    FT::Remapping remapping;
  };

  std::shared_ptr<const Catalogue> LoadCatalogue();  // null when there is none now
  std::shared_ptr<const WebFontStylesheet> LoadStylesheet(const std::string& url);
  Choice FindFont(const FontFaceInfo& wanted);
  static std::string MakeAbsolute(const std::string& location, const std::string& url);

  FT::FreeTypeLibrary& m_library;
  mutable std::mutex m_lock;
  std::string m_location;
  std::string m_cache_directory;
  std::shared_ptr<const Catalogue> m_catalogue;
  std::map<std::string, std::shared_ptr<const WebFontStylesheet>> m_stylesheets;  // by URL
};

// The one that text editing puts into its own list of providers.
class TextEditWebFontProvider final : public WebFontProvider {
public:
  using WebFontProvider::WebFontProvider;
  StringRef GetName() const override { return "TextEditWebFontProvider"; }
};

}  // namespace qox::FontSupport
