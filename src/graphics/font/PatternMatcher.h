// The patterns by which a font catalogue knows the names that its fonts serve.
#pragma once

#include <string>

#include "base/text/Wildcard.h"
#include "base/values/JSONValue.h"

namespace qox::FontSupport {

class PatternMatcher {
public:
  // From an object such as {"type": "Wildcard", "match": "Arial*"}; the other types are String, All and None.
  // Raises an error for any other type.
  static PatternMatcher CreateFromJson(const JSONValue& json);

  bool Matches(StringRef name) const;
  bool MatchesExactly(StringRef name) const;  // the font itself, and none of its relatives: "Arial*", but "Arial" only
  bool FitsAll() const noexcept { return m_type == Type::kAll; }

private:
  enum class Type { kWildcard, kString, kAll, kNone };

  Type m_type = Type::kNone;
  std::string m_text;
  WildcardRegex m_loose, m_strict;
};

}  // namespace qox::FontSupport
