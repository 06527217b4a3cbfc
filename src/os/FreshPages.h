// Memory in whole pages. The system gives each page when it is first written, and the interrupt costs more than filling
// it: who knows what comes next asks for many at once.
#pragma once

#include <cstddef>

namespace qox::os {

void* TakePages(size_t size) noexcept;  // null when there is no memory left
bool GiveBackPages(void* pages, size_t size) noexcept;
void PreparePages(void* begin, size_t size) noexcept;  // only a hint: they may be used without it

}  // namespace qox::os
