/*
 * Stores a warning's text and its source at the same index.
 */
#include "base/sys/RunInfo.h"

namespace qox {

void RunInfo::Warn(StringRef text, std::source_location source) {
  warnings.push_back(text.ToStdString());
  warning_sources.push_back(source);
}

}  // namespace qox
