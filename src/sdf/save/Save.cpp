// Saving to a path, into memory or through a filter. An output is complete and in its place before the document takes
// it for its own file; until then, and after any failure, the old file and the document are what they were.
#include "sdf/save/Save.h"

#include <algorithm>
#include <optional>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MappedFile.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/history/UndoHistory.h"
#include "sdf/save/DocWriter.h"
#include "sdf/save/Draft.h"
#include "sdf/save/FileUpdate.h"
#include "sdf/save/SaveError.h"
#include "sdf/save/SavedFile.h"
#include "sdf/write/SaveState.h"

namespace qox::SDF {
namespace {

constexpr char kHeader[] = "%PDF-1.7";

// Bytes that came into the file or went have moved all that lies behind them. Other readers search such a file for its
// objects, but not one that was appended to: an update has those objects anew, unless the table was moved, too.
void FindMisplaced(Document& doc) {
  for (Indirect* object : doc.xref) {
    if (doc.has_moved_table && !doc.misplaced.empty()) return;
    try {
      if (object && !object->IsFree()) object->GetDirect();
    } catch (const Common::Exception&) {  // it is there, but damaged
    }
  }
}

enum class SaveWay { copy, update, whole };

// What all saves begin with: room for the signature, the decision, and the work that waited for it.
SaveWay BeginSave(Document& doc, uint32_t& flags) {
  doc.parts.BeforeSave(SaveStep::signature);
  ConfirmIncremental(doc, flags);
  const bool is_changed = IsModified(doc) || !doc.source;
  if (doc.IsLocked() && is_changed) QOX_FAIL("The document is encrypted: it can't be saved without its password");
  // What nobody has changed stays as it is to the last byte: signatures hold only then.
  if (doc.IsLocked() || (!is_changed && !(flags & ~e_incremental))) return SaveWay::copy;
  PrepareForSave(doc);
  if (!(flags & e_incremental)) return SaveWay::whole;
  doc.parts.BeforeSave(SaveStep::history);
  return SaveWay::update;
}

// False when an update has nothing to write.
bool Write(DocWriter& writer, SaveWay way, StringRef header) {
  if (way == SaveWay::update) return writer.WriteUpdate();
  writer.WriteWhole(header);
  return true;
}

// All is written before the output gets the first byte: that may lead to the document's own file.
void PassTo(Document& doc, Filters::Filter& output, uint32_t flags, StringRef header, bool goes_on_with_it) {
  const SaveWay way = BeginSave(doc, flags);
  if (way == SaveWay::copy) {
    Filters::CopyToFilter(*doc.OpenAt(0), output);
    return output.FlushAll();
  }
  std::unique_ptr<Filters::Filter> file = MakeStaging(doc.disk_caching);
  if (way == SaveWay::update) file = StageUpdate(doc, std::move(file));
  DocWriter writer(doc, *file, flags);
  const bool is_new = Write(writer, way, header);
  std::unique_ptr<Filters::Filter> saved = file->CreateInputIterator();
  const uint64_t known = flags & e_incremental_data_only ? doc.GetSourceSize() : 0;
  saved->Seek(static_cast<ptrdiff_t>(known), Filters::Filter::e_begin);
  Filters::CopyToFilter(*saved, output);
  output.FlushAll();
  if (goes_on_with_it && is_new) GoOnWith(doc, std::move(saved), writer);
}

}  // namespace

void MoveToDisk(Document& doc, uint64_t first) {
  uint32_t flags = e_incremental | e_with_unused;
  if (!doc.file_name.Empty()) {
    SaveToPath(doc, doc.file_name, flags, kHeader);
  } else if (const SaveWay way = BeginSave(doc, flags); way != SaveWay::copy) {
    std::unique_ptr<Filters::Filter> file = MakeStaging(true);
    if (way == SaveWay::update) file = StageUpdate(doc, std::move(file));
    DocWriter writer(doc, *file, flags);
    if (Write(writer, way, kHeader)) GoOnWith(doc, file->CreateInputIterator(), writer);
  }
  for (uint64_t number = std::max<uint64_t>(first, 1); number < doc.xref.GetSize(); ++number)
    if (Indirect* object = *doc.xref.GetEntry(number); object && !object->IsFree() && !object->IsDirty())
      object->UnloadDirect();
  doc.parts.Restored();
}

void ConfirmIncremental(Document& doc, uint32_t& flags) {
  const bool only_new_data = flags & e_incremental_data_only;
  const auto* history = doc.FindPart<UndoHistory>();
  QOX_REQUIRE_AS("!(flags & (SDFDoc::e_incremental_data_only | SDFDoc::e_incremental))",
                 !history || history->collaboration_mode != UndoHistory::kOwnChangesUndone ||
                     !(flags & (e_incremental | e_incremental_data_only)),
                 "Incremental save is not supported in admin-undo-own collaboration mode");
  if ((doc.has_moved_table || !doc.misplaced.empty()) && (flags & (e_incremental | e_incremental_data_only)))
    FindMisplaced(doc);
  if (IsFullSaveRequired(doc) || !doc.source || (flags & (e_linear_layout | e_prune_unreachable))) {
    QOX_REQUIRE_AS("(flags & SDFDoc::e_incremental_data_only) == 0", !only_new_data,
                   "Full save required -- can't save incremental data only");
    flags &= ~e_incremental;
  }
  if (only_new_data) flags |= e_incremental;
  QOX_REQUIRE_AS("!(HasRepairedXRef() && (flags & SDFDoc::e_incremental))",
                 !doc.has_repaired_xref || !(flags & e_incremental),
                 "Can not perform an incremental save on a document with a repaired XRef table. See "
                 "HasRepairedXRef()\n");
  const SaveState* state = doc.FindPart<SaveState>();
  if (state && state->has_removed_content) flags |= e_prune_unreachable;
}

bool CheckIntegrity(Document& doc) {
  if (!doc.source) return false;
  try {
    const RefPtr<Document> file = MakeRef<Document>(doc.OpenAt(0));
    XRefTable& objects = file->xref;
    if (objects.GetSize() < doc.xref.GetSize()) return false;
    for (Indirect* object : objects)
      if (object && !object->IsFree()) object->GetDirect();
    return true;
  } catch (const std::exception&) {
    return false;
  }
}

void SaveToPath(Document& doc, const UString& upath, uint32_t flags, StringRef header) {
  QOX_REQUIRE_AS("!upath.Empty()", !upath.Empty(), "Cannot save to empty path");
  const std::string path = upath.ConvertToUtf8();
  WithSaveError(flags, kToFile, [&] {
    if (IsDevice(path)) {
      DeviceOutput device(path);
      return PassTo(doc, device, flags, header, false);
    }
    const SaveWay way = BeginSave(doc, flags);
    if (way == SaveWay::copy) return CopyToPath(doc, path);
    if (way == SaveWay::update) return UpdateFile(doc, upath, flags);

    Draft draft(path);
    std::unique_ptr<Filters::Filter> file = draft.Open();
    DocWriter writer(doc, *file, flags);
    writer.WriteWhole(header);
    file.reset();
    draft.TakePlace();
    GoOnWith(doc, std::make_unique<Filters::MappedFile>(upath), writer);
    SetFileName(doc, upath);
  });
}

void SaveToFilter(Document& doc, Filters::Filter& output, uint32_t flags, StringRef header) {
  WithSaveError(flags, kToFile, [&] { PassTo(doc, output, flags, header, true); });
}

std::span<const unsigned char> SaveToBuffer(Document& doc, uint32_t flags, StringRef header) {
  std::span<const unsigned char> saved;
  WithSaveError(flags, kToMemory, [&] {
    const SaveWay way = BeginSave(doc, flags);
    auto room = std::make_unique<Filters::MemoryFilter>(std::max<uint64_t>(doc.GetSourceSize(), 65536), false);
    Filters::MemoryFilter& memory = *room;
    std::unique_ptr<Filters::Filter> file = std::move(room);
    if (flags & e_incremental_data_only)
      file = StageUpdate(doc, std::move(file));
    else if (way != SaveWay::whole)
      Filters::CopyToFilter(*doc.OpenAt(0), memory);
    std::optional<DocWriter> writer;
    if (way != SaveWay::copy) writer.emplace(doc, *file, flags);  // it may mend pages, which a locked document hides
    if (way == SaveWay::whole) writer->WriteWhole(header);
    const bool is_copy = way == SaveWay::copy || (way == SaveWay::update && !writer->WriteUpdate());
    saved = {memory.GetBuffer(), memory.Count()};
    memory.SetAsInputFilter();
    file->Seek(0, Filters::Filter::e_begin);
    if (!is_copy) return GoOnWith(doc, std::move(file), *writer);
    ReOpen(doc, std::move(file));
    doc.parts.Reopened();
  });
  return saved;
}

}  // namespace qox::SDF
