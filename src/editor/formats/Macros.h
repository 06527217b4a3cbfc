// Texts with calls in square brackets, such as "[FILENAME]-[TODAY %Y].pdf". "[[" is a bracket. Arguments stand behind
// the name; they can be quoted, and have calls of their own.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::PDF::Editor {

class Macros {
public:
  using Arguments = std::vector<std::string>;
  using Write = std::function<std::string(const Arguments& arguments)>;

  Macros();  // with TODAY, TOMORROW and YESTERDAY, which take a format of strftime
  void Add(std::string name, size_t most_arguments, Write write);

  std::string Expand(StringRef text) const { return Expand(text, 0); }

private:
  struct Macro {
    size_t most_arguments;
    Write write;
  };

  std::string Expand(StringRef text, int depth) const;
  std::string Call(std::vector<std::string> words, int depth) const;

  std::map<std::string, Macro> m_macros;
};

}  // namespace qox::PDF::Editor
