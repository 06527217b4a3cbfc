#include "base/text/Regex.h"

#include <boost/regex.hpp>

namespace qox {
namespace {

using Iterator = std::string_view::const_iterator;

void CopyGroups(const boost::match_results<Iterator>& match, Regex::Groups& groups) {
  groups.clear();
  for (const auto& group : match) {
    groups.push_back(group.matched ? std::string_view(group.first, group.second) : std::string_view());
  }
}

}  // namespace

struct Regex::Compiled : boost::regex {
  Compiled(std::string_view expression, flag_type flags) {
    imbue(std::locale::classic());  // letters are the same ones on every host
    assign(expression.begin(), expression.end(), flags);
  }
};

Regex::Regex(std::string_view expression, bool ignore_case)
    : m_compiled(std::make_shared<Compiled>(
          expression, ignore_case ? boost::regex::perl | boost::regex::icase : boost::regex::perl)) {}

bool Regex::Matches(std::string_view text, Groups* groups) const {
  boost::match_results<Iterator> match;
  if (!boost::regex_match(text.begin(), text.end(), match, *m_compiled)) return false;
  if (groups) CopyGroups(match, *groups);
  return true;
}

bool Regex::Search(std::string_view text, Groups* groups) const {
  boost::match_results<Iterator> match;
  if (!boost::regex_search(text.begin(), text.end(), match, *m_compiled)) return false;
  if (groups) CopyGroups(match, *groups);
  return true;
}

std::string Regex::Replace(std::string_view text, const std::function<std::string(const Groups&)>& replacement) const {
  std::string result;
  Groups groups;
  Iterator copied = text.begin();
  for (boost::regex_iterator<Iterator> match(text.begin(), text.end(), *m_compiled), end; match != end; ++match) {
    CopyGroups(*match, groups);
    result.append(copied, (*match)[0].first).append(replacement(groups));
    copied = (*match)[0].second;
  }
  return result.append(copied, text.end());
}

}  // namespace qox
