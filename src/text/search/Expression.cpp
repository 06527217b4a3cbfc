#include "text/search/Expression.h"

#include <unicode/uregex.h>

#include <stdexcept>

namespace qox::PDF::Text {
namespace {

constexpr int32_t kMostTime = 1000;  // in steps of the engine, of which each takes about a millisecond

void Check(UErrorCode error) {
  if (U_FAILURE(error)) throw std::runtime_error(std::string("Regular expression: ") + u_errorName(error));
}

}  // namespace

void Expression::Close::operator()(URegularExpression* expression) const noexcept { uregex_close(expression); }

// "^" and "$" also fit at the ends of lines, and "." fits these as well, too.
Expression::Expression(const std::u16string& pattern, bool ignore_case) {
  const uint32_t flags = UREGEX_MULTILINE | UREGEX_DOTALL | (ignore_case ? UREGEX_CASE_INSENSITIVE : 0);
  UErrorCode error = U_ZERO_ERROR;
  m_expression.reset(uregex_open(pattern.data(), static_cast<int32_t>(pattern.size()), flags, nullptr, &error));
  Check(error);
  uregex_setTimeLimit(m_expression.get(), kMostTime, &error);
  Check(error);
}

void Expression::FindAll(std::u16string_view text, const std::function<bool(size_t, size_t)>& take) const {
  URegularExpression* const expression = m_expression.get();
  UErrorCode error = U_ZERO_ERROR;
  uregex_setText(expression, text.data(), static_cast<int32_t>(text.size()), &error);
  while (uregex_findNext(expression, &error)) {
    const int32_t begin = uregex_start(expression, 0, &error), end = uregex_end(expression, 0, &error);
    if (begin < end && !take(static_cast<size_t>(begin), static_cast<size_t>(end))) return;
  }
  Check(error);
}

}  // namespace qox::PDF::Text
