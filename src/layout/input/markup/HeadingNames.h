// Links lead to headings by names that are made of their text: "What's *new*?" is #whats-new. The next one with the
// same text is #whats-new-1.
#pragma once

#include <map>
#include <string>

#include "base/core/StringRef.h"

namespace qox::Layout {

class HeadingNames {
public:
  std::string Add(StringRef heading);

private:
  std::map<std::string, uint32_t, std::less<>> m_counts;
};

// The name in an address such as "#%C3%BCber-uns"
std::string ReadHeadingName(StringRef address);

}  // namespace qox::Layout
