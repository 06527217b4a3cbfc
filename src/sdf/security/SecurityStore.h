// What a document keeps in /DSS of its catalog so that its signatures can be checked when nobody else has it any more:
// certificates (/Certs), and who says whether they were revoked (/OCSPs and /CRLs). What can't be read is passed over.
#pragma once

#include "crypto/certs/Certificate.h"
#include "crypto/certs/RevocationEvidence.h"
#include "sdf/objects/Obj.h"

namespace qox::Common {

Crypto::RevocationEvidence GetRevocationInfoFromDSS(const SDF::Obj& dss);
std::vector<Crypto::X509Certificate> GetCertsFromDSS(const SDF::Obj& dss);

}  // namespace qox::Common
