// The second tables of hybrid files, which some programs read and others don't.
#pragma once

#include <set>

#include "sdf/objects/Objects.h"

namespace qox::PDF {

// The places of those second tables that say the same as the ones whose trailers name them, from the newest table of
// the document back to the one at `earlier_table`. All programs find the same objects by them.
std::set<double> FindAgreeingTables(SDF::Document& doc, uint64_t earlier_table);

}  // namespace qox::PDF
