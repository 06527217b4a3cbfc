// What a package says about its document.
#pragma once

#include <string>
#include <vector>

namespace qox::opc {

class Package;

struct CoreProperties {
  std::string title, author, subject;
  std::vector<std::string> keywords;
  std::string created, modified;  // such as 2021-03-04T05:06:07Z
};

// Empty when there are none, or none that can be read.
CoreProperties ReadCoreProperties(const Package& package);

}  // namespace qox::opc
