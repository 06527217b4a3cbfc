// Files of the web, in one piece and always fresh.
#pragma once

#include "base/core/FlexVector.h"

namespace qox {

// Raises std::runtime_error, and leaves the buffer alone, unless the server sends the whole, non-empty resource.
void FetchWebResource(const char* url, FlexVector<unsigned char, 0>& buffer);
bool TryFetchWebResource(const char* url, FlexVector<unsigned char, 0>& buffer);

}  // namespace qox
