// Updates: the bytes of a file stay, and a section with what changed comes behind them.
#include <algorithm>
#include <filesystem>
#include <string_view>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MappedFile.h"
#include "io/streams/MultipleFilterAdaptor.h"
#include "io/streams/StdFile.h"
#include "sdf/doc/SDFDoc.h"
#include "sdf/history/UndoHistory.h"
#include "sdf/save/DocWriter.h"
#include "sdf/save/Draft.h"
#include "sdf/save/SaveFlags.h"

namespace qox::SDF {
namespace {

// Errors carry this fixed name, wherever the source is compiled.
constexpr char kFile[] = "SDF/SDFDocImplIncremental";

// Behind the bytes that the document knows. What lies beyond them is the rest of a save that broke off, or somebody
// else's work, which must stay.
void AppendToFile(const std::string& path, os::FileId expected, uint64_t old_size, Filters::Filter& section) {
  os::File file(path, os::OpenMode::kUpdate);
  const uint64_t size = file.Size();
  // At most the last 64 bytes beyond the known ones: with 1000 known and 1300 in the file, bytes
  // 1236 to 1299. The inner min keeps the unsigned difference at 0 when the file has become
  // shorter.
  std::string tail(std::min<uint64_t>(size - std::min(size, old_size), 64), '\0');
  file.ReadAt(size - tail.size(), tail.data(), tail.size());
  // Refused are another file under the same path, a file that lost bytes, and one where a finished
  // section follows the known bytes. A remainder without the end marker is overwritten.
  if (file.Id() != expected || size < old_size || tail.find("%%EOF") != std::string::npos) {
    Common::Throw("seekable_sink_filter.Tell() == orig_file_size", __LINE__, kFile,
                  "qox::SDF::DocImpl::IncrementalSaveImpl", "File is not the expected size: will not write");
  }
  try {
    uint64_t end = old_size;
    for (size_t n; (n = section.Size()); section.Consume(n), end += n) file.WriteAt(end, section.Begin(), n);
    // A longer remainder would otherwise stick out behind the new section: if 300 bytes were left
    // over and 120 are new, the last 180 go.
    file.Truncate(end);
    file.Sync();
  } catch (...) {
    file.Truncate(old_size);
    throw;
  }
}

// The cast is unchecked, so the caller must know that the filter is a MappedFile. In UpdateFile,
// IsOwnFile has tested that.
os::FileId IdOf(Filters::Filter& mapped_file) {
  return static_cast<Filters::MappedFile&>(mapped_file).Manager().GetFileId();
}

// A folder gets a file that is called like the document's.
std::string GetSectionPath(const std::string& path, const UString& document) {
  namespace fs = std::filesystem;
  const fs::path given(path);
  // A missing path without an extension is taken for a folder and made: "out/parts" becomes one,
  // "out/new.pdf" stays a file name.
  if (!fs::exists(given) && !given.has_extension()) fs::create_directories(given);
  if (!fs::is_directory(given)) return path;
  // For the folder "out" and the document "docs/a.pdf" this gives "out/a.pdf.qox_incr".
  return (given / fs::path(document.ConvertToUtf8()).filename()).string() + ".qox_incr";
}

}  // namespace

bool DocImpl::IsOwnFile(const std::string& path) const {
  return source && std::string_view(source->GetName()) == "MappedFile" &&
         Filters::PathCompare(source->GetFilePath(), UString(StringRef(path)));
}

void DocImpl::PrepareForUpdate() {
  PrepareForSave();
  if (history) history->PrepareSave();
}

// The document's file with room behind it.
std::unique_ptr<Filters::Filter> DocImpl::StageUpdate(std::unique_ptr<Filters::Filter> room) {
  auto output = std::make_unique<Filters::MultipleFilterAdaptor>(OpenAt(0));
  // The first segment gets the length of the source, so the end, where writing starts, lies right
  // behind it. With a source of 1000 bytes the first new byte has position 1000, which is its
  // offset in the joined file, too.
  output->SetSegmentLength(0, GetSourceSize());
  output->PushBackSinkFilter(std::move(room));
  output->Seek(0, Filters::Filter::e_end);
  return output;
}

// The new section is complete before the file is touched.
void DocImpl::UpdateFile(const UString& upath, uint32_t flags) {
  const std::string path = upath.ConvertToUtf8();
  const uint64_t old_size = GetSourceSize();
  PrepareForUpdate();
  const std::unique_ptr<Filters::Filter> output = StageUpdate(MakeStaging(disk_caching));
  DocWriter writer(*this, *output, flags);
  // Nothing had to be written, so the old bytes are the result. For the document's own file
  // CopyToPath then does nothing.
  if (!writer.WriteUpdate()) return CopyToPath(path);

  const std::unique_ptr<Filters::Filter> all = output->CreateInputIterator();
  if (IsOwnFile(path)) {
    // The own file has the old bytes already and gets just the section. Another path gets both
    // through a draft.
    all->Seek(static_cast<ptrdiff_t>(old_size), Filters::Filter::e_begin);
    AppendToFile(path, IdOf(*source), old_size, *all);
  } else {
    Draft draft(path);
    Filters::CopyToFilter(*all, *draft.Open());
    draft.TakePlace();
  }
  // The document lets go of its old source only now, when the new file is complete. An error
  // further up leaves it reading from the old one.
  ReOpen(std::make_unique<Filters::MappedFile>(upath));
  writer.Commit();
  SetFileName(upath);
}

// The document goes on with its file and the sections, each read from where it lies.
bool DocImpl::SaveIncrementalData(const UString& upath) {
  uint32_t flags = e_incremental;
  signatures.MakeRoom(*this);
  ConfirmIncremental(flags);
  // This comes before GetSectionPath, which may create folders: a call that has nothing to save
  // leaves none behind.
  if (!(flags & e_incremental) || !source || !IsModified()) return false;
  const std::string path = GetSectionPath(upath.ConvertToUtf8(), file_name);
  const UString section_path{StringRef(path)};
  if (Filters::PathCompare(source->GetFilePath(), section_path)) {
    Common::Throw("save_filt->Front().GetFilePath() != path", __LINE__, kFile, "qox::SDF::DocImpl::GetStitchedFilter",
                  "cannot save incremental data to the original file");
  }
  const uint64_t old_size = GetSourceSize();
  PrepareForUpdate();
  const std::unique_ptr<Filters::Filter> output = StageUpdate(MakeStaging(disk_caching));
  DocWriter writer(*this, *output, flags);
  if (!writer.WriteUpdate()) return false;

  const std::unique_ptr<Filters::Filter> section = output->CreateInputIterator();
  section->Seek(static_cast<ptrdiff_t>(old_size), Filters::Filter::e_begin);
  auto joined = Filters::MultipleFilterAdaptor::MakeAdaptor(OpenAt(0));
  auto& parts = static_cast<Filters::MultipleFilterAdaptor&>(*joined);
  const size_t last = parts.NumFilters() - 1;
  // Part 0 is the document's file, so a section exists only if last > 0. Saving to the path of the
  // newest section makes that one longer; another path adds a part.
  if (last > 0 && Filters::PathCompare(parts.Back().GetFilePath(), section_path)) {
    AppendToFile(path, IdOf(parts.Back()), parts.GetSegmentLength(last), *section);
    // The old part covers the section at its former length. It is replaced by a new mapping of the
    // file that has grown.
    parts.RemoveFilter(last);
  } else {
    Draft draft(path);
    Filters::CopyToFilter(*section, *draft.Open());
    draft.TakePlace();
  }
  parts.PushBackFilter(std::make_unique<Filters::MappedFile>(section_path));
  ReOpen(std::move(joined));
  writer.Commit();
  return true;
}

bool DocImpl::CanSaveToPath(const UString& upath) {
  const std::string path = upath.ConvertToUtf8();
  if (path.empty()) return false;
  try {
    // Both ways of saving are tried out: opening the file for an update and opening a draft for a
    // whole save. The draft is dropped without TakePlace, so the file at the path keeps its
    // content.
    if (std::filesystem::exists(path)) os::File(path, os::OpenMode::kUpdate);
    if (!std::filesystem::exists(path) || std::filesystem::is_regular_file(path)) Draft(path).Open();
    return true;
  } catch (const std::exception&) {
    return false;
  }
}

}  // namespace qox::SDF
