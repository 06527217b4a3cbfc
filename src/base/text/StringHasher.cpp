/*
 * Hashes bytes with 32-bit xxHash, in pieces or at once. Both ways share the seed and give 0 for
 * no bytes, so their results agree.
 */
#include "base/text/StringHasher.h"

#define XXH_STATIC_LINKING_ONLY
#include <xxhash.h>

namespace qox {
namespace {

constexpr uint32_t kSeed = 0x0B3F21C0;

}  // namespace

void StringHasher::Add(StringRef text) noexcept {
  static_assert(sizeof m_state == sizeof(XXH32_state_t));
  auto* const state = reinterpret_cast<XXH32_state_t*>(m_state);
  if (text.empty()) return;
  // Set up by the first piece that isn't empty, so empty ones leave the hash at 0.
  if (!m_started) XXH32_reset(state, kSeed);
  m_started = true;
  XXH32_update(state, text.data(), text.size());
}

uint32_t StringHasher::Hash() const noexcept {
  return m_started ? XXH32_digest(reinterpret_cast<const XXH32_state_t*>(m_state)) : 0;
}

uint32_t StringRef::Hash() const noexcept { return empty() ? 0 : XXH32(m_data, m_size, kSeed); }

}  // namespace qox
