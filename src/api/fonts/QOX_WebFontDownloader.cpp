#include "lumosa/QOX_WebFontDownloader.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/Lumosa.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "graphics/font/WebFontDownloads.h"
#include "graphics/font/WebFontProvider.h"

using namespace qox;
using namespace qox::api;
using FontSupport::WebFontProvider;

QOX_Exception QOX_WebFontDownloaderIsAvailable(bool* result) {
  *result = true;
  return nullptr;
}

QOX_Exception QOX_WebFontDownloaderEnableDownloads(void) {
  return Guard([] {
    FontSupport::WebFontDownloadsEnabled() = true;
    if (Lumosa::IsInitialized()) FT::GetFontLibrary()->StopLocalWebFontCatalogue();
  });
}

QOX_Exception QOX_WebFontDownloaderDisableDownloads(void) {
  FontSupport::WebFontDownloadsEnabled() = false;
  return nullptr;
}

QOX_Exception QOX_WebFontDownloaderPreCacheAsync(void) {
  return Guard([] {
    if (Lumosa::IsInitialized()) FT::GetFontLibrary()->GetWebFontProvider();
  });
}

QOX_Exception QOX_WebFontDownloaderClearCache(void) {
  return Guard([] {
    if (Lumosa::IsInitialized())
      WebFontProvider::RemoveCacheDirectory(FT::GetFontLibrary()->GetWebFontProvider()->GetCacheDirectory());
  });
}

QOX_Exception QOX_WebFontDownloaderSetCustomWebFontURL(QOX_UString location) {
  return Guard([&] {
    const std::string url = FontSupport::URLOfLocation(Text(location).ConvertToUtf8());
    const auto library = Lumosa::IsInitialized() ? FT::GetFontLibrary() : nullptr;
    const auto provider = library ? library->FindWebFontProvider() : nullptr;
    const bool is_other = provider ? provider->GetLocation() != url : library && !url.empty();
    WebFontProvider::SetDefaultLocation(url);
    if (is_other) library->ResetWebFontProvider();
  });
}

QOX_Exception QOX_WebFontDownloaderSelectWebFont(QOX_UString request, QOX_UString text, QOX_UString* result) {
  return Guard([&] {
    const std::string wanted = Text(request).ConvertToUtf8(), characters = Text(text).ConvertToUtf8();
    std::string url;
    if (Lumosa::IsInitialized()) url = FT::GetFontLibrary()->GetWebFontProvider()->SelectWebFont(wanted, characters);
    *result = NewHandle(UString(StringRef(url)));
  });
}
