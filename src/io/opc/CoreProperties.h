// What a package says about its document.
#pragma once

#include <string>
#include <vector>

namespace qox::opc {

class Package;

struct CoreProperties {
  std::string title, author, subject;
  std::vector<std::string> keywords;
};

// Empty when there are none, or none that can be read.
CoreProperties ReadCoreProperties(const Package& package);

}  // namespace qox::opc
