/*
 * Holds one table of replacement font names for the whole process, which is switched off until
 * Enable turns it on. Its methods take the same lock, so threads that write and threads that ask
 * cannot meet inside the map.
 */
#include "editor/commands/text/SubstituteFonts.h"

#include "editor/fonts/EditFonts.h"

namespace qox::PDF::Editor {

SubstituteFonts& SubstituteFonts::Get() {
  static SubstituteFonts fonts;
  return fonts;
}

void SubstituteFonts::Add(const std::string& font, const std::string& substitute) {
  const std::lock_guard lock(m_lock);
  m_substitutes[GetPlainFontName(font)] = substitute;
}

void SubstituteFonts::SetUsual(const std::string& substitute) {
  const std::lock_guard lock(m_lock);
  m_usual = substitute;
}

void SubstituteFonts::Enable(bool is_on) {
  const std::lock_guard lock(m_lock);
  m_is_on = is_on;
}

std::string SubstituteFonts::Find(const std::string& font) const {
  const std::lock_guard lock(m_lock);
  if (!m_is_on) return {};
  // Add shortens names in the same way, so both must go through GetPlainFontName or the keys would
  // no longer match.
  const auto found = m_substitutes.find(GetPlainFontName(font));
  return found == m_substitutes.end() ? m_usual : found->second;
}

}  // namespace qox::PDF::Editor
