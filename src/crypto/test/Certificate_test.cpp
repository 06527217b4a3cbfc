// Certificates as callers see them, compared with what the OpenSSL command says.
#include "crypto/certs/Certificate.h"

#include <thread>

#include "base/core/Exception.h"
#include "crypto/LibraryContext.h"
#include "crypto/certs/DigSigLog.h"
#include "crypto/test/TestAuthority.h"

namespace qox::Crypto {

TEST(Certificate, TellsWhatItHolds) {
  // The inner block ends the lives of the certificates before FreeLibraryContext runs.
  CreateLibraryContext();
  {
    const Filters::TempFolder folder;
    // Awkward values: 2900000 days are about 250 billion seconds, more than 32 bits can hold, the
    // serial number has its top bit set, the name is not ASCII, and OU=b stands before OU=a, so
    // that sorting would show.
    folder.Run(
        "openssl req -x509 -nodes -newkey ec -pkeyopt ec_paramgen_curve:P-256 -utf8 -subj /CN=Jörg/OU=b/OU=a "
        "-days 2900000 -set_serial 0xFF01 -keyout key -out pem -addext keyUsage=critical,digitalSignature "
        "-addext authorityInfoAccess='OCSP;URI:http://localhost/'; openssl x509 -in pem -outform DER -out der");
    const auto certificate = X509Certificate::CreateFromFile(folder.Path("pem"));
    const std::string der = folder.Contents("der");
    EXPECT_EQ(certificate.GetData(), std::vector<unsigned char>(der.begin(), der.end()));
    EXPECT_EQ(certificate, X509Certificate::CreateFromFile(folder.Path("der")));
    EXPECT_EQ("sha256 Fingerprint=" + certificate.GetFingerprint(DigestAlgorithm::e_sha256).ConvertToUtf8() + "\n",
              folder.Run("openssl x509 -in pem -noout -fingerprint -sha256"));
    EXPECT_THROW(certificate.GetFingerprint(DigestAlgorithm::e_ripemd160), Common::Exception);
    const auto time = [&](const std::string& which) {
      return std::stoll(folder.Run("date -d \"$(openssl x509 -in pem -noout -" + which + " | cut -d= -f2)\" +%s"));
    };
    EXPECT_EQ(certificate.GetNotBeforeEpochTime(), time("startdate"));
    EXPECT_EQ(certificate.GetNotAfterEpochTime(), time("enddate"));
    EXPECT_EQ(certificate.GetRawX509VersionNumber(), 2u);
    // DER writes this number as 00 FF 01, since a leading FF would make it negative; the extra
    // octet is not handed out.
    EXPECT_EQ(certificate.GetSerialNumber(), (std::vector<unsigned char>{0xFF, 1}));
    EXPECT_NE(certificate.ToString().ConvertToUtf8().find("CN = Jörg, OU = b"), std::string::npos);

    // In Latin-1, as some authorities write it.
    folder.Run(
        "printf '[req]\ndistinguished_name=d\n[d]\n[x]\ncertificatePolicies=@p\n[p]\npolicyIdentifier=1.2.3\n"
        "userNotice.1=@n\n[n]\nexplicitText=VISIBLE:Espa\\361a\n' > cnf; "
        "openssl req -x509 -key key -subj /CN=a -config cnf -extensions x -out latin");
    // Octal 361 is the byte 0xF1, which is not valid UTF-8 before an "a". The comparison stops
    // ahead of it and leaves open what becomes of that letter.
    EXPECT_NE(X509Certificate::CreateFromFile(folder.Path("latin")).ToString().ConvertToUtf8().find("Text: Espa"),
              std::string::npos);

    const X501DistinguishedName subject = certificate.GetSubjectField();
    const ObjectIdentifier unit({2, 5, 4, 11});
    EXPECT_EQ(subject.GetStringValuesForAttribute(unit), (std::vector<UString>{u"b", u"a"}));
    EXPECT_EQ(subject.GetAllAttributesAndValues().at(0).value, UString(u"Jörg"));
    EXPECT_FALSE(subject.HasAttribute(ObjectIdentifier({2, 5, 4, 3, 1})));

    std::string extensions;
    for (const X509Extension& extension : certificate.GetExtensions())
      extensions += extension.identifier.ToString() + (extension.is_critical ? "! " : " ");
    // The command asks for keyUsage and authorityInfoAccess; openssl adds the others. The order
    // counts too: the next check expects keyUsage at index 1.
    EXPECT_EQ(extensions, "2.5.29.14 2.5.29.15! 2.5.29.19! 2.5.29.35 1.3.6.1.5.5.7.1.1 ");
    EXPECT_EQ(certificate.GetExtensions()[1].ToString(),
              UString(u"OID: 2.5.29.15; extension is critical; data: 0x03 0x02 0x07 0x80 "));
    EXPECT_THROW(X509Certificate::CreateFromFile(folder.Path("key")), Common::Exception);
  }
  FreeLibraryContext();
}

TEST(DigSigLog, NamesThreads) {
  // No file is set yet, so this goes nowhere and takes no number: the first thread in the log is
  // T[1].
  DigSigLog("nobody reads this");
  const Filters::TempFolder folder;
  EXPECT_THROW(SetDigSigLogFilename(UString()), Common::Exception);
  EXPECT_TRUE(SetDigSigLogFilename(folder.Path("new/log")));
  EXPECT_FALSE(SetDigSigLogFilename(folder.Path("other")));
  std::thread([] { DigSigLog("first %d\n", 1); }).join();
  std::thread([] {
    DigSigLog("second");
    DigSigLog("%s", std::string(300000, 'x').c_str());
  }).join();
  std::string log = folder.Contents("new/log");
  const size_t cut = log.find("xx");
  // Of the 300000 letters not all are kept: 204793 characters remain from the first x to the end.
  EXPECT_EQ(log.size() - cut, 204797 - 6 + 2u);
  log.resize(cut);
  // What follows "Thread" changes from run to run. The 56 bytes are 14 + 15 + 14 + 13 and end
  // before the long message; the log adds a newline to the one in "first %d\n".
  EXPECT_EQ(folder.Run("sed 's/Thread .*/Thread/' new/log | head -c 56"),
            "T[1] = Thread\nT[1]: first 1\n\nT[2] = Thread\nT[2]: second\n");
}

}  // namespace qox::Crypto
