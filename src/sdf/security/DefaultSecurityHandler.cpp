#include "sdf/security/DefaultSecurityHandler.h"

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"

namespace qox::SDF {

SecurityHandler* DefaultSecurityHandler::Create(const char* filter, int key_bits, int version, void*) {
  const uint32_t revision = version == 1 ? 2 : version <= 3 ? 3 : version == 4 ? 4 : 6;
  return new DefaultSecurityHandler(revision, version, key_bits, filter);
}

DefaultSecurityHandler::~DefaultSecurityHandler() {
  if (client.data && client.destroy) client.destroy(client.data);
}

void DefaultSecurityHandler::AuthorizeFailed() {
  if (client.data && client.authorize_failed) client.authorize_failed(client.data, client.data);
}

// The client decides who may open the document, but its key only comes from a password.
bool DefaultSecurityHandler::Authorize(uint32_t permission) {
  if (!client.data || !client.authorize) return StdSecurityHandler::Authorize(permission);
  return client.authorize(client.data, permission, client.data) &&
         (permission != e_doc_open || !WaitsForKey() || StdSecurityHandler::Authorize(permission));
}

// A password that has opened the document isn't given again: the handler knows by then whose it is.
bool DefaultSecurityHandler::GetAuthorizationData(uint32_t permission) {
  if (client.data && client.get_authorization_data)
    return client.get_authorization_data(client.data, permission, client.data);
  if (m_bytes.empty() && m_text.Empty()) return false;
  if (!HasKey()) m_bytes.empty() ? InitPassword(m_text) : InitPassword(StringRef(m_bytes));
  return true;
}

bool DefaultSecurityHandler::EditSecurityData(Document& doc) {
  return client.data && client.edit_security_data && client.edit_security_data(client.data, &doc, client.data);
}

// Nobody could read what is encrypted without a dictionary that says how, or with a key that was never made.
Obj* DefaultSecurityHandler::FillEncryptDict(Document& doc) {
  if (!client.data || !client.fill_encrypt_dict) return StdSecurityHandler::FillEncryptDict(doc);
  Obj* dict = client.fill_encrypt_dict(client.data, &doc, client.data);
  QOX_REQUIRE(dict && (HasKey() || !IsModified()), "The security handler gave no encryption dictionary");
  Obj& trailer = *doc.GetObj(0);
  if (trailer.FindObj(N::Encrypt) != dict) trailer.PutCopy(N::Encrypt, *dict);
  return dict;
}

}  // namespace qox::SDF
