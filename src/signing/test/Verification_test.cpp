// Signatures are checked: by their bytes, their signers and what came later. OpenSSL plays the authorities.
#include "signing/verify/Verification.h"

#include "crypto/DecodeDER.h"
#include "io/net/test/LocalServer.h"
#include "sdf/save/CustomSignature.h"
#include "sdf/save/Save.h"
#include "signing/stamps/CMSBuilding.h"
#include "signing/stamps/Timestamping.h"
#include "signing/test/SignedDocument.h"
#include "signing/trust/SignedRanges.h"
#include "signing/verify/OfflineEvidence.h"
#include "signing/verify/SignerCertificates.h"

namespace qox::PDF {
namespace {

// Fixture with one local server for the whole suite, which plays the OCSP responder and the time
// stamp authority. Tests steer its answers through s_stamps and s_is_off. The certificates carry
// the server's address, so it has to run before they are made.
class Verification : public SignedDocument {
protected:
  // Knows everything about certificates, and stamps.
  static std::string Answer(const std::string& request) {
    // The body starts behind the empty line, and the 4 skips the two line ends that were searched
    // for.
    const std::string body = request.substr(request.find("\r\n\r\n") + 4), head = "HTTP/1.1 200 OK\r\n\r\n";
    if (s_is_off) return "HTTP/1.1 404 Off\r\n\r\n";
    if (request.starts_with("POST /stamp ")) return head + Authority().AnswerTimestamp(body, s_stamps);
    // The path tells who answers: the certificate "middle" names /root because the root issued it,
    // while the others name / and are answered for by the issuer.
    return head + Authority().AnswerOCSP(body, request.starts_with("POST /root ") ? "root" : "issuer");
  }
  static void SetUpTestSuite() {
    s_server = std::make_unique<LocalServer>(Answer);
    // The line end in front separates this extension from the one it is appended to. For "middle"
    // the word root is added to the address, which makes it /root.
    const std::string ocsp = "\nauthorityInfoAccess=OCSP;URI:" + s_server->Url("/");
    Authority().Certify("middle", "basicConstraints=critical,CA:TRUE" + ocsp + "root", TestAuthority::kEC, "root");
    // The copies put "middle" in the issuer's place before "online" and "stamp" are certified.
    // Their paths then have three certificates: their own, middle and root. With the order
    // changed, the path length expected below would not come out.
    Authority().Run("cp middle.pem issuer.pem; cp middle.key issuer.key; cat issuer.pem root.pem >chain.pem");
    Authority().Certify("online", "keyUsage=digitalSignature" + ocsp);
    Authority().Certify("stamp", TestAuthority::kStamping + ocsp);
  }
  static void TearDownTestSuite() { s_server.reset(); }
  void SetUp() override {
    SignedDocument::SetUp();
    // Tests switch the server off and don't switch it on again, so this must happen before each of
    // them.
    s_is_off = false;
  }

  static VerificationOptions Options(int32_t level) {
    VerificationOptions options(level);
    options.AddTrustedCertificate(Authority().Path("root.pem"), VerificationOptions::kForCertifications);
    options.revocation_timeout = 5000;
    return options;
  }
  VerificationResult Check(const std::string& file, int32_t level = 0) const {
    // The file is opened anew, so what is checked is what was written and not the state of a
    // document in memory.
    return Verify(Find(*Open(Path(file)), u"signature"), Options(level));
  }

  static inline std::unique_ptr<LocalServer> s_server;
  static inline std::string s_stamps;
  static inline bool s_is_off;
};

}  // namespace

TEST_F(Verification, SignersAreTrustedAndStayIt) {
  const DocRef doc = Open(Path("a.pdf"));
  Sign(*doc, u"signature", "b.pdf", "online", SignatureKind::certification, 0);
  VerificationResult result = Check("b.pdf");
  EXPECT_TRUE(result.GetVerificationStatus()) << result.trust_result->GetResultString();
  EXPECT_EQ(result.permissions, PermissionsStatus::not_modified);
  EXPECT_EQ(result.digest_algorithm, Crypto::DigestAlgorithm::e_sha256);
  EXPECT_EQ(result.trust_result->time_kind, TrustVerificationResult::e_signing_time);
  EXPECT_EQ(result.trust_result->GetCertPath().size(), 3u);
  EXPECT_EQ(GetSignerCertFromCMS(Find(*doc, u"signature")), result.trust_result->GetCertPath()[0]);
  EXPECT_EQ(GetCertPathsFromCMS(Find(*doc, u"signature")).size(), 3u);
  // These options lack the test's root, so the same signature that was trusted above isn't now.
  EXPECT_EQ(VerifySignedDigitalSignatures(*doc, VerificationOptions(0)), SignaturesSummary::untrusted);

  // With the evidence in the file, nobody need be asked.
  const DigitalSignatureField field = Find(*doc, u"signature");
  // The second round must not store the evidence again. Two OCSP responses are expected after
  // both: one for the signer and one for "middle".
  for (int i = 0; i < 2; ++i) EXPECT_TRUE(EnableLTVOfflineVerification(field, Verify(field, Options(0))));
  EXPECT_EQ(doc->GetRoot()->FindObj("DSS")->FindObj("OCSPs")->Size(), 2u);
  // An incremental save appends the evidence and leaves the signed bytes as they are. That is why
  // the permissions below say allowed_changes and no longer not_modified.
  SDF::SaveToPath(*doc, Path("c.pdf"), SDF::e_incremental, "");
  // From here on the server knows nothing about revocation. b.pdf has no evidence of its own and
  // fails, while c.pdf brings it along in its DSS.
  s_is_off = true;
  EXPECT_EQ(Check("b.pdf").trust, TrustStatus::not_established);
  result = Check("c.pdf");
  EXPECT_TRUE(result.GetVerificationStatus()) << result.trust_result->GetResultString();
  EXPECT_EQ(result.permissions, PermissionsStatus::allowed_changes);
  EXPECT_EQ(VerifySignedDigitalSignatures(*Open(Path("c.pdf")), Options(0)), SignaturesSummary::verified);
}

TEST_F(Verification, EveryByteCounts) {
  Sign(*Open(Path("a.pdf")), u"signature", "b.pdf", "ec", SignatureKind::approval, SDF::e_legacy_syntax);
  const std::string file = Contents("b.pdf");
  // "/Contents" has 9 characters, so `hole` is the place of the opening bracket, and `end` is just
  // behind the closing one. The digits 30 begin the DER sequence of a signature.
  const size_t ranges = file.find('[', file.find("/ByteRange")), hole = file.find("/Contents<30") + 9,
               end = file.find('>', hole) + 1;
  ASSERT_LT(end, file.size());
  const auto with_ranges = [&](size_t a, size_t b, size_t size) {
    std::string text = "[0 " + std::to_string(a) + " " + std::to_string(b) + " " + std::to_string(size) + "]";
    std::string changed = file;
    // Nothing behind the array may move, or `hole` and `end` would no longer fit. A shorter text
    // is filled up: "[0 840 960 77]" has 14 characters, so in place of an array of 16 it gets two
    // spaces. A longer one runs over the spaces that follow.
    text.resize(std::max(text.size(), file.find(']', ranges) + 1 - ranges), ' ');  // spaces follow
    return changed.replace(ranges, text.size(), text);
  };
  const auto with = [&](size_t place, const std::string& text) {
    return std::string(file).replace(place, text.size(), text);
  };
  // Damage to the ranges or to the signature itself is found before any digest is made, hence
  // no_status there. The larger hole leaves the name /Contents unsigned, the uncovered end skips
  // two bytes behind the bracket, and the last range goes past the end of the file by `end` bytes.
  // FFFF overwrites the start of the DER, so the ranges still fit but no signature can be read. A
  // changed byte in the text only makes the digest incorrect, and a byte added at the end changes
  // nothing that was signed.
  const struct {
    const char* name;
    std::string file;
    DocumentStatus document;
    DigestStatus digest;
  } cases[] = {
      {"untouched", file, DocumentStatus::no_error, DigestStatus::correct},
      {"more behind it", file + "\n", DocumentStatus::no_error, DigestStatus::correct},
      {"another byte", with(file.find("qqqq") + 9, "Q"), DocumentStatus::no_error, DigestStatus::incorrect},
      {"a larger hole", with_ranges(hole - 9, end, file.size() - end), DocumentStatus::corrupt_byte_ranges,
       DigestStatus::no_status},
      {"an end that isn't covered", with_ranges(hole, end + 2, file.size() - end - 2),
       DocumentStatus::corrupt_byte_ranges, DigestStatus::no_status},
      {"more than there is", with_ranges(hole, end, file.size()), DocumentStatus::corrupt_byte_ranges,
       DigestStatus::no_status},
      {"no signature", with(hole + 1, "FFFF"), DocumentStatus::corrupt_contents, DigestStatus::no_status},
  };
  for (const auto& each : cases) {
    // The stream is a temporary and closes at the end of this statement, so the file is complete
    // when Check opens it.
    std::ofstream(m_folder / "c.pdf", std::ios::binary) << each.file;
    const VerificationResult result = Check("c.pdf");
    EXPECT_EQ(result.document, each.document) << each.name;
    EXPECT_EQ(result.digest, each.digest) << each.name;
  }
}

TEST_F(Verification, ContactsOfViewersAreTrustedAsTheyWere) {
  const DocRef fdf = Open(Path("a.pdf"));
  Obj& contact = *fdf->GetRoot()->PutDict("FDF")->PutDict("PPK")->PutArray("Import")->PushBackDict();
  Obj& certificates = *contact.PutArray("Certs");
  for (const char* const name : {"root", "issuer"}) {
    const Bytes der = Crypto::X509Certificate::CreateFromFile(Authority().Path(std::string(name) + ".pem")).GetData();
    certificates.PushBackString(StringRef(der.data(), der.size()));
  }
  // This entry must be passed over without an error: the count below grows by 2, not by 3.
  certificates.PushBackString("no certificate");
  VerificationOptions options(1);
  const size_t built_in = options.GetTrustedCertificateCount();
  options.LoadTrustList(*fdf);
  EXPECT_EQ(options.GetTrustedCertificateCount(), built_in + 2);
  // Without /Trust the certificates are known, but none of them is trusted for signatures.
  EXPECT_EQ(options.GetCertificates(VerificationOptions::kForSignatures).size(), built_in);

  Obj& flags = *contact.PutArray("Trust");
  // /Trust runs parallel to /Certs, entry by entry. One flag for three certificates is an error;
  // with three flags the list loads, and only the first certificate, the root, is trusted for
  // signatures.
  flags.PushBackNumber(VerificationOptions::kForSignatures);
  EXPECT_THROW(options.LoadTrustList(*fdf), Common::Exception);
  flags.PushBackNumber(0);
  flags.PushBackNumber(0);
  options.LoadTrustList(*fdf);
  // The same certificates were loaded before, so they must take on their new flags without being
  // counted twice.
  EXPECT_EQ(options.GetTrustedCertificateCount(), built_in + 2);
  EXPECT_EQ(options.GetCertificates(VerificationOptions::kForSignatures).size(), built_in + 1);
}

TEST_F(Verification, TimeStampsKeepSignaturesAlive) {
  TimestampingConfiguration authority;
  authority.url = UString(s_server->Url("/stamp"));
  s_stamps = "clock_precision_digits = 3\n";
  EXPECT_EQ(TestConfiguration(authority, Options(1)).message, UString(u"Success."));
  // The server answers as before; only the root is missing from these options, so the token can be
  // read but its authority isn't trusted.
  EXPECT_EQ(TestConfiguration(authority, VerificationOptions(1)).message,
            UString(u"Timestamp token verification failed."));

  // In a signature that somebody else has made
  const DocRef doc = Open(Path("a.pdf"));
  DigitalSignatureField field = AddSignatureField(*doc, u"signature");
  CreateSigDictForCustomSigning(field, SignatureKind::approval, u"Adobe.PPKLite",
                                DigitalSignatureField::e_ETSI_CAdES_detached, 20000);
  // The digest needs a file with its ranges in place, so the document is saved with room for the
  // signature before anything is signed.
  SDF::SaveToPath(*doc, Path("b.pdf"), SDF::e_incremental, "");
  using Crypto::ObjectIdentifier;
  const auto signer = Crypto::X509Certificate::CreateFromFile(Authority().Path("online.pem"));
  // The key signs these attributes and not the document. They hold the document's digest and name
  // the signer's certificate, which ties both to the signature.
  const Bytes attributes =
      GenerateCMSSignedAttributes(DigestSignedBytes(field, Crypto::DigestAlgorithm::e_sha256),
                                  GenerateESSSigningCertPAdESAttribute(signer, Crypto::DigestAlgorithm::e_sha256));
  Authority().Write("attributes", attributes);
  Authority().Run("openssl dgst -sha256 -sign online.key -out value attributes");
  const Crypto::AlgorithmIdentifier sha256(ObjectIdentifier::CreateFromPredefined(ObjectIdentifier::e_SHA256)),
      ecdsa(ObjectIdentifier({1, 2, 840, 10045, 4, 3, 2}), {});
  const Bytes value = Authority().Bytes("value");
  const std::vector<Crypto::X509Certificate> chain = {
      Crypto::X509Certificate::CreateFromFile(Authority().Path("issuer.pem"))};
  // The signature goes into the room that was left, outside the ranges, so the digest taken before
  // still fits.
  SDF::SaveCustomSignatureToPath(*doc, GenerateCMSSignature({signer, chain, sha256, ecdsa, value, attributes, {}}),
                                 field.GetSDFObj(), Path("c.pdf"));
  ExpectValid("c.pdf", 1);
  // The stamp covers the value of the signature and is added as an unsigned attribute. The
  // signer's key isn't needed again, and pdfsig must still find the signature valid.
  const TimestampingResult stamped = GenerateContentsWithEmbeddedTimestamp(field, authority, Options(0));
  ASSERT_TRUE(stamped.GetStatus()) << stamped.message;
  SDF::SaveCustomSignatureToPath(*doc, stamped.GetData(), field.GetSDFObj(), Path("d.pdf"));
  ExpectValid("d.pdf", 1);
  const VerificationResult result = Check("d.pdf");
  EXPECT_TRUE(result.GetVerificationStatus()) << result.trust_result->GetResultString();
  EXPECT_EQ(result.trust_result->time_kind, TrustVerificationResult::e_timestamp_time);
  // An authority that can't be checked still knows the time as well as a signer.
  EXPECT_EQ(Verify(Find(*Open(Path("d.pdf")), u"signature"), VerificationOptions(0)).trust_result->time_kind,
            TrustVerificationResult::e_signing_time);
  // Strict options don't take the signer's clock or an unchecked stamp, so only the current time
  // is left.
  EXPECT_EQ(Verify(Find(*Open(Path("d.pdf")), u"signature"), VerificationOptions(1)).trust_result->time_kind,
            TrustVerificationResult::e_current_time);

  // Without a stamp that can be checked, the signer's clock counts, wherever it stood.
  const DocRef dated = Open(Path("d.pdf"));
  // 12:00 at +02'00' is 10:00 UTC, so 7200 seconds are subtracted. The date is preferred to the
  // time of the stamp, which can't be checked with these options.
  Find(*dated, u"signature").GetSigDict().PutString(N::M, "D:20250601120000+02'00'");
  EXPECT_EQ(Verify(Find(*dated, u"signature"), VerificationOptions(0)).trust_result->time, 1748772000);

  // And for the whole document
  SignOnNextSave(AddSignatureField(*doc, u"time"), SignatureKind::time_stamp,
                 std::make_unique<DocTimeStampSignatureHandler>(authority, Options(0)));
  // The stamp is a signature of its own over the file so far, and the incremental save keeps the
  // first signature intact. The summary is verified only if both hold.
  SDF::SaveToPath(*doc, Path("e.pdf"), SDF::e_incremental, "");
  EXPECT_EQ(VerifySignedDigitalSignatures(*Open(Path("e.pdf")), Options(0)), SignaturesSummary::verified);
  s_is_off = true;
  EXPECT_EQ(TestConfiguration(authority, Options(0)).message, UString(u"Network failure (status code 404)."));
}

}  // namespace qox::PDF
