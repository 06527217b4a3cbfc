// Path strings: UTF-8 text with "/" between the components. Nothing here touches the file system.
//
// Normalising is for comparing and showing paths. A normalised path may name another file than the path it came from
// (a backslash is an ordinary character of Linux names, and "link/.." need not be "."): open the original.
#pragma once

#include <utility>

#include "base/core/FlexVector.h"
#include "base/core/UStringRef.h"

namespace qox {

using PathBuffer = FlexVector<unsigned char, 128>;

void AppendPathComponent(PathBuffer& path, StringRef component);
PathBuffer JoinPath(StringRef base, StringRef component);

// "a/b.txt" -> "a/b", ".txt"
std::pair<StringRef, StringRef> SplitFileExtension(StringRef path);
// "a/b.txt" -> "a/", "b.txt"; "b.txt" -> "./", "b.txt"; "a/" -> "a/", "."
std::pair<StringRef, StringRef> SplitLastPathComponent(StringRef path);
inline StringRef GetFileName(StringRef path) { return SplitLastPathComponent(path).second; }

// An empty new part removes the old one.
void ReplaceExtension(PathBuffer& path, StringRef extension);
void ReplaceFileName(PathBuffer& path, StringRef name);

// Backslashes become "/", runs of "/" become one; a leading "//" stays.
void NormalizeSeparators(PathBuffer& result, StringRef path);
void RemoveDotSegments(PathBuffer& path);

// These do both of the above. An empty path gives "./" from BuildNormalizedPath and an empty one from NormalizePath.
PathBuffer BuildNormalizedPath(StringRef path);
PathBuffer BuildNormalizedPathFromUTF16(UStringRef path);
PathBuffer NormalizePath(StringRef path);
inline PathBuffer NormalizePath(const PathBuffer& path) { return NormalizePath(path.GetStringRef()); }
PathBuffer PathFromUTF16(UStringRef path);

}  // namespace qox
