/*
 * Turns error codes into text: the C library's description where it has one, otherwise a line with
 * the number.
 */
#include "base/sys/SystemMessages.h"

#include <cerrno>
#include <cstdio>
#include <cstring>

#include "os/Files.h"

namespace qox {
namespace {

// COM objects number their own errors from here.
constexpr uint32_t kFirstObjectError = 0x80040200, kLastObjectError = 0x8004FFFF;

}  // namespace

std::string GetLastErrorMessage() {
  const int code = errno;
  const char* text = strerrordesc_np(code);
  return text ? text : "Windows System Error Code: " + std::to_string(static_cast<unsigned>(code));
}

std::string GetHResultMessage(uint32_t code) {
  if (const char* text = strerrordesc_np(static_cast<int>(code))) return text;
  char text[32];
  // The first number itself is excluded: 0x80040201 gives "IDispatch error #1", 0x80040200 goes to
  // the other branch. The longest text of either has 24 characters, so the buffer is large enough.
  if (code > kFirstObjectError && code <= kLastObjectError) {
    std::snprintf(text, sizeof text, "IDispatch error #%u", code - kFirstObjectError);
  } else {
    std::snprintf(text, sizeof text, "Unknown error 0x%0X", code);
  }
  return text;
}

UString GetLocalAppDataFolder() {
  const std::string folder = os::UserDataFolder();
  return folder.empty() ? UString() : UString(folder + "/");
}

}  // namespace qox
