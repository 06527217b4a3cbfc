// The names of parts in office packages: "/word/document.xml". Names that differ only in the case of A to Z are the
// same.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::opc {

// Runs of digits count by their value: image2.png comes before image10.png, and image02.png is a third name.
int CompareNaturally(StringRef a, StringRef b, bool ignore_case);

struct PartNameLess {
  using is_transparent = void;
  bool operator()(StringRef a, StringRef b) const { return CompareNaturally(a, b, true) < 0; }
};

struct RelationshipIdLess {
  using is_transparent = void;
  bool operator()(StringRef a, StringRef b) const { return CompareNaturally(a, b, false) < 0; }
};

inline bool IsSamePart(StringRef a, StringRef b) { return CompareNaturally(a, b, true) == 0; }

// False for what a package keeps about its parts: content types, relationships, pieces.
bool IsValidPartName(StringRef name);

// "/word/document.xml" -> "/word/_rels/document.xml.rels"; an empty name, the package itself, -> "/_rels/.rels"
std::string GetRelationshipsPartName(StringRef source);

// The part that a relationship's target means, seen from the part that has the relationship (empty: the package).
std::string ResolveTarget(StringRef source, StringRef target);

// "/media/image7.png" -> "/media/image", ".png"
std::pair<StringRef, StringRef> SplitNumberedName(StringRef name);

}  // namespace qox::opc
