/*
 * Stores nested graphics states in slots that are reused after a pop, and only counts the pushes
 * beyond the limit.
 */
#include "pdf/content/GStateStack.h"

namespace qox::PDF {

void GStateStack::Reset(const GStateImpl& first) {
  const GStateImpl copy(first);  // it may be one of these
  while (m_depth > 0) *m_states[--m_depth] = GStateImpl();
  m_only_counted = 0;
  PushCopy(copy);
}

void GStateStack::PushCopy(const GStateImpl& state) {
  if (m_depth == m_states.size())
    m_states.push_back(std::make_unique<GStateImpl>(state));
  else
    *m_states[m_depth] = state;
  ++m_depth;
}

void GStateStack::Push() {
  if (m_depth < kMostStates)
    PushCopy(Top());
  else
    ++m_only_counted;
}

bool GStateStack::Pop() {
  // Counted pushes are the innermost, so they go first and leave Top() as it is.
  if (m_only_counted > 0) return --m_only_counted, true;
  if (m_depth == 1) return false;
  *m_states[--m_depth] = GStateImpl();
  return true;
}

}  // namespace qox::PDF
