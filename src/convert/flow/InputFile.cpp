/*
 * Opens a conversion's input for reading and finds the extension to treat it by, where an option
 * outranks the path.
 */
#include "convert/flow/InputFile.h"

#include <filesystem>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "base/sys/Path.h"
#include "io/streams/StdFile.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

std::unique_ptr<Filters::Filter> OpenInputFile(const UString& path) {
  const std::string name = path.ConvertToUtf8();
  // Given an error code, the check doesn't throw by itself: a missing file ends in the message
  // below.
  std::error_code error;
  QOX_REQUIRE(std::filesystem::is_regular_file(name, error), "Unable to open the file: %s", name.c_str());
  return std::make_unique<Filters::StdFile>(path, Filters::StdFile::e_read_mode);
}

std::string FindExtension(const UString& path, const SDF::Obj* options) {
  const std::string given = ToLower(SDF::FindText(options, "FileExtension").ConvertToUtf8());
  // Both "TXT" and ".txt" give ".txt".
  if (!given.empty()) return given[0] == '.' ? given : '.' + given;
  return ToLower(SplitFileExtension(path.ConvertToUtf8()).second.ToStdString());
}

}  // namespace qox::PDF
