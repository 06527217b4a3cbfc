// What an old office file says about itself, such as its title, in two streams of property sets [MS-OLEPS].
//
//   stream    28 bytes, 24 number of sections; then for each 16 bytes identifier, 32 bits place
//   section   size, number of properties; then for each its number and its place in the section
//   value     32 bits type, then as the type says; texts behind their size, in the section's code page
//   property 0 of the section for users' own: the names of the others. Property 1: the code page
#pragma once

#include "io/opc/OfficePackage.h"
#include "legacy/cfb/CompoundFile.h"

namespace qox::Legacy {

// Adds the parts for them. What is missing or damaged is left out.
void AddProperties(opc::Package& package, const CompoundFile& file);

}  // namespace qox::Legacy
