/*
 * Lets a C client act as a signature handler: five function pointers and one opaque pointer are
 * packed into a CWrapSignatureHandler, and the handle stands for its SignatureHandler base. The
 * later functions go from the handle back to that client record through ClientOf and call the
 * stored callback with the stored pointer. An error the callback returns is raised and then caught
 * by Guard, so it reaches the caller as an ordinary return value.
 */
#include "lumosa/QOX_SignatureHandler.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/security/CWrapSignatureHandler.h"

using namespace qox;
using namespace qox::api;
using SDF::CWrapSignatureHandler;
using SDF::SignatureHandler;

namespace {

using Client = CWrapSignatureHandler::Client;

// A handle may also stand for a handler such as StdSignatureHandler, which has no client record;
// the cast then gives null and the call is refused.
Client& ClientOf(QOX_SignatureHandler handler) {
  auto* wrapped = dynamic_cast<CWrapSignatureHandler*>(&Unwrap<SignatureHandler>(handler));
  QOX_REQUIRE(wrapped, "The handler is the library's own and has no callbacks");
  return wrapped->client;
}

}  // namespace

QOX_Exception QOX_SignatureHandlerCreate(QOX_SignatureHandlerGetNameProc get_name,
                                         QOX_SignatureHandlerAppendDataProc append_data,
                                         QOX_SignatureHandlerResetProc reset,
                                         QOX_SignatureHandlerCreateSignatureProc create_signature,
                                         QOX_SignatureHandlerDestructorProc destructor, void* impl,
                                         QOX_SignatureHandler* result) {
  return Guard([&] {
    // Held as the base type before the cast to a handle, because Unwrap and Take turn the handle
    // back into a SignatureHandler, so both casts must see the same address.
    SignatureHandler* handler =
        new CWrapSignatureHandler({get_name, append_data, reset, create_signature, destructor, impl});
    *result = reinterpret_cast<QOX_SignatureHandler>(handler);
  });
}
QOX_Exception QOX_SignatureHandlerDestroy(QOX_SignatureHandler handler, void** impl) {
  return Guard([&] {
    if (!handler) return;
    // Asking for impl means taking the user data back: the destructor callback is cleared so that
    // freeing the handler leaves that data alive. With a null impl the callback stays and runs.
    if (impl) {
      *impl = ClientOf(handler).m_impl;
      ClientOf(handler).m_destructor = nullptr;
    }
    Take<SignatureHandler>(handler);
  });
}
QOX_Exception QOX_SignatureHandlerGetUserImpl(QOX_SignatureHandler handler, void** impl) {
  return Guard([&] {
    if (impl) *impl = ClientOf(handler).m_impl;
  });
}

QOX_Exception QOX_SignatureHandlerGetName(QOX_SignatureHandler handler, QOX_UString* name) {
  return Guard([&] {
    const Client* temp = &ClientOf(handler);
    QOX_REQUIRE(temp->m_get_name != NULL, "QOX_SignatureHandlerGetName undefined.");
    SDF::RaiseError(temp->m_get_name(name, temp->m_impl));
  });
}
QOX_Exception QOX_SignatureHandlerAppendData(QOX_SignatureHandler handler, const QOX_ByteSpan* data) {
  return Guard([&] {
    const Client* temp = &ClientOf(handler);
    QOX_REQUIRE(temp->m_append_data != NULL, "QOX_SignatureHandlerAppendData undefined.");
    SDF::RaiseError(temp->m_append_data(data, temp->m_impl));
  });
}
QOX_Exception QOX_SignatureHandlerReset(QOX_SignatureHandler handler, bool* done) {
  return Guard([&] {
    const Client* temp = &ClientOf(handler);
    QOX_REQUIRE(temp->m_reset != NULL, "QOX_SignatureHandlerReset undefined.");
    SDF::RaiseError(temp->m_reset(done, temp->m_impl));
  });
}
QOX_Exception QOX_SignatureHandlerCreateSignature(QOX_SignatureHandler handler, QOX_ByteSpan* signature) {
  return Guard([&] {
    const Client* temp = &ClientOf(handler);
    QOX_REQUIRE(temp->m_create_signature != NULL, "QOX_SignatureHandlerCreateSignature undefined.");
    SDF::RaiseError(temp->m_create_signature(signature, temp->m_impl));
  });
}
QOX_Exception QOX_SignatureHandlerDestructor(QOX_SignatureHandler handler) {
  return Guard([&] {
    const Client* temp = &ClientOf(handler);
    QOX_REQUIRE(temp->m_destructor != NULL, "QOX_SignatureHandlerDestructor undefined.");
    SDF::RaiseError(temp->m_destructor(temp->m_impl));
  });
}
