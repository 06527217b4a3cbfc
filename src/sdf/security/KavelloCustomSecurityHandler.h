// The library's own encryption: the standard handler with AES-256 and one more layer. Only an application that has
// registered the same identifier opens such documents, which have /Filter /QOX_Custom7 and /V 7 for the identifier 7.
#pragma once

#include "sdf/security/StdSecurityHandler.h"

namespace qox::SDF {

class KavelloCustomSecurityHandler final : public StdSecurityHandler {
public:
  explicit KavelloCustomSecurityHandler(uint32_t custom_id, const UString& password = UString());

  static constexpr char kFilterPrefix[] = "QOX_Custom";
  static void Register(uint32_t custom_id);
  // The factory of the registry: the version is the identifier.
  static SecurityHandler* Create(const char* filter, int key_bits, int version, void* custom_data);

  std::unique_ptr<SecurityHandler> Clone() const override;
  bool GetAuthorizationData(uint32_t permission) override;
  Obj* FillEncryptDict(Document& doc) override;

private:
  KavelloCustomSecurityHandler(const KavelloCustomSecurityHandler&) = default;
  Cipher CreateCustomCryptHandler() const override;

  uint32_t m_custom_id;
  UString m_password;
};

}  // namespace qox::SDF
