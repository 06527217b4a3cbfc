/*
 * Reads a private key and certificates from a PKCS #12 file, given by path or as bytes. Parse
 * decodes the container, settles which form of the password fits and checks the MAC; a Reader then
 * walks through the safes and their bags, decrypts what is encrypted and collects the contents.
 * Finish finally picks the certificate that belongs to the key. Keys and certificates are made in
 * the library's own context, and failures on the way raise errors.
 */
#include "crypto/KeyFile.h"

#include "base/core/Exception.h"
#include "crypto/LibraryContext.h"
#include "io/streams/StdFile.h"

namespace qox::Common {
namespace {

constexpr char kWrongPassword[] =
    "Failed to parse private key file! This may be because the provided password was incorrect.";

struct SafesFreer {
  // Frees the elements together with the stack, which sk_PKCS7_free would not do.
  void operator()(STACK_OF(PKCS7) * safes) const noexcept { sk_PKCS7_pop_free(safes, PKCS7_free); }
};
struct BagsFreer {
  void operator()(STACK_OF(PKCS12_SAFEBAG) * bags) const noexcept {
    sk_PKCS12_SAFEBAG_pop_free(bags, PKCS12_SAFEBAG_free);
  }
};
using BagsPtr = std::unique_ptr<STACK_OF(PKCS12_SAFEBAG), BagsFreer>;

// OpenSSL's certificates from a bag belong to the context of the host program. This is the same one in ours.
Crypto::X509Ptr Adopt(const Crypto::X509Ptr& certificate) {
  const std::vector<unsigned char> der = Crypto::EncodeDER<i2d_X509>(certificate.get());
  const unsigned char* from = der.data();
  // The object is made in our context before decoding, because d2i_X509 keeps the context of an
  // object that it is given.
  X509* adopted = X509_new_ex(Crypto::GetLibraryContext(), nullptr);
  d2i_X509(&adopted, &from, static_cast<long>(der.size()));  // null when it fails
  return Crypto::X509Ptr(adopted);
}

// Takes the first key and all certificates. PKCS12_parse can't be used: it decrypts keys in the context of the host
// program, which may lack the ciphers.
class Reader {
public:
  explicit Reader(const char* password) : m_password(password) {}

  void ReadSafes(const PKCS12* p12) {
    const std::unique_ptr<STACK_OF(PKCS7), SafesFreer> safes(PKCS12_unpack_authsafes(p12));
    QOX_REQUIRE(safes, kWrongPassword);
    for (int i = 0; i < sk_PKCS7_num(safes.get()); ++i) {
      const PKCS7* const safe = sk_PKCS7_value(safes.get(), i);
      const bool is_encrypted = PKCS7_type_is_encrypted(safe);
      // Safes that are neither plain nor encrypted by password, such as those for a public key,
      // are passed over without an error.
      if (!is_encrypted && !PKCS7_type_is_data(safe)) continue;
      const BagsPtr bags = is_encrypted ? Decrypt(safe) : BagsPtr(PKCS12_unpack_p7data(const_cast<PKCS7*>(safe)));
      QOX_REQUIRE(bags, kWrongPassword);
      ReadBags(bags.get());
    }
  }

  // The certificate of the key, and the others in their order.
  KeyMaterial Finish() {
    // Moves the key out of the reader, and the loop does so with the certificates, so this can be
    // called only once.
    KeyMaterial material{std::move(m_key), nullptr, Crypto::X509StackPtr(sk_X509_new_null())};
    for (Crypto::X509Ptr& certificate : m_certificates) {
      // The first certificate that fits the key is taken. A second one that fits goes to the
      // others, and without a key all of them do.
      if (material.key && !material.certificate && X509_check_private_key(certificate.get(), material.key.get()) == 1) {
        material.certificate = std::move(certificate);
      } else if (sk_X509_push(material.ca_certificates.get(), certificate.get())) {
        // The stack holds the pointer now; without this it would be freed twice. After a failed
        // push the reader still owns it.
        certificate.release();
      }
    }
    return material;
  }

private:
  BagsPtr Decrypt(const PKCS7* safe) const {
    const PKCS7_ENC_CONTENT* const content = safe->d.encrypted ? safe->d.encrypted->enc_data : nullptr;
    if (!content || !content->enc_data) return nullptr;  // both may be missing
    // The -1 lets OpenSSL measure the password itself, and the 1 makes it wipe the decrypted bytes
    // once they are decoded.
    return BagsPtr(static_cast<STACK_OF(PKCS12_SAFEBAG)*>(
        PKCS12_item_decrypt_d2i_ex(content->algorithm, ASN1_ITEM_rptr(PKCS12_SAFEBAGS), m_password, -1,
                                   content->enc_data, 1, Crypto::GetLibraryContext(), nullptr)));
  }

  void ReadBags(const STACK_OF(PKCS12_SAFEBAG) * bags) {
    for (int i = 0; i < sk_PKCS12_SAFEBAG_num(bags); ++i) ReadBag(sk_PKCS12_SAFEBAG_value(bags, i));
  }

  void ReadBag(const PKCS12_SAFEBAG* bag) {
    OSSL_LIB_CTX* const context = Crypto::GetLibraryContext();
    switch (PKCS12_SAFEBAG_get_nid(bag)) {
      case NID_keyBag:
        if (!m_key) SetKey(PKCS12_SAFEBAG_get0_p8inf(bag));
        break;
      case NID_pkcs8ShroudedKeyBag: {
        // Later keys are skipped before they are decrypted, so one that can't be decrypted does no
        // harm.
        if (m_key) break;
        const Crypto::Owner<PKCS8_PRIV_KEY_INFO, PKCS8_PRIV_KEY_INFO_free> decrypted(
            PKCS12_decrypt_skey_ex(bag, m_password, -1, context, nullptr));
        SetKey(decrypted.get());
        break;
      }
      case NID_certBag: {
        // Skips certificates of other kinds than X.509.
        if (PKCS12_SAFEBAG_get_bag_nid(bag) != NID_x509Certificate) break;
        m_certificates.push_back(Adopt(Crypto::X509Ptr(PKCS12_SAFEBAG_get1_cert(bag))));
        QOX_REQUIRE(m_certificates.back(), kWrongPassword);
        break;
      }
      case NID_safeContentsBag:
        // A bag may hold further bags, which are read the same way. They still belong to the outer
        // one.
        ReadBags(PKCS12_SAFEBAG_get0_safes(bag));
        break;
    }
  }

  void SetKey(const PKCS8_PRIV_KEY_INFO* info) {
    if (info) m_key.reset(EVP_PKCS82PKEY_ex(info, Crypto::GetLibraryContext(), nullptr));
    // Catches both a missing info, as after a failed decryption, and a failed conversion, since
    // m_key is empty whenever this method is called.
    QOX_REQUIRE(m_key, kWrongPassword);
  }

  // Borrowed from the caller and null for no password; the text must outlive the reader.
  const char* const m_password;
  Crypto::KeyPtr m_key;
  std::vector<Crypto::X509Ptr> m_certificates;
};

KeyMaterial Parse(const unsigned char* data, long size, const UString& password, const char* no_pkcs12) {
  const Crypto::ErrorQueueGuard errors;
  // Made beforehand so that the decoded file belongs to the library's context.
  PKCS12* decoded = PKCS12_init_ex(NID_pkcs7_data, Crypto::GetLibraryContext(), nullptr);
  d2i_PKCS12(&decoded, &data, size);  // null when it fails
  const Crypto::Owner<PKCS12, PKCS12_free> p12(decoded);
  QOX_REQUIRE_AS("p12", p12, "%s", no_pkcs12);

  const std::string text = password.ConvertToUtf8();
  // Points into `text`, which therefore has to stay until the reader is done. The choice between
  // empty and null made here also holds for the decryption later.
  const char* key = text.c_str();
  // A file without a password was made with an empty one or with none: that is not the same.
  if (text.empty() && PKCS12_verify_mac(p12.get(), nullptr, -1)) key = nullptr;
  // A file need not have a MAC. Without one, a wrong password shows only when something is
  // decrypted.
  QOX_REQUIRE(!PKCS12_mac_present(p12.get()) || PKCS12_verify_mac(p12.get(), key, -1), kWrongPassword);
  Reader reader(key);
  reader.ReadSafes(p12.get());
  return reader.Finish();
}

}  // namespace

KeyMaterial ParsePKCS12(const UString& path, const UString& password) {
  std::vector<unsigned char> file;
  QOX_REQUIRE(Filters::FileIntoBuffer(path, file),
              "Failed to open private key file! This may be because the provided password was incorrect.");
  // Here the message for data that are no PKCS #12 doesn't mention the password, unlike that of
  // the other overload.
  return Parse(file.data(), static_cast<long>(file.size()), password, "Failed to parse private key file!");
}

KeyMaterial ParsePKCS12(std::span<const unsigned char> file, const UString& password) {
  QOX_REQUIRE(!file.empty(), "PKCS 12 buffer is empty.");
  return Parse(file.data(), static_cast<long>(file.size()), password, kWrongPassword);
}

}  // namespace qox::Common
