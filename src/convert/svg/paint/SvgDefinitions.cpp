/*
 * Names markup and style declarations by looking up their whole text in a map, so that equal ones
 * get the name that was given first.
 */
#include "convert/svg/paint/SvgDefinitions.h"

namespace qox::SVG {

const std::string& SvgDefinitions::Define(const char* prefix, const char* tag, const std::string& rest) {
  const auto [entry, is_new] = m_ids.try_emplace(tag + rest);
  if (is_new) {
    entry->second = NewId(prefix);
    m_markup.append("<").append(tag).append(" id=\"").append(entry->second).append("\"").append(rest).append("\n");
  }
  return entry->second;
}

const std::string& SvgDefinitions::GetClass(Kind kind, const std::string& declarations) {
  std::map<std::string, std::string>& classes = m_classes[kind];
  // Taken before the insertion, so numbers start at 0: the first paint is ps00, the third line
  // ps12. The kind has one digit, which keeps names apart.
  const size_t number = classes.size();
  const auto [entry, is_new] = classes.try_emplace(declarations);
  if (is_new) entry->second = "ps" + std::to_string(kind) + std::to_string(number);
  return entry->second;
}

std::string SvgDefinitions::GetRules() const {
  std::string rules;
  for (const auto& classes : m_classes)
    for (const auto& [declarations, name] : classes) rules += "." + name + " { " + declarations + " }\n";
  return rules;
}

}  // namespace qox::SVG
