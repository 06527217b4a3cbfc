// Bytes that nobody can predict, for keys, initialisation vectors and names.
#pragma once

#include <cstddef>

namespace qox::os {

void FillRandom(void* bytes, size_t size);

}  // namespace qox::os
