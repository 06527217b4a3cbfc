// Functions and colour spaces are made of others. A ring of them, or a chain that is too long, is refused while the
// outermost one is made.
#pragma once

#include "base/core/Exception.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

class UnderConstruction {
public:
  explicit UnderConstruction(const SDF::Obj& object)
      : m_object(object.GetDirect()), m_outer(Innermost()), m_depth(m_outer ? m_outer->m_depth + 1 : 0) {
    QOX_REQUIRE(m_depth < 32, "Functions and colour spaces are nested too deeply");
    for (const UnderConstruction* outer = m_outer; outer; outer = outer->m_outer)
      QOX_REQUIRE(outer->m_object != m_object, "A function or colour space refers to itself");
    Innermost() = this;
  }
  UnderConstruction(const UnderConstruction&) = delete;
  ~UnderConstruction() { Innermost() = m_outer; }

private:
  static const UnderConstruction*& Innermost() noexcept {
    thread_local const UnderConstruction* innermost = nullptr;
    return innermost;
  }

  const SDF::Obj* m_object;
  const UnderConstruction* m_outer;
  int m_depth;
};

}  // namespace qox::PDF
