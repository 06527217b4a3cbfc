// How passwords guard the key of a document: the entries /O and /U of the standard handler's dictionary, and the like.
//
//   revisions 2 to 4: the key is made of the user password, /O, /P and the file's identifier
//     /O   32 bytes: the user password, encrypted under the owner password
//     /U   32 bytes: a known text, encrypted under the key
//   revisions 5 and 6: the key is random
//     /O   a hash of the owner password and /U, 8 bytes of salt for it, 8 bytes of salt for /OE
//     /U   the same for the user password alone, and for /UE
//     /OE, /UE   the key, encrypted under either password
//     /Perms     /P and the like, encrypted under the key
#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "base/core/StringRef.h"

namespace qox::SDF {

struct PasswordEntries {
  using FileKey = std::array<uint8_t, 32>;

  bool IsRandomKey() const noexcept { return revision >= 5; }

  // These give the key when the password is right. The owner's also opens what it encrypts, the user password, in
  // revisions 2 to 4.
  bool CheckUser(StringRef password, FileKey& key) const;
  bool CheckOwner(StringRef password, FileKey& key, std::string* user_password) const;

  // Revisions 2 to 4: first /O, then /U, which gives the key.
  void SetOwner(StringRef password, StringRef user_password);
  void SetUser(StringRef password, FileKey& key);
  // Revisions 5 and 6: first /U, then /O.
  void SetUserOfKey(StringRef password, const FileKey& key);
  void SetOwnerOfKey(StringRef password, const FileKey& key);
  void SetPerms(const FileKey& key);

  uint32_t revision;
  uint32_t key_length;  // in bytes; 5 to 16 in revisions 2 to 4
  uint32_t permissions = 0xFFFFFFFC;
  bool encrypts_metadata = true;
  std::string file_id;
  std::array<uint8_t, 48> owner{}, user{};
  FileKey owner_key{}, user_key{};
  std::array<uint8_t, 16> perms{};

private:
  using Padded = std::array<uint8_t, 32>;

  FileKey ComputeKey(const Padded& password) const;
  Padded ComputeUser(const FileKey& key) const;
  bool CheckPadded(const Padded& password, FileKey& key) const;
  Padded CryptUserPassword(StringRef owner_password, Padded user_password) const;
  FileKey Hash(StringRef password, const uint8_t* salt, StringRef extra) const;
  bool OpenKey(StringRef password, const std::array<uint8_t, 48>& entry, StringRef extra, const FileKey& encrypted,
               FileKey& key) const;
  void CloseKey(StringRef password, std::array<uint8_t, 48>& entry, StringRef extra, FileKey& encrypted,
                const FileKey& key) const;
};

}  // namespace qox::SDF
