#pragma once

#include "crypto/certs/Certificate.h"
#include "crypto/path/StatusCodes.h"

namespace qox::Crypto {

// Finds the paths from a certificate to those that are trusted; one that is trusted itself is a path of its own, the
// last one. Hostile signatures may hold certificates that issue each other: there are limits for the length of a path,
// their number, and the search. VERIFIED, or why there is none.
Certificate_Status_Code BuildPaths(const X509Certificate& certificate, const std::vector<X509Certificate>& others,
                                   const std::vector<X509Certificate>& trusted,
                                   std::vector<std::vector<X509Certificate>>& paths);

// By their names and key identifiers.
bool IsIssuedBy(const X509Certificate& certificate, const X509Certificate& issuer);

}  // namespace qox::Crypto
