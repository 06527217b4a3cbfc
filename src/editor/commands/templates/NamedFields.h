// Fields of a template that have no marks in their text: marks in the content tell which text belongs to which.
//
//   /MirokObject << /Type /TextAttribs /FID 3 >> DP  (Name of the client) Tj  /TextAttribsEnd MP
//
//   catalog /Ulvex /NamedStyles /Field [<< /ID 3 /CalloutName (client) /Align /End /Control (DeletePara) >>]
#pragma once

#include "editor/session/EditSession.h"

namespace qox::PDF::Editor {

class NamedFields {
public:
  NamedFields(EditSession& session, const Page& page);

  bool HasAny() const noexcept { return !m_fields.empty(); }
  const SDF::Obj* Find(const Letter& letter) const;  // null when its text is in none that has a name

private:
  std::vector<std::pair<int32_t, const SDF::Obj*>> m_fields;  // each from its position up to the next one
};

std::string GetFieldName(const SDF::Obj& field);

}  // namespace qox::PDF::Editor
