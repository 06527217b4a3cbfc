// What "[Content_Types].xml" says: the kind of each part, by the ending of its name or for that part alone.
#pragma once

#include <map>
#include <string>

#include "io/opc/PartNames.h"
#include "io/streams/FilterRW.h"

namespace qox::opc {

class ContentTypes {
public:
  ContentTypes();
  explicit ContentTypes(Filters::FilterReader& source);

  StringRef Get(StringRef part) const;  // empty: not known
  // An empty type keeps what is known, else takes what the ending of the name suggests.
  void Set(StringRef part, StringRef type);
  void SetDefault(StringRef extension, StringRef type);  // the extension without its "."
  void Remove(StringRef part) { m_parts.erase(part.ToStdString()); }
  template <class Predicate>
  void RemoveIf(Predicate is_gone) {
    std::erase_if(m_parts, [&](const auto& entry) { return is_gone(StringRef(entry.first)); });
  }

  void Write(Filters::FilterWriter& out) const;

private:
  void AddMissingDefaults();

  std::map<std::string, std::string, PartNameLess> m_extensions, m_parts;
};

}  // namespace qox::opc
