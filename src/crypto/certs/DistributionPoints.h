// Where an authority keeps its lists of revoked certificates, as the certificates say (RFC 5280, 4.2.1.13).
#pragma once

#include <string>
#include <vector>

#include "crypto/certs/Certificate.h"

namespace qox::Crypto {

struct GeneralName {
  std::string type;  // DN, DNS, IP, RFC822 or URI
  std::string text;
};

struct DistributionPoint {
  std::vector<GeneralName> names;    // by type
  std::vector<GeneralName> issuers;  // of its list, when that isn't the certificate's own

  std::string ToString() const;
};

std::vector<DistributionPoint> GetDistributionPoints(const X509Certificate& certificate);

}  // namespace qox::Crypto
