#include "convert/programs/CupsCalls.h"

namespace qox::PDF {
namespace {

// The library changes what the process does with broken pipes once, in this call.
bool Begin() {
  struct sigaction before;
  sigaction(SIGPIPE, nullptr, &before);
  httpInitialize();
  sigaction(SIGPIPE, &before, nullptr);
  return true;
}

const char* GiveNoPassword(const char*, http_t*, const char*, const char*, void*) { return nullptr; }

}  // namespace

CupsCalls::CupsCalls() {
  [[maybe_unused]] static const bool has_begun = Begin();
  cupsSetPasswordCB2(GiveNoPassword, nullptr);  // of this thread
}

}  // namespace qox::PDF
