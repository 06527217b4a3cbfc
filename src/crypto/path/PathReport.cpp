// The result of a path as text.
#include "crypto/path/CRLCheck.h"
#include "crypto/path/PathValidation.h"

namespace qox::Crypto {
namespace {

// The texts stand in the order of RevocationStatus, whose value is the index: revoked is 2 and
// gets the third text. A new status needs its text at the same place.
const char* GetText(RevocationStatus status) {
  constexpr const char* kTexts[] = {
      "missing revocation data.",
      "insufficient revocation data found (available CRLs only cover some revocation reasons).",
      "certificate has been revoked.",
      "certificate is on hold.",
      "sufficient revocation data checked; certificate is not revoked.",
      "certificate is trust root; no need for revocation checking."};
  return kTexts[static_cast<size_t>(status)];
}

// Writes the part that CRL and OCSP checks have in common. The last parameter is the word for a
// source that was not fetched online, which differs between the two.
void AddSource(std::string& text, const char* kind, const RevocationCheck& check, const char* offline) {
  text += std::string("\t\t") + kind + ":\n\t\t\tInformational status codes:\n";
  for (const Certificate_Status_Code code : check.codes) text += std::string("\t\t\t\t") + to_string(code) + "\n";
  text += std::string("\t\t\tResult provenance: ") + (check.is_online ? "ONLINE" : offline) + "\n";
}

}  // namespace

std::string PathResult::GetReport() const {
  std::string text = "Revocation results:\n";
  for (size_t i = 0; i < path.size(); ++i) {
    // Counted from 1, so the certificate that was asked about is number 1 and the trusted one has
    // the highest number.
    text += "\tOverall revocation result for certificate " + std::to_string(i + 1) + ": " +
            GetText(path[i].revocation) + "\n";
    for (const RevocationCheck& check : path[i].crl_checks) {
      AddSource(text, "CRL", check, "OFFLINE");
      text += "\t\t\tDetailed information:\n" + GetCRLText(check.crl.get()) + "\n";
    }
    for (const RevocationCheck& check : path[i].ocsp_checks) AddSource(text, "OCSP", check, "EMBEDDED");
  }
  text += "Path-checking result sets for certificates:\n";
  for (size_t i = 0; i < path.size(); ++i) {
    text += "\tStatuses for certificate " + std::to_string(i + 1) + ":\n";
    for (const Certificate_Status_Code code : path[i].codes) {
      // Uses the same limits as HasChainErrors, so what is called an error here is what makes the
      // path fail. A code equal to FIRST_WARNING_STATUS is an error in strict mode and information
      // otherwise, provided it lies below FIRST_ERROR_STATUS.
      const bool is_error = code >= (is_strict ? FIRST_WARNING_STATUS : FIRST_ERROR_STATUS);
      text +=
          std::string("\t\t") + (is_error ? "Error: " : "Info (not considered an error): ") + to_string(code) + "\n";
    }
    if (path[i].codes.empty()) text += "\t\tNo errors.\n";
  }
  // Drops the last line break. The headings are written even for an empty path, so there is always
  // one to drop.
  text.pop_back();
  return text;
}

}  // namespace qox::Crypto
