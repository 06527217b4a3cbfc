/*
 * Puts joinable text into a TextOptimizer until something else that shows, text that doesn't fit,
 * or the end comes. That element waits while the joined text is handed out, and the reader isn't
 * moved on meanwhile. Then the waiting element is tried again: text may start a new line, the rest
 * is returned.
 */
#include "text/runs/TextOptimizingReader.h"

#include <cmath>
#include <utility>

namespace qox::PDF::Text {
namespace {

bool CanBeJoined(const Element& text) {
  return std::abs(text.GetGState().GetFontSize()) > 1e-5 && text.GetGState().GetFont() &&
         text.GetGState().GetFont().IsHorizontalMode();
}

bool Shows(const Element& element) {
  return element.GetType() == Element::e_path ||
         (element.GetType() >= Element::e_image && element.GetType() <= Element::e_form);
}

}  // namespace

// Joined text comes before what interrupts it.
Element* TextOptimizingReader::Next() {
  while (true) {
    if (m_hands_out) {
      if (Element* const element = m_text.Next()) return element;
      m_hands_out = false;
    }
    Element* const element = m_waiting ? std::exchange(m_waiting, nullptr) : m_is_at_end ? nullptr : m_reader.Next();
    const bool is_text = element && element->GetType() == Element::e_text;
    // Add reads the first character, so there has to be one.
    if (is_text && element->GetCharIterator() == element->GetCharIteratorEnd()) continue;
    if (is_text && CanBeJoined(*element) && m_text.Add(*element)) continue;
    if (element && !is_text && !Shows(*element)) continue;
    if (!m_text.IsEmpty()) {
      m_waiting = element;
      m_is_at_end = !element;
      m_hands_out = true;
      continue;
    }
    // After null, the next call asks the reader again, which lets the caller go on behind a form
    // that it has ended.
    m_is_at_end = false;
    return element;
  }
}

}  // namespace qox::PDF::Text
