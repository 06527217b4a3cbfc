// A signature handler that the client implements as a set of callbacks.
#pragma once

#include <set>

#include "lumosa/QOX_SignatureHandler.h"
#include "sdf/security/SignatureHandler.h"

namespace qox::SDF {

// Raises what a callback reports, if it reports a failure.
void RaiseError(QOX_Exception error);

class CWrapSignatureHandler final : public SignatureHandler {
public:
  struct Client {
    QOX_SignatureHandlerGetNameProc m_get_name;
    QOX_SignatureHandlerAppendDataProc m_append_data;
    QOX_SignatureHandlerResetProc m_reset;
    QOX_SignatureHandlerCreateSignatureProc m_create_signature;
    QOX_SignatureHandlerDestructorProc m_destructor;
    void* m_impl;
  };

  explicit CWrapSignatureHandler(const Client& callbacks) : client(callbacks) {}
  ~CWrapSignatureHandler() override;

  UString GetName() override;
  void AppendData(const unsigned char* data, size_t size) override;
  bool Reset() override;
  std::vector<unsigned char> CreateSignature() override;

  Client client;

private:
  std::set<QOX_UString> m_names;  // all that were given to or came from the client, who may know them still
};

}  // namespace qox::SDF
