// Appends what has changed to the file of a document. Errors name this file: callers may know it.
#include "sdf/save/FileUpdate.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <string_view>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MappedFile.h"
#include "io/streams/MultipleFilterAdaptor.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/StdFile.h"
#include "sdf/doc/Document.h"
#include "sdf/save/DocWriter.h"
#include "sdf/save/Draft.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/save/SavedFile.h"
#include "sdf/write/SaveState.h"

namespace qox::SDF {
namespace {

// The end of the first `size` bytes of a file.
std::string ReadEnd(const os::File& file, uint64_t size, uint64_t most) {
  std::string end(std::min(size, most), '\0');
  file.ReadAt(size - end.size(), end.data(), end.size());
  return end;
}

// A file ends with "startxref", the offset of its newest table of objects, and "%%EOF". The digits of the offset.
std::string_view FindTableOffset(std::string_view end) {
  constexpr char kDigits[] = "0123456789";
  const size_t digits = end.find_first_of(kDigits, end.rfind("startxref"));
  return digits == end.npos ? end.substr(0, 0) : end.substr(digits, end.find_first_not_of(kDigits, digits) - digits);
}

uint64_t GetTableOffset(std::string_view end) {
  const std::string_view digits = FindTableOffset(end);
  uint64_t offset = 0;
  std::from_chars(digits.data(), digits.data() + digits.size(), offset);
  return offset;
}

// The same end, but it leads to another table, in front of its own.
std::string LeadTo(uint64_t table, std::string end) {
  const std::string_view digits = FindTableOffset(end);
  const size_t first = digits.data() - end.data();
  for (size_t i = first + digits.size(); i-- > first; table /= 10) end[i] = static_cast<char>('0' + table % 10);
  return end;
}

// Appends the rest of `section`. What the file has there already is the rest of a save that broke off,
// or somebody else's work, which must stay.
//
// The process may be killed at any moment, and whoever opens the file then must find the old state or the new one. So
// the old state has a valid end behind the room for the new bytes until all of them are there.
void AppendToFile(const std::string& path, os::FileId expected, uint64_t old_size, Filters::Filter& section) {
  os::File file(path, os::OpenMode::kUpdate);
  const uint64_t size = file.Size();
  const uint64_t old_table = GetTableOffset(ReadEnd(file, std::min(size, old_size), 1024));
  const std::string rest = ReadEnd(file, size, std::min<uint64_t>(size - std::min(size, old_size), 64));
  QOX_REQUIRE_AS("seekable_sink_filter.Tell() == orig_file_size",
                 file.Id() == expected && size >= old_size &&
                     (rest.find("%%EOF") == std::string::npos || GetTableOffset(rest) == old_table),
                 "File is not the expected size: will not write");
  const uint64_t start = section.Tell(), length = section.GetTotalSize() - start;
  section.Seek(static_cast<ptrdiff_t>(start + length - std::min<uint64_t>(length, 64)), Filters::Filter::e_begin);
  const std::vector<unsigned char> bytes = Filters::ReadAll(section);
  const std::string end(bytes.begin(), bytes.end());
  const uint64_t end_at = old_size + length - end.size();
  section.Seek(static_cast<ptrdiff_t>(start), Filters::Filter::e_begin);
  try {
    file.Truncate(old_size);
    file.WriteAt(end_at, LeadTo(old_table, end).data(), end.size());
    for (uint64_t at = old_size, n; at < end_at; section.Consume(n), at += n) {
      n = std::min<uint64_t>(section.Size(), end_at - at);
      QOX_REQUIRE(n, "The new data can't be read");
      file.WriteAt(at, section.Begin(), n);
    }
    file.Sync();
    file.WriteAt(end_at, end.data(), end.size());
    file.Sync();
  } catch (...) {
    file.Truncate(old_size);
    throw;
  }
}

os::FileId IdOf(Filters::Filter& mapped_file) {
  return static_cast<Filters::MappedFile&>(mapped_file).Manager().GetFileId();
}

// A folder gets a file that is called like the document's.
std::string GetSectionPath(const std::string& path, const UString& document) {
  namespace fs = std::filesystem;
  const fs::path given(path);
  if (!fs::exists(given) && !given.has_extension()) fs::create_directories(given);
  if (!fs::is_directory(given)) return path;
  return (given / fs::path(document.ConvertToUtf8()).filename()).string() + ".qox_incr";
}

}  // namespace

std::unique_ptr<Filters::Filter> StageUpdate(Document& doc, std::unique_ptr<Filters::Filter> room) {
  auto output = std::make_unique<Filters::MultipleFilterAdaptor>(doc.OpenAt(0));
  output->SetSegmentLength(0, doc.GetSourceSize());
  output->PushBackSinkFilter(std::move(room));
  output->Seek(0, Filters::Filter::e_end);
  return output;
}

// The new section is complete before the file is touched.
void UpdateFile(Document& doc, const UString& upath, uint32_t flags) {
  const std::string path = upath.ConvertToUtf8();
  const uint64_t old_size = doc.GetSourceSize();
  const std::unique_ptr<Filters::Filter> output = StageUpdate(doc, MakeStaging(doc.disk_caching));
  DocWriter writer(doc, *output, flags);
  if (!writer.WriteUpdate()) return CopyToPath(doc, path);

  const std::unique_ptr<Filters::Filter> all = output->CreateInputIterator();
  if (IsOwnFile(doc, path)) {
    all->Seek(static_cast<ptrdiff_t>(old_size), Filters::Filter::e_begin);
    AppendToFile(path, IdOf(*doc.source), old_size, *all);
  } else {
    Draft draft(path);
    Filters::CopyToFilter(*all, *draft.Open());
    draft.TakePlace();
  }
  GoOnWith(doc, std::make_unique<Filters::MappedFile>(upath), writer);
  SetFileName(doc, upath);
}

// The document goes on with its file and the sections, each read from where it lies.
bool SaveIncrementalData(Document& doc, const UString& upath) {
  uint32_t flags = e_incremental;
  doc.parts.BeforeSave(SaveStep::signature);
  ConfirmIncremental(doc, flags);
  if (!(flags & e_incremental) || !doc.source || !IsModified(doc)) return false;
  const std::string path = GetSectionPath(upath.ConvertToUtf8(), doc.file_name);
  const UString section_path{StringRef(path)};
  QOX_REQUIRE_AS("save_filt->Front().GetFilePath() != path",
                 !Filters::PathCompare(doc.source->GetFilePath(), section_path),
                 "cannot save incremental data to the original file");
  const uint64_t old_size = doc.GetSourceSize();
  PrepareForSave(doc);
  doc.parts.BeforeSave(SaveStep::history);
  const std::unique_ptr<Filters::Filter> output = StageUpdate(doc, MakeStaging(doc.disk_caching));
  DocWriter writer(doc, *output, flags);
  if (!writer.WriteUpdate()) return false;

  const std::unique_ptr<Filters::Filter> section = output->CreateInputIterator();
  section->Seek(static_cast<ptrdiff_t>(old_size), Filters::Filter::e_begin);
  auto joined = Filters::MultipleFilterAdaptor::MakeAdaptor(doc.OpenAt(0));
  auto& parts = static_cast<Filters::MultipleFilterAdaptor&>(*joined);
  const size_t last = parts.NumFilters() - 1;
  if (last > 0 && Filters::PathCompare(parts.Back().GetFilePath(), section_path)) {
    AppendToFile(path, IdOf(parts.Back()), parts.GetSegmentLength(last), *section);
    parts.RemoveFilter(last);
  } else {
    Draft draft(path);
    Filters::CopyToFilter(*section, *draft.Open());
    draft.TakePlace();
  }
  parts.PushBackFilter(std::make_unique<Filters::MappedFile>(section_path));
  GoOnWith(doc, std::move(joined), writer);
  return true;
}

bool CanSaveToPath(const UString& upath) {
  const std::string path = upath.ConvertToUtf8();
  if (path.empty()) return false;
  try {
    if (std::filesystem::exists(path)) os::File(path, os::OpenMode::kUpdate);
    if (!std::filesystem::exists(path) || std::filesystem::is_regular_file(path)) Draft(path).Open();
    return true;
  } catch (const std::exception&) {
    return false;
  }
}

}  // namespace qox::SDF
