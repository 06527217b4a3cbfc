#include "convert/flow/InputFile.h"

#include <filesystem>

#include "base/core/Exception.h"
#include "io/streams/StdFile.h"

namespace qox::PDF {

std::unique_ptr<Filters::Filter> OpenInputFile(const UString& path) {
  const std::string name = path.ConvertToUtf8();
  std::error_code error;
  QOX_REQUIRE(std::filesystem::is_regular_file(name, error), "Unable to open the file: %s", name.c_str());
  return std::make_unique<Filters::StdFile>(path, Filters::StdFile::e_read_mode);
}

}  // namespace qox::PDF
