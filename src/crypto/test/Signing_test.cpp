#include <botan/pkix_types.h>
#include <gtest/gtest.h>
#include <openssl/provider.h>

#include <fstream>

#include "base/core/Exception.h"
#include "crypto/BotanOpenSSLUtils.h"
#include "crypto/ESSCertIds.h"
#include "crypto/EVPMessageDigestAlgorithmWrapper.h"
#include "crypto/KeyFile.h"
#include "crypto/LibraryContext.h"
#include "crypto/SignDigest.h"
#include "crypto/TimestampUtils.h"
#include "io/net/test/LocalServer.h"
#include "io/streams/test/TempFolder.h"

namespace qox::Common {
namespace {

using namespace Crypto::DigestAlgorithm;
using Bytes = std::vector<unsigned char>;

// An authority with two signers, one with an RSA and one with an EC key, and the OpenSSL command to check against.
class Signing : public testing::Test {
protected:
  static void SetUpTestSuite() {
    Crypto::CreateLibraryContext();
    s_host = OSSL_PROVIDER_load(nullptr, "null");  // what strays into the host program's context fails there
    s_folder = std::make_unique<Filters::TempFolder>();
    s_folder->File("data", "what is signed");
    const std::string output = Run(R"(
      set -e
      openssl req -x509 -newkey rsa:2048 -nodes -subj /CN=Authority -keyout ca.key -out ca.pem
      sign() {  # name, what it may do, options of the key
        name=$1 use=$2; shift 2
        openssl req -new "$@" -nodes -subj /CN=$name -keyout $name.key -out request
        echo "$use" >extensions
        openssl x509 -req -in request -CA ca.pem -CAkey ca.key -CAcreateserial -extfile extensions -out $name.pem
      }
      sign rsa keyUsage=digitalSignature -newkey rsa:2048
      sign ec keyUsage=digitalSignature -newkey ec -pkeyopt ec_paramgen_curve:P-256
      sign stamp extendedKeyUsage=critical,timeStamping -newkey rsa:2048
      openssl pkcs12 -export -in rsa.pem -inkey rsa.key -certfile ca.pem -passout pass:größe -out rsa.p12 -legacy
      openssl pkcs12 -export -in ec.pem -inkey ec.key -certfile ca.pem -passout pass:größe -out ec.p12
      openssl pkcs12 -export -in ec.pem -inkey ec.key -passout pass: -out open.p12 -keypbe NONE -certpbe NONE
      echo done)");
    ASSERT_TRUE(output.ends_with("done\n")) << output;
  }
  static void TearDownTestSuite() {
    s_folder.reset();
    OSSL_PROVIDER_unload(s_host);
    Crypto::FreeLibraryContext();
  }

  static std::string Run(const std::string& command) { return s_folder->Run(command); }
  static KeyMaterial Load(const std::string& name) {
    return ParsePKCS12(s_folder->Path(name + ".p12"), UString(StringRef("größe")));
  }
  static Bytes Read(const std::string& name) {
    const std::string contents = s_folder->Contents(name);
    return {contents.begin(), contents.end()};
  }
  static void Write(const std::string& name, const Bytes& bytes) {
    s_folder->File(name, std::string(bytes.begin(), bytes.end()));
  }
  static Bytes Digest(Type type) {
    EVPMessageDigestAlgorithmWrapper digest(type);
    digest.InitDigest();
    digest.UpdateDigest("what is ", 8);
    digest.UpdateDigest("signed", 6);
    return digest.FinalizeAndGetDigest();
  }
  static std::unique_ptr<CMS_ContentInfo, Crypto::Freer<CMS_ContentInfo_free>> ReadCMS(const std::string& name) {
    const Bytes der = Read(name);
    const unsigned char* from = der.data();
    CMS_ContentInfo* cms = CMS_ContentInfo_new_ex(Crypto::GetLibraryContext(), nullptr);
    d2i_CMS_ContentInfo(&cms, &from, static_cast<long>(der.size()));
    return std::unique_ptr<CMS_ContentInfo, Crypto::Freer<CMS_ContentInfo_free>>(cms);
  }

  static std::unique_ptr<Filters::TempFolder> s_folder;
  static OSSL_PROVIDER* s_host;
};
OSSL_PROVIDER* Signing::s_host;
std::unique_ptr<Filters::TempFolder> Signing::s_folder;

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
  const std::string verify = "openssl cms -verify -binary -inform DER -in sig -CAfile ca.pem -purpose any -content ";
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
      sign(false);
      EXPECT_NE(Run(verify + "data").find("Verification successful"), std::string::npos);
      EXPECT_EQ(Run(verify + "changed").find("successful"), std::string::npos);
      EXPECT_EQ(Run(verify + "data -cades").find("successful"), std::string::npos);
      sign(true);
      EXPECT_NE(Run(verify + "data -cades").find("Verification successful"), std::string::npos);
      EXPECT_EQ(GetCertsFromCMSintoBotanUsingOpenSSLAndFindSignerAndMoveToFront(ReadCMS("sig").get(), true, false)
                    .at(0)
                    ->subject_info("CN")
                    .at(0),
                name);

      Write("value", SignDigestImpl(digest(option), type, signer.key.get()));
      EXPECT_EQ(Run(std::string("openssl x509 -in ") + name + ".pem -noout -pubkey >key; openssl dgst " + option +
                    " -verify key -signature value data"),
                "Verified OK\n");
    }
  }
  EXPECT_EQ(ErrorOf([] {
              GenerateCMSImpl(Digest(e_sha256), Load("rsa").key.get(), Load("ec").certificate.get(), nullptr, false,
                              e_sha256);
            }),
            "Private key does not match certificate.");
}

TEST_F(Signing, FindsTheCertificateOfTheSigner) {
  const auto certificates = [](const std::string& options, bool require_ess) {
    const std::string output = Run("openssl cms -sign -binary -in data -outform DER -out cms " + options);
    EXPECT_EQ(output, "");
    std::string names;
    for (const auto& certificate :
         GetCertsFromCMSintoBotanUsingOpenSSLAndFindSignerAndMoveToFront(ReadCMS("cms").get(), require_ess, false))
      names += certificate->subject_info("CN").at(0) + " ";
    return names;
  };
  const std::string rsa = "-signer rsa.pem -inkey rsa.key ", ec = "-signer ec.pem -inkey ec.key ";
  Run("cat ca.pem ec.pem >others.pem");
  EXPECT_EQ(certificates(rsa + "-certfile others.pem -cades", true).substr(0, 4), "rsa ");
  EXPECT_EQ(certificates(ec + "-certfile ca.pem -cades -md sha1", true).substr(0, 3), "ec ");
  EXPECT_EQ(certificates(rsa, false), "rsa ");
  EXPECT_EQ(certificates(rsa, true), "");
  EXPECT_EQ(ErrorOf([&] { certificates(rsa + ec, false); }), "Only one signerInfo allowed");
  const char no_certificate[] = "Cert retrieval failed: unable to find signer certificate in CMS certificates";
  EXPECT_EQ(ErrorOf([&] { certificates(rsa + "-nocerts", false); }), no_certificate);
  EXPECT_EQ(ErrorOf([&] { certificates(rsa + "-keyid", false); }), no_certificate);
}

TEST_F(Signing, ReadsTheRevocationListsOfSignatures) {
  s_folder->File("crl.cnf", "[ca]\ndefault_ca = list\n[list]\ndatabase = index\ndefault_md = sha256\n");
  Run("touch index; openssl ca -gencrl -config crl.cnf -keyfile ca.key -cert ca.pem -crldays 2 -out crl");
  Run("openssl crl2pkcs7 -in crl -certfile ca.pem -outform DER -out cms");
  const auto lists = GetCRLsFromCMSIntoBotan(ReadCMS("cms").get());
  ASSERT_EQ(lists.size(), 1u);
  EXPECT_EQ(lists[0]->issuer_dn().get_first_attribute("CN"), "Authority");
}

TEST_F(Signing, CertificateIdentifiersNameOneCertificate) {
  const KeyMaterial rsa = Load("rsa"), ec = Load("ec");
  const Crypto::DigestPtr sha384(EVP_MD_fetch(Crypto::GetLibraryContext(), "SHA384", nullptr));
  const Crypto::DigestPtr sha256(EVP_MD_fetch(Crypto::GetLibraryContext(), "SHA256", nullptr));
  const auto find = [&](const EVP_MD* digest, const X509* certificate) {
    const Crypto::Owner<ESS_SIGNING_CERT_V2, ESS_SIGNING_CERT_V2_free> attribute(
        OSSL_ESS_signing_cert_v2_new_init(digest, rsa.certificate.get(), ec.ca_certificates.get(), 1));
    const auto decoded = DecodeESSSigningCertificate(Crypto::EncodeDER<i2d_ESS_SIGNING_CERT_V2>(attribute.get()));
    return FindCertInESSCertIDsV2(decoded->cert_ids, certificate);
  };
  for (const EVP_MD* digest : {sha256.get(), sha384.get()}) {
    EXPECT_EQ(find(digest, rsa.certificate.get()), 0);
    EXPECT_EQ(find(digest, sk_X509_value(rsa.ca_certificates.get(), 0)), 1);
    EXPECT_EQ(find(digest, ec.certificate.get()), -1);
  }
  EXPECT_EQ(DecodeESSSigningCertificate(Bytes{0x30, 0x03, 0x02, 0x01, 0x01}), nullptr);
}

TEST_F(Signing, KeyFilesThatCannotBeReadSayWhy) {
  ERR_clear_error();
  const char wrong[] = "Failed to parse private key file! This may be because the provided password was incorrect.";
  EXPECT_EQ(ErrorOf([&] { ParsePKCS12(s_folder->Path("rsa.p12"), UString(StringRef("other"))); }), wrong);
  EXPECT_EQ(ErrorOf([&] { ParsePKCS12(Read("data"), UString()); }), wrong);
  EXPECT_EQ(ErrorOf([&] { ParsePKCS12(s_folder->Path("data"), UString()); }), "Failed to parse private key file!");
  EXPECT_EQ(ErrorOf([&] { ParsePKCS12(s_folder->Path("none"), UString()); }),
            "Failed to open private key file! This may be because the provided password was incorrect.");
  EXPECT_EQ(ErrorOf([&] { ParsePKCS12(Bytes(), UString()); }), "PKCS 12 buffer is empty.");
  EXPECT_TRUE(ParsePKCS12(Read("open.p12"), UString()).certificate);
  EXPECT_EQ(ERR_peek_error(), 0u);  // the host reads this queue
}

TEST_F(Signing, AuthoritiesStampOurDigests) {
  s_folder->File("ts.cnf", R"(
[tsa]
default_tsa = authority
[authority]
serial = serial
signer_cert = stamp.pem
signer_key = stamp.key
certs = ca.pem
signer_digest = sha256
default_policy = 1.2.3
digests = sha256, sha384
)");
  bool repeat = false;
  std::string answer;
  LocalServer server([&](const std::string& request) -> std::string {
    if (request.starts_with("POST /none ")) return "HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n";
    if (request.starts_with("POST /empty ")) return "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n";
    if (!repeat) {
      s_folder->File("query", request.substr(request.find("\r\n\r\n") + 4));
      Run("openssl ts -reply -config ts.cnf -queryfile query -out reply");
      answer = "HTTP/1.1 200 OK\r\n\r\n" + s_folder->Contents("reply");
    }
    return answer;
  });
  const auto stamp = [&](const char* path, Type type, bool use_nonce = true) {
    return RequestTimestamp({server.Url(path), "", ""}, Digest(type), type, use_nonce);
  };
  Write("token", stamp("/", e_sha384).der);
  EXPECT_NE(Run("openssl ts -verify -data data -in token -token_in -CAfile ca.pem").find("Verification: OK"),
            std::string::npos);
  const std::string query = Run("openssl ts -query -in query -text");
  EXPECT_NE(query.find("Hash Algorithm: sha384"), std::string::npos) << query;
  EXPECT_NE(query.find("Certificate required: yes"), std::string::npos);

  repeat = true;
  EXPECT_EQ(ErrorOf([&] { stamp("/", e_sha384); }), "Nonce value retrieved from timestamp token is wrong.");
  repeat = false;
  EXPECT_FALSE(stamp("/", e_sha256, false).nonce);
  EXPECT_EQ(ErrorOf([&] { stamp("/none", e_sha256); }), "Network failure (status code 404).");
  EXPECT_EQ(ErrorOf([&] { stamp("/empty", e_sha256); }), "Empty timestamp response.");
  EXPECT_EQ(ErrorOf([&] { stamp("/", e_sha512); }),
            "Bad timestamp response status; status code: rejection, status text: Message digest algorithm is not "
            "supported., failure codes: badAlg");
}

}  // namespace qox::Common
