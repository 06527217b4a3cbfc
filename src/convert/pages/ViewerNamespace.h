// Packages for web viewers are XPS files with entries of the library's own, which have a namespace. Readers know such a
// package by it: the fixed document declares it within its first kilobyte.
#pragma once

namespace qox::PDF {

inline constexpr const char* kViewerMarker = "schemas.kavello.com/viewer";  // in both of these
inline constexpr const char* kViewerNamespace = "http://schemas.kavello.com/viewer/2";
inline constexpr const char* kOldViewerNamespace = "http://schemas.kavello.com/viewer/1";  // of "COMPATIBLE_WVP"

}  // namespace qox::PDF
