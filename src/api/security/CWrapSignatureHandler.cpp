#include "api/security/CWrapSignatureHandler.h"

#include "api/frame/Handles.h"
#include "lumosa/QOX_Error.h"
#include "lumosa/QOX_UString.h"

namespace qox::SDF {

void RaiseError(QOX_Exception error) {
  if (!error) return;
  throw Common::Exception(QOX_GetCondExpr(error), QOX_GetLineNum(error), QOX_GetFileName(error), QOX_GetFunction(error),
                          QOX_GetMessage(error), QOX_GetErrorCode(error));
}

CWrapSignatureHandler::~CWrapSignatureHandler() {
  if (client.m_destructor) client.m_destructor(client.m_impl);
  for (QOX_UString name : m_names) QOX_UStringDestroy(name);
}

UString CWrapSignatureHandler::GetName() {
  const auto m_get_name = client.m_get_name;
  QOX_REQUIRE_AS("m_get_name != NULL", m_get_name != NULL, "Missing implementation for SignatureHandler GetName.");
  QOX_UString name = *m_names.insert(api::NewHandle(UString())).first;
  const QOX_Exception error = m_get_name(&name, client.m_impl);
  if (name) m_names.insert(name);
  RaiseError(error);
  return UString(api::Text(name).View());
}

void CWrapSignatureHandler::AppendData(const unsigned char* data, size_t size) {
  const auto m_append_data = client.m_append_data;
  QOX_REQUIRE_AS("m_append_data != NULL", m_append_data != NULL,
                 "Missing implementation for SignatureHandler AppendData.");
  const QOX_ByteSpan span{data, size};
  RaiseError(m_append_data(&span, client.m_impl));
}

bool CWrapSignatureHandler::Reset() {
  const auto m_reset = client.m_reset;
  QOX_REQUIRE(m_reset != NULL, "Missing implementation for SignatureHandler Reset.");
  bool done = false;
  RaiseError(m_reset(&done, client.m_impl));
  return done;
}

std::vector<unsigned char> CWrapSignatureHandler::CreateSignature() {
  const auto m_create_signature = client.m_create_signature;
  QOX_REQUIRE(m_create_signature != NULL, "Missing implementation for SignatureHandler CreateSignature.");
  QOX_ByteSpan signature{nullptr, 0};
  RaiseError(m_create_signature(&signature, client.m_impl));
  if (!signature.m_data) return {};
  return {signature.m_data, signature.m_data + signature.m_size};
}

}  // namespace qox::SDF
