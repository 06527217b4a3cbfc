/*
 * Appends a view to a sink; an empty view, whose pointer is null, is skipped before memcpy.
 */
#include "base/core/StringStream.h"

#include <cstring>

namespace qox {

iStringStream& operator<<(iStringStream& out, StringRef text) {
  if (!text.empty()) std::memcpy(out.AppendStringSpace(text.size()).data, text.data(), text.size());
  return out;
}

}  // namespace qox
