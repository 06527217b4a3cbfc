// The names that documents use most, held once: a built-in name is known by its slot and needs no copy of its text.
#pragma once

#include <array>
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
// The places of the names in the order of their bytes, by their slots.
extern const std::array<int16_t, kBuiltInSlots> kNameRanks;
// The slot of a text, or -1 when it is no built-in name.
int Lookup(const char* text, size_t size) noexcept;

}  // namespace qox::SDF
