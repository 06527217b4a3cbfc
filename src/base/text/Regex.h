// Regular expressions in Perl's syntax, over bytes: in UTF-8 text "." is one byte of a character.
// Failures are std::runtime_error: an invalid expression, or a text that the expression takes too long on.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace qox {

class Regex {
public:
  // The whole match, then each group of the expression; views into the text, empty for a group that took no part.
  using Groups = std::vector<std::string_view>;

  explicit Regex(std::string_view expression, bool ignore_case = false);

  bool Matches(std::string_view text, Groups* groups = nullptr) const;  // the text as a whole
  bool Search(std::string_view text, Groups* groups = nullptr) const;   // the first match in it
  std::string Replace(std::string_view text, const std::function<std::string(const Groups&)>& replacement) const;

private:
  struct Compiled;

  std::shared_ptr<const Compiled> m_compiled;
};

}  // namespace qox
