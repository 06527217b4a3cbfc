// PDF/A-1 has no transparency. Pages that use it become pictures below their text, when a conversion is asked for that.
#pragma once

#include <map>
#include <memory>

#include "tools/conformance/run/ConformanceRun.h"
#include "tools/flatten/PageFlattener.h"

namespace qox::PDF::PDFA {

void FlattenTransparentPages(ConformanceRun& run);

// For such pictures. They show what the document shows: without the layers, hidden ones would come to light.
FlattenSettings GetPictureSettings(const ConformanceRun& run);
std::unique_ptr<OCG::Context> FindShownLayers(const PDFDoc& doc);  // null when it has none

class TransparencyTest {
public:
  // Whether an element lets something through of what lies below it, or mixes its colours with that.
  bool IsTransparent(const Element& element);

private:
  std::map<const SDF::Obj*, bool> m_stencils;  // soft masks, and whether they can become one
};

}  // namespace qox::PDF::PDFA
