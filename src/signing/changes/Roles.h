// What the objects of a document are for, told by the place where they stand: whether a change of one is allowed
// depends on it.
#pragma once

#include "signing/changes/RevisionSearch.h"

namespace qox::PDF {

constexpr int kNoIndex = -1;

// Of a value under a key of a dictionary, or at an index of an array, whose own role is known.
Role GetRole(const SDF::Obj& container, Role role, StringRef key, const SDF::Obj& value, int64_t index);
bool IsLinkKey(Role role, StringRef key);
bool IsWatchedKey(Role role, StringRef key);
bool IsInheritedKey(Role role, StringRef key);

}  // namespace qox::PDF
