// Office packages that were saved with a password. They lie in a compound file of two streams: how to decrypt, and the
// package.
#pragma once

#include <vector>

#include "legacy/cfb/CompoundFile.h"

namespace qox::OOXML {

bool IsEncryptedPackage(const Legacy::CompoundFile& file);

// The bytes of the package. Files that Office protects without asking anybody need no password; for others, a wrong one
// raises an error of the code 2.
std::vector<unsigned char> DecryptPackage(const Legacy::CompoundFile& file, StringRef password);

}  // namespace qox::OOXML
