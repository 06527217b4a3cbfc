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

// Without an error when it went well. The last number is how often all pages that were left were asked for in one call.
std::string DescribeRun(const RunInfo& info, const RunError* error, uint32_t tries);

}  // namespace qox::PDF
