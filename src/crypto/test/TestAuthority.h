// Certificates for tests, and all that others say about them, made with the openssl command.
//
// "root" has certified "issuer", which certifies the others: NAME.pem, NAME.key, and NAME.p12 with the password
// "größe".
#pragma once

#include <gtest/gtest.h>

#include "io/streams/test/TempFolder.h"

namespace qox {

class TestAuthority : public Filters::TempFolder {
public:
  static constexpr char kRSA[] = "-newkey rsa:2048";
  static constexpr char kEC[] = "-newkey ec -pkeyopt ec_paramgen_curve:P-256";
  static constexpr char16_t kPassword[] = u"größe";

  TestAuthority() {
    Run(std::string("openssl req -x509 -nodes -days 3650 -subj /CN=root -keyout root.key -out root.pem ") + kEC);
    Certify("issuer", "basicConstraints=critical,CA:TRUE\nkeyUsage=keyCertSign,cRLSign", kEC, "root");
    Run("cat issuer.pem root.pem >chain.pem");
  }

  // `extensions` are lines of OpenSSL's configuration; `more` are options of "openssl x509".
  void Certify(const std::string& name, const std::string& extensions = "keyUsage=digitalSignature",
               const std::string& key = kEC, const std::string& by = "issuer", const std::string& more = "") {
    File("extensions", extensions + "\n");
    const std::string serial = std::to_string(++m_serial);
    const std::string output =
        Run("set -e; openssl req -new -nodes -subj /CN=" + name + " -keyout " + name + ".key -out request " + key +
            "; openssl x509 -req -days 3000 -in request -CA " + by + ".pem -CAkey " + by + ".key -set_serial 0x" +
            serial + " -extfile extensions -out " + name + ".pem " + more + "; printf 'V\\t491231235959Z\\t\\t" +
            serial + "\\tunknown\\t/CN=" + name + "\\n' >>" + by +
            ".index; if [ -f chain.pem ]; then openssl pkcs12 -export -in " + name + ".pem -inkey " + name +
            ".key -certfile chain.pem -passout pass:größe -out " + name + ".p12; fi; echo done");
    ASSERT_TRUE(output.ends_with("done\n")) << output;
  }

  void Revoke(const std::string& name, const std::string& reason, const std::string& by = "issuer") {
    CallCA(by, "-revoke " + name + ".pem -crl_reason " + reason);
  }
  // The list of what an authority has revoked: BY.crl in DER. `until` are options of "openssl ca".
  std::string MakeCRL(const std::string& by = "issuer", const std::string& until = "-crldays 9") {
    CallCA(by, "-gencrl " + until + " -out crl.pem");
    Run("openssl crl -in crl.pem -outform DER -out " + by + ".crl");
    return Contents(by + ".crl");
  }
  // What a server answers to an OCSP request. The issuer signs it, or whom the test names.
  std::string AnswerOCSP(const std::string& request, const std::string& by = "issuer", std::string signer = "",
                         const std::string& more = "-ndays 9") {
    if (signer.empty()) signer = by;
    File("ocsp.request", request);
    Run("openssl ocsp -index " + by + ".index -CA " + by + ".pem -rsigner " + signer + ".pem -rkey " + signer +
        ".key -reqin ocsp.request -respout ocsp.answer " + more);
    return Contents("ocsp.answer");
  }
  // The same about a certificate, without a request.
  std::string MakeOCSP(const std::string& name, const std::string& by = "issuer", const std::string& signer = "",
                       const std::string& more = "-ndays 9") {
    Run("openssl ocsp -no_nonce -issuer " + by + ".pem -cert " + name + ".pem -reqout ocsp.made");
    return AnswerOCSP(Contents("ocsp.made"), by, signer, more);
  }
  // What a time stamp authority answers; "stamp" signs, which the test has certified with kStamping.
  static constexpr char kStamping[] = "extendedKeyUsage=critical,timeStamping";
  std::string AnswerTimestamp(const std::string& request, const std::string& more = "") {
    File("ts.cnf",
         "[tsa]\ndefault_tsa = authority\n[authority]\nserial = serial\nsigner_cert = stamp.pem\n"
         "signer_key = stamp.key\ncerts = chain.pem\nsigner_digest = sha256\ndefault_policy = 1.2.3\n"
         "digests = sha256, sha384\n" +
             more);
    File("ts.query", request);
    Run("openssl ts -reply -config ts.cnf -queryfile ts.query -out ts.reply");
    return Contents("ts.reply");
  }

  std::vector<unsigned char> Bytes(const std::string& name) const {
    const std::string contents = Contents(name);
    return {contents.begin(), contents.end()};
  }
  void Write(const std::string& name, const std::vector<unsigned char>& bytes) const {
    File(name, std::string(bytes.begin(), bytes.end()));
  }

private:
  void CallCA(const std::string& by, const std::string& command) {
    File("ca.cnf", "[ca]\ndefault_ca = list\n[list]\ndatabase = " + by +
                       ".index\ndefault_md = sha256\ncrlnumber = crlnumber\nunique_subject = no\n");
    const std::string output = Run("[ -f crlnumber ] || echo 01 >crlnumber; openssl ca -config ca.cnf -keyfile " + by +
                                   ".key -cert " + by + ".pem " + command + " && echo done");
    ASSERT_TRUE(output.ends_with("done\n")) << output;
  }

  int m_serial = 1000;
};

}  // namespace qox
