// What the elements of a page refer to. Each thing is defined once, whoever asks for it again.
//
//   <clipPath id="clp1">...</clipPath>       named by clip-path="url(#clp1)"
//   .ps00 { fill:#000000; }                  named by class="ps00"
#pragma once

#include <array>
#include <map>
#include <string>

namespace qox::SVG {

class SvgDefinitions {
public:
  // Of the element "<TAG" + `rest`, where the id goes between them
  const std::string& Define(const char* prefix, const char* tag, const std::string& rest);
  std::string NewId(const char* prefix) { return prefix + std::to_string(++m_last); }

  enum Kind : size_t { paint, line, text };  // of a class
  const std::string& GetClass(Kind kind, const std::string& declarations);

  const std::string& GetMarkup() const noexcept { return m_markup; }
  std::string GetRules() const;

private:
  std::string m_markup;
  std::map<std::string, std::string> m_ids;                     // by all but the id
  std::array<std::map<std::string, std::string>, 3> m_classes;  // by their declarations
  int m_last = 0;
};

}  // namespace qox::SVG
