// Fonts, images, patterns, shadings and colour spaces that resources list, but that no content calls by their names,
// are taken off the lists. Pages and forms that share a list keep what any of them uses.
#pragma once

#include <set>

#include "sdf/objects/Objects.h"

namespace qox::PDF {

void RemoveUnusedResources(SDF::Document& doc);

// Cleans up only these dictionaries, each of which resources have for one category. There, settings and marks go as
// well: they may hold masks and texts.
using ResourceLists = std::set<const SDF::Obj*>;
void RemoveUnusedResources(SDF::Document& doc, const ResourceLists& lists);
void AddResourceLists(const SDF::Obj* resources, ResourceLists& lists);

}  // namespace qox::PDF
