// The area that a page visibly paints. Clips count as the rectangles around them.
#include <optional>

#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"
#include "pdf/doc/Page.h"
#include "pdf/glyphs/ContentBox.h"
#include "pdf/ocg/Config.h"
#include "pdf/ocg/Context.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

// Runs the page through a ContentBox whose first clip is the crop box, so nothing beyond that box
// counts. Content that paints nothing gives a default Rect.
Rect Page::GetVisibleContentBox() const {
  QOX_REQUIRE_AS("IsValid()", IsValid(), "The page is not valid");
  std::optional<OCG::Context> layers;
  const SDF::Obj* properties = SDF::FindDict(mp_leaf_node->RequireDoc().GetRoot(), SDF::N::OCProperties);
  // The reader gets a pointer into layers, which therefore has to be declared before it and
  // outlive it. Without a configuration that pointer is null.
  if (SDF::Obj* config = SDF::FindDict(properties, SDF::N::D)) layers.emplace(OCG::Config(config));
  Rect page = GetCropBox();
  page.Normalize();
  ContentBox content(ContentBox::page, page, page);
  ElementReaderImpl reader;
  const IPDFElementReader::Scope scope = reader.ScopedBegin(*this, layers ? &*layers : nullptr);
  content.Add(reader);
  return content.Get().value_or(Rect());
}

}  // namespace qox::PDF
