#include "sdf/objects/BuiltInNames.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <utility>

#include "sdf/objects/Objects.h"

namespace qox::SDF {
namespace {

// All texts, one behind the other: pointers to them would have to be set right whenever the library is loaded.
constexpr char kPool[] = "\0"
#define X(slot, id, text) text "\0"
#include "sdf/objects/BuiltInNames.inc"
#undef X
    ;

struct Place {
  uint16_t start, size;  // both 0 where no name has the slot
};
constexpr std::array<Place, kBuiltInSlots> kPlaces = [] {
  std::array<Place, kBuiltInSlots> places{};
  size_t end = 1;
#define X(slot, id, text)                                                  \
  places[slot] = {static_cast<uint16_t>(end), uint16_t{sizeof(text) - 1}}; \
  end += sizeof(text);
#include "sdf/objects/BuiltInNames.inc"
#undef X
  return places;
}();
static_assert(sizeof kPool <= UINT16_MAX);

constexpr std::string_view TextAt(size_t slot) { return {kPool + kPlaces[slot].start, kPlaces[slot].size}; }

constexpr size_t kLongest = 25;

// From the length and up to four characters, so that a long text costs no more than a short one.
constexpr uint32_t HashOf(const char* text, size_t size) {
  auto at = [text](size_t i) { return static_cast<uint32_t>(static_cast<unsigned char>(text[i])); };
  uint32_t mix = at(0) | at(size - 1) << 8 | at(size / 2) << 16 | at(size / 4) << 24;
  return (mix * 0x9E3779B1u ^ static_cast<uint32_t>(size) * 0x85EBCA6Bu) >> 21;
}

// Open addressing over 2,048 places: the slots of the names, -1 where there is none.
constexpr std::array<int16_t, 2048> kIndex = [] {
  std::array<int16_t, 2048> index{};
  index.fill(-1);
  for (int slot = 0; slot < kBuiltInSlots; ++slot) {
    const std::string_view text = TextAt(slot);
    if (text.empty()) continue;
    uint32_t i = HashOf(text.data(), text.size());
    while (index[i] >= 0) i = (i + 1) % index.size();
    index[i] = static_cast<int16_t>(slot);
  }
  return index;
}();

}  // namespace

constexpr std::array<int16_t, kBuiltInSlots> kNameRanks = [] {
  std::array<int16_t, kBuiltInSlots> slots{}, ranks{};
  for (int16_t slot = 0; slot < kBuiltInSlots; ++slot) slots[slot] = slot;
  std::ranges::sort(slots, {}, [](int16_t slot) { return TextAt(slot); });
  for (int16_t rank = 0; rank < kBuiltInSlots; ++rank) ranks[slots[rank]] = rank;
  return ranks;
}();

int Lookup(const char* text, size_t size) noexcept {
  if (size == 0 || size > kLongest) return -1;
  for (uint32_t i = HashOf(text, size); kIndex[i] >= 0; i = (i + 1) % kIndex.size()) {
    const std::string_view name = TextAt(kIndex[i]);
    if (name.size() == size && std::memcmp(name.data(), text, size) == 0) return kIndex[i];
  }
  return -1;
}

const char* BuiltInText(N slot) noexcept { return TextAt(static_cast<size_t>(slot)).data(); }

// One key object a name, for all dictionaries.
struct BuiltInKeys {
  template <size_t... slot>
  constexpr explicit BuiltInKeys(std::index_sequence<slot...>) : keys{Name(Name::BuiltIn{TextAt(slot).data()})...} {}
  Name keys[kBuiltInSlots];
};
constexpr BuiltInKeys kKeys{std::make_index_sequence<kBuiltInSlots>()};

Name& BuiltInKey(N slot) noexcept { return const_cast<Name&>(kKeys.keys[static_cast<size_t>(slot)]); }

}  // namespace qox::SDF
