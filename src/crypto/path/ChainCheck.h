#pragma once

#include "crypto/path/PathValidation.h"

namespace qox::Crypto {

// Checks the certificates of a path in everything but revocation: their names, times, signatures, and what they may be
// used for. What it finds goes into the codes of each.
void CheckChain(std::vector<CheckedCertificate>& path, const PathOptions& options);

}  // namespace qox::Crypto
