// Finds what content names: fonts, images, colour spaces and the like. The resources of the innermost content come
// first, then those of what it lies in.
#pragma once

#include <vector>

#include "sdf/objects/Objects.h"

namespace qox::PDF {

class ContentResources {
public:
  // Of the content that is open, the innermost last. Null for content without resources.
  std::vector<SDF::Obj*> stack;
  SDF::Obj* content = nullptr;  // what is being read, for reports of a check
  SDF::Document* doc = nullptr;

  // `index`, which may be null, becomes the place in the stack, or -1. The category is N::XObject or the like.
  SDF::Obj* FindResource(SDF::N category, SDF::Key name, int* index = nullptr) const;  // null when it is missing
  SDF::Obj* GetResource(SDF::N category, SDF::Key name, int* index = nullptr) const;   // an error when it is missing
  // Of a missing font: the document's default one. With `repair`, a new one that the innermost resources then have, or
  // null when there are none.
  SDF::Obj* GetFont(SDF::Key name, bool repair) const;

private:
  SDF::Obj* FindInStack(SDF::N category, SDF::Key name, int* index) const;
  void ReportMissing() const;
};

}  // namespace qox::PDF
