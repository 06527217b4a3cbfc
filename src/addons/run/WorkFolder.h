// What a program is given, and what it leaves: files in a folder that no other user can read, and that goes with this
// object. What a process leaves that ends without a word goes when the library next starts.
#pragma once

#include "base/core/StringRef.h"
#include "io/streams/TempFile.h"

namespace qox::PDF {

class WorkFolder {
public:
  WorkFolder();

  const std::string& GetPath() const noexcept { return m_path; }
  std::string MakePath(StringRef ending);               // of a file that isn't there yet
  std::string Write(StringRef ending, StringRef text);  // the path of a new file

private:
  SDF::TempFile m_folder;
  std::string m_path;
  int m_count = 0;
};

// All that a program left there; an error when it left nothing, or more than the memory should hold.
std::string ReadResult(const std::string& path);

}  // namespace qox::PDF
