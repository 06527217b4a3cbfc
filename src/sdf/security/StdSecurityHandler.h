// The password handler of PDF (/Filter /Standard), with RC4 and AES keys of 40 to 256 bits.
//
//   /V   /R    key          streams and strings
//   1    2     40 bits      RC4
//   2    3     40 to 128    RC4
//   4    4     128          crypt filters: RC4 or AES-128
//   5    5, 6  256          crypt filters: AES-256
#pragma once

#include <map>

#include "base/text/UString.h"
#include "sdf/doc/SecurityHandler.h"
#include "sdf/security/CryptHandlers.h"
#include "sdf/security/PasswordEntries.h"

namespace qox::SDF {

class StdSecurityHandler : public SecurityHandler {
public:
  enum Algorithm { e_rc4_40 = 1, e_rc4_128, e_aes_128, e_aes_256 };

  explicit StdSecurityHandler(Algorithm algorithm = e_aes_256);
  StdSecurityHandler(uint32_t revision, uint32_t version, int key_bits, const std::string& filter);

  // The size of the key in a file, whatever its /Length says.
  static int GetKeyBits(uint32_t version, int length);

  std::unique_ptr<SecurityHandler> Clone() const override;
  void Initialize(Document& doc, const Obj& encrypt_dict) override;
  bool Authorize(uint32_t permission) override;
  bool GetAuthorizationData(uint32_t) override { return false; }
  Obj* FillEncryptDict(Document& doc) override;

  std::unique_ptr<Filters::Filter> CreateEncryptFilter(std::unique_ptr<Filters::Filter> source, uint32_t number,
                                                       uint16_t generation, StringRef crypt_filter) override;
  std::unique_ptr<Filters::Filter> CreateDecryptFilter(std::unique_ptr<Filters::Filter> source, uint32_t number,
                                                       uint16_t generation, StringRef crypt_filter) override;
  uint64_t GetEncryptedSize(uint64_t size, StringRef crypt_filter) const override {
    return FindFilter(crypt_filter).GetEncryptedSize(size);
  }
  bool IsBoundToNumber(StringRef crypt_filter) const override { return FindFilter(crypt_filter).IsBoundToNumber(); }
  void EncryptString(std::vector<unsigned char>& bytes, uint32_t number, uint16_t generation) override;
  void DecryptString(std::vector<unsigned char>& bytes, uint32_t number, uint16_t generation) override;
  bool GetEncryptMetadata() const override { return m_entries.revision < 4 || m_entries.encrypts_metadata; }
  StringRef GetAttachmentFilter() const override { return StringRef(m_attachment_filter); }

  // The password to open a document with, whoever's it is.
  void InitPassword(const UString& password);
  void InitPassword(StringRef password);
  // Those of the next save. One that is not changed stays as it is, known or not, as far as the revision lets it. An
  // empty text changes nothing, empty bytes remove the password.
  void ChangeUserPassword(const UString& password);
  void ChangeUserPassword(StringRef password);
  void ChangeMasterPassword(const UString& password);
  void ChangeMasterPassword(StringRef password);
  // Good until the next call, or the end of the handler.
  const char* GetUserPassword() { return (m_user_text = m_user_password.bytes).c_str(); }
  const char* GetMasterPassword() { return (m_master_text = m_master_password.bytes).c_str(); }
  size_t GetUserPasswordSize() const noexcept { return m_user_password.bytes.size(); }
  size_t GetMasterPasswordSize() const noexcept { return m_master_password.bytes.size(); }
  bool IsUserPasswordRequired() const noexcept { return !m_user_password.bytes.empty(); }
  bool IsMasterPasswordRequired() const noexcept { return m_master_pwd_required; }

  void SetPermission(uint32_t permission, bool allow);
  void ChangeRevisionNumber(uint32_t revision);
  uint32_t GetRevisionNumber() const noexcept { return m_entries.revision; }
  void SetEncryptMetadata(bool encrypt);
  bool IsAES() const;
  bool IsAESObj(const Obj&) const;
  bool IsRC4() const;

protected:
  using Cipher = std::shared_ptr<const CryptHandler>;

  StdSecurityHandler(const StdSecurityHandler&) = default;
  bool HasKey() const noexcept { return m_has_key; }
  bool WaitsForKey() const noexcept { return !m_has_key && !m_is_user_new; }  // of a document that is being opened
  // What all crypt filters use instead of their own.
  virtual Cipher CreateCustomCryptHandler() const { return nullptr; }

private:
  struct Password {
    std::string bytes;
    UString text;  // what the bytes were made from, if they were: they depend on the revision
  };
  struct CryptFilter {
    Cipher handler;
    bool opens_document;  // else only attachments need it
  };

  bool HasCryptFilters() const noexcept { return m_algorithm == 4 || m_algorithm == 5; }
  void ResetCiphers();
  void ReadCryptFilters(const Obj& encrypt_dict);
  Cipher CreateCryptHandler(const Obj& filter) const;
  void PutCryptFilters(Obj& encrypt_dict);

  bool OpensWithoutPassword() const;
  bool CheckPasswords();
  bool TryPasswords();
  bool TryPreparedPassword();
  void LearnUserPassword(std::string found);
  Password Convert(const UString& text, uint32_t revision, const char* condition) const;
  void UpdateEntries();
  const CryptHandler& FindFilter(StringRef crypt_filter) const;
  const CryptHandler& UseFilter(StringRef crypt_filter) const;
  CryptHandler::Key KeyFor(uint32_t number, uint16_t generation) const;

  PasswordEntries m_entries;
  PasswordEntries::FileKey m_file_key{};
  std::map<std::string, CryptFilter> m_crypt_filters;
  Cipher m_string_handler, m_stream_handler;
  std::string m_attachment_filter;

  Password m_user_password, m_master_password;
  std::string m_user_text, m_master_text;
  // Entries that come from a file are kept for as long as their password does not change: it may not be known.
  bool m_is_user_new = true;
  bool m_is_master_new = true;
  bool m_knows_master = true;
  bool m_has_key = false;
  bool m_master_ok = true;  // the owner has opened the document, or it is new
  bool m_master_pwd_required = false;
};

}  // namespace qox::SDF
