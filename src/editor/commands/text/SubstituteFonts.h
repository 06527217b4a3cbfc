// Fonts that new text gets in place of others, as a command says for all documents of the process.
#pragma once

#include <map>
#include <mutex>
#include <string>

namespace qox::PDF::Editor {

class SubstituteFonts {
public:
  static SubstituteFonts& Get();

  void Add(const std::string& font, const std::string& substitute);
  void SetUsual(const std::string& substitute);  // of all others
  void Enable(bool is_on);
  std::string Find(const std::string& font) const;  // empty: it has none, or nobody wants one

private:
  mutable std::mutex m_lock;
  std::map<std::string, std::string> m_substitutes;  // by plain names
  std::string m_usual;
  bool m_is_on = false;
};

}  // namespace qox::PDF::Editor
