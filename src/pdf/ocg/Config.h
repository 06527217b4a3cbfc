// Layers of a document (optional-content groups) and the configurations that say which of them show at first.
//
//   catalog /OCProperties << /OCGs [group ...]  /D default configuration >>
//   group          << /Type /OCG  /Name  /Intent  /Usage >>
//   configuration  << /BaseState  /ON [group ...]  /OFF [group ...]  /Order  /RBGroups  /Locked [group ...] >>
#pragma once

#include "base/text/UString.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF::OCG {

class Config {
public:
  explicit Config(SDF::Obj* dictionary) noexcept : m_dict(dictionary) {}
  // The default configuration is the document's from then on; another one is attached nowhere.
  static Config Create(SDF::Document& doc, bool is_default);
  SDF::Obj* GetSDFObj() const noexcept { return m_dict; }

  SDF::Obj* GetOrder() const;  // null when missing, like the other objects here
  void SetOrder(SDF::Obj* order);
  UString GetName() const;
  void SetName(const UString& name);
  UString GetCreator() const;
  void SetCreator(const UString& creator);
  const char* GetInitBaseState() const;  // "ON", "OFF" or "Unchanged"
  void SetInitBaseState(StringRef state);
  SDF::Obj* GetInitOnStates() const;
  void SetInitOnStates(SDF::Obj* groups);
  SDF::Obj* GetInitOffStates() const;
  void SetInitOffStates(SDF::Obj* groups);
  SDF::Obj* GetIntent() const;
  void SetIntent(SDF::Obj* intent);
  SDF::Obj* GetLockedOCGs() const;
  void SetLockedOCGs(SDF::Obj* groups);
  SDF::Obj* GetRBGroups() const;
  void SetRBGroups(SDF::Obj* groups);

private:
  SDF::Obj* m_dict;
};

SDF::Obj& GetOrMakeProperties(SDF::Document& doc);  // of the catalog

}  // namespace qox::PDF::OCG
