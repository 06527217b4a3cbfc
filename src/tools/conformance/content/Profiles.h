// Colour profiles: what those of a document are worth, and the ones that a conversion puts in where none is.
#pragma once

#include <array>
#include <map>
#include <optional>

#include "graphics/cms/CMS.h"
#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

class Profiles {
public:
  explicit Profiles(ConformanceRun& run) : m_run(run) {}

  // Reports a profile that can't be used, or that has another number of components than its stream says. `space`, the
  // array of the colour space that has it, gets another one in a conversion.
  void Check(SDF::Obj& stream, SDF::Obj* space);
  bool IsUsable(SDF::Obj& stream) { return Read(stream).is_usable; }
  bool IsForOutput(SDF::Obj& stream) { return Read(stream).is_for_output; }  // of a printer or a screen
  int GetComponentNum(SDF::Obj& stream) { return Read(stream).components; }  // of the profile itself

  // Whether two streams hold the same profile, whatever its header says of how to use it.
  bool AreSame(SDF::Obj& a, SDF::Obj& b);

  // One of 1, 3 or 4 components for this document
  SDF::Obj& GetOwnProfile(int components);
  SDF::Obj& GetOwnSpace(int components);

private:
  struct Facts {
    bool is_usable = false, is_for_output = false;
    int components = 0;
    std::array<uint8_t, 16> digest{};
  };
  const Facts& Read(SDF::Obj& stream);

  ConformanceRun& m_run;
  const CMS::CMSBase m_engine{CMS::e_lcms};  // checks don't depend on what colours are converted with
  std::map<const SDF::Obj*, Facts> m_facts;
  std::map<int, SDF::Obj*> m_own, m_own_spaces;
};

}  // namespace qox::PDF::PDFA
