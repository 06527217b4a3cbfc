// Regular expressions in Perl's syntax over Unicode text. Letters are the same ones on every host.
// Failures are std::runtime_error: an invalid expression, or a text that the expression takes too long on.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

struct URegularExpression;

namespace qox::PDF::Text {

class Expression {
public:
  Expression(const std::u16string& pattern, bool ignore_case);

  // Hands over the begin and the end of each match that isn't empty, one after the other, until `take` is false.
  void FindAll(std::u16string_view text, const std::function<bool(size_t, size_t)>& take) const;

private:
  struct Close {
    void operator()(URegularExpression* expression) const noexcept;
  };
  std::unique_ptr<URegularExpression, Close> m_expression;
};

}  // namespace qox::PDF::Text
