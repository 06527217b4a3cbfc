/*
 * Adds a number as text with a blank behind it, so that 1, 23 and 12, 3 differ.
 */
#include "convert/paint/ContentKey.h"

#include "convert/paint/PathMarkup.h"

namespace qox::PDF {

ContentKey& ContentKey::Add(double number) {
  AppendNumber(m_text, number, 5);
  m_text += ' ';
  return *this;
}

}  // namespace qox::PDF
