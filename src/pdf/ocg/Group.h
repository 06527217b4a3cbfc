// A layer of a document, see Config.h.
#pragma once

#include "pdf/ocg/Config.h"

namespace qox::PDF::OCG {

class Group {
public:
  explicit Group(SDF::Obj* dictionary) noexcept : m_dict(dictionary) {}
  static Group Create(SDF::Document& doc, const UString& name);
  SDF::Obj* GetSDFObj() const noexcept { return m_dict; }
  bool IsValid() const;  // and one of its document's groups

  UString GetName() const;
  void SetName(const UString& name);
  SDF::Obj* GetIntent() const;
  void SetIntent(SDF::Obj* intent);
  bool HasUsage() const;
  SDF::Obj* GetUsage(SDF::Key category) const;  // "View", "Print", "Export" and others

  bool GetInitialState(const Config& config) const;
  void SetInitialState(const Config& config, bool on);
  bool IsLocked(const Config& config) const;
  void SetLocked(const Config& config, bool locked);

private:
  SDF::Obj* m_dict;
};

}  // namespace qox::PDF::OCG
