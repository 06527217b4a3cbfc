/*
 * Lets a program write into a folder of its own and then moves the outcome to the caller's target
 * by copying. The constructor prepares the path, the program writes there, and Deliver comes last.
 */
#include "addons/run/ResultFile.h"

#include <filesystem>

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "io/streams/StdFile.h"
#include "sdf/save/Draft.h"

namespace qox::PDF {

namespace fs = std::filesystem;

ResultFile::ResultFile(const UString& target, WorkFolder& folder) : m_target(target) {
  // A separate folder, so that Deliver can take all that lies beside the result without picking up
  // other work files.
  const fs::path name = fs::path(target.ConvertToUtf8()).filename(), result = folder.MakePath("-result");
  QOX_REQUIRE(!name.empty(), "The path of the result names no file");
  fs::create_directory(result);
  m_path = result / name;
}

void ResultFile::Deliver() {
  const fs::path result = m_path, to = fs::absolute(m_target.ConvertToUtf8()).parent_path();
  QOX_REQUIRE(fs::is_regular_file(result), "The program left no result (%s)", m_path.c_str());
  // Companions go first, so the main file appears only once they are in place.
  for (const fs::directory_entry& beside : fs::directory_iterator(result.parent_path())) {
    if (beside.path() != result)
      fs::copy(beside, to / beside.path().filename(),
               fs::copy_options::recursive | fs::copy_options::overwrite_existing | fs::copy_options::skip_symlinks);
  }
  Filters::StdFile made(UString(StringRef(m_path)), Filters::StdFile::e_read_mode);
  SDF::WholeFile file(m_target);
  Filters::CopyToFilter(made, file.GetFilter());
  // Buffered bytes must be out before Finish completes the file.
  file.GetFilter().FlushAll();
  file.Finish();
}

}  // namespace qox::PDF
