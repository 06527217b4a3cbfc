// Looks whether certificates are on the lists of those that were revoked (RFC 5280).
#pragma once

#include "crypto/path/PathValidation.h"

namespace qox::Crypto {

// Settles what the lists tell about certificates of the path that nobody has settled before.
void CheckCRLs(std::vector<CheckedCertificate>& path, const std::vector<std::shared_ptr<X509_CRL>>& crls,
               time_t reference_time, bool is_online);
// Settles them with the lists that the certificates name, which are downloaded.
void CheckCRLsOnline(std::vector<CheckedCertificate>& path, const PathOptions& options);

std::string GetCRLText(const X509_CRL* crl);  // for people to read

}  // namespace qox::Crypto
