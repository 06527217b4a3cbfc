#include "pdf/doc/FileSpec.h"

#include "io/codecs/Codecs.h"
#include "io/streams/FilterRW.h"
#include "io/streams/StdFile.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

Obj* FileSpec::Create(SDF::SDFDoc& doc, const UString& path, bool embed) {
  Obj* spec = doc.CreateIndirectDict();
  spec->PutName(N::Type, N::Filespec);
  spec->PutString(N::F, path.ConvertToUtf8());
  spec->PutText(N::UF, path);
  if (!embed) return spec;
  Obj* files = spec->PutDict(N::EF);
  Filters::StdFile file(path, Filters::StdFile::e_read_mode);
  Filters::FilterReader content(file);
  files->Put(N::F, doc.CreateIndirectStream(content, std::make_unique<Filters::FlateEncode>(nullptr)));
  return spec;
}

Obj* FileSpec::CreateURL(SDF::SDFDoc& doc, StringRef url) {
  Obj* spec = doc.CreateIndirectDict();
  spec->PutName(N::Type, N::Filespec);
  spec->PutString(N::F, url);
  spec->PutName(N::FS, N::URL);
  return spec;
}

}  // namespace qox::PDF
