// PDF/A-1 has no transparency. Pages that use it become pictures below their text, when a conversion is asked for that.
#pragma once

#include <map>

#include "pdf/content/Element.h"
#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

void FlattenTransparentPages(ConformanceRun& run);
void FlattenTransparentPage(const ConformanceRun& run, const Page& page);  // whatever the run was asked for

class TransparencyTest {
public:
  // Whether an element lets something through of what lies below it, or mixes its colours with that.
  bool IsTransparent(const Element& element);

private:
  std::map<const SDF::Obj*, bool> m_stencils;  // soft masks, and whether they can become one
};

}  // namespace qox::PDF::PDFA
