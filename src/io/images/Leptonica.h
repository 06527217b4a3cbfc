// Leptonica, silent: it prints its errors unless told otherwise, once for the whole process.
#pragma once

#include <leptonica/allheaders.h>

#include <memory>

namespace qox {

struct PixDeleter {
  void operator()(PIX* pix) const { pixDestroy(&pix); }
};
using PixPtr = std::unique_ptr<PIX, PixDeleter>;

inline void SilenceLeptonica() { [[maybe_unused]] static const int old_level = setMsgSeverity(L_SEVERITY_NONE); }

}  // namespace qox
