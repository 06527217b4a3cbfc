// The second tables of hybrid files, which some programs read and others don't.
#pragma once

#include <set>

#include "sdf/objects/Objects.h"

namespace qox::PDF {

// The places of those second tables that say the same as the ones whose trailers name them, from the newest table of
// the document back to the last one of its earlier state. All programs find the same objects by them, but for those
// that only the second tables of the earlier state had as well.
std::set<double> FindAgreeingTables(SDF::Document& doc, SDF::Document& earlier);

}  // namespace qox::PDF
