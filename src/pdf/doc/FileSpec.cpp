/*
 * Builds file specifications, finds the path or the data they stand for, and writes the data to
 * disk. A specification is a dictionary with the path under /F and /UF and, for an embedded file,
 * a stream under /EF; a plain string is read as a path too. Export joins the reading side: it
 * takes a name from GetFilePath and the data from GetFileData, which prefers the embedded stream
 * to a file on disk.
 */
#include "pdf/doc/FileSpec.h"

#include <filesystem>

#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "io/streams/FilterRW.h"
#include "io/streams/PartFilter.h"
#include "io/streams/StdFile.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Draft.h"

namespace qox::PDF {
namespace {

using Filters::StdFile;
using SDF::N;
using SDF::Obj;

constexpr char kDOS[] = "DOS";

const Obj* EmbeddedStream(const Obj& fs) {
  const Obj* files = fs.IsDict() ? fs.FindObj(N::EF) : nullptr;
  if (!files || !files->IsDict() || !files->Size()) return nullptr;
  const Obj* content = files->FindObj(kDOS);
  if (!content) content = files->FindObj(N::F);
  // Falls back to whichever entry comes first; the check of Size above makes sure that there is
  // one.
  if (!content) content = files->DictBegin().Value();
  return content->IsStream() ? content : nullptr;
}

// The last part of a path, as a document of any system writes it; empty when that is no name.
UString NameOf(const UString& path) {
  const std::u16string_view all = path.View().View();
  // Without a separator find_last_of gives npos, and adding 1 wraps to 0, so the whole path is the
  // name. C:\docs\a.pdf gives a.pdf, and a path that ends in a separator gives an empty name.
  const std::u16string_view name = all.substr(all.find_last_of(u"/\\") + 1);
  return name == u"." || name == u".." ? UString() : UString(UStringRef(name));
}

}  // namespace

Obj* FileSpec::Create(SDF::Document& doc, const UString& path, bool embed) {
  std::unique_ptr<StdFile> file;
  // The file is opened before anything is added, so a failure here leaves no unfinished
  // specification in the document.
  if (embed) file = std::make_unique<StdFile>(path, StdFile::e_read_mode);
  Obj* spec = doc.CreateIndirectDict();
  spec->PutName(N::Type, N::Filespec);
  spec->PutString(N::F, path.ConvertToUtf8());
  spec->PutText(N::UF, path);
  if (!file) return spec;
  Filters::FilterReader content(*file);
  Obj* stream = doc.CreateIndirectStream(content, std::make_unique<Filters::FlateEncode>(nullptr));
  spec->PutDict(N::EF)->Put(N::F, stream);
  return spec;
}

Obj* FileSpec::Create(SDF::Document& doc, StringRef path, const UString& name, const ByteSpan& data) {
  Obj* spec = doc.CreateIndirectDict();
  spec->PutName(N::Type, N::Filespec);
  spec->PutString(N::F, path);
  spec->PutText(N::UF, name);
  spec->PutDict(N::EF)->Put(N::F, doc.CreateIndirectStream(data.bytes.data(), data.bytes.size(), nullptr));
  return spec;
}

// /FS with the value URL tells readers to take /F as an address and not as a path.
Obj* FileSpec::CreateURL(SDF::Document& doc, StringRef url) {
  Obj* spec = doc.CreateIndirectDict();
  spec->PutName(N::Type, N::Filespec);
  spec->PutString(N::F, url);
  spec->PutName(N::FS, N::URL);
  return spec;
}

UString FileSpec::GetFilePath(const Obj* fs) {
  QOX_REQUIRE_AS("fs", fs, "%s", "");
  if (fs->IsString()) return fs->GetAsPDFText();
  if (!fs->IsDict()) return UString();
  // /UF comes first since it holds Unicode text. The first key present decides, even if its text
  // is empty.
  for (SDF::Key key : {SDF::Key(N::UF), SDF::Key(kDOS), SDF::Key(N::F)})
    if (const Obj* path = fs->FindObj(key)) return path->GetAsPDFText();
  return UString();
}

std::unique_ptr<Filters::Filter> FileSpec::GetFileData(const Obj* fs, bool raw, bool allow_external) {
  QOX_REQUIRE_AS("fs", fs, "%s", "");
  if (const Obj* content = EmbeddedStream(*fs)) {
    auto data = raw ? content->GetRawStream(false) : content->GetDecodedStream();
    return Filters::TakePart(std::move(data), content->GetRawStreamLength());
  }
  if (!allow_external) return nullptr;
  const UString path = GetFilePath(fs);
  // A device or a pipe might never end.
  std::error_code error;
  // With the error code the check doesn't throw, and a missing file simply counts as not regular.
  if (!std::filesystem::is_regular_file(path.ConvertToUtf8(), error)) return nullptr;
  try {
    return std::make_unique<StdFile>(path, StdFile::e_read_mode);
  } catch (const Common::Exception&) {
    return nullptr;
  }
}

bool FileSpec::Export(const Obj* fs, const UString& destination) {
  try {
    // Without a destination only the last part of the stored path is used, so the file goes to the
    // current directory and not to a folder that the document names.
    const UString path = destination.Empty() ? NameOf(GetFilePath(fs)) : destination;
    if (path.Empty()) return false;
    const auto data = GetFileData(fs, false, true);
    if (!data) return false;
    SDF::WholeFile file(path);  // data that turn out to be damaged cost no file
    Filters::CopyToFilter(*data, file.GetFilter());
    file.GetFilter().FlushAll();
    // Reached only when all data were copied and flushed; an exception before this skips it and
    // gives false.
    file.Finish();
    return true;
  } catch (const std::exception&) {
    return false;
  }
}

}  // namespace qox::PDF
