// Whether it is clear what the colours of content look like: those of a device need the profile of an output intent, or
// a default space among the resources.
#pragma once

#include <map>
#include <set>
#include <string>

#include "pdf/colour/ColorSpace.h"
#include "tools/conformance/content/ContentPlace.h"
#include "tools/conformance/content/OutputIntents.h"

namespace qox::PDF::PDFA {

class ColorCheck {
public:
  ColorCheck(ConformanceRun& run, OutputIntents& intents, Profiles& profiles)
      : m_run(run), m_intents(intents), m_profiles(profiles) {}

  void Check(const ColorSpace& space, const ContentPlace& place);
  void CheckDevice(int components, const ContentPlace& place, const SDF::Obj* alternate_of = nullptr);

  // Gives a document that is converted what its device colours lacked.
  void Define();
  bool WillGiveCMYKProfile() const;  // to colours of the device, beside the intent of the document

private:
  bool Lacks(int components) const;
  void CheckInks(const ColorSpace& space, const ContentPlace& place);
  void CheckSeparation(const ColorSpace& space);
  void CheckProfile(const ColorSpace& space, const ContentPlace& place);
  bool RepeatsProfile(SDF::Obj& profile, const ContentPlace& place);

  ConformanceRun& m_run;
  OutputIntents& m_intents;
  Profiles& m_profiles;
  std::map<std::string, SDF::Obj*> m_separations;  // the first of each ink
  std::map<SDF::Obj*, std::set<int>> m_undefined;  // components of device colours, by the resources that lack them
  std::set<const SDF::Obj*> m_checked;             // spaces that need no second look
};

}  // namespace qox::PDF::PDFA
