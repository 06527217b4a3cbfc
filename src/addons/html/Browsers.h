// The browsers that programs/chromium can drive.
#pragma once

#include <unistd.h>

namespace qox::PDF {

// The program of the first one that is installed, or null
inline const char* FindBrowser() noexcept {
  for (const char* path : {"/usr/lib/chromium/chromium-headless-shell", "/usr/bin/chromium"})
    if (access(path, X_OK) == 0) return path;
  return nullptr;
}

}  // namespace qox::PDF
