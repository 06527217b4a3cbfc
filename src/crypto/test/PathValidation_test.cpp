// Whom we trust, with revocation lists and OCSP responses that the OpenSSL command has made.
#include "crypto/path/PathValidation.h"

#include <chrono>

#include "crypto/DecodeDER.h"
#include "crypto/LibraryContext.h"
#include "crypto/test/TestAuthority.h"
#include "io/net/test/LocalServer.h"

namespace qox::Crypto {
namespace {

constexpr char kSigner[] = "keyUsage=digitalSignature", kAuthority[] = "basicConstraints=critical,CA:TRUE";

// Each test certifies what it needs below the one authority of the suite and passes it to
// ValidatePaths, with or without evidence. Index, keys and files live on from test to test: a name
// that one test has revoked stays revoked for the next, so the tests use names of their own.
class PathValidation : public testing::Test {
protected:
  static void SetUpTestSuite() {
    CreateLibraryContext();
    s_authority = std::make_unique<TestAuthority>();
  }
  static void TearDownTestSuite() {
    s_authority.reset();
    FreeLibraryContext();
  }

  static X509Certificate Load(const std::string& name) {
    return X509Certificate::CreateFromFile(s_authority->Path(name + ".pem"));
  }
  // The span only borrows `text`. A temporary such as MakeCRL's result lasts to the end of the
  // full expression, so it must be decoded there.
  static std::span<const unsigned char> Bytes(const std::string& text) {
    return {reinterpret_cast<const unsigned char*>(text.data()), text.size()};
  }
  // The last path for a certificate below "issuer", which the root vouches for.
  static PathResult Validate(const std::string& name, RevocationEvidence evidence, PathOptions options = {}) {
    // The root's list accounts for the issuer, so that the outcome hangs on the certificate under
    // test.
    evidence.crls.push_back(DecodeCRL(Bytes(s_authority->MakeCRL("root"))));
    if (!options.reference_time) options.reference_time = std::time(nullptr);
    // The issuer is offered twice: a duplicate must do no harm.
    const auto results = ValidatePaths(Load(name), {Load("issuer"), Load("issuer")}, {Load("root")}, evidence, options);
    return results.empty() ? PathResult() : results.back();
  }
  static std::string Codes(const StatusCodes& codes) {
    std::string text;
    for (const auto code : codes) text += std::to_string(code) + " ";
    return text;
  }

  static std::unique_ptr<TestAuthority> s_authority;
};
std::unique_ptr<TestAuthority> PathValidation::s_authority;

}  // namespace

TEST_F(PathValidation, ListsOfRevokedCertificates) {
  for (const char* name : {"good", "revoked", "held", "back"}) s_authority->Certify(name);
  s_authority->Revoke("revoked", "keyCompromise");
  s_authority->Revoke("held", "certificateHold");
  s_authority->Revoke("back", "removeFromCRL");
  // The list is a snapshot of the index, so it has to be made after the revocations.
  const RevocationEvidence evidence{{DecodeCRL(Bytes(s_authority->MakeCRL()))}, {}};
  // "back" has been revoked with the reason removeFromCRL, and that counts as not revoked.
  const std::pair<const char*, RevocationStatus> cases[] = {{"good", RevocationStatus::not_revoked},
                                                            {"revoked", RevocationStatus::revoked},
                                                            {"held", RevocationStatus::on_hold},
                                                            {"back", RevocationStatus::not_revoked}};
  for (const auto& [name, status] : cases) {
    const PathResult result = Validate(name, evidence);
    ASSERT_EQ(result.path.size(), 3u) << name;
    EXPECT_EQ(result.path[0].revocation, status) << result.GetReport();
    EXPECT_EQ(result.IsTrusted(), status == RevocationStatus::not_revoked) << result.GetReport();
  }
  // The root's list says nothing about this certificate, and silence must not pass for "not
  // revoked".
  EXPECT_EQ(Validate("good", {}).path[0].revocation, RevocationStatus::missing_data);
  const std::string report = Validate("revoked", evidence).GetReport();
  EXPECT_NE(report.find("certificate 1: certificate has been revoked.\n\t\tCRL:\n"), std::string::npos) << report;
  EXPECT_NE(report.find("CRL issuer: CN = issuer\n"), std::string::npos) << report;

  // Two years after the list, it says nothing any more; two years before it, it does: it is younger than most
  // signatures.
  constexpr time_t kTwoYears = 2 * 365 * 86400;
  PathOptions options;
  // The list runs for 9 days, the certificate for 3000: after 730 days the list is out of date but
  // the certificate is not, and the code stands with the check of the list.
  options.reference_time = std::time(nullptr) + kTwoYears;
  EXPECT_EQ(Codes(Validate("good", evidence, options).path[0].crl_checks.at(0).codes), "2005 ");
  options.reference_time = std::time(nullptr) - kTwoYears;
  // The certificate has not begun yet, which is what spoils the path here; its revocation status
  // is judged apart from that.
  const PathResult early = Validate("good", evidence, options);
  EXPECT_EQ(early.path[0].revocation, RevocationStatus::not_revoked);
  EXPECT_EQ(Codes(early.path[0].codes), "2000 ");
  EXPECT_FALSE(early.IsTrusted());
}

TEST_F(PathValidation, OnlyTheIssuerAnswersOrWhomItHasChosen) {
  s_authority->Certify("asked");
  // The delegate has OCSPSigning from the issuer. The stranger has it from the root, and "asked"
  // comes from the issuer but lacks it: neither of these two may answer.
  s_authority->Certify("delegate", "extendedKeyUsage=OCSPSigning");
  s_authority->Certify("stranger", "extendedKeyUsage=OCSPSigning", TestAuthority::kEC, "root");
  const auto ask = [](const std::string& signer) {
    return Validate("asked", {{}, {DecodeOCSPResponse(Bytes(s_authority->MakeOCSP("asked", "issuer", signer)))}});
  };
  EXPECT_TRUE(ask("").IsTrusted());
  EXPECT_TRUE(ask("delegate").IsTrusted());
  for (const char* signer : {"stranger", "asked"}) {
    const PathResult result = ask(signer);
    EXPECT_FALSE(result.IsTrusted()) << signer;
    EXPECT_EQ(Codes(result.path[0].ocsp_checks.at(0).codes), "4006 4501 ") << signer;
  }
  s_authority->Revoke("asked", "keyCompromise");
  EXPECT_EQ(ask("").path[0].revocation, RevocationStatus::revoked);

  // A certificate that another one has replaced was good until then.
  s_authority->Certify("replaced");
  s_authority->Revoke("replaced", "superseded");
  const auto response = DecodeOCSPResponse(Bytes(s_authority->MakeOCSP("replaced")));
  // One response is judged at two times. An hour ago the certificate itself had not begun, so the
  // revocation status is compared here and not the trust.
  for (const auto& [hours, status] : {std::pair(-1, RevocationStatus::not_revoked), {1, RevocationStatus::revoked}}) {
    PathOptions options;
    options.reference_time = std::time(nullptr) + hours * 3600;
    EXPECT_EQ(Validate("replaced", {{}, {response}}, options).path[0].revocation, status) << hours;
  }
}

TEST_F(PathValidation, ServersAreAskedInTheEnd) {
  int requests = 0;
  std::string answer = "good";
  // The order of these answers matters: "silence" and "page" spoil the list as well, while "none"
  // refuses OCSP alone, because the list is served before "none" is looked at.
  LocalServer server([&](const std::string& request) -> std::string {
    ++requests;
    const std::string head = "HTTP/1.1 200 OK\r\n\r\n";
    if (answer == "silence") return "";
    if (answer == "page") return head + "<html>";
    if (request.starts_with("GET /list")) return head + s_authority->MakeCRL();
    if (answer == "none") return "HTTP/1.1 404 No\r\n\r\n";
    return head + s_authority->AnswerOCSP(request.substr(request.find("\r\n\r\n") + 4));
  });
  s_authority->Certify("online", std::string(kSigner) + "\nauthorityInfoAccess=OCSP;URI:" + server.Url("/") +
                                     "\ncrlDistributionPoints=URI:" + server.Url("/list"));
  PathOptions options;
  options.timeout = 1000;
  EXPECT_TRUE(Validate("online", {}, options).IsTrusted());
  // One request in all: the OCSP answer settles the matter, and the list is not fetched.
  EXPECT_EQ(requests, 1);
  // "none" must come last: it is the one that lets the list through, and a list once fetched is
  // kept. Had it come first, the other two would find the list and be trusted too.
  for (const char* failure : {"silence", "page", "none"}) {
    answer = failure;
    options.checks_crls_online = false;
    EXPECT_EQ(Validate("online", {}, options).path[0].revocation, RevocationStatus::missing_data) << failure;
    options.checks_crls_online = true;
    EXPECT_EQ(Validate("online", {}, options).IsTrusted(), answer == "none") << failure;
  }
  // The list is known now.
  const int known = requests;
  EXPECT_TRUE(Validate("online", {}, options).IsTrusted());
  EXPECT_EQ(requests, known + 1);
  // Nobody is asked about a certificate that is bad anyway.
  requests = 0;
  // One second into 1970, long before the certificate begins.
  options.reference_time = 1;
  EXPECT_FALSE(Validate("online", {}, options).IsTrusted());
  EXPECT_EQ(requests, 0);
}

TEST_F(PathValidation, ChecksTheCertificates) {
  const std::string for_documents = std::string(kSigner) + "\nextendedKeyUsage=1.3.6.1.4.1.311.10.3.12";
  s_authority->Certify("documents", for_documents);
  s_authority->Certify("web", "keyUsage=digitalSignature\nextendedKeyUsage=serverAuth");
  s_authority->Certify("old", kSigner, TestAuthority::kEC, "issuer", "-sha1");
  s_authority->Certify("short", kSigner, "-newkey rsa:1024");
  s_authority->Certify("critical", std::string(kSigner) + "\n1.2.3.4=critical,ASN1:NULL");
  s_authority->Certify("end", kSigner, TestAuthority::kEC, "documents");
  // `codes` are those of the certificate itself. Missing revocation data does not show there, so
  // the cases need no evidence. serverAuth will do for a signature unless the check is strict, but
  // not for a time stamp; an unknown critical extension is refused even when it is not strict.
  const struct {
    const char* name;
    bool is_strict;
    PathOptions::Usage usage;
    const char* codes;
  } cases[] = {
      {"documents", true, PathOptions::signature, ""},      {"web", true, PathOptions::signature, "4001 "},
      {"web", false, PathOptions::signature, ""},           {"web", false, PathOptions::time_stamp, "4001 "},
      {"old", false, PathOptions::signature, ""},           {"old", true, PathOptions::signature, "1001 "},
      {"critical", false, PathOptions::signature, "4009 "},
  };
  for (const auto& [name, is_strict, usage, codes] : cases) {
    PathOptions options;
    options.is_strict = is_strict;
    options.usage = usage;
    EXPECT_EQ(Codes(Validate(name, {}, options).path.at(0).codes), codes) << name << is_strict;
  }
  PathOptions options;
  options.reference_time = std::time(nullptr);
  // "documents" is no authority, yet it has signed "end". The path is still returned, and the code
  // stands with the certificate that was issued, not with its issuer.
  const auto below_signer =
      ValidatePaths(Load("end"), {Load("documents"), Load("issuer")}, {Load("root")}, {}, options);
  EXPECT_EQ(Codes(below_signer.at(0).path[0].codes), "4003 ");
  // One that may certify signers only
  s_authority->Certify("last", std::string(kAuthority) + ",pathlen:0", TestAuthority::kEC, "root");
  s_authority->Certify("beyond", kAuthority, TestAuthority::kEC, "last");
  s_authority->Certify("below", kSigner, TestAuthority::kEC, "beyond");
  // The earlier time was taken before these three certificates were made, when they might not have
  // begun.
  options.reference_time = std::time(nullptr) + 9;
  // The path is below, beyond, last, root. The code falls on "beyond", an authority where "last"
  // may have none.
  const auto too_long = ValidatePaths(Load("below"), {Load("beyond"), Load("last")}, {Load("root")}, {}, options);
  EXPECT_EQ(Codes(too_long.at(0).path[1].codes), "4002 ");
  // Who trusts an authority needs no root, unless he is strict.
  EXPECT_EQ(Codes(ValidatePaths(Load("web"), {}, {Load("issuer")}, {}, options).at(0).path[1].codes), "");
  options.is_strict = true;
  EXPECT_EQ(Codes(ValidatePaths(Load("web"), {}, {Load("issuer")}, {}, options).at(0).path[1].codes),
            "3003 3004 5002 ");
  // A trusted certificate is a path by itself; a self-signed one that nobody trusts gives none.
  EXPECT_TRUE(ValidatePaths(Load("web"), {}, {Load("web")}, {}, {}).at(0).path.size() == 1);
  EXPECT_TRUE(ValidatePaths(Load("root"), {}, {}, {}, options).empty());
}

TEST_F(PathValidation, CertificatesThatIssueEachOtherComeToAnEnd) {
  // The issuer certifies both at first, which also makes their keys. Requests with the same names
  // and keys then let b certify a six times and a certify b six times, so each of a1 to a6 fits
  // below each of b1 to b6, and the reverse.
  s_authority->Certify("a", kAuthority);
  s_authority->Certify("b", kAuthority);
  s_authority->Run(R"(for name in a b; do openssl req -new -key $name.key -subj /CN=$name -out $name.csr; done
    echo basicConstraints=critical,CA:TRUE >extensions
    for i in 1 2 3 4 5 6; do
      openssl x509 -req -in a.csr -CA b.pem -CAkey b.key -set_serial 7$i -extfile extensions -out a$i.pem
      openssl x509 -req -in b.csr -CA a.pem -CAkey a.key -set_serial 8$i -extfile extensions -out b$i.pem
    done)");
  s_authority->Certify("victim", kSigner, TestAuthority::kEC, "a");
  std::vector<X509Certificate> others;
  for (const char* name : {"a", "b"})
    for (int i = 1; i <= 6; ++i) others.push_back(Load(name + std::to_string(i)));
  // Nothing among `others` leads to the root. Using no certificate twice would end the search, but
  // alone it leaves 6! * 6! = 518400 chains of full length. With a1 and b1 trusted there are many
  // paths, and the number returned has to stay bounded too.
  EXPECT_TRUE(ValidatePaths(Load("victim"), others, {Load("root")}, {}, {}).empty());
  EXPECT_LE(ValidatePaths(Load("victim"), others, {Load("a1"), Load("b1")}, {}, {}).size(), 100u);
}

}  // namespace qox::Crypto
