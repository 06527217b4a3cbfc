// What a document keeps in /DSS of its catalog so that its signatures can be checked when nobody else has it any more:
// certificates (/Certs), and who says whether they were revoked (/OCSPs and /CRLs).
#pragma once

#include <botan/ocsp.h>
#include <botan/x509_crl.h>
#include <botan/x509cert.h>

#include <memory>
#include <utility>
#include <vector>

#include "sdf/objects/Obj.h"

namespace qox::Common {

using RevocationInfo = std::pair<std::shared_ptr<const Botan::X509_CRL>, std::shared_ptr<const Botan::OCSP::Response>>;

// Answers of OCSP servers first, then lists: one of each pair is null. Damaged data are an error.
std::vector<RevocationInfo> GetRevocationInfoFromDSS(const SDF::Obj& dss);
std::vector<std::shared_ptr<const Botan::X509_Certificate>> GetCertsFromDSS(const SDF::Obj& dss);

}  // namespace qox::Common
