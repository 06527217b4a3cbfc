/*
 * Signs digests with our code and has the openssl command verify them; the other way round, it
 * feeds our readers with signatures, revocation lists, key files and timestamps that the command
 * has made. The fixture keeps one authority for all tests, and Run, Read and Write pass data
 * through files in its folder. Names such as "sig", "cms" and "digest" are used again and again,
 * so a result has to be read before the next one is made. Expected failures are compared as text:
 * ErrorOf turns an exception into its message.
 */
#include <gtest/gtest.h>
#include <openssl/provider.h>

#include "base/core/Exception.h"
#include "crypto/DecodeDER.h"
#include "crypto/ESSCertIds.h"
#include "crypto/EVPMessageDigestAlgorithmWrapper.h"
#include "crypto/KeyFile.h"
#include "crypto/LibraryContext.h"
#include "crypto/SignDigest.h"
#include "crypto/TimestampUtils.h"
#include "crypto/certs/CMSCertificates.h"
#include "crypto/test/TestAuthority.h"
#include "io/net/test/LocalServer.h"

namespace qox::Common {
namespace {

using namespace Crypto::DigestAlgorithm;
using Bytes = std::vector<unsigned char>;

// An authority with two signers, one with an RSA and one with an EC key, and the OpenSSL command to check against.
class Signing : public testing::Test {
protected:
  static void SetUpTestSuite() {
    Crypto::CreateLibraryContext();
    // A provider loaded explicitly keeps OpenSSL from loading its default one into this context by
    // itself, and "null" offers no algorithms.
    s_host = OSSL_PROVIDER_load(nullptr, "null");  // what strays into the host program's context fails there
    s_folder = std::make_unique<TestAuthority>();
    s_folder->File("data", "what is signed");
    s_folder->Certify("rsa", "keyUsage=digitalSignature", TestAuthority::kRSA);
    s_folder->Certify("ec");
    s_folder->Certify("stamp", TestAuthority::kStamping);
    // The rsa.p12 that Certify has made is replaced by one with the old encryption, so that Load
    // meets both kinds; open.p12 is not encrypted at all.
    Run("openssl pkcs12 -export -in rsa.pem -inkey rsa.key -certfile chain.pem -passout pass:größe -out rsa.p12 "
        "-legacy; openssl pkcs12 -export -in ec.pem -inkey ec.key -passout pass: -out open.p12 -keypbe NONE "
        "-certpbe NONE");
  }
  static void TearDownTestSuite() {
    s_folder.reset();
    OSSL_PROVIDER_unload(s_host);
    Crypto::FreeLibraryContext();
  }

  static std::string Run(const std::string& command) { return s_folder->Run(command); }
  static KeyMaterial Load(const std::string& name) {
    return ParsePKCS12(s_folder->Path(name + ".p12"), TestAuthority::kPassword);
  }
  static Bytes Read(const std::string& name) { return s_folder->Bytes(name); }
  static void Write(const std::string& name, const Bytes& bytes) { s_folder->Write(name, bytes); }
  // Hashes the same 14 octets as "data" holds, in pieces of 8 and 6, so that openssl can check the
  // results against that file.
  static Bytes Digest(Type type) {
    EVPMessageDigestAlgorithmWrapper digest(type);
    digest.InitDigest();
    digest.UpdateDigest("what is ", 8);
    digest.UpdateDigest("signed", 6);
    return digest.FinalizeAndGetDigest();
  }
  // The names in the certificates of a signature.
  static std::string Names(const std::string& name, bool require_ess) {
    const Crypto::CMSPtr cms = Crypto::DecodeCMS(Read(name));
    std::string names;
    for (const auto& certificate :
         Crypto::GetCertificatesSignerFirst(cms.get(), Crypto::GetOnlySigner(cms.get()), require_ess))
      names += certificate.GetSubjectField().GetAllAttributesAndValues().at(0).value.ConvertToUtf8() + " ";
    return names;
  }

  static std::unique_ptr<TestAuthority> s_folder;
  static OSSL_PROVIDER* s_host;
};
OSSL_PROVIDER* Signing::s_host;
std::unique_ptr<TestAuthority> Signing::s_folder;

// An empty text means that nothing was thrown. Exceptions of other types pass through and fail the
// test.
std::string ErrorOf(const std::function<void()>& action) {
  try {
    action();
    return "";
  } catch (const Exception& e) {
    return e.GetMessage();
  }
}

}  // namespace

TEST_F(Signing, OpenSslVerifiesOurSignatures) {
  // Digests what is signed with OpenSSL: not every digest can be had from us.
  const auto digest = [](const std::string& option) {
    Run("openssl dgst -binary " + option + " -out digest data");
    return Read("digest");
  };
  // Just the root is given, so the issuer's certificate has to come out of the signature itself.
  // Without `-purpose any` openssl would check the signer for use in e-mail.
  const std::string verify = "openssl cms -verify -binary -inform DER -in sig -CAfile root.pem -purpose any -content ";
  s_folder->File("changed", "what is sIgned");
  for (const char* name : {"rsa", "ec"}) {
    const KeyMaterial signer = Load(name);
    for (const auto& [type, option] :
         {std::pair{e_sha1, "-sha1"}, {e_sha256, "-sha256"}, {e_sha512, "-sha512"}, {e_ripemd160, "-ripemd160"}}) {
      if (type == e_ripemd160 && name == std::string("ec")) continue;  // such signatures have no identifier
      SCOPED_TRACE(std::string(name) + option);
      const auto sign = [&](bool name_certificate) {
        Write("sig", GenerateCMSImpl(digest(option), signer.key.get(), signer.certificate.get(),
                                     signer.ca_certificates.get(), name_certificate, type));
      };
      // The signature does not name its certificate now: it verifies, but not under the stricter
      // -cades. The second round names it and passes there.
      sign(false);
      EXPECT_NE(Run(verify + "data").find("Verification successful"), std::string::npos);
      EXPECT_EQ(Run(verify + "changed").find("successful"), std::string::npos);
      EXPECT_EQ(Run(verify + "data -cades").find("successful"), std::string::npos);
      sign(true);
      EXPECT_NE(Run(verify + "data -cades").find("Verification successful"), std::string::npos);
      EXPECT_EQ(Names("sig", true), name + std::string(" issuer root "));

      Write("value", SignDigestImpl(digest(option), type, signer.key.get()));
      EXPECT_EQ(Run(std::string("openssl x509 -in ") + name + ".pem -noout -pubkey >key; openssl dgst " + option +
                    " -verify key -signature value data"),
                "Verified OK\n");
    }
  }
  // The temporaries live until the call is over, so the raw pointers hold. Key and certificate are
  // each good, but belong to different signers.
  EXPECT_EQ(ErrorOf([] {
              GenerateCMSImpl(Digest(e_sha256), Load("rsa").key.get(), Load("ec").certificate.get(), nullptr, false,
                              e_sha256);
            }),
            "Private key does not match certificate.");
}

TEST_F(Signing, FindsTheCertificateOfTheSigner) {
  const auto certificates = [](const std::string& options, bool require_ess) {
    // openssl prints nothing when it has signed, so a bad option shows here and not as a wrong
    // name later.
    const std::string output = Run("openssl cms -sign -binary -in data -outform DER -out cms " + options);
    EXPECT_EQ(output, "");
    return Names("cms", require_ess);
  };
  const std::string rsa = "-signer rsa.pem -inkey rsa.key ", ec = "-signer ec.pem -inkey ec.key ";
  // Certificates of others come along, so the signer's has to be found by what identifies it and
  // not because it is the only one.
  Run("cat root.pem ec.pem >others.pem");
  EXPECT_EQ(certificates(rsa + "-certfile others.pem -cades", true).substr(0, 4), "rsa ");
  // With SHA-1 openssl writes the first version of the signing certificate attribute, otherwise
  // the second.
  EXPECT_EQ(certificates(ec + "-certfile root.pem -cades -md sha1", true).substr(0, 3), "ec ");
  EXPECT_EQ(certificates(rsa, false), "rsa ");
  // Without -cades that attribute is absent. If it is required, the result is empty; there is no
  // exception.
  EXPECT_EQ(certificates(rsa, true), "");
  EXPECT_EQ(ErrorOf([&] { certificates(rsa + ec, false); }), "Only one signerInfo allowed");
  const char no_certificate[] = "Cert retrieval failed: unable to find signer certificate in CMS certificates";
  EXPECT_EQ(ErrorOf([&] { certificates(rsa + "-nocerts", false); }), no_certificate);
  EXPECT_EQ(certificates(rsa + "-keyid", false), "rsa ");
}

TEST_F(Signing, ReadsTheRevocationListsOfSignatures) {
  s_folder->MakeCRL();
  // MakeCRL leaves the list as PEM in crl.pem. The container made from it holds a certificate and
  // a list but no signer, and GetCRLs must manage without one.
  Run("openssl crl2pkcs7 -in crl.pem -certfile root.pem -outform DER -out cms");
  const auto crls = Crypto::GetCRLs(Crypto::DecodeCMS(Read("cms")).get());
  ASSERT_EQ(crls.size(), 1u);
  EXPECT_EQ(Crypto::X501DistinguishedName(X509_CRL_get_issuer(crls[0].get())).GetAllAttributesAndValues()[0].value,
            UString(u"issuer"));
}

TEST_F(Signing, CertificateIdentifiersNameOneCertificate) {
  const KeyMaterial rsa = Load("rsa"), ec = Load("ec");
  // The digests come from our own context, since the default one has been given the null provider.
  const Crypto::DigestPtr sha384(EVP_MD_fetch(Crypto::GetLibraryContext(), "SHA384", nullptr));
  const Crypto::DigestPtr sha256(EVP_MD_fetch(Crypto::GetLibraryContext(), "SHA256", nullptr));
  const auto find = [&](const EVP_MD* digest, const X509* certificate) {
    // Both key files carry the same chain, so the attribute names the rsa certificate at 0 and the
    // chain from 1 on, whichever file the chain is taken from.
    const Crypto::Owner<ESS_SIGNING_CERT_V2, ESS_SIGNING_CERT_V2_free> attribute(
        OSSL_ESS_signing_cert_v2_new_init(digest, rsa.certificate.get(), ec.ca_certificates.get(), 1));
    const auto decoded = DecodeESSSigningCertificate(Crypto::EncodeDER<i2d_ESS_SIGNING_CERT_V2>(attribute.get()));
    return FindCertInESSCertIDsV2(decoded->cert_ids, certificate);
  };
  // SHA-256 is the default of this attribute and is left out of the encoding, while SHA-384 is
  // named in it; both forms have to be understood.
  for (const EVP_MD* digest : {sha256.get(), sha384.get()}) {
    EXPECT_EQ(find(digest, rsa.certificate.get()), 0);
    EXPECT_EQ(find(digest, sk_X509_value(rsa.ca_certificates.get(), 0)), 1);
    EXPECT_EQ(find(digest, ec.certificate.get()), -1);
  }
  // This is sound DER, a sequence with the integer 1, but no such attribute: the answer is null,
  // not an exception.
  EXPECT_EQ(DecodeESSSigningCertificate(Bytes{0x30, 0x03, 0x02, 0x01, 0x01}), nullptr);
}

TEST_F(Signing, KeyFilesThatCannotBeReadSayWhy) {
  // Errors that earlier tests have left would spoil the look into the queue at the end.
  ERR_clear_error();
  const char wrong[] = "Failed to parse private key file! This may be because the provided password was incorrect.";
  EXPECT_EQ(ErrorOf([&] { ParsePKCS12(s_folder->Path("rsa.p12"), UString(StringRef("other"))); }), wrong);
  // A buffer that is no key file at all still gets the hint about the password; the same content
  // read from a file, in the next line, does not.
  EXPECT_EQ(ErrorOf([&] { ParsePKCS12(Read("data"), UString()); }), wrong);
  EXPECT_EQ(ErrorOf([&] { ParsePKCS12(s_folder->Path("data"), UString()); }), "Failed to parse private key file!");
  EXPECT_EQ(ErrorOf([&] { ParsePKCS12(s_folder->Path("none"), UString()); }),
            "Failed to open private key file! This may be because the provided password was incorrect.");
  EXPECT_EQ(ErrorOf([&] { ParsePKCS12(Bytes(), UString()); }), "PKCS 12 buffer is empty.");
  EXPECT_TRUE(ParsePKCS12(Read("open.p12"), UString()).certificate);
  EXPECT_EQ(ERR_peek_error(), 0u);  // the host reads this queue
}

TEST_F(Signing, AuthoritiesStampOurDigests) {
  bool repeat = false;
  std::string answer;
  LocalServer server([&](const std::string& request) -> std::string {
    if (request.starts_with("POST /none ")) return "HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n";
    if (request.starts_with("POST /empty ")) return "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n";
    if (!repeat) {
      answer = "HTTP/1.1 201 Created\r\n\r\n" + s_folder->AnswerTimestamp(request.substr(request.find("\r\n\r\n") + 4));
    }
    return answer;
  });
  const auto stamp = [&](const char* path, Type type, bool use_nonce = true) {
    return RequestTimestamp({server.Url(path), "", ""}, Digest(type), type, use_nonce);
  };
  Write("token", stamp("/", e_sha384).der);
  EXPECT_NE(Run("openssl ts -verify -data data -in token -token_in -CAfile root.pem").find("Verification: OK"),
            std::string::npos);
  const std::string query = Run("openssl ts -query -in ts.query -text");
  EXPECT_NE(query.find("Hash Algorithm: sha384"), std::string::npos) << query;
  EXPECT_NE(query.find("Certificate required: yes"), std::string::npos);

  repeat = true;
  // Path and digest are the same as in the first request, so the nonce alone tells the old answer
  // from a new one.
  EXPECT_EQ(ErrorOf([&] { stamp("/", e_sha384); }), "Nonce value retrieved from timestamp token is wrong.");
  repeat = false;
  EXPECT_FALSE(stamp("/", e_sha256, false).nonce);
  EXPECT_EQ(ErrorOf([&] { stamp("/none", e_sha256); }), "Network failure (status code 404).");
  EXPECT_EQ(ErrorOf([&] { stamp("/empty", e_sha256); }), "Empty timestamp response.");
  // The authority's configuration lists sha256 and sha384. For another digest it sends a
  // well-formed refusal, and its details have to reach the message.
  EXPECT_EQ(ErrorOf([&] { stamp("/", e_sha512); }),
            "Bad timestamp response status; status code: rejection, status text: Message digest algorithm is not "
            "supported., failure codes: badAlg");
}

}  // namespace qox::Common
