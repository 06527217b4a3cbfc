/*
 * Cuts each token off the front of the remaining view together with the separator behind it,
 * starting in the constructor.
 */
#include "base/text/StringRefTokenizer.h"

namespace qox {

StringRefTokenizer::StringRefTokenizer(StringRef source, StringRef separator, StringRef trim, uint32_t flags)
    : m_remaining(source.TrimStart(trim)), m_separator(separator), m_trim(trim), m_flags(flags) {
  if (m_flags & e_skip_leading) SkipSeparators();
  Next();
}

bool StringRefTokenizer::Next() {
  const bool more = !m_remaining.empty();
  m_token = m_remaining.TakeFront(std::min(m_remaining.Find(m_separator), m_remaining.size())).Trim(m_trim);
  SkipSeparators();
  return more;
}

void StringRefTokenizer::SkipSeparators() {
  // Without e_collapse the loop ends after one separator, so "a,,b" has an empty token.
  while (m_remaining.ConsumePrefix(m_separator) && (m_flags & e_collapse)) {
  }
}

}  // namespace qox
