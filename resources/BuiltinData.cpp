#include "base/core/BuiltinData.h"

asm(".pushsection .rodata\n"
    ".balign 16\n"
    "lumosa_resource_file: .incbin \"" RESOURCE_FILE
    "\"\n"
    "lumosa_resource_file_end:\n"
    ".popsection\n");

extern "C" __attribute__((visibility("hidden"))) const unsigned char lumosa_resource_file[], lumosa_resource_file_end[];

namespace qox {

std::span<const unsigned char> BuiltinResourceFile() noexcept {
  return {lumosa_resource_file, lumosa_resource_file_end};
}

const char* ResourcePassword() noexcept { return RESOURCE_PASSWORD; }

}  // namespace qox
