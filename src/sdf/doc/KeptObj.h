// An indirect object that somebody comes back to while others use the document. They may delete it, and a save may give
// it another number or leave it out; it is found in all cases, or known to be gone. It must not outlive the document.
#pragma once

#include "sdf/streams/Indirect.h"

namespace qox::SDF {

class KeptObj {
public:
  KeptObj() = default;
  explicit KeptObj(Obj* object) noexcept : m_object(object) {}  // may be null

  Obj* Find() const { return m_object && !m_object->IsFree() && !m_object->IsNull() ? m_object : nullptr; }
  friend bool operator==(const KeptObj&, const KeptObj&) = default;

private:
  Obj* m_object = nullptr;
};

}  // namespace qox::SDF
