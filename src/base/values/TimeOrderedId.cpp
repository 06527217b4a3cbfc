/*
 * Builds identifiers of eight time characters followed by twelve base-64 digits. When the time
 * differs from the last call's, the digits are drawn anew from the xorshift generator; when it
 * repeats, they are counted up by one. m_last_time and m_digits carry this from call to call.
 */
#include "base/values/TimeOrderedId.h"

#include <bit>
#include <chrono>

namespace qox {
namespace {

// The characters stand in ascending order, so that later identifiers sort behind earlier ones.
constexpr char kAlphabet[] = "-0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ_abcdefghijklmnopqrstuvwxyz";

}  // namespace

XorShift128::XorShift128(uint32_t seed) noexcept {
  Seed(seed ? seed : static_cast<uint32_t>(std::chrono::steady_clock::now().time_since_epoch().count()));
}

void XorShift128::Seed(uint32_t seed) noexcept {
  // An all-zero xorshift state yields nothing but zeros.
  if (seed == 0) seed = 1;
  m_x = seed;
  m_y = std::rotl(seed, 27);
  m_z = std::rotl(seed, 15);
  m_w = std::rotl(seed, 7);
  for (int i = 0; i < 37; ++i) Next();
}

uint32_t XorShift128::Next() noexcept {
  const uint32_t t = m_x ^ m_x << 11;
  m_x = m_y;
  m_y = m_z;
  m_z = m_w;
  return m_w ^= m_w >> 19 ^ t ^ t >> 8;
}

std::string TimeOrderedIds::NextId() {
  using namespace std::chrono;
  return NextId(duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count());
}

std::string TimeOrderedIds::NextId(uint64_t time) {
  if (time != m_last_time) {
    for (int i = 0; i < 12; i += 4) {
      const uint32_t random = m_random.Next();
      for (int k = 0; k < 4; ++k) m_digits[i + k] = random >> 8 * k & 63;
    }
  } else {
    // Adds one to the digits as a single number: 63 wraps to 0 and carries leftwards, so (5, 63)
    // becomes (6, 0).
    for (size_t i = m_digits.size(); i-- > 0 && (m_digits[i] = (m_digits[i] + 1) & 63) == 0;) {
    }
  }
  m_last_time = time;
  std::string id;
  for (int shift = 42; shift >= 0; shift -= 6) id += kAlphabet[time >> shift & 63];
  for (const uint8_t digit : m_digits) id += kAlphabet[digit];
  return id;
}

}  // namespace qox
