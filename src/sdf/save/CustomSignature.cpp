/*
 * Puts a finished signature into a copy of the document's file and makes the document read from
 * that copy. Both entry points find the field's signature dictionary, let `CopyWithSignature` fill
 * the copy, and reopen the document before they read the signature back at the position it
 * returned. They differ in where the copy goes: to a draft that replaces the target path, or to
 * memory that the caller gets a view of.
 */
#include "sdf/save/CustomSignature.h"

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MappedFile.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Draft.h"
#include "sdf/save/SaveError.h"
#include "sdf/save/SavedFile.h"
#include "sdf/save/SignaturePlace.h"

namespace qox::SDF {
namespace {

// The nearest value up the Parent chain counts; the limit ends a circular chain. The dictionary
// must be indirect, as its number finds it in the file.
Indirect& FindDictionary(Obj* field) {
  QOX_REQUIRE_AS("field_obj", field, "Invalid signature field.");
  Obj* value = nullptr;
  for (int depth = 0; field && !value && depth < 100; ++depth, field = field->FindObj(N::Parent))
    value = field->FindObj(N::V);
  QOX_REQUIRE_AS("digsig_dict_obj", value && value->IsDict() && value->IsIndirect(), "Invalid digital signature dict.");
  QOX_REQUIRE_AS("contents", value->FindObj(N::Contents), "Could not find Contents entry in digsig dictionary");
  return static_cast<Indirect&>(*value);
}

}  // namespace

// The document may have its objects from elsewhere, so the file itself is asked for the place.
static uint64_t CopyWithSignature(Document& doc, std::span<const unsigned char> signature, const Indirect& dict,
                                  Filters::Filter& copy) {
  QOX_REQUIRE(doc.source, "Document is not attached to a file");
  const RefPtr<Document> file = MakeRef<Document>(doc.OpenAt(0));
  const Indirect& saved = *file->GetObj(dict.GetNumber());
  QOX_REQUIRE(saved.GetState() == Indirect::e_in_use, "Could not find position for writing signature");
  const SignaturePlace place = FindSignature(*doc.OpenAt(0), saved.GetLocation());
  Filters::CopyToFilter(*doc.OpenAt(0), copy);
  WriteSignature(copy, place.contents, signature);
  return saved.GetLocation();
}

void SaveCustomSignatureToPath(Document& doc, std::span<const unsigned char> signature, Obj* field,
                               const UString& path) {
  QOX_REQUIRE_AS("!in_path.Empty()", !path.Empty(), "Cannot save to empty path");
  WithSaveError(0, kToFile, [&] {
    Indirect& dict = FindDictionary(field);
    Draft draft(path.ConvertToUtf8());
    // The output filter is a temporary that is gone after this statement, as `TakePlace` requires.
    // Until then an error leaves an old file at `path` alone, and the draft's destructor removes
    // the rest.
    const uint64_t position = CopyWithSignature(doc, signature, dict, *draft.Open());
    draft.TakePlace();
    ReOpen(doc, std::make_unique<Filters::MappedFile>(path));
    SetFileName(doc, path);
    ReadSignature(doc, dict, position);
    doc.parts.Reopened();
  });
}

std::span<const unsigned char> SaveCustomSignatureToBuffer(Document& doc, std::span<const unsigned char> signature,
                                                           Obj* field) {
  std::span<const unsigned char> saved;
  WithSaveError(0, kToMemory, [&] {
    Indirect& dict = FindDictionary(field);
    auto memory = std::make_unique<Filters::MemoryFilter>(std::max<uint64_t>(doc.GetSourceSize(), 65536), false);
    const uint64_t position = CopyWithSignature(doc, signature, dict, *memory);
    // Taken while `memory` still owns the filter. It is a view and no copy, so it holds only as
    // long as the buffer of the filter that `ReOpen` gets.
    saved = {memory->GetBuffer(), memory->Count()};
    memory->SetAsInputFilter();
    ReOpen(doc, std::move(memory));
    ReadSignature(doc, dict, position);
    doc.parts.Reopened();
  });
  return saved;
}

}  // namespace qox::SDF
