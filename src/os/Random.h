// Bytes that nobody can predict, for keys, initialisation vectors and names.
#pragma once

#include <array>
#include <cstddef>
#include <string>

namespace qox::os {

void FillRandom(void* bytes, size_t size);
std::array<unsigned char, 16> MakeUUID();  // version 4: a random one
std::string MakeUUIDText();                // such as "0f8fad5b-d9cb-469f-a165-70867728950e"

}  // namespace qox::os
