#include "lumosa/QOX_SecurityHandler.h"

#include <bit>
#include <source_location>
#include <stdexcept>

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/SameValues.h"
#include "sdf/doc/Document.h"
#include "sdf/security/DefaultSecurityHandler.h"
#include "sdf/security/KavelloCustomSecurityHandler.h"

using namespace qox;
using namespace qox::api;
using namespace qox::SDF;

namespace {

using Where = std::source_location;

static_assert(SameValues({QOX_SECURITY_AES_256}, {StdSecurityHandler::e_aes_256}));
static_assert(SameValues({QOX_PERMISSION_OWNER, QOX_PERMISSION_OPEN, QOX_PERMISSION_MODIFY, QOX_PERMISSION_PRINT,
                          QOX_PERMISSION_PRINT_HIGH, QOX_PERMISSION_EXTRACT, QOX_PERMISSION_ANNOTATE,
                          QOX_PERMISSION_FILL_IN, QOX_PERMISSION_ACCESSIBILITY, QOX_PERMISSION_ASSEMBLE},
                         {SecurityHandler::e_master, SecurityHandler::e_doc_open, SecurityHandler::e_modify,
                          SecurityHandler::e_print_doc, SecurityHandler::e_print_faithful,
                          SecurityHandler::e_copy_content, SecurityHandler::e_annotate, SecurityHandler::e_fill_in,
                          SecurityHandler::e_accessibility, SecurityHandler::e_assemble}));

[[noreturn]] void Fail(const char* condition, const char* message, const Where& where) {
  Common::Throw(condition, where.line(), where.file_name(), where.function_name(), "%s", message);
}

// Every handler of the library is a password handler. Callers know the failures by these texts.
template <class Kind = StdSecurityHandler>
Kind& Of(QOX_SecurityHandler sh, Where where = Where::current()) {
  if (!sh) Fail("sh", "Operation on invalid object", where);
  Kind* handler = dynamic_cast<Kind*>(reinterpret_cast<SecurityHandler*>(sh));
  if (!handler) Fail("handler", "The security handler is of another kind", where);
  return *handler;
}

StringRef Bytes(const uint8_t* bytes, uint64_t size) {
  if (size > UINT32_MAX) throw std::length_error("vector too long");
  return StringRef(bytes, size);
}

StringRef Buffer(const uint8_t* bytes, uint64_t size, Where where = Where::current()) {
  if (!bytes) Fail("password_buf != NULL", "Empty buffer.", where);
  return Bytes(bytes, size);
}

StdSecurityHandler::Algorithm ToAlgorithm(uint32_t algorithm) {
  return static_cast<StdSecurityHandler::Algorithm>(algorithm <= StdSecurityHandler::e_aes_256 ? algorithm : 0);
}

template <class T>
void Store(T* result, T value) {
  if (result) *result = value;
}

}  // namespace

QOX_Exception QOX_SecurityHandlerCreate(uint32_t algorithm, QOX_SecurityHandler* result) {
  return Guard([&] { *result = Lend(new DefaultSecurityHandler(ToAlgorithm(algorithm))); });
}
QOX_Exception QOX_SecurityHandlerCreateDefault(QOX_SecurityHandler* result) {
  return Guard([&] { *result = Lend(new DefaultSecurityHandler); });
}
QOX_Exception QOX_SecurityHandlerCreateFromEncCode(const char* name, int32_t key_bits, int32_t encoding_code,
                                                   QOX_SecurityHandler* result) {
  return Guard([&] {
    QOX_REQUIRE(name, "The given text is null");
    *result = Lend(DefaultSecurityHandler::Create(name, key_bits, encoding_code, nullptr));
  });
}
QOX_Exception QOX_KavelloCustomSecurityHandlerCreate(uint32_t custom_id, QOX_SecurityHandler* result) {
  return Guard([&] { *result = Lend(new KavelloCustomSecurityHandler(custom_id)); });
}
QOX_Exception QOX_SecurityHandlerClone(QOX_SecurityHandler handler, QOX_SecurityHandler* result) {
  return Guard([&] { *result = handler ? Lend(Of(handler).Clone().release()) : nullptr; });
}
QOX_Exception QOX_SecurityHandlerDestroy(QOX_SecurityHandler handler) {
  return Guard([&] { Take<SecurityHandler>(handler); });
}

QOX_Exception QOX_SecurityHandlerChangeUserPassword(QOX_SecurityHandler handler, const char* password) {
  return Guard([&] {
    StdSecurityHandler& sh = Of(handler);
    if (password) sh.ChangeUserPassword(StringRef(password));
  });
}
QOX_Exception QOX_SecurityHandlerChangeUserPasswordNonAscii(QOX_SecurityHandler handler, const uint8_t* password,
                                                            uint64_t size) {
  return Guard([&] {
    StdSecurityHandler& sh = Of(handler);
    if (password) sh.ChangeUserPassword(Bytes(password, size));
  });
}
QOX_Exception QOX_SecurityHandlerChangeUserPasswordUString(QOX_SecurityHandler handler, QOX_UString password) {
  return Guard([&] { Of(handler).ChangeUserPassword(Text(password)); });
}
QOX_Exception QOX_SecurityHandlerChangeUserPasswordBuffer(QOX_SecurityHandler handler, const uint8_t* password,
                                                          uint64_t size) {
  return Guard([&] {
    StdSecurityHandler& sh = Of(handler);
    const StringRef bytes = Buffer(password, size);
    if (!bytes.empty()) sh.ChangeUserPassword(bytes);
  });
}

QOX_Exception QOX_SecurityHandlerChangeMasterPassword(QOX_SecurityHandler handler, const char* password) {
  return Guard([&] {
    StdSecurityHandler& sh = Of(handler);
    if (password) sh.ChangeMasterPassword(StringRef(password));
  });
}
QOX_Exception QOX_SecurityHandlerChangeMasterPasswordNonAscii(QOX_SecurityHandler handler, const uint8_t* password,
                                                              uint64_t size) {
  return Guard([&] {
    StdSecurityHandler& sh = Of(handler);
    if (password) sh.ChangeMasterPassword(Bytes(password, size));
  });
}
QOX_Exception QOX_SecurityHandlerChangeMasterPasswordUString(QOX_SecurityHandler handler, QOX_UString password) {
  return Guard([&] { Of(handler).ChangeMasterPassword(Text(password)); });
}
QOX_Exception QOX_SecurityHandlerChangeMasterPasswordBuffer(QOX_SecurityHandler handler, const uint8_t* password,
                                                            uint64_t size) {
  return Guard([&] {
    StdSecurityHandler& sh = Of(handler);
    const StringRef bytes = Buffer(password, size);
    if (!bytes.empty()) sh.ChangeMasterPassword(bytes);
  });
}

QOX_Exception QOX_SecurityHandlerInitPassword(QOX_SecurityHandler handler, const char* password) {
  return Guard([&] {
    StdSecurityHandler& sh = Of(handler);
    if (password) sh.InitPassword(StringRef(password));
  });
}
QOX_Exception QOX_SecurityHandlerInitPasswordNonAscii(QOX_SecurityHandler handler, const uint8_t* password,
                                                      uint64_t size) {
  return Guard([&] {
    StdSecurityHandler& sh = Of(handler);
    if (password) sh.InitPassword(Bytes(password, size));
  });
}
QOX_Exception QOX_SecurityHandlerInitPasswordUString(QOX_SecurityHandler handler, QOX_UString password) {
  return Guard([&] { Of(handler).InitPassword(Text(password)); });
}
QOX_Exception QOX_SecurityHandlerInitPasswordBuffer(QOX_SecurityHandler handler, const uint8_t* password,
                                                    uint64_t size) {
  return Guard([&] { Of(handler).InitPassword(Buffer(password, size)); });
}

QOX_Exception QOX_SecurityHandlerGetUserPassword(QOX_SecurityHandler handler, const char** result) {
  return Guard([&] { *result = Of(handler).GetUserPassword(); });
}
QOX_Exception QOX_SecurityHandlerGetUserPasswordSize(QOX_SecurityHandler handler, uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(Of(handler).GetUserPasswordSize()); });
}
QOX_Exception QOX_SecurityHandlerGetMasterPassword(QOX_SecurityHandler handler, const char** result) {
  return Guard([&] { *result = Of(handler).GetMasterPassword(); });
}
QOX_Exception QOX_SecurityHandlerGetMasterPasswordSize(QOX_SecurityHandler handler, uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(Of(handler).GetMasterPasswordSize()); });
}
QOX_Exception QOX_SecurityHandlerIsUserPasswordRequired(QOX_SecurityHandler handler, bool* result) {
  return Guard([&] { *result = Of(handler).IsUserPasswordRequired(); });
}
QOX_Exception QOX_SecurityHandlerIsMasterPasswordRequired(QOX_SecurityHandler handler, bool* result) {
  return Guard([&] { *result = Of(handler).IsMasterPasswordRequired(); });
}

QOX_Exception QOX_SecurityHandlerGetPermission(QOX_SecurityHandler handler, uint32_t permission, bool* result) {
  return Guard([&] { *result = Of(handler).GetPermission(permission); });
}
QOX_Exception QOX_SecurityHandlerAuthorize(QOX_SecurityHandler handler, uint32_t permission, bool* result) {
  return Guard([&] { *result = Of(handler).Authorize(permission); });
}
QOX_Exception QOX_SecurityHandlerGetAuthorizationData(QOX_SecurityHandler handler, uint32_t permission, bool* result) {
  return Guard([&] { *result = Of(handler).GetAuthorizationData(permission); });
}
QOX_Exception QOX_SecurityHandlerAuthorizeFailed(QOX_SecurityHandler handler) {
  return Guard([&] { Of(handler).AuthorizeFailed(); });
}
QOX_Exception QOX_SecurityHandlerSetPermission(QOX_SecurityHandler handler, uint32_t permission, bool allow) {
  return Guard([&] { Of(handler).SetPermission(permission, allow); });
}

QOX_Exception QOX_SecurityHandlerChangeRevisionNumber(QOX_SecurityHandler handler, uint32_t revision) {
  return Guard([&] { Of(handler).ChangeRevisionNumber(revision); });
}
QOX_Exception QOX_SecurityHandlerGetRevisionNumber(QOX_SecurityHandler handler, uint32_t* result) {
  return Guard([&] { *result = Of(handler).GetRevisionNumber(); });
}
QOX_Exception QOX_SecurityHandlerGetKeyLength(QOX_SecurityHandler handler, uint32_t* result) {
  return Guard([&] { *result = Of(handler).GetKeyLength(); });
}
QOX_Exception QOX_SecurityHandlerGetEncryptionAlgorithmID(QOX_SecurityHandler handler, uint32_t* result) {
  return Guard([&] { *result = Of(handler).GetEncryptionAlgorithmID(); });
}
QOX_Exception QOX_SecurityHandlerGetHandlerDocName(QOX_SecurityHandler handler, const char** result) {
  return Guard([&] { *result = Of(handler).GetHandlerDocName().c_str(); });
}
QOX_Exception QOX_SecurityHandlerSetEncryptMetadata(QOX_SecurityHandler handler, bool encrypt) {
  return Guard([&] { Of(handler).SetEncryptMetadata(encrypt); });
}
QOX_Exception QOX_SecurityHandlerIsModified(QOX_SecurityHandler handler, bool* result) {
  return Guard([&] { *result = Of(handler).IsModified(); });
}
QOX_Exception QOX_SecurityHandlerSetModified(QOX_SecurityHandler handler, bool modified) {
  return Guard([&] { Of(handler).SetModified(modified); });
}
QOX_Exception QOX_SecurityHandlerIsAES(QOX_SecurityHandler handler, bool* result) {
  return Guard([&] { *result = Of(handler).IsAES(); });
}
QOX_Exception QOX_SecurityHandlerIsAESObj(QOX_SecurityHandler handler, QOX_Obj stream, bool* result) {
  return Guard([&] { *result = Of(handler).IsAESObj(Unwrap<Obj>(stream)); });
}
QOX_Exception QOX_SecurityHandlerIsRC4(QOX_SecurityHandler handler, bool* result) {
  return Guard([&] { *result = Of(handler).IsRC4(); });
}

QOX_Exception QOX_SecurityHandlerInitialize(QOX_SecurityHandler handler, QOX_SDFDoc doc, QOX_Obj encrypt_dict, void*) {
  return Guard([&] {
    StdSecurityHandler& sh = Of(handler);
    if (encrypt_dict) sh.Initialize(Unwrap<Document>(doc), Unwrap<Obj>(encrypt_dict));
  });
}
QOX_Exception QOX_SecurityHandlerFillEncryptDict(QOX_SecurityHandler handler, QOX_SDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Of(handler).StdSecurityHandler::FillEncryptDict(Unwrap<Document>(doc))); });
}
QOX_Exception QOX_SecurityHandlerEditSecurityData(QOX_SecurityHandler handler, QOX_SDFDoc doc, bool* result) {
  return Guard([&] { *result = Of(handler).EditSecurityData(Unwrap<Document>(doc)); });
}

// The client's functions take handles, which are the addresses of the objects that the handler gives them.
namespace {

struct ClientOfHandles {
  void* data;
  QOX_SecurityHandlerDestroyProc destroy;
  QOX_SecurityHandlerCloneProc clone;
  QOX_SecurityHandlerAuthorizeProc authorize;
  QOX_SecurityHandlerAuthorizeFailedProc authorize_failed;
  QOX_SecurityHandlerGetAuthorizationDataProc get_authorization_data;
  QOX_SecurityHandlerEditSecurityDataProc edit_security_data;
  QOX_SecurityHandlerFillEncryptDictProc fill_encrypt_dict;
};

}  // namespace

QOX_Exception QOX_SecurityHandlerSetDerived(QOX_SecurityHandler handler, void* data,
                                            QOX_SecurityHandlerDestroyProc destroy, QOX_SecurityHandlerCloneProc clone,
                                            QOX_SecurityHandlerAuthorizeProc authorize,
                                            QOX_SecurityHandlerAuthorizeFailedProc authorize_failed,
                                            QOX_SecurityHandlerGetAuthorizationDataProc get_authorization_data,
                                            QOX_SecurityHandlerEditSecurityDataProc edit_security_data,
                                            QOX_SecurityHandlerFillEncryptDictProc fill_encrypt_dict) {
  return Guard([&] {
    const ClientOfHandles client{data,
                                 destroy,
                                 clone,
                                 authorize,
                                 authorize_failed,
                                 get_authorization_data,
                                 edit_security_data,
                                 fill_encrypt_dict};
    Of<DefaultSecurityHandler>(handler).client = std::bit_cast<DefaultSecurityHandler::Client>(client);
  });
}
QOX_Exception QOX_SecurityHandlerGetDerived(QOX_SecurityHandler handler, void** data,
                                            QOX_SecurityHandlerDestroyProc* destroy,
                                            QOX_SecurityHandlerCloneProc* clone,
                                            QOX_SecurityHandlerAuthorizeProc* authorize,
                                            QOX_SecurityHandlerAuthorizeFailedProc* authorize_failed,
                                            QOX_SecurityHandlerGetAuthorizationDataProc* get_authorization_data,
                                            QOX_SecurityHandlerEditSecurityDataProc* edit_security_data,
                                            QOX_SecurityHandlerFillEncryptDictProc* fill_encrypt_dict) {
  return Guard([&] {
    if (!handler) return;
    const auto client = std::bit_cast<ClientOfHandles>(Of<DefaultSecurityHandler>(handler).client);
    Store(data, client.data);
    Store(destroy, client.destroy);
    Store(clone, client.clone);
    Store(authorize, client.authorize);
    Store(authorize_failed, client.authorize_failed);
    Store(get_authorization_data, client.get_authorization_data);
    Store(edit_security_data, client.edit_security_data);
    Store(fill_encrypt_dict, client.fill_encrypt_dict);
  });
}
