#include "lumosa/QOX_SDFDoc.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/SameValues.h"
#include "base/core/StringStream.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/FilterRW.h"
#include "pdf/doc/CustomQuery.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SecurityHandler.h"
#include "sdf/import/Import.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/security/DocSecurity.h"
#include "sdf/write/SaveState.h"
#include "viewer/download/Downloader.h"

using namespace qox;
using namespace qox::api;
using SDF::Document;

static_assert(SameValues({QOX_SDFDocSaveIncremental, QOX_SDFDocSaveRemoveUnused, QOX_SDFDocSaveHexStrings,
                          QOX_SDFDocSaveOmitXRef, QOX_SDFDocSaveLinearized, QOX_SDFDocSaveCompatible,
                          QOX_SDFDocSaveIncrementalDataOnly},
                         {SDF::e_incremental, SDF::e_prune_unreachable, SDF::e_strings_as_hex, SDF::e_no_xref_section,
                          SDF::e_linear_layout, SDF::e_legacy_syntax, SDF::e_incremental_data_only}));

namespace {

Document& Doc(QOX_SDFDoc handle) { return Unwrap<Document>(handle); }
SDF::Document& Impl(QOX_SDFDoc handle) { return Doc(handle); }

struct QueryAnswer final : SDF::DocPart {
  explicit QueryAnswer(SDF::Document&) {}
  std::string text;  // the last one, which a caller may still hold
};

std::vector<SDF::Obj*> Objects(const QOX_Obj* handles, int32_t count) {
  std::vector<SDF::Obj*> objects;
  for (const QOX_Obj handle : Values(handles, std::max(count, 0))) objects.push_back(ObjectOf(handle));
  return objects;
}

}  // namespace

QOX_Exception QOX_SDFDocCreate(QOX_SDFDoc* result) {
  return Guard([&] { *result = NewHandle(MakeRef<Document>()); });
}
QOX_Exception QOX_SDFDocCreateFromFileUString(QOX_UString path, QOX_SDFDoc* result) {
  return Guard([&] { *result = NewHandle(MakeRef<Document>(Text(path))); });
}
QOX_Exception QOX_SDFDocCreateFromFileString(const char* path, QOX_SDFDoc* result) {
  return Guard([&] { *result = NewHandle(MakeRef<Document>(UString(StringRef(path)))); });
}
QOX_Exception QOX_SDFDocCreateFromFilter(QOX_Filter file, QOX_SDFDoc* result) {
  return Guard([&] { *result = NewHandle(MakeRef<Document>(Take<Filters::Filter>(file))); });
}
QOX_Exception QOX_SDFDocCreateFromMemoryBuffer(const uint8_t* data, uint64_t size, QOX_SDFDoc* result) {
  return Guard([&] {
    auto file = Filters::ExtSharedBufInputFilter::CreateFromCopy(Values(data, size).data(), size);
    *result = NewHandle(MakeRef<Document>(std::move(file)));
  });
}
QOX_Exception QOX_SDFDocCreateShallowCopy(QOX_SDFDoc doc, QOX_SDFDoc* result) {
  return Guard([&] { *result = NewHandle(RefPtr<Document>(reinterpret_cast<Document*>(doc))); });
}
QOX_Exception QOX_SDFDocDestroy(QOX_SDFDoc doc) {
  return Guard([&] { View::Downloader::Close(RefPtr<Document>::Adopt(reinterpret_cast<Document*>(doc))); });
}

QOX_Exception QOX_SDFDocIsModified(QOX_SDFDoc doc, bool* result) {
  return Guard([&] { *result = SDF::IsModified(Impl(doc)); });
}
QOX_Exception QOX_SDFDocGetFileName(QOX_SDFDoc doc, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Impl(doc).file_name); });
}
QOX_Exception QOX_SDFDocReleaseFileHandles(QOX_SDFDoc doc) {
  return Guard([&] {
    if (doc) Impl(doc).Detach();
  });
}
QOX_Exception QOX_SDFDocHasRepairedXRef(QOX_SDFDoc doc, bool* result) {
  return Guard([&] { *result = Impl(doc).has_repaired_xref; });
}
QOX_Exception QOX_SDFDocIsFullSaveRequired(QOX_SDFDoc doc, bool* result) {
  return Guard([&] { *result = SDF::IsFullSaveRequired(Impl(doc)); });
}
QOX_Exception QOX_SDFDocXRefSize(QOX_SDFDoc doc, uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(Impl(doc).xref.GetSize()); });
}
QOX_Exception QOX_SDFDocGetHeader(QOX_SDFDoc doc, const char** result) {
  return Guard([&] { *result = Impl(doc).header.c_str(); });
}
QOX_Exception QOX_SDFDocEnableDiskCaching(QOX_SDFDoc doc, bool enable) {
  return Guard([&] { Impl(doc).disk_caching = enable; });
}

QOX_Exception QOX_SDFDocIsLinearized(QOX_SDFDoc doc, bool* result) {
  return Guard([&] { *result = Impl(doc).GetLinearizationDict(); });
}
QOX_Exception QOX_SDFDocGetLinearizationDict(QOX_SDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Impl(doc).GetLinearizationDict()); });
}
QOX_Exception QOX_SDFDocGetHintStream(QOX_SDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Impl(doc).GetHintStream()); });
}

QOX_Exception QOX_SDFDocGetTrailer(QOX_SDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Impl(doc).GetObj(0)); });
}
QOX_Exception QOX_SDFDocGetObj(QOX_SDFDoc doc, uint32_t number, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Impl(doc).GetObj(number)); });
}
QOX_Exception QOX_SDFDocClearMarks(QOX_SDFDoc doc) {
  return Guard([&] { Impl(doc).ClearMarks(); });
}
QOX_Exception QOX_SDFDocSwap(QOX_SDFDoc doc, uint32_t number1, uint32_t number2) {
  return Guard([&] { Impl(doc).Swap(number1, number2); });
}

QOX_Exception QOX_SDFDocImportObj(QOX_SDFDoc doc, QOX_Obj obj, bool deep, QOX_Obj* result) {
  return Guard([&] { *result = Lend(SDF::ImportObj(Impl(doc), ObjectOf(obj), deep)); });
}
QOX_Exception QOX_SDFDocImportObjs(QOX_SDFDoc doc, const QOX_Obj* objs, int32_t count, QOX_Obj* result) {
  return QOX_SDFDocImportObjsWithExcludeList(doc, objs, count, nullptr, 0, result);
}
QOX_Exception QOX_SDFDocImportObjsWithExcludeList(QOX_SDFDoc doc, const QOX_Obj* objs, int32_t count,
                                                  const QOX_Obj* excluded, int32_t excluded_count, QOX_Obj* result) {
  return Guard([&] {
    const auto list = Objects(excluded, excluded_count);
    const std::set<const SDF::Obj*> skipped(list.begin(), list.end());
    const auto copies = SDF::ImportObjs(Impl(doc), Objects(objs, count), &skipped);
    std::ranges::transform(copies, result, [](SDF::Obj* copy) { return Lend(copy); });
  });
}

QOX_Exception QOX_SDFDocCustomQuery(QOX_SDFDoc doc, const char* request, uint32_t size, const char** result,
                                    uint64_t* result_size) {
  return Guard([&] {
    StdStringStream text;
    PDF::CustomQuery(Impl(doc), JSONValue::ParseJSON(Bytes(request, size))).ToJSON(text);
    std::string& answer = Impl(doc).Part<QueryAnswer>().text = std::move(text.Text());
    *result = answer.c_str();
    *result_size = answer.size();
  });
}

QOX_Exception QOX_SDFDocCreateIndirectName(QOX_SDFDoc doc, const char* name, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Impl(doc).AddObj(new SDF::Name(name))); });
}
QOX_Exception QOX_SDFDocCreateIndirectArray(QOX_SDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Doc(doc).CreateIndirectArray()); });
}
QOX_Exception QOX_SDFDocCreateIndirectBool(QOX_SDFDoc doc, bool value, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Impl(doc).AddObj(new SDF::Bool(value))); });
}
QOX_Exception QOX_SDFDocCreateIndirectDict(QOX_SDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Doc(doc).CreateIndirectDict()); });
}
QOX_Exception QOX_SDFDocCreateIndirectNull(QOX_SDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Impl(doc).AddObj(Impl(doc).SharedNull())); });
}
QOX_Exception QOX_SDFDocCreateIndirectNumber(QOX_SDFDoc doc, double value, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Impl(doc).AddObj(new SDF::Number(value))); });
}
QOX_Exception QOX_SDFDocCreateIndirectString(QOX_SDFDoc doc, const uint8_t* data, uint32_t size, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Impl(doc).AddObj(new SDF::Str(Bytes(data, size)))); });
}
QOX_Exception QOX_SDFDocCreateIndirectStringFromUString(QOX_SDFDoc doc, QOX_UString text, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Impl(doc).AddObj(new SDF::Str(Text(text)))); });
}
QOX_Exception QOX_SDFDocCreateIndirectStream(QOX_SDFDoc doc, const uint8_t* data, uint64_t size, QOX_Filter encoders,
                                             QOX_Obj* result) {
  return Guard([&] {
    auto chain = Take<Filters::Filter>(encoders);
    *result = Lend(Doc(doc).CreateIndirectStream(Values(data, size).data(), size, std::move(chain)));
  });
}
QOX_Exception QOX_SDFDocCreateIndirectStreamFromFilter(QOX_SDFDoc doc, QOX_FilterReader data, QOX_Filter encoders,
                                                       QOX_Obj* result) {
  return Guard([&] {
    auto chain = Take<Filters::Filter>(encoders);
    *result = Lend(Doc(doc).CreateIndirectStream(Unwrap<Filters::FilterReader>(data), std::move(chain)));
  });
}

QOX_Exception QOX_SDFDocSave(QOX_SDFDoc doc, QOX_UString path, uint32_t flags, void*, const char* header) {
  return Guard([&] { SDF::SaveToPath(Impl(doc), Text(path), flags, header); });
}
QOX_Exception QOX_SDFDocSaveMemory(QOX_SDFDoc doc, const uint8_t** data, uint64_t* size, uint32_t flags, void*,
                                   const char* header) {
  return Guard([&] {
    const auto saved = SDF::SaveToBuffer(Impl(doc), flags, header);
    *data = saved.data();
    *size = saved.size();
  });
}
QOX_Exception QOX_SDFDocSaveStream(QOX_SDFDoc doc, QOX_Filter output, uint32_t flags, const char* header) {
  return Guard([&] { SDF::SaveToFilter(Impl(doc), Unwrap<Filters::Filter>(output), flags, header); });
}

QOX_Exception QOX_SDFDocIsEncrypted(QOX_SDFDoc doc, bool* result) {
  return Guard([&] { *result = Impl(doc).GetObj(0)->FindObj(SDF::N::Encrypt); });
}
QOX_Exception QOX_SDFDocInitSecurityHandler(QOX_SDFDoc doc, void* custom_data, bool* result) {
  return Guard([&] { *result = SDF::InitSecurityHandler(Impl(doc), custom_data); });
}
QOX_Exception QOX_SDFDocInitStdSecurityHandler(QOX_SDFDoc doc, const char* password, int32_t length, bool* result) {
  return Guard([&] {
    const StringRef text = length > 0 ? Bytes(password, length) : StringRef(password);
    *result = SDF::InitStdSecurityHandler(Impl(doc), text);
  });
}
QOX_Exception QOX_SDFDocInitStdSecurityHandlerUString(QOX_SDFDoc doc, QOX_UString password, bool* result) {
  return Guard([&] { *result = SDF::InitStdSecurityHandler(Impl(doc), Text(password)); });
}
QOX_Exception QOX_SDFDocInitStdSecurityHandlerBuffer(QOX_SDFDoc doc, const uint8_t* password, uint64_t size,
                                                     bool* result) {
  return Guard([&] {
    if (size > UINT32_MAX) throw std::length_error("vector too long");
    *result = SDF::InitStdSecurityHandler(Impl(doc), Bytes(password, size));
  });
}
QOX_Exception QOX_SDFDocGetSecurityHandler(QOX_SDFDoc doc, QOX_SecurityHandler* result) {
  return Guard([&] { *result = Lend(Impl(doc).crypt.writing.get()); });
}
QOX_Exception QOX_SDFDocSetSecurityHandler(QOX_SDFDoc doc, QOX_SecurityHandler handler) {
  return Guard([&] { SDF::SetSecurityHandler(Impl(doc), Take<SDF::SecurityHandler>(handler)); });
}
QOX_Exception QOX_SDFDocRemoveSecurity(QOX_SDFDoc doc) {
  return Guard([&] { SDF::SetSecurityHandler(Impl(doc), nullptr); });
}

QOX_Exception QOX_SDFDocLock(QOX_SDFDoc doc) {
  return Guard([&] { Impl(doc).lock.lock(); });
}
QOX_Exception QOX_SDFDocUnlock(QOX_SDFDoc doc) {
  return Guard([&] { Impl(doc).lock.unlock(); });
}
QOX_Exception QOX_SDFDocTryLock(QOX_SDFDoc doc, bool* result) { return QOX_SDFDocTimedLock(doc, 0, result); }
QOX_Exception QOX_SDFDocTimedLock(QOX_SDFDoc doc, int32_t milliseconds, bool* result) {
  return Guard([&] { *result = Impl(doc).lock.timed_lock(milliseconds); });
}
QOX_Exception QOX_SDFDocLockRead(QOX_SDFDoc doc) {
  return Guard([&] { Impl(doc).lock.lock_shared(); });
}
QOX_Exception QOX_SDFDocUnlockRead(QOX_SDFDoc doc) {
  return Guard([&] { Impl(doc).lock.unlock_shared(); });
}
QOX_Exception QOX_SDFDocTryLockRead(QOX_SDFDoc doc, bool* result) { return QOX_SDFDocTimedLockRead(doc, 0, result); }
QOX_Exception QOX_SDFDocTimedLockRead(QOX_SDFDoc doc, int32_t milliseconds, bool* result) {
  return Guard([&] { *result = Impl(doc).lock.timed_lock_shared(milliseconds); });
}
