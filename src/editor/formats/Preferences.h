// Preference files: settings and templates as text.
//
//   MIROK PREFS
//   OWNER:ULVEX
//   VERSION:100
//   #include common.cfg          what it holds can be set anew below
//
//   [STORY MARKUP]
//   Start =<p>\n;                up to the first ";" without a backslash, over as many lines as it takes
//   [-- END --]
#pragma once

#include <map>
#include <set>
#include <string>

#include "base/core/Ascii.h"
#include "base/core/StringRef.h"

namespace qox::PDF::Editor {

class Preferences {
public:
  struct IgnoresCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const noexcept;
  };
  using Section = std::map<std::string, std::string, IgnoresCase>;  // values by their keys

  explicit Preferences(StringRef text, StringRef name = {});  // the name is that of its source, for errors
  static Preferences ReadFile(const std::string& path);

  const Section& GetSection(StringRef name) const;                  // empty when there is none
  const std::string* Find(StringRef section, StringRef key) const;  // null when it isn't set

  std::map<std::string, Section, std::less<>> sections;
  std::string owner;
  int32_t version = -1;  // also when the file has no number

private:
  Preferences(StringRef text, StringRef name, const std::string& path);
  void Parse(StringRef text, const std::string& path, int depth);
  void Include(StringRef line, const std::string& path, int depth);
  StringRef ParseSection(const std::string& name, StringRef rest);  // returns what follows it

  std::set<std::string> m_read;  // files, each of which is read once
};

}  // namespace qox::PDF::Editor
