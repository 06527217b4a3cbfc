/*
 * Looks up resources and fonts by name for callers of the reader, and answers null instead of
 * throwing when a dictionary is damaged.
 */
#include "pdf/content/ElementReader.h"

#include "base/core/Exception.h"

namespace qox::PDF {

SDF::Obj* ElementReader::FindResource(SDF::N category, SDF::Key name) const {
  try {
    return GetResources().FindResource(category, name);
  } catch (const Common::Exception&) {  // a damaged dictionary
    return nullptr;
  }
}

SDF::Obj* ElementReader::FindFont(SDF::Key name) const {
  try {
    return GetResources().GetFont(name, false);
  } catch (const Common::Exception&) {
    return nullptr;
  }
}

}  // namespace qox::PDF
