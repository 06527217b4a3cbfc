// Files in the document: which ones a level allows, and what must be told of them.
#pragma once

#include <set>

#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

bool CheckFileSpec(ConformanceRun& run, SDF::Obj& dictionary);  // passes over what is no file; true for one that stays

// PDF/A-3: each file must belong to the document, or to something in it, as /AF tells.
class Associations {
public:
  void Note(const SDF::Obj& owner);
  void AddFile(SDF::Obj& spec) { m_files.push_back(&spec); }
  void Finish(ConformanceRun& run) const;

private:
  std::set<const SDF::Obj*> m_named;
  std::vector<SDF::Obj*> m_files;
};

void CheckNames(ConformanceRun& run);  // /Names of the catalog: files, scripts

}  // namespace qox::PDF::PDFA
