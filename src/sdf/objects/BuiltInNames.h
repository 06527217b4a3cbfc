// The names that documents use most, held once: a built-in name is known by its slot and needs no copy of its text.
#pragma once

#include <cstddef>
#include <cstdint>

namespace qox::SDF {

constexpr int kBuiltInSlots = 1809;

// N::Type is the slot of the name Type. Characters that no identifier has became '_': N::Identity_H.
enum class N : int16_t {
#define X(slot, id, text) id = slot,
#include "sdf/objects/BuiltInNames.inc"
#undef X
};

const char* BuiltInText(N slot) noexcept;
// The slot of a text, or -1 when it is no built-in name.
int Lookup(const char* text, size_t size) noexcept;

}  // namespace qox::SDF
