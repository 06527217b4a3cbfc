// The standard handler, with functions of a client in the place of some of its own.
#pragma once

#include "sdf/security/StdSecurityHandler.h"

namespace qox::SDF {

class DefaultSecurityHandler final : public StdSecurityHandler {
public:
  // A function is only called when there is client data, which it gets first and last. The layout is that of the C
  // interface.
  struct Client {
    void* data = nullptr;
    void (*destroy)(void* data) = nullptr;
    void* (*clone)(void* data) = nullptr;  // kept for the client: copies of the handler are standard ones
    bool (*authorize)(void* data, uint32_t permission, void*) = nullptr;
    void (*authorize_failed)(void* data, void*) = nullptr;
    bool (*get_authorization_data)(void* data, uint32_t permission, void*) = nullptr;
    bool (*edit_security_data)(void* data, Document* doc, void*) = nullptr;
    Obj* (*fill_encrypt_dict)(void* data, Document* doc, void*) = nullptr;
  };

  using StdSecurityHandler::StdSecurityHandler;
  ~DefaultSecurityHandler() override;

  // The factory of the registry for /Filter /Standard.
  static SecurityHandler* Create(const char* filter, int key_bits, int version, void* custom_data);

  void AuthorizeFailed() override;
  bool Authorize(uint32_t permission) override;
  bool GetAuthorizationData(uint32_t permission) override;
  bool EditSecurityData(Document& doc) override;
  Obj* FillEncryptDict(Document& doc) override;

  // The password that the document is opened with. Without a client, it is all there is to authorise with.
  void OpenWith(const UString& password) { InitPassword(m_text = password); }
  void OpenWith(StringRef password) { InitPassword(StringRef(m_bytes = password.ToStdString())); }

  Client client;

private:
  UString m_text;  // one of the two, as it was given
  std::string m_bytes;
};

}  // namespace qox::SDF
