// Asks about certificates whether they were revoked, by the answers of OCSP servers (RFC 6960).
#pragma once

#include "crypto/path/PathValidation.h"

namespace qox::Crypto {

// Settles what the responses tell about certificates of the path that nobody has settled before.
void CheckOCSP(std::vector<CheckedCertificate>& path, const std::vector<std::shared_ptr<OCSP_RESPONSE>>& responses,
               const PathOptions& options, bool is_online);
// Settles them with new responses, for which all servers are asked at once.
void CheckOCSPOnline(std::vector<CheckedCertificate>& path, const PathOptions& options);

}  // namespace qox::Crypto
