/*
 * Gets random bytes from the kernel and shapes 16 of them into UUIDs.
 */
#include "os/Random.h"

#include <sys/random.h>

#include <cerrno>
#include <system_error>

namespace qox::os {

void FillRandom(void* bytes, size_t size) {
  for (size_t done = 0; done < size;) {
    const ssize_t n = getrandom(static_cast<char*>(bytes) + done, size - done, 0);
    // Fewer bytes than asked for may come; the next round gets the rest.
    if (n > 0) {
      done += n;
    } else if (errno != EINTR) {
      throw std::system_error(errno, std::generic_category(), "getrandom");
    }
  }
}

std::array<unsigned char, 16> MakeUUID() {
  std::array<unsigned char, 16> uuid;
  FillRandom(uuid.data(), uuid.size());
  uuid[6] = (uuid[6] & 0x0F) | 0x40;  // the version
  // The top two bits become 10, so this byte's first digit is 8, 9, a or b: 0xFF turns into 0xBF.
  uuid[8] = (uuid[8] & 0x3F) | 0x80;
  return uuid;
}

std::string MakeUUIDText() {
  constexpr char kDigits[] = "0123456789abcdef";
  std::string text;
  for (const unsigned char byte : MakeUUID()) {
    // The lengths include dashes already added: 8, then 8 + 1 + 4 = 13.
    if (text.size() == 8 || text.size() == 13 || text.size() == 18 || text.size() == 23) text += '-';
    text += kDigits[byte >> 4];
    text += kDigits[byte & 15];
  }
  return text;
}

}  // namespace qox::os
