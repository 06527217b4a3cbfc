/*
 * Turns the extension of a certificate that names its revocation lists into plain strings, and
 * those into text for people. GetDistributionPoints has OpenSSL decode the extension and passes
 * the names of each point to Read, which keeps the kinds it knows and drops the others.
 */
#include "crypto/certs/DistributionPoints.h"

#include <openssl/x509v3.h>

#include <algorithm>

#include "crypto/certs/CertificateText.h"

namespace qox::Crypto {
namespace {

std::string TextOfAddress(const ASN1_OCTET_STRING* address) {
  std::string text;
  for (const unsigned char byte : TextOf(address)) text += (text.empty() ? "" : ".") + std::to_string(byte);
  return text;
}

std::vector<GeneralName> Read(const GENERAL_NAMES* names) {
  std::vector<GeneralName> result;
  // OpenSSL counts -1 elements in a null stack, so a missing list of names gives an empty result.
  for (int i = 0; i < sk_GENERAL_NAME_num(names); ++i) {
    const GENERAL_NAME* const name = sk_GENERAL_NAME_value(names, i);
    if (name->type == GEN_DIRNAME) result.push_back({"DN", TextOf(name->d.directoryName)});
    if (name->type == GEN_DNS) result.push_back({"DNS", TextOf(name->d.dNSName)});
    if (name->type == GEN_EMAIL) result.push_back({"RFC822", TextOf(name->d.rfc822Name)});
    if (name->type == GEN_URI) result.push_back({"URI", TextOf(name->d.uniformResourceIdentifier)});
    // Four bytes are an IPv4 address; the 16 of IPv6 are left out.
    if (name->type == GEN_IPADD && ASN1_STRING_length(name->d.iPAddress) == 4)
      result.push_back({"IP", TextOfAddress(name->d.iPAddress)});
  }
  return result;
}

}  // namespace

std::string DistributionPoint::ToString() const {
  std::string text;
  if (!names.empty()) {
    text = "Begin AlternativeName {attributes: {(string : string)}; othernames: {(OID : ASN1_String)}}\n";
    for (const GeneralName& name : names) text += "\tAttribute: type: " + name.type + "; value: " + name.text + "\n";
    text += "End AlternativeName.\n";
  }
  for (const GeneralName& issuer : issuers)
    text += "GeneralName (string type : string value): " + issuer.type + ":" + issuer.text + "\n";
  return text;
}

std::vector<DistributionPoint> GetDistributionPoints(const X509Certificate& certificate) {
  const Owner<CRL_DIST_POINTS, CRL_DIST_POINTS_free> points(static_cast<CRL_DIST_POINTS*>(
      X509_get_ext_d2i(certificate.Get(), NID_crl_distribution_points, nullptr, nullptr)));
  std::vector<DistributionPoint> result;
  for (int i = 0; i < sk_DIST_POINT_num(points.get()); ++i) {
    const DIST_POINT* const stored = sk_DIST_POINT_value(points.get(), i);
    DistributionPoint& point = result.emplace_back();
    // Type 0 is a full name. Type 1, a name relative to the issuer of the list, leaves the names
    // empty, but the point is still in the result.
    if (stored->distpoint && stored->distpoint->type == 0) point.names = Read(stored->distpoint->name.fullname);
    // Stable, so that several addresses of one type keep the order of the certificate, in which
    // they are tried later.
    std::ranges::stable_sort(point.names, {}, &GeneralName::type);
    point.issuers = Read(stored->CRLissuer);
  }
  return result;
}

}  // namespace qox::Crypto
