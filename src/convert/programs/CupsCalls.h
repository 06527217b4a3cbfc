// Calls of libcups, which is made for programs of its own: without care it would ignore broken pipes for the whole
// host, and ask for passwords on its terminal.
//
//   const CupsCalls guard;
//   cups_dest_t* printer = cupsGetNamedDest(CUPS_HTTP_DEFAULT, name, nullptr);
#pragma once

#include <cups/cups.h>

#include <memory>

#include "os/Process.h"

namespace qox::PDF {

// Lives as long as a thread calls the library.
class CupsCalls {
public:
  CupsCalls();

private:
  os::BrokenPipesAreErrors m_pipes;
};

struct FreePrinter {
  void operator()(cups_dest_t* printer) const noexcept { cupsFreeDests(1, printer); }
};
using CupsPrinter = std::unique_ptr<cups_dest_t, FreePrinter>;

}  // namespace qox::PDF
