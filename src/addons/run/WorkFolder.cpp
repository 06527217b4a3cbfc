/*
 * Creates a private folder for exchanging files with a program, hands out paths in it and reads
 * results back.
 */
#include "addons/run/WorkFolder.h"

#include "base/core/Exception.h"
#include "os/Files.h"
#include "os/PrivateFolder.h"

namespace qox::PDF {

WorkFolder::WorkFolder() : m_path(m_folder.MakeUniquePath().ConvertToUtf8()) {
  QOX_REQUIRE(os::MakePrivateFolder(m_path), "The folder for temporary files can't be written: %s", m_path.c_str());
}

// The count makes each path unique within the folder: "1.pdf", then "2-result". Nothing is created
// here.
std::string WorkFolder::MakePath(StringRef ending) {
  return m_path + "/" + std::to_string(++m_count) + ending.ToStdString();
}

std::string WorkFolder::Write(StringRef ending, StringRef text) {
  std::string path = MakePath(ending);
  os::File(path, os::OpenMode::kNew).WriteAt(0, text.data(), text.size());
  return path;
}

std::string ReadResult(const std::string& path) {
  constexpr uint64_t kMost = 1 << 30;
  std::error_code error;
  const os::File file(path, os::OpenMode::kRead, error);
  QOX_REQUIRE(!error, "The program left no result (%s)", path.c_str());
  // Checked before the memory is taken; the limit is 1 GiB.
  QOX_REQUIRE(file.Size() <= kMost, "The result of the program is too large (%s)", path.c_str());
  std::string text(file.Size(), '\0');
  // Fewer bytes may arrive than the size promised, so the unread rest is cut off.
  text.resize(file.ReadAt(0, text.data(), text.size()));
  return text;
}

}  // namespace qox::PDF
