#include "sdf/security/KavelloCustomSecurityHandler.h"

#include "sdf/doc/Document.h"
#include "sdf/objects/Obj.h"
#include "sdf/security/SecurityManager.h"

namespace qox::SDF {

KavelloCustomSecurityHandler::KavelloCustomSecurityHandler(uint32_t custom_id, const UString& password)
    : StdSecurityHandler(6, 5, 256, kFilterPrefix + std::to_string(custom_id)),
      m_custom_id(custom_id),
      m_password(password) {
  InitPassword(password);
}

void KavelloCustomSecurityHandler::Register(uint32_t custom_id) {
  SecurityManager::Instance().RegisterSecurityHandler(kFilterPrefix + std::to_string(custom_id),
                                                      {"Kavello Custom Security", Create});
}

SecurityHandler* KavelloCustomSecurityHandler::Create(const char*, int, int version, void*) {
  return new KavelloCustomSecurityHandler(version);
}

std::unique_ptr<SecurityHandler> KavelloCustomSecurityHandler::Clone() const {
  std::unique_ptr<SecurityHandler> copy(new KavelloCustomSecurityHandler(*this));
  copy->SetModified(true);
  return copy;
}

bool KavelloCustomSecurityHandler::GetAuthorizationData(uint32_t) {
  if (m_password.Empty()) return false;
  InitPassword(m_password);
  return true;
}

Obj* KavelloCustomSecurityHandler::FillEncryptDict(Document& doc) {
  Obj* dict = StdSecurityHandler::FillEncryptDict(doc);
  if (dict->Get(N::Filter).Value()->IsName(m_doc_name)) return dict;  // as it was
  dict->PutNumber(N::V, m_custom_id);
  dict->PutName(N::Filter, m_doc_name);
  return dict;
}

StdSecurityHandler::Cipher KavelloCustomSecurityHandler::CreateCustomCryptHandler() const {
  return std::make_shared<KavelloCustomCryptHandler>(m_custom_id);
}

}  // namespace qox::SDF
