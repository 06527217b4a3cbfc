/*
 * Finds out from revocation lists whether the certificates of a path were revoked. The path starts
 * with the signer, and each certificate is followed by its issuer, whose key must have signed the
 * list. CheckCRL lets OpenSSL judge through Apply whether a list fits and holds, then Settle looks
 * up the certificate on it and records the outcome. CheckCRLsOnline feeds the same check with
 * lists from the cache or the network, and caches a download only after it has settled the
 * certificate it was fetched for.
 */
#include "crypto/path/CRLCheck.h"

#include <openssl/x509v3.h>

#include <optional>

#include "crypto/DecodeDER.h"
#include "crypto/HexText.h"
#include "crypto/LibraryContext.h"
#include "crypto/certs/CertificateText.h"
#include "crypto/certs/DigSigLog.h"
#include "crypto/certs/DistributionPoints.h"
#include "crypto/path/CRLCache.h"
#include "crypto/path/RevocationRequest.h"

namespace qox::Crypto {
namespace {

using StorePtr = Owner<X509_STORE, X509_STORE_free>;
using StoreContextPtr = Owner<X509_STORE_CTX, X509_STORE_CTX_free>;

// What OpenSSL finds while it applies a list to a certificate.
struct Findings {
  bool applies = true;  // the list is about certificates like this one
  // Set when the list is the right one but can't be relied on. It is then reported in place of an
  // answer.
  std::optional<Certificate_Status_Code> fault;
};

constexpr int kFindingsIndex = 0;  // of the data that a context keeps for its user

// Errors of the certificates themselves are for others to find.
int TakeFinding(int ok, X509_STORE_CTX* context) {
  // OpenSSL calls this while it verifies: 1 lets it go on in spite of the error, 0 ends the
  // verification.
  if (ok) return 1;
  auto& findings = *static_cast<Findings*>(X509_STORE_CTX_get_ex_data(context, kFindingsIndex));
  // Three outcomes: the list is not for this certificate, it is but has a fault, or the error
  // doesn't matter here.
  switch (X509_STORE_CTX_get_error(context)) {
    case X509_V_ERR_UNABLE_TO_GET_CRL:
    case X509_V_ERR_UNABLE_TO_GET_CRL_ISSUER:
    case X509_V_ERR_DIFFERENT_CRL_SCOPE:
    case X509_V_ERR_CRL_PATH_VALIDATION_ERROR:
    case X509_V_ERR_UNHANDLED_CRITICAL_CRL_EXTENSION:
    case X509_V_ERR_UNSUPPORTED_EXTENSION_FEATURE:
      findings.applies = false;
      return 0;
    case X509_V_ERR_CRL_NOT_YET_VALID:  // lists are younger than most signatures
      return 1;
    case X509_V_ERR_CRL_HAS_EXPIRED:
    case X509_V_ERR_ERROR_IN_CRL_NEXT_UPDATE_FIELD:
      findings.fault = CRL_HAS_EXPIRED;
      return 0;
    case X509_V_ERR_CRL_SIGNATURE_FAILURE:
    case X509_V_ERR_UNABLE_TO_DECRYPT_CRL_SIGNATURE:
    case X509_V_ERR_KEYUSAGE_NO_CRL_SIGN:
      findings.fault = CRL_BAD_SIGNATURE;
      return 0;
    // X509_V_ERR_CERT_REVOKED ends up here as well. It is passed over because Settle looks up the
    // entry itself, to learn the reason.
    default:
      return 1;
  }
}

Findings Apply(X509_CRL* crl, const X509Certificate& certificate, const X509Certificate& issuer, time_t time) {
  Findings findings;
  const StorePtr store(X509_STORE_new());
  const StoreContextPtr context(X509_STORE_CTX_new_ex(GetLibraryContext(), nullptr));
  // These stacks only borrow the issuer and the list, so the stacks are freed but not their
  // elements.
  const Owner<STACK_OF(X509), [](STACK_OF(X509) * stack) { sk_X509_free(stack); }> trusted(sk_X509_new_null());
  const Owner<STACK_OF(X509_CRL), [](STACK_OF(X509_CRL) * stack) { sk_X509_CRL_free(stack); }> crls(
      sk_X509_CRL_new_null());
  if (!store || !context || !sk_X509_push(trusted.get(), issuer.Get()) || !sk_X509_CRL_push(crls.get(), crl) ||
      !X509_STORE_CTX_init(context.get(), store.get(), certificate.Get(), nullptr))
    return {false, std::nullopt};
  // The issuer is the one trusted certificate and the list the one CRL; the store stays empty, so
  // nothing else can be found.
  X509_STORE_CTX_set0_trusted_stack(context.get(), trusted.get());
  X509_STORE_CTX_set0_crls(context.get(), crls.get());
  X509_STORE_CTX_set_ex_data(context.get(), kFindingsIndex, &findings);
  X509_STORE_CTX_set_verify_cb(context.get(), TakeFinding);
  X509_VERIFY_PARAM* const parameters = X509_STORE_CTX_get0_param(context.get());
  // CRL_CHECK asks for a list for the first certificate only, not for its issuer. PARTIAL_CHAIN
  // lets the chain end at an issuer that isn't self-signed; without it, a certificate below an
  // intermediate authority would find no trusted end. EXTENDED_CRL_SUPPORT admits lists that an
  // authority other than the issuer has signed.
  X509_VERIFY_PARAM_set_flags(parameters,
                              X509_V_FLAG_CRL_CHECK | X509_V_FLAG_EXTENDED_CRL_SUPPORT | X509_V_FLAG_PARTIAL_CHAIN);
  // Expiry is judged at this time instead of now.
  X509_VERIFY_PARAM_set_time(parameters, time);
  // Negative means that the verification itself broke down. A result of 0 needs no care here, as
  // TakeFinding has already sorted the errors.
  if (X509_verify_cert(context.get()) < 0) findings.applies = false;
  return findings;
}

// Null when the certificate is not on the list, or was taken off it.
const X509_REVOKED* FindEntry(X509_CRL* crl, const X509Certificate& certificate, int64_t& reason) {
  X509_REVOKED* entry = nullptr;
  // The entry belongs to the list and must not be freed. When there is none, reason keeps the
  // caller's value.
  if (!X509_CRL_get0_by_cert(crl, &entry, certificate.Get())) return nullptr;
  const Owner<ASN1_ENUMERATED, ASN1_ENUMERATED_free> code(
      static_cast<ASN1_ENUMERATED*>(X509_REVOKED_get_ext_d2i(entry, NID_crl_reason, nullptr, nullptr)));
  // An entry without a readable reason counts as revoked for an unspecified one.
  reason = code ? ASN1_ENUMERATED_get(code.get()) : CRL_REASON_UNSPECIFIED;
  return reason == CRL_REASON_REMOVE_FROM_CRL ? nullptr : entry;
}

Certificate_Status_Code Settle(CheckedCertificate& checked, X509_CRL* crl) {
  int64_t reason = CRL_REASON_NONE;
  // Examples: not listed, or listed with removeFromCRL, gives not_revoked; certificateHold gives
  // on_hold; keyCompromise or no reason gives revoked.
  if (!FindEntry(crl, checked.certificate, reason)) {
    checked.revocation = RevocationStatus::not_revoked;
    return VALID_CRL_CHECKED;
  }
  const bool is_on_hold = reason == CRL_REASON_CERTIFICATE_HOLD;
  checked.revocation = is_on_hold ? RevocationStatus::on_hold : RevocationStatus::revoked;
  return is_on_hold ? CERT_IS_ON_HOLD : CERT_IS_REVOKED;
}

void CheckCRL(CheckedCertificate& checked, const X509Certificate& issuer, const std::shared_ptr<X509_CRL>& crl,
              time_t time, bool is_online) {
  // Without this date the list could never be found expired, neither by Apply nor in the cache.
  if (!X509_CRL_get0_nextUpdate(crl.get())) return DigSigLog("A CRL that doesn't say how long it holds is not used.");
  const Findings findings = Apply(crl.get(), checked.certificate, issuer, time);
  // Nothing is recorded for a list that doesn't fit, so the certificate stays open for the next
  // one.
  if (!findings.applies) return;
  // With a fault the list isn't searched, and the revocation status stays as it was.
  const Certificate_Status_Code code = findings.fault ? *findings.fault : Settle(checked, crl.get());
  checked.crl_checks.push_back({crl, nullptr, is_online, {code}});
}

// The addresses from which the certificate's list can be had, by HTTP.
std::vector<std::string> FindAddresses(const X509Certificate& certificate) {
  std::vector<std::string> addresses;
  const auto add = [&](const std::vector<GeneralName>& names) {
    // The prefix covers "ldaps" too. Names of the kinds DN, DNS and RFC822 are no addresses to
    // download from.
    for (const auto& [type, text] : names)
      if ((type == "URI" || type == "IP") && !text.empty() && !StringRef(text).ConsumePrefixIgnoreCase("ldap"))
        addresses.push_back(text);
  };
  for (const DistributionPoint& point : GetDistributionPoints(certificate)) {
    add(point.names);
    add(point.issuers);
  }
  return addresses;
}

// Null when there is no answer that can be read.
std::shared_ptr<X509_CRL> Fetch(const std::string& address, const PathOptions& options, size_t& size) {
  constexpr uint64_t kMaxCRL = 64 << 20;
  const auto body = SendRevocationRequest(RequestData(kHTTPGet, address), options, kMaxCRL);
  if (!body) return nullptr;
  // Tells the caller that the list is fresh from the network; for one from the cache it stays 0.
  size = body->size();
  auto crl = DecodeCRL({reinterpret_cast<const unsigned char*>(body->data()), size});
  if (!crl) DigSigLog("What %s has sent is no CRL.", address.c_str());
  return crl;
}

}  // namespace

void CheckCRLs(std::vector<CheckedCertificate>& path, const std::vector<std::shared_ptr<X509_CRL>>& crls,
               time_t reference_time, bool is_online) {
  const ErrorQueueGuard errors;
  // The last certificate has no issuer in the path and is not checked, so a path of one does
  // nothing. IsSettled is asked again before each list, which lets the first list that settles a
  // certificate win.
  for (size_t i = 0; i + 1 < path.size(); ++i)
    for (const auto& crl : crls)
      if (!path[i].IsSettled()) CheckCRL(path[i], path[i + 1].certificate, crl, reference_time, is_online);
}

void CheckCRLsOnline(std::vector<CheckedCertificate>& path, const PathOptions& options) {
  DigSigLog("x509_path_validate: checking online CRLs.");
  for (size_t i = 0; i + 1 < path.size(); ++i) {
    if (path[i].IsSettled()) continue;
    for (const std::string& address : FindAddresses(path[i].certificate)) {
      // The key of the cache includes the proxy prefix, so what came through one proxy isn't used
      // for another.
      const std::string name = options.proxy_prefix + address;
      size_t size = 0;
      std::shared_ptr<X509_CRL> crl = FindCRL(name);
      if (!crl) crl = Fetch(address, options, size);
      // The whole path is checked, not just this certificate, as one list may settle others and
      // spare them a download.
      if (crl) CheckCRLs(path, {crl}, options.reference_time, true);
      // Not settled means that the list was missing, unreadable or no help: the next address is
      // tried, and nothing is cached.
      if (!path[i].IsSettled()) continue;
      if (size) KeepCRL(name, crl, size);  // its issuer has signed it
      break;
    }
  }
}

std::string GetCRLText(const X509_CRL* crl) {
  const ErrorQueueGuard errors;
  std::string text = "CRL issuer: " + TextOf(X509_CRL_get_issuer(crl)) +
                     "\nCRL this update: " + TextOf(X509_CRL_get0_lastUpdate(crl)) +
                     "\nCRL next update: " + TextOf(X509_CRL_get0_nextUpdate(crl)) + "\n";
  const int extensions = X509_CRL_get_ext_count(crl);
  text += extensions ? "CRL extension OIDs: \n" : "CRL has no extensions.\n";
  for (int i = 0; i < extensions; ++i)
    text += "\t" + ObjectIdentifier(X509_EXTENSION_get_object(X509_CRL_get_ext(crl, i))).ToString() + "\n";

  const Owner<ASN1_INTEGER, ASN1_INTEGER_free> number(
      static_cast<ASN1_INTEGER*>(X509_CRL_get_ext_d2i(crl, NID_crl_number, nullptr, nullptr)));
  // A list without a number is shown with 0, the value of a new BIGNUM.
  const Owner<BIGNUM, BN_free> value(number ? ASN1_INTEGER_to_BN(number.get(), nullptr) : BN_new());
  const Owner<char, [](char* digits) { OPENSSL_free(digits); }> digits(BN_bn2dec(value.get()));
  const Owner<AUTHORITY_KEYID, AUTHORITY_KEYID_free> authority(
      static_cast<AUTHORITY_KEYID*>(X509_CRL_get_ext_d2i(crl, NID_authority_key_identifier, nullptr, nullptr)));
  // The identifier of the key may be missing even when the extension is there; both cases give an
  // empty text.
  const std::string key = authority ? TextOf(authority->keyid) : "";
  return text + "CRL number: " + digits.get() +
         "\nCRL authority key ID: " + HexText({reinterpret_cast<const unsigned char*>(key.data()), key.size()}, ":") +
         "\n";
}

}  // namespace qox::Crypto
