// The system gives each page of fresh memory when it is first written, and the interrupt costs more than filling it: who
// knows what comes next asks for many at once.
#pragma once

#include <cstddef>

namespace qox::os {

void PreparePages(void* begin, size_t size) noexcept;  // only a hint: they may be used without it

}  // namespace qox::os
