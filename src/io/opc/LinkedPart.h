// Finds parts by what links say.
#pragma once

#include "base/core/StringRef.h"

namespace qox::opc {

class Package;
class Part;

// The part that a link means which stands in the part `from` (empty: the package), with escapes like "my%20picture.png"
// or without. Null when there is none.
Part* FindLinked(const Package& package, StringRef from, StringRef link);

}  // namespace qox::opc
