// What the colours of a device mean in a document: /OutputIntents of the catalog, in PDF/A-4 also of a page. The
// profile of the one for archives holds for all that has no profile of its own.
//
//   /OutputIntents [<< /Type /OutputIntent /S /GTS_PDFA1 /OutputConditionIdentifier (sRGB IEC61966-2.1)
//                      /DestOutputProfile (a stream) >>]
#pragma once

#include "tools/conformance/content/Profiles.h"

namespace qox::PDF::PDFA {

class OutputIntents {
public:
  OutputIntents(ConformanceRun& run, Profiles& profiles) : m_run(run), m_profiles(profiles) {}

  struct Intent {
    int components = 0;  // 0: there is none that can be used
    SDF::Obj* profile = nullptr;
  };
  const Intent& GetCurrent() const noexcept { return m_current; }

  void CheckCatalog();
  void BeginPage(const Page& page);  // which goes back to the one of the document first
  void Add(int components);          // to the document, in a conversion, unless it has one: 3 for screens, 4 for print

private:
  void Check(SDF::Obj& owner);
  void CheckEntry(SDF::Obj& intent);

  ConformanceRun& m_run;
  Profiles& m_profiles;
  Intent m_document, m_current;
};

}  // namespace qox::PDF::PDFA
