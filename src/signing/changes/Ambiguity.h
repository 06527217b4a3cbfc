// Whether programs may read different objects from what was added to a file.
//
// The tables of a file tell where its objects are. But a program that finds fault with them, were it only a reference
// that leads nowhere, searches the whole file and takes the last object of each number. Who adds one that no table
// names shows it to some readers and hides it from others. So does who adds damaged objects, of which each program
// makes something else.
#pragma once

#include "sdf/doc/Document.h"
#include "signing/changes/References.h"

namespace qox::PDF {

// A private document that reads the first `size` bytes of the user's, which takes no notice of it. What is compared
// below must note where they are damaged.
RefPtr<SDF::Document> OpenBeginning(SDF::Document& doc, uint64_t size, bool notes_damage = true);

// Compares two such documents, before anybody looks at their objects. `references` are those of the current one.
bool IsAmbiguous(SDF::Document& current, SDF::Document& earlier, uint64_t earlier_size, const References& references);

// The first object of a linearized file says how long the file is. As long as that is true, some programs take the
// table behind this object for the newest one. This tells whether it is another one.
bool HasOtherTable(SDF::Document& doc);

}  // namespace qox::PDF
