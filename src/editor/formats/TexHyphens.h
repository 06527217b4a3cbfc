// Files of TeX that say where words may be divided, for Layout::Hyphenator:
//
//   \input common             another one beside it, "common.tex"
//   \patterns{ .ab3ol ^^e9t1 \"a5b }
//   \hyphenation{ uni-ver-sity }       whole words, which patterns don't change
#pragma once

#include <string>

namespace qox::PDF::Editor {

// The same patterns in the hyphenator's format. An error when a file can't be opened.
std::string ReadTexHyphens(const std::string& path);

}  // namespace qox::PDF::Editor
