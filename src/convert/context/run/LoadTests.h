// What servers are tested with: the operation "debug" keeps a processor busy or fills memory for a while.
//
//   {"type": "eat_cpu", "time": SECONDS}
//   {"type": "eat_mem", "ramp_time": SECONDS, "time": SECONDS, "num_gb": 1.5}
#pragma once

#include "convert/context/base/Operation.h"

namespace qox::PDF {

JSONValue RunLoadTest(const OperationInput& input);

}  // namespace qox::PDF
