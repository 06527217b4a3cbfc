/*
 * Serves fonts, CMaps and scripts from one resource document that the whole process shares. A
 * lookup takes the globals lock, opens the built-in document if none is open, and goes from the
 * trailer to the dictionary of a kind and on to the name. A file of the caller is opened and
 * checked apart from the current document and only then put in its place. A release closes
 * whichever is open, and the next lookup starts with the built-in one again.
 */
#include "pdf/font/LumosaResources.h"

#include <atomic>

#include "base/core/BuiltinData.h"
#include "base/core/Exception.h"
#include "base/sys/Settings.h"
#include "io/codecs/Codecs.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/font/CMap.h"
#include "pdf/font/StandardFonts.h"
#include "sdf/doc/Document.h"
#include "sdf/security/DocSecurity.h"

namespace qox::PDF::Resource {
namespace {

// Guarded by the globals lock. It is never destroyed: at the end of the process, others may be gone before it.
RefPtr<SDF::Document>& Document() {
  static auto& document = *new RefPtr<SDF::Document>;
  return document;
}

// Atomic, so that IsBuiltIn can read it without taking the globals lock.
std::atomic<bool> g_is_built_in{true};

// The document reads straight from `data`, so these bytes must stay in place for as long as it is
// open.
RefPtr<SDF::Document> Open(std::span<const unsigned char> data) {
  auto document = MakeRef<SDF::Document>(std::make_unique<Filters::ExtBufInputFilter>(data.data(), data.size()));
  document->disk_caching = false;  // a process that is never stopped leaves no file behind
  return document;
}

// The caller must hold the globals lock, since this may open the document and set the shared
// pointer.
SDF::Obj& Trailer() {
  if (!Document()) Document() = Open(BuiltinResourceFile());
  return *Document()->GetObj(0);
}

SDF::Obj* Find(SDF::Obj& trailer, const char* kind, StringRef name) {
  SDF::Obj* entries = trailer.FindObj(kind);
  return entries && entries->IsDict() ? entries->FindObj(name) : nullptr;
}

std::unique_ptr<Filters::Filter> FindData(const char* kind, StringRef name) {
  std::lock_guard lock(Lumosa::GetGlobalsLock());
  const SDF::Obj* stream = Find(Trailer(), kind, name);
  return stream && stream->IsStream() ? stream->GetDecodedStream() : nullptr;
}

// Documents get copies of the program, so it is worth to be compressed once.
void CompressProgram(const SDF::Obj& font) {
  SDF::Obj* program = font.FindObjWithPath("FontDescriptor/FontFile");
  if (!program || !program->IsStream()) return;
  const SDF::Obj* filter = program->FindObj(SDF::N::Filter);
  // A program that was compressed before is left alone, which keeps repeated calls for one font
  // cheap.
  if (filter && filter->IsName("FlateDecode")) return;
  FlexVector<unsigned char, 0> bytes;
  const auto data = program->GetDecodedStream();
  Filters::FilterReader reader(*data);
  // The whole program is decoded into a buffer first, because the stream being read is the one
  // that gets the new data.
  ReadAllBytes(reader, bytes);
  program->SetStreamData(bytes.data(), bytes.size(), std::make_unique<Filters::FlateEncode>(nullptr));
}

}  // namespace

SDF::Obj* GetFontDict(StringRef name) {
  std::lock_guard lock(Lumosa::GetGlobalsLock());
  SDF::Obj* font = Find(Trailer(), "F", name);
  // An unknown font raises an error, while an unknown CMap or script gives null.
  QOX_REQUIRE(font && font->IsDict(), "The resources have no such font");
  CompressProgram(*font);
  return font;
}

std::unique_ptr<Filters::Filter> GetCMapStream(StringRef name) { return FindData("C", name); }
std::unique_ptr<Filters::Filter> GetCompiledJS() { return FindData("JS", "compiled.js"); }

void ReleaseResourceDocument() noexcept {
  // These go before the document, since a dictionary from GetFontDict is good only while that is
  // open.
  Fnt::ReleasePredefinedCMaps();
  Fnt::ReleaseBase14Fonts();
  std::lock_guard lock(Lumosa::GetGlobalsLock());
  Document() = nullptr;
  g_is_built_in = true;
}

bool IsBuiltIn() noexcept { return g_is_built_in.load(std::memory_order_relaxed); }

}  // namespace qox::PDF::Resource

namespace qox::Lumosa {

void SetResourceData(std::span<const unsigned char> data) {
  using namespace PDF::Resource;
  if (data.empty()) return ReleaseResourceDocument();
  auto document = Open(data);
  SDF::Document& impl = *document;
  const bool is_readable = SDF::InitStdSecurityHandler(impl, StringRef(ResourcePassword()));
  // Both kinds must be there as dictionaries with at least one entry; scripts aren't asked for. An
  // error here comes before anything shared was touched.
  for (const char* kind : {"F", "C"}) {
    const SDF::Obj* entries = is_readable ? impl.GetObj(0)->FindObj(kind) : nullptr;
    QOX_REQUIRE(entries && entries->IsDict() && entries->Size(), "The data are no resource file of the library");
  }
  PDF::Fnt::ReleasePredefinedCMaps();
  PDF::Fnt::ReleaseBase14Fonts();
  std::lock_guard lock(GetGlobalsLock());
  Document() = std::move(document);
  g_is_built_in = false;
}

}  // namespace qox::Lumosa
