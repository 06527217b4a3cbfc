// What became of a conversion, for programs: a text in JSON.
#pragma once

#include "base/sys/RunInfo.h"

namespace qox::PDF {

struct RunError {
  std::string text;
  std::string file;  // of our code
  uint32_t line = 0;
  uint32_t code = 0;
};

// Without an error when it went well.
std::string DescribeRun(const RunInfo& info, const RunError* error);

}  // namespace qox::PDF
