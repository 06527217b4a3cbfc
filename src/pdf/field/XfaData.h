// Reads the data packet of an XFA form, and finds the fields that its elements belong to.
#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "io/streams/FilterRW.h"

namespace qox::PDF {

// Paths of elements and names of fields are lists of levels, "form1[0].Name[1]". Those of an element are found among
// those of its field, in order; the first must be the same.
class XFAFieldMatcher {
public:
  void Add(const std::string& name);                         // the full names of all fields, in the order of the form
  const std::string* Lookup(const std::string& path) const;  // the name of the field; null when there is none

private:
  struct Candidate {
    std::string name;
    std::vector<std::string> levels;
  };
  std::unordered_map<std::string, std::vector<Candidate>> m_candidates;  // by the last level without its number
  std::unordered_set<std::string> m_known;
};

// Texts by the names of their fields. Of a damaged packet, what stands before the damage.
std::map<std::string, std::string> ReadXfaData(Filters::FilterReader& packet, const XFAFieldMatcher& fields);

}  // namespace qox::PDF
