// A membership dictionary: content marked with it shows when certain layers do.
//
//   << /Type /OCMD  /OCGs group or [group ...]  /P policy  /VE [/And group [/Not group] ...] >>
#pragma once

#include "pdf/ocg/Context.h"

namespace qox::PDF::OCG {

class OCMD {
public:
  enum Policy : uint32_t { e_AllOn, e_AnyOn, e_AnyOff, e_AllOff };

  explicit OCMD(SDF::Obj* dictionary) noexcept : m_dict(dictionary) {}
  static OCMD Create(SDF::Document& doc, SDF::Obj* groups, uint32_t policy);
  SDF::Obj* GetSDFObj() const noexcept { return m_dict; }
  bool IsValid() const;

  SDF::Obj* GetOCGs() const { return m_dict->FindObj(SDF::N::OCGs); }
  SDF::Obj* GetVisibilityExpression() const { return m_dict->FindObj(SDF::N::VE); }
  uint32_t GetVisibilityPolicy() const;
  void SetVisibilityPolicy(uint32_t policy);
  bool IsCurrentlyVisible(const Context& context) const;

private:
  SDF::Obj* m_dict;
};

}  // namespace qox::PDF::OCG
