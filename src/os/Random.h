// Bytes that nobody can predict, for keys, initialisation vectors and names.
#pragma once

#include <array>
#include <cstddef>

namespace qox::os {

void FillRandom(void* bytes, size_t size);
std::array<unsigned char, 16> MakeUUID();  // version 4: a random one

}  // namespace qox::os
