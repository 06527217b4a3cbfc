#include "os/Random.h"

#include <sys/random.h>

#include <cerrno>
#include <system_error>

namespace qox::os {

void FillRandom(void* bytes, size_t size) {
  for (size_t done = 0; done < size;) {
    const ssize_t n = getrandom(static_cast<char*>(bytes) + done, size - done, 0);
    if (n > 0) {
      done += n;
    } else if (errno != EINTR) {
      throw std::system_error(errno, std::generic_category(), "getrandom");
    }
  }
}

}  // namespace qox::os
