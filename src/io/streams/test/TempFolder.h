/*
 * Gives a test a uniquely named folder under the system's temp directory, with helpers to fill it,
 * read it back and run shell commands in it. The folder and everything in it go when the object is
 * destroyed.
 */
#pragma once

#include <stdio.h>
#include <stdlib.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <memory>
#include <string>

#include "base/text/UString.h"

namespace qox::Filters {

// A folder that is gone with the test.
class TempFolder {
public:
  TempFolder() {
    std::string path = std::filesystem::temp_directory_path() / "streams-XXXXXX";
    // mkdtemp replaces the six X characters in place, so it needs a writable buffer that ends in
    // them.
    m_path = mkdtemp(path.data());
  }
  ~TempFolder() { std::filesystem::remove_all(m_path); }

  UString Path(const std::string& name) const { return UString(m_path + "/" + name); }
  UString File(const std::string& name, const std::string& contents) const {
    // The unnamed stream is closed at the end of this statement, so the contents are written out
    // before the path is returned.
    std::ofstream(m_path + "/" + name, std::ios::binary) << contents;
    return Path(name);
  }
  // A file that cannot be opened gives an empty string, just like an empty file.
  std::string Contents(const std::string& name) const {
    std::ifstream in(m_path + "/" + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
  }
  // What a shell command prints that runs in the folder.
  std::string Run(const std::string& command) const {
    // The braces make the redirection cover the whole command: "ls; pwd" becomes "{ ls; pwd; }
    // 2>&1", so errors of both end up in the output.
    std::unique_ptr<FILE, int (*)(FILE*)> pipe(popen(("cd " + m_path + " && { " + command + "; } 2>&1").c_str(), "r"),
                                               pclose);
    std::string output;
    // c is an int so that a byte of 0xFF is not mistaken for EOF.
    for (int c; (c = getc(pipe.get())) != EOF;) output += static_cast<char>(c);
    return output;
  }
  // Counts direct entries only; a subfolder counts as one.
  size_t NumFiles() const { return std::distance(std::filesystem::directory_iterator(m_path), {}); }

private:
  std::string m_path;
};

}  // namespace qox::Filters
