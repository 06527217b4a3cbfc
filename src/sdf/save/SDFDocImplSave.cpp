// Saving to a path, into memory or through a filter. An output is complete and in its place before the document takes
// it for its own file; until then, and after any failure, the old file and the document are what they were.
#include <sys/stat.h>

#include <algorithm>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "io/cache/RecentlyUsedCache.h"
#include "io/streams/MappedFile.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/SDFDoc.h"
#include "sdf/read/ObjParser.h"
#include "sdf/save/DocWriter.h"
#include "sdf/save/Draft.h"
#include "sdf/save/SaveError.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/security/SecurityHandler.h"

namespace qox::SDF {
namespace {

constexpr char kFile[] = "SDF/SDFDocImplSave";

bool IsDevice(const std::string& path) {
  struct stat status;
  // A path that doesn't exist yet is no device, so it is saved by way of a draft. Whatever exists
  // and is no regular file counts, pipes and folders included.
  return stat(path.c_str(), &status) == 0 && !S_ISREG(status.st_mode);
}

}  // namespace

uint64_t DocImpl::GetSourceSize() { return source ? source->GetTotalSize() : 0; }

// What a redaction took out must not stay in the file, as an incremental save would have it.
bool DocImpl::HasRemovedContent() const {
  return std::ranges::any_of(kRemovedContent, [this](const char* key) { return private_dict.FindObj(key); });
}

// Misplaced objects alone don't rule out an update, nor does a moved table; the two together do.
bool DocImpl::IsFullSaveRequired() const { return (has_moved_table && !misplaced.empty()) || ChangesAllObjects(); }

bool DocImpl::ChangesAllObjects() const {
  // The comparison of the two negations is true when just one of the pointers is set, which means
  // that encryption was added or taken away. Either way the old bytes can't stay as they are.
  return (crypt.writing && crypt.writing->IsModified()) || !crypt.writing != !crypt.loaded || HasRemovedContent();
}

bool DocImpl::IsModified() const { return xref.IsModified() || ChangesAllObjects(); }

// Bytes that came into the file or went have moved all that lies behind them. Other readers search such a file for its
// objects, but not one that was appended to.
void DocImpl::CheckPositions() {
  // The objects are loaded for the side effect: reading one may add to misplaced. The first find
  // is enough, since IsFullSaveRequired asks only whether there are any.
  for (Indirect* object : xref) {
    if (!misplaced.empty()) return;
    try {
      if (object && !object->IsFree()) object->GetDirect();
    } catch (const Common::Exception&) {  // it is there, but damaged
    }
  }
}

// Whether the file still has what the document knows of, and all of it can be read.
bool DocImpl::CheckIntegrity() {
  if (!source) return false;
  try {
    // A second document on the same bytes reads the objects anew, so those that this one holds in
    // memory can't hide damage in the file.
    const RefPtr<SDFDoc> file = MakeRef<SDFDoc>(OpenAt(0));
    const XRefTable& objects = file->GetImpl().xref;
    if (objects.GetSize() < xref.GetSize()) return false;
    for (Indirect* object : objects)
      if (object && !object->IsFree()) object->GetDirect();
    return true;
  } catch (const std::exception&) {
    return false;
  }
}

// The flags go in as a wish and come out as the decision, which callers must read again
// afterwards. Without e_incremental they write a whole file.
void DocImpl::ConfirmIncremental(uint32_t& flags) {
  constexpr char kFunction[] = "qox::SDF::DocImpl::ConfirmIncremental";
  const bool only_new_data = flags & e_incremental_data_only;
  if (collaboration_mode == kOwnChangesUndone && (flags & (e_incremental | e_incremental_data_only))) {
    Common::Throw("!(flags & (SDFDoc::e_incremental_data_only | SDFDoc::e_incremental))", __LINE__, kFile, kFunction,
                  "Incremental save is not supported in admin-undo-own collaboration mode");
  }
  // This must run before IsFullSaveRequired, which looks at what it finds.
  if (has_moved_table && (flags & (e_incremental | e_incremental_data_only))) CheckPositions();
  if (IsFullSaveRequired() || !source || (flags & (e_linear_layout | e_prune_unreachable))) {
    if (only_new_data) {
      Common::Throw("(flags & SDFDoc::e_incremental_data_only) == 0", __LINE__, kFile, kFunction,
                    "Full save required -- can't save incremental data only");
    }
    flags &= ~e_incremental;
  }
  if (only_new_data) flags |= e_incremental;
  // Tested after the flag may have been taken off: a document with a repaired table passes if a
  // whole file is written anyway.
  if (has_repaired_xref && (flags & e_incremental)) {
    Common::Throw("!(HasRepairedXRef() && (flags & SDFDoc::e_incremental))", __LINE__, kFile, kFunction,
                  "Can not perform an incremental save on a document with a repaired XRef table. See "
                  "HasRepairedXRef()\n");
  }
  if (HasRemovedContent()) flags |= e_prune_unreachable;
}

void DocImpl::ReOpen(std::unique_ptr<Filters::Filter> file) {
  // The test comes first, so a filter that is refused leaves the document with its old source and
  // resources.
  if (!file->CanSeek() || !file->IsInputFilter()) {
    Common::Throw("(stream.get() == NULL || (stream->CanSeek() && stream->IsInputFilter()))", __LINE__, kFile,
                  "qox::SDF::DocImpl::ReOpen", "The filter can't read or seek.");
  }
  resources.Clear();
  Attach(std::move(file));
}

void DocImpl::GoOnWith(std::unique_ptr<Filters::Filter> saved, DocWriter& writer) {
  ReOpen(std::move(saved));
  // These describe the file that was just replaced. If they stayed, later saves would be refused
  // as updates or made whole because of faults that the new file doesn't have.
  has_repaired_xref = has_moved_table = false;
  misplaced.clear();
  writer.Commit();
  m_parts.Reopened();
}

void DocImpl::WriteWhole(DocWriter& writer, Filters::Filter& out, StringRef header) {
  writer.WriteWhole(header);
  out.FlushAll();
}

void DocImpl::SaveToPath(const UString& upath, uint32_t flags, StringRef header) {
  constexpr char kFunction[] = "qox::SDF::DocImpl::SaveToPath";
  if (upath.Empty()) Common::Throw("!upath.Empty()", __LINE__, kFile, kFunction, "Cannot save to empty path");
  const std::string path = upath.ConvertToUtf8();
  WithSaveError(flags, kFunction, kToFile, [&] {
    if (IsDevice(path)) {
      DeviceOutput device(path);
      // Such an output may not be readable again, so the document keeps its old source, as the
      // last argument says.
      return PassTo(device, flags, header, false);
    }
    signatures.MakeRoom(*this);
    m_parts.BeforeSave(SaveStep::signature);
    ConfirmIncremental(flags);
    const bool is_changed = IsModified() || !source;
    if (IsLocked() && is_changed) QOX_FAIL("The document is encrypted: it can't be saved without its password");
    // A flag besides e_incremental asks for a different file, so even an unchanged document is
    // then written anew. A locked one is copied whatever the flags are.
    if (IsLocked() || (!is_changed && !(flags & ~e_incremental))) return CopyToPath(path);
    if (flags & e_incremental) return UpdateFile(upath, flags);

    PrepareForSave();
    Draft draft(path);
    std::unique_ptr<Filters::Filter> file = draft.Open();
    DocWriter writer(*this, *file, flags);
    WriteWhole(writer, *file, header);
    // Closes the draft before it takes its place, so that MappedFile below opens a finished file.
    file.reset();
    draft.TakePlace();
    GoOnWith(std::make_unique<Filters::MappedFile>(upath), writer);
    SetFileName(upath);
  });
}

// The list of documents used last follows.
void DocImpl::SetFileName(const UString& path) {
  // The list knows the document by its old name, so this must happen before file_name changes.
  if (!file_name.Empty() && !(file_name == path)) Common::RecentlyUsedCache::RenameDocument(file_name, path);
  file_name = path;
}

void DocImpl::CopyToPath(const std::string& path) {
  if (IsOwnFile(path)) return;
  Draft draft(path);
  // Both filters are temporaries and end with this statement, so the draft is closed before
  // TakePlace.
  Filters::CopyToFilter(*OpenAt(0), *draft.Open());
  draft.TakePlace();
}

void DocImpl::SaveToFilter(Filters::Filter& output, uint32_t flags, StringRef header) {
  WithSaveError(flags, "qox::SDF::DocImpl::SaveToFilter", kToFile, [&] { PassTo(output, flags, header, true); });
}

// All is written before the output gets the first byte: that may lead to the document's own file.
void DocImpl::PassTo(Filters::Filter& output, uint32_t flags, StringRef header, bool goes_on_with_it) {
  signatures.MakeRoom(*this);
  m_parts.BeforeSave(SaveStep::signature);
  ConfirmIncremental(flags);
  const bool is_changed = IsModified() || !source;
  if (IsLocked() && is_changed) QOX_FAIL("The document is encrypted: it can't be saved without its password");
  if (IsLocked() || (!is_changed && !(flags & ~e_incremental))) {
    Filters::CopyToFilter(*OpenAt(0), output);
    return output.FlushAll();
  }
  std::unique_ptr<Filters::Filter> file;
  std::unique_ptr<DocWriter> writer;
  if (flags & e_incremental) {
    PrepareForUpdate();
    file = StageUpdate(MakeStaging(disk_caching));
    writer = std::make_unique<DocWriter>(*this, *file, flags);
    writer->WriteUpdate();
  } else {
    PrepareForSave();
    file = MakeStaging(disk_caching);
    writer = std::make_unique<DocWriter>(*this, *file, flags);
    WriteWhole(*writer, *file, header);
  }
  std::unique_ptr<Filters::Filter> saved = file->CreateInputIterator();
  // For new data only, the copy starts behind the source: with 1000 old bytes and 200 new ones the
  // output gets bytes 1000 to 1199.
  saved->Seek(flags & e_incremental_data_only ? static_cast<ptrdiff_t>(GetSourceSize()) : 0, Filters::Filter::e_begin);
  Filters::CopyToFilter(*saved, output);
  output.FlushAll();
  if (!goes_on_with_it) return;
  // The document goes on with the staged copy, not with the output, which need not be readable.
  GoOnWith(std::move(saved), *writer);
}

std::span<const unsigned char> DocImpl::SaveToBuffer(uint32_t flags, StringRef header) {
  std::span<const unsigned char> saved;
  WithSaveError(flags, "qox::SDF::DocImpl::SaveToBuffer", kToMemory, [&] {
    signatures.MakeRoom(*this);
    m_parts.BeforeSave(SaveStep::signature);
    ConfirmIncremental(flags);
    const bool is_changed = IsModified() || !source;
    if (IsLocked() && is_changed) QOX_FAIL("The document is encrypted: it can't be saved without its password");
    // What nobody has changed stays as it is to the last byte: signatures hold only then.
    const bool is_untouched = IsLocked() || (!is_changed && flags == 0);
    if (!is_untouched) (flags & e_incremental) ? PrepareForUpdate() : PrepareForSave();
    auto room = std::make_unique<Filters::MemoryFilter>(std::max<uint64_t>(GetSourceSize(), 65536), false);
    // The reference outlives the moves below, as they hand on the pointer and leave the filter
    // where it is.
    Filters::MemoryFilter& memory = *room;
    std::unique_ptr<Filters::Filter> file = std::move(room);
    // With new data only, the memory holds just the section and the source is joined in front of
    // it. Otherwise an update starts from a copy of the source in the same memory.
    if (flags & e_incremental_data_only) file = StageUpdate(std::move(file));
    DocWriter writer(*this, *file, flags);
    bool is_copy = false;
    if (is_untouched || (flags & e_incremental)) {
      if (!(flags & e_incremental_data_only)) Filters::CopyToFilter(*OpenAt(0), memory);
      // An untouched document skips WriteUpdate altogether; a false result from it means that the
      // memory holds only the copy.
      is_copy = is_untouched || !writer.WriteUpdate();
    } else {
      WriteWhole(writer, *file, header);
    }
    // A view into the filter's memory, not a copy. It holds only as long as the document keeps
    // that filter as its source.
    saved = {memory.GetBuffer(), memory.Count()};
    memory.SetAsInputFilter();
    file->Seek(0, Filters::Filter::e_begin);
    if (!is_copy) return GoOnWith(std::move(file), writer);
    // Even a plain copy becomes the source: otherwise the filter would end with this lambda, and
    // the returned span would point to freed memory. There is nothing to commit in this case.
    ReOpen(std::move(file));
    m_parts.Reopened();
  });
  return saved;
}

}  // namespace qox::SDF
