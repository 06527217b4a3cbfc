// Plays a program that others make: a script in Python, which the library finds as it would find the program.
#pragma once

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>

#include "base/sys/Settings.h"

namespace qox::PDF {

class Stub {
public:
  Stub(const std::string& program, const std::string& script) : m_path(GetFolder() / program) {
    std::filesystem::create_directories(m_path.parent_path());
    std::ofstream(m_path) << "#!/usr/bin/python3\nimport json, os, shutil, sys\nargs = sys.argv[1:]\n" << script;
    std::filesystem::permissions(m_path, std::filesystem::perms::owner_all);
  }
  Stub(const Stub&) = delete;
  ~Stub() {
    std::error_code error;
    std::filesystem::remove(m_path, error);
    std::filesystem::remove(m_path.parent_path(), error);
  }

private:
  static std::filesystem::path GetFolder() {
    static const std::filesystem::path folder = [] {
      const auto made = std::filesystem::temp_directory_path() / ("lumosa-stubs-" + std::to_string(getpid()));
      std::filesystem::create_directories(made);
      Lumosa::AddResourceSearchPath(made);
      return made;
    }();
    return folder;
  }

  std::filesystem::path m_path;
};

}  // namespace qox::PDF
