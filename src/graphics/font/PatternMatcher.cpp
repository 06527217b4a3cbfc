/*
 * Tests font names against one pattern of a catalogue, in a loose and a strict way; wildcards are
 * turned into expressions once, on creation, so that matching needn't parse them again.
 */
#include "graphics/font/PatternMatcher.h"

#include "base/core/Exception.h"

namespace qox::FontSupport {

PatternMatcher PatternMatcher::CreateFromJson(const JSONValue& json) {
  const std::string type = json.Get("type").GetString();
  PatternMatcher matcher;
  matcher.m_text = json.Get("match").GetString();
  const auto is = [&type](StringRef name) { return StringRef(type).EqualsIgnoreCase(name); };
  if (is("Wildcard")) {
    matcher.m_type = Type::kWildcard;
    matcher.m_loose = WildcardToRegex(matcher.m_text);
    matcher.m_strict = WildcardToRegex(matcher.m_text, true);
  } else if (is("String")) {
    matcher.m_type = Type::kString;
  } else if (is("All")) {
    // "None" needs no branch, as a new matcher has that type and matches nothing.
    matcher.m_type = Type::kAll;
  } else if (!is("None")) {
    QOX_FAIL("Unrecognized matcher type: %s", type.c_str());
  }
  return matcher;
}

bool PatternMatcher::Matches(StringRef name) const {
  if (m_type == Type::kWildcard) return WildcardMatch(m_loose, name);
  return m_type == Type::kAll || MatchesExactly(name);
}

bool PatternMatcher::MatchesExactly(StringRef name) const {
  if (m_type == Type::kWildcard) return WildcardMatch(m_strict, name);
  // A pattern for all names is never exact, so Matches has to test for it first.
  return m_type == Type::kString && name == m_text;
}

}  // namespace qox::FontSupport
