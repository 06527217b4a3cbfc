/*
 * Offers the library's start, stop and global settings to C callers. Work that can raise an
 * exception runs inside Guard, which turns it into an error object, while plain switches are set
 * directly and return null. The caller's strings come in through Path or Text, and new strings go
 * out through NewText as handles that the caller frees. The search path and the cache path also
 * have to reach a library that already runs, so their functions ask IsInitialized after storing
 * the setting.
 */
#include "api/frame/Filters.h"
#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/Lumosa.h"
#include "api/frame/PolySecHdlrInfoIter.h"
#include "api/frame/SameValues.h"
#include "base/core/PlatformInfo.h"
#include "base/sys/Settings.h"
#include "graphics/cms/ColorManagement.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "io/codecs/Codecs.h"
#include "io/streams/FilterRW.h"
#include "io/streams/TempFile.h"
#include "lumosa/QOX_Lumosa.h"
#include "pdf/font/FontSubstFiles.h"
#include "pdf/font/LumosaResources.h"
#include "sdf/security/KavelloCustomSecurityHandler.h"

using namespace qox;
using namespace qox::api;

// QOX_LumosaSetColorManagement casts the caller's number straight to CMS::EngineType, so the two
// lists have to agree; if they drift apart, the build stops here.
static_assert(SameValues({QOX_COLOR_LCMS, QOX_COLOR_ICM, QOX_COLOR_NONE}, {CMS::e_lcms, CMS::e_icm, CMS::e_no_engine}));

namespace {

std::string Path(QOX_UString handle) { return Text(handle).ConvertToUtf8(); }
QOX_UString NewText(StringRef utf8) { return NewHandle(UString(utf8)); }

}  // namespace

QOX_Exception QOX_LumosaInitialize(const char* text) {
  return Guard([&] { Lumosa::Initialize(text); });
}

QOX_Exception QOX_LumosaInitializeEx(const char* text, const char*) { return QOX_LumosaInitialize(text); }

// Mode 0 is not positive, so this does stop the library.
QOX_Exception QOX_LumosaTerminate() { return QOX_LumosaTerminateEx(0); }

QOX_Exception QOX_LumosaTerminateEx(int32_t mode) {
  return Guard([&] {
    Lumosa::Terminate(mode);
    // Comes last: if Terminate throws, this is skipped and the errors handed out so far stay
    // readable.
    ClearErrors();
  });
}

QOX_Exception QOX_LumosaGetVersion(double* version) {
  *version = 11.13030703;
  return nullptr;
}

// Hands out the address of kVersionString itself, so there is nothing for the caller to free.
QOX_Exception QOX_LumosaGetVersionString(const char** version) {
  *version = kVersionString;
  return nullptr;
}

QOX_Exception QOX_LumosaEnableJavaScript(bool enable) {
  Lumosa::GetSwitches().m_javascript = enable;
  return nullptr;
}

QOX_Exception QOX_LumosaIsJavaScriptEnabled(bool* enabled) {
  *enabled = Lumosa::GetSwitches().m_javascript;
  return nullptr;
}

// A null path raises its error before `found` is written, which then keeps its old value.
QOX_Exception QOX_LumosaSetResourcesPath(QOX_UString path, bool* found) {
  return Guard([&] { *found = Lumosa::SetResourcesPath(Path(path)); });
}

QOX_Exception QOX_LumosaGetResourcesPath(QOX_UString* path) {
  return Guard([&] { *path = NewText(Lumosa::GetResourcesPath()); });
}

QOX_Exception QOX_LumosaAddResourceSearchPath(QOX_UString path) {
  return Guard([&] {
    Lumosa::AddResourceSearchPath(Path(path));
    // A path added after the start may hold a font catalogue, which is therefore looked for now.
    if (Lumosa::IsInitialized()) Lumosa::UpdateFontDirectories();
  });
}

QOX_Exception QOX_LumosaSetResourceData(const uint8_t* data, uint32_t size) {
  // Null data with size 0 passes; null with a size above 0 raises an error.
  return Guard([&] { Lumosa::SetResourceData(Values(data, size)); });
}

QOX_Exception QOX_LumosaSetTempPath(QOX_UString path) {
  return Guard([&] {
    Lumosa::SetTempPath(Path(path));
    // Runs after SetTempPath, so that the new folder is already set when stale files are removed.
    SDF::TempFile::RemoveStaleFiles();
  });
}

QOX_Exception QOX_LumosaGetTempPath(QOX_UString* path) {
  return Guard([&] { *path = NewText(Lumosa::GetTempFilesFolder()); });
}

QOX_Exception QOX_LumosaSetPersistentCachePath(QOX_UString path) {
  return Guard([&] {
    Lumosa::SetPersistentCachePath(Path(path));
    // The font library is asked for only while the library runs; before the start, storing the
    // path above is all that happens.
    if (Lumosa::IsInitialized()) FT::GetFontLibrary()->SetCachePath(Path(path));
  });
}

QOX_Exception QOX_LumosaSetDefaultDiskCachingEnabled(bool enable) {
  Lumosa::GetSwitches().m_disk_caching = enable;
  return nullptr;
}

QOX_Exception QOX_LumosaSetViewerCache(uint64_t max_size, bool on_disk) {
  Lumosa::GetSwitches().m_viewer_cache_size = max_size;
  Lumosa::GetSwitches().m_viewer_cache_on_disk = on_disk;
  return nullptr;
}

QOX_Exception QOX_LumosaSetDefaultFlateCompressionLevel(int32_t level) {
  Filters::SetDefaultFlateCompressionLevel(level);
  return nullptr;
}

QOX_Exception QOX_LumosaSetNumberWriteProc(QOX_NumberWriteProc proc) {
  Filters::SetNumberWriteProc(proc);
  return nullptr;
}

QOX_Exception QOX_LumosaSetNumberReadProc(QOX_NumberReadProc proc) {
  Filters::SetNumberReadProc(proc);
  return nullptr;
}

QOX_Exception QOX_LumosaSetColorManagement(uint32_t type) {
  return Guard([&] {
    // A number above e_no_engine changes nothing, and the call still returns null, that is,
    // success. The type is unsigned, so no lower bound is needed.
    if (type <= CMS::e_no_engine) Lumosa::SetColorManagement(static_cast<CMS::EngineType>(type));
  });
}

QOX_Exception QOX_LumosaSetDefaultDeviceCMYKProfile(QOX_UString path) {
  return Guard([&] { Lumosa::SetDefaultDeviceCMYKProfile(Text(path)); });
}

QOX_Exception QOX_LumosaSetDefaultDeviceRGBProfile(QOX_UString path) {
  return Guard([&] { Lumosa::SetDefaultDeviceRGBProfile(Text(path)); });
}

QOX_Exception QOX_LumosaSetDefaultDeviceCMYKProfileFromFilter(QOX_Filter profile) {
  return Guard([&] { Lumosa::SetDefaultDeviceCMYKProfile(TakeInput(profile)); });
}

QOX_Exception QOX_LumosaSetDefaultDeviceRGBProfileFromFilter(QOX_Filter profile) {
  return Guard([&] { Lumosa::SetDefaultDeviceRGBProfile(TakeInput(profile)); });
}

QOX_Exception QOX_LumosaAddFontSubst(int32_t ordering, QOX_UString font_file, bool* added) {
  return Guard([&] { *added = Lumosa::SetFontSubst(ordering, Path(font_file)); });
}

QOX_Exception QOX_LumosaAddFontSubstFromName(const char* font_name, QOX_UString font_file, bool* added) {
  return Guard([&] {
    QOX_REQUIRE(font_name, "The font has no name");
    *added = PDF::Fnt::RegisterSubstFontFile(font_name, Path(font_file));
  });
}

QOX_Exception QOX_LumosaRegisterSecurityHandler(const char* name, const char* display_name,
                                                QOX_SecurityHandlerFactory factory) {
  return Guard([&] {
    QOX_REQUIRE(name && display_name && factory, "A security handler needs a name, a display name and a factory");
    // The cast only changes the pointer's type; PolySecHdlrInfoIter casts it back when it shows
    // the entry to a caller.
    SDF::SecurityManager::Instance().RegisterSecurityHandler(
        name, {display_name, reinterpret_cast<SDF::SecurityHandlerFactory>(factory)});
  });
}

QOX_Exception QOX_LumosaGetSecHdlrInfoIterator(QOX_Iterator* result) {
  return Guard([&] {
    *result = NewHandle(std::make_unique<PolySecHdlrInfoIter>(SDF::SecurityManager::Instance().GetEntries()));
  });
}

QOX_Exception QOX_LumosaAddKavelloCustomHandler(uint32_t custom_id) {
  return Guard([&] { SDF::KavelloCustomSecurityHandler::Register(custom_id); });
}

QOX_Exception QOX_LumosaGetSystemFontList(QOX_UString* json) {
  // The text is fixed: JSON with an empty list of fonts.
  return Guard([&] { *json = NewText("{\n\"fonts\":[\n]\n}\n"); });
}

QOX_Exception QOX_LumosaSetLogLevel(int32_t) { return nullptr; }
