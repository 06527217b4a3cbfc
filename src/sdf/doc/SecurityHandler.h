// What stands between an encrypted document and its readers: it decides who may open it and with which rights, and
// encrypts and decrypts streams and strings, each under the number and generation of its object.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/core/StringRef.h"
#include "io/streams/Filter.h"

namespace qox::SDF {

class Obj;
class Document;

class SecurityHandler {
public:
  enum Permission : uint32_t {
    e_master = 1,  // everything
    e_doc_open,
    e_modify,  // in other ways than those below
    e_print_doc,
    e_print_faithful,  // in full quality
    e_copy_content,
    e_annotate,  // and fill in forms
    e_fill_in,   // and sign
    e_accessibility,
    e_assemble,  // pages and bookmarks
  };

  virtual ~SecurityHandler() = default;
  virtual std::unique_ptr<SecurityHandler> Clone() const = 0;  // counts as modified

  // Of a document that is being opened: takes over the settings of its encryption dictionary.
  virtual void Initialize(Document& doc, const Obj& encrypt_dict) = 0;
  virtual bool Authorize(uint32_t permission) = 0;
  virtual bool GetAuthorizationData(uint32_t permission) = 0;  // true when there is another password to try
  virtual void AuthorizeFailed() {}
  bool GetPermission(uint32_t permission);  // authorises, with up to three more passwords

  virtual bool EditSecurityData(Document&) { return false; }
  // The encryption dictionary of the next save. After a change of settings it is a new one, with new keys; whatever the
  // document has must then be written anew.
  virtual Obj* FillEncryptDict(Document& doc) = 0;

  // Input filters that deliver the data of the source encrypted or decrypted. A stream may name a crypt filter of its
  // own; an empty name stands for the one of all others.
  virtual std::unique_ptr<Filters::Filter> CreateEncryptFilter(std::unique_ptr<Filters::Filter> source, uint32_t number,
                                                               uint16_t generation, StringRef crypt_filter = {}) = 0;
  virtual std::unique_ptr<Filters::Filter> CreateDecryptFilter(std::unique_ptr<Filters::Filter> source, uint32_t number,
                                                               uint16_t generation, StringRef crypt_filter = {}) = 0;
  virtual uint64_t GetEncryptedSize(uint64_t size,
                                    StringRef crypt_filter = {}) const = 0;  // of a stream's `size` bytes

  // Whether the key of a stream depends on its object number.
  virtual bool IsBoundToNumber(StringRef crypt_filter = {}) const = 0;

  virtual void EncryptString(std::vector<unsigned char>& bytes, uint32_t number, uint16_t generation) = 0;
  virtual void DecryptString(std::vector<unsigned char>& bytes, uint32_t number, uint16_t generation) = 0;

  virtual bool GetEncryptMetadata() const { return true; }  // of the catalog
  // The crypt filter of attachments that name none. Empty: the one of all streams.
  virtual StringRef GetAttachmentFilter() const { return {}; }

  // The /V of the encryption dictionary. From 4 on, streams may name a crypt filter of their own.
  uint32_t GetEncryptionAlgorithmID() const noexcept { return m_algorithm; }
  uint32_t GetKeyLength() const noexcept { return m_key_len; }                  // in bytes
  const std::string& GetHandlerDocName() const noexcept { return m_doc_name; }  // its /Filter

  // Whether the settings changed since the last save, so that other keys may be in use.
  bool IsModified() const noexcept { return m_modified; }
  void SetModified(bool modified) noexcept { m_modified = modified; }

protected:
  SecurityHandler(std::string doc_name, uint32_t algorithm, uint32_t key_length)
      : m_doc_name(std::move(doc_name)), m_algorithm(algorithm), m_key_len(key_length) {}
  SecurityHandler(const SecurityHandler&) = default;

  std::string m_doc_name;
  uint32_t m_algorithm;
  uint32_t m_key_len;

private:
  bool m_modified = false;
};

}  // namespace qox::SDF
