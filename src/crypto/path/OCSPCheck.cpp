/*
 * Settles certificates of a path by OCSP responses, taking the next certificate in the path as the
 * issuer. CheckOCSPOnline fetches new responses in parallel and hands them to CheckOCSP, which
 * offers each response in turn to the certificates that are still open. For such a pair, Ask looks
 * for an entry about the certificate, has the signature checked once, and lets Judge turn the
 * entry into a code and perhaps a final status. The path carries the state between these steps: as
 * soon as a certificate is settled, no further response is tried on it.
 */
#include "crypto/path/OCSPCheck.h"

#include <openssl/ocsp.h>
#include <openssl/x509v3.h>

#include <future>

#include "crypto/DecodeDER.h"
#include "crypto/LibraryContext.h"
#include "crypto/certs/DigSigLog.h"
#include "crypto/path/RevocationRequest.h"

namespace qox::Crypto {
namespace {

using BasicResponsePtr = Owner<OCSP_BASICRESP, OCSP_BASICRESP_free>;
using CertIdPtr = Owner<OCSP_CERTID, OCSP_CERTID_free>;

// Servers' clocks may be ahead of ours.
constexpr time_t kClockTolerance = 300;
// Of responses that don't say when the next one comes, in seconds after which they are too old.
constexpr time_t kMaxAge = 31, kMaxAgeIfStrict = 1;

// What a response says about one certificate.
struct Answer {
  // One of OpenSSL's V_OCSP_CERTSTATUS numbers.
  int status = V_OCSP_CERTSTATUS_UNKNOWN;
  // Filled in for revoked entries only; the default also stands for a revocation that gives no
  // reason.
  int reason = OCSP_REVOKED_STATUS_NOSTATUS;
  // revoked_at stays 0 unless the entry is a revoked one.
  time_t revoked_at = 0, this_update = 0;
  // Empty when the response doesn't promise a newer one, which makes Judge go by its age instead.
  std::optional<time_t> next_update;
};

time_t ToTime(const ASN1_GENERALIZEDTIME* time) { return static_cast<time_t>(ToEpochTime(time)); }

// An entry names its certificate by hashes of the issuer's name and key and by the serial number.
// The response chooses the hash, so the same identifier is computed here with that algorithm and
// compared. If the algorithm can't be fetched, the entry counts as being about another
// certificate.
bool IsAbout(const OCSP_SINGLERESP* single, const X509Certificate& certificate, const X509Certificate& issuer) {
  OCSP_CERTID* const id = const_cast<OCSP_CERTID*>(OCSP_SINGLERESP_get0_id(single));
  ASN1_OBJECT* digest = nullptr;
  OCSP_id_get0_info(nullptr, &digest, nullptr, nullptr, id);
  const DigestPtr md(EVP_MD_fetch(GetLibraryContext(), OBJ_nid2sn(OBJ_obj2nid(digest)), nullptr));
  const CertIdPtr wanted(md ? OCSP_cert_to_id(md.get(), certificate.Get(), issuer.Get()) : nullptr);
  return wanted && OCSP_id_cmp(wanted.get(), id) == 0;
}

// The times that OpenSSL hands out belong to the entry and are not freed here. The two optional
// ones stay null when absent, so they are tested before they are converted.
Answer ReadAnswer(OCSP_SINGLERESP* single) {
  Answer answer;
  ASN1_GENERALIZEDTIME *revoked = nullptr, *this_update = nullptr, *next_update = nullptr;
  answer.status = OCSP_single_get0_status(single, &answer.reason, &revoked, &this_update, &next_update);
  answer.this_update = ToTime(this_update);
  if (next_update) answer.next_update = ToTime(next_update);
  if (revoked) answer.revoked_at = ToTime(revoked);
  return answer;
}

// Only the issuer may answer, or whom it has certified for that. The times of their certificates count as they were
// when the response was made: it may be kept for years.
Certificate_Status_Code CheckSignature(OCSP_BASICRESP* response, const X509Certificate& issuer) {
  // The store holds nothing but the issuer, so no other root can vouch for the signer.
  const Owner<X509_STORE, X509_STORE_free> store(X509_STORE_new());
  X509_STORE_add_cert(store.get(), issuer.Get());
  X509_VERIFY_PARAM* const parameters = X509_STORE_get0_param(store.get());
  // The issuer is often an intermediate certificate. Without this flag OpenSSL would want a
  // self-signed root at the end and refuse it.
  X509_VERIFY_PARAM_set_flags(parameters, X509_V_FLAG_PARTIAL_CHAIN);
  X509_VERIFY_PARAM_set_time(parameters, ToTime(OCSP_resp_get0_produced_at(response)));
  const X509StackPtr candidates(sk_X509_new_null());
  // Pushing stores the bare pointer without counting it, so a reference is taken for the stack
  // first.
  X509_up_ref(issuer.Get());
  sk_X509_push(candidates.get(), issuer.Get());
  return OCSP_basic_verify(response, candidates.get(), store.get(), 0) == 1 ? OCSP_SIGNATURE_OK : OCSP_SIGNATURE_ERROR;
}

// A certificate that another has taken the place of was good until then.
bool IsGood(const Answer& answer, time_t reference) {
  // With a reference time of 1000, a certificate superseded at 2000 is good, and one superseded at
  // 1000 is not. For other reasons the time of revocation makes no difference.
  return answer.status == V_OCSP_CERTSTATUS_GOOD ||
         (answer.status == V_OCSP_CERTSTATUS_REVOKED && answer.reason == OCSP_REVOKED_STATUS_SUPERSEDED &&
          answer.revoked_at > reference);
}

// A revocation is settled before the dates are looked at, so an outdated response can still
// revoke. The rest must be timely: when the clock shows 1000, a this_update of 1300 passes and
// 1301 is not yet valid. The status changes only for a revoked or an accepted answer; otherwise
// the certificate stays open for the next source.
Certificate_Status_Code Judge(const Answer& answer, const PathOptions& options, RevocationStatus& status) {
  const bool is_good = IsGood(answer, options.reference_time);
  if (answer.status == V_OCSP_CERTSTATUS_REVOKED && !is_good) {
    status = RevocationStatus::revoked;
    return CERT_IS_REVOKED;
  }
  // Most responses are younger than the signature.
  if (answer.this_update > std::time(nullptr) + kClockTolerance) return OCSP_NOT_YET_VALID;
  if (answer.next_update && *answer.next_update < options.reference_time) return OCSP_HAS_EXPIRED;
  const time_t max_age = options.is_strict ? kMaxAgeIfStrict : kMaxAge;
  if (!answer.next_update && options.reference_time - answer.this_update > max_age) return OCSP_IS_TOO_OLD;
  // Revoked answers have returned above, so what is left here is a server that doesn't know the
  // certificate.
  if (!is_good) return OCSP_CERT_STATUS_UNKNOWN;
  status = RevocationStatus::not_revoked;
  return OCSP_RESPONSE_GOOD;
}

// Settles the certificate if the response can.
void Ask(CheckedCertificate& checked, const X509Certificate& issuer, OCSP_RESPONSE* response,
         const PathOptions& options, StatusCodes& codes) {
  // A response with an error status carries no signed part, so there is nothing more to read.
  if (OCSP_response_status(response) != OCSP_RESPONSE_STATUS_SUCCESSFUL) {
    codes.insert(OCSP_BAD_STATUS);
    return;
  }
  const BasicResponsePtr basic(OCSP_response_get1_basic(response));
  if (!basic) {
    codes.insert(OCSP_RESPONSE_INVALID);
    return;
  }
  // The signature covers the whole response. It is checked when the first matching entry turns up
  // and kept for later ones, so responses about other certificates cost no verification.
  std::optional<Certificate_Status_Code> signature;
  for (int i = 0; i < OCSP_resp_count(basic.get()) && !checked.IsSettled(); ++i) {
    OCSP_SINGLERESP* const single = OCSP_resp_get0(basic.get(), i);
    if (!IsAbout(single, checked.certificate, issuer)) continue;
    if (!signature) signature = CheckSignature(basic.get(), issuer);
    codes.insert(*signature == OCSP_SIGNATURE_OK ? Judge(ReadAnswer(single), options, checked.revocation) : *signature);
  }
  if (!checked.IsSettled()) codes.insert(OCSP_CERT_NOT_LISTED);
}

// Takes the first address that the certificate names, or returns an empty string if it names none.
// The text is copied before the list that owns it is freed.
std::string FindServer(const X509Certificate& certificate) {
  const Owner<STACK_OF(OPENSSL_STRING), X509_email_free> servers(X509_get1_ocsp(certificate.Get()));
  return sk_OPENSSL_STRING_num(servers.get()) > 0 ? sk_OPENSSL_STRING_value(servers.get(), 0) : "";
}

std::string MakeRequest(const X509Certificate& certificate, const X509Certificate& issuer) {
  const Owner<OCSP_REQUEST, OCSP_REQUEST_free> request(OCSP_REQUEST_new());
  const DigestPtr sha1(EVP_MD_fetch(GetLibraryContext(), "SHA1", nullptr));  // what all servers know
  CertIdPtr id(OCSP_cert_to_id(sha1.get(), certificate.Get(), issuer.Get()));
  // On success the request owns the identifier, so it is released here; otherwise both would free
  // it.
  if (id && OCSP_request_add0_id(request.get(), id.get())) id.release();
  const std::vector<unsigned char> der = EncodeDER<i2d_OCSP_REQUEST>(request.get());
  return {der.begin(), der.end()};
}

// Null when there is no answer that can be read.
std::shared_ptr<OCSP_RESPONSE> Fetch(const X509Certificate& certificate, const X509Certificate& issuer,
                                     const std::string& server, const PathOptions& options) {
  // 1,048,576 bytes, so that a server can't make us store an endless answer.
  constexpr uint64_t kMaxResponse = 1 << 20;
  // OpenSSL keeps its errors per thread, and this runs on a thread of its own, where the guard of
  // the caller has no effect.
  const ErrorQueueGuard errors;
  const std::string name = certificate.GetFingerprint(DigestAlgorithm::e_sha1).ConvertToUtf8();
  DigSigLog("Performing HTTP 1.1 POST for OCSP of cert with SHA-1: %s", name.c_str());
  RequestData request(kHTTPPost, server, MakeRequest(certificate, issuer), {}, "application/ocsp-request");
  const std::optional<std::string> body = SendRevocationRequest(std::move(request), options, kMaxResponse);
  if (!body) return nullptr;
  auto response = DecodeOCSPResponse({reinterpret_cast<const unsigned char*>(body->data()), body->size()});
  DigSigLog(response ? "OCSP downloaded and parsed for cert with SHA-1: %s"
                     : "The OCSP response can't be read for cert with SHA-1: %s",
            name.c_str());
  return response;
}

}  // namespace

void CheckOCSP(std::vector<CheckedCertificate>& path, const std::vector<std::shared_ptr<OCSP_RESPONSE>>& responses,
               const PathOptions& options, bool is_online) {
  const ErrorQueueGuard errors;
  // The last certificate has no issuer in the path and is skipped. Adding to i rather than
  // subtracting from the size keeps an empty path from wrapping around.
  for (size_t i = 0; i + 1 < path.size(); ++i) {
    for (const auto& response : responses) {
      if (path[i].IsSettled()) break;
      // The record is made before the response is examined, so a response that fails still shows
      // up in the report with its codes.
      RevocationCheck& check = path[i].ocsp_checks.emplace_back();
      check.ocsp_response = response;
      check.is_online = is_online;
      try {
        Ask(path[i], path[i + 1].certificate, response.get(), options, check.codes);
      } catch (const std::exception& e) {  // a damaged response costs itself only
        DigSigLog("OCSP response invalid. Message: %s", e.what());
        check.codes.insert(OCSP_RESPONSE_INVALID);
      }
    }
  }
}

void CheckOCSPOnline(std::vector<CheckedCertificate>& path, const PathOptions& options) {
  DigSigLog("x509_path_validate: checking online OCSP.");
  std::vector<std::pair<CheckedCertificate*, std::future<std::shared_ptr<OCSP_RESPONSE>>>> requests;
  for (size_t i = 0; i + 1 < path.size(); ++i) {
    const std::string server = path[i].IsSettled() ? "" : FindServer(path[i].certificate);
    if (server.empty()) continue;
    // The server and the index are copied because they change or end with each turn of the loop.
    // The path and the options are only referred to, and the path must not grow or shrink while
    // requests run.
    requests.emplace_back(&path[i], std::async(std::launch::async, [&path, &options, server, i] {
      return Fetch(path[i].certificate, path[i + 1].certificate, server, options);
    }));
  }
  std::vector<std::shared_ptr<OCSP_RESPONSE>> responses;
  // Waits for the requests in the order of the path. A missing answer is recorded at once, as
  // CheckOCSP sees only responses that exist.
  for (auto& [checked, request] : requests) {
    if (auto response = request.get())
      responses.push_back(std::move(response));
    else
      checked->ocsp_checks.push_back({nullptr, nullptr, true, {OCSP_SERVER_NOT_AVAILABLE}});
  }
  CheckOCSP(path, responses, options, true);
}

}  // namespace qox::Crypto
