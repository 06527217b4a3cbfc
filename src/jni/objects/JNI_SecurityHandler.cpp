#include "com_kavello_sdf_SecurityHandler.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, sdf_SecurityHandler_SecurityHandlerCreate__I, jint algorithm) {
  return Call<QOX_SecurityHandlerCreate>(env, algorithm);
}
NATIVE(jlong, sdf_SecurityHandler_SecurityHandlerCreate__) { return Call<QOX_SecurityHandlerCreateDefault>(env); }
NATIVE(jlong, sdf_SecurityHandler_SecurityHandlerCreate__II, jint key_length, jint encoding_code) {
  return Enter(env, [&] {
    QOX_SecurityHandler handler = nullptr;
    Check([&] { return QOX_SecurityHandlerCreateFromEncCode("Standard", key_length, encoding_code, &handler); });
    return reinterpret_cast<jlong>(handler);
  });
}
NATIVE(jlong, sdf_SecurityHandler_Clone, jlong handler) { return Call<QOX_SecurityHandlerClone>(env, handler); }
NATIVE(void, sdf_SecurityHandler_Destroy, jlong handler) { Call<QOX_SecurityHandlerDestroy>(env, handler); }
NATIVE(void, sdf_SecurityHandler_ChangeUserPassword, jlong handler, jstring password) {
  Call<QOX_SecurityHandlerChangeUserPasswordUString>(env, handler, password);
}
NATIVE(void, sdf_SecurityHandler_ChangeUserPasswordBuffer, jlong handler, jbyteArray password) {
  Call<QOX_SecurityHandlerChangeUserPasswordBuffer>(env, handler, password);
}
NATIVE(void, sdf_SecurityHandler_ChangeMasterPassword, jlong handler, jstring password) {
  Call<QOX_SecurityHandlerChangeMasterPasswordUString>(env, handler, password);
}
NATIVE(void, sdf_SecurityHandler_ChangeMasterPasswordBuffer, jlong handler, jbyteArray password) {
  Call<QOX_SecurityHandlerChangeMasterPasswordBuffer>(env, handler, password);
}
NATIVE(jstring, sdf_SecurityHandler_GetUserPassword, jlong handler) {
  return Call<QOX_SecurityHandlerGetUserPassword>(env, handler);
}
NATIVE(jstring, sdf_SecurityHandler_GetMasterPassword, jlong handler) {
  return Call<QOX_SecurityHandlerGetMasterPassword>(env, handler);
}
NATIVE(jboolean, sdf_SecurityHandler_IsUserPasswordRequired, jlong handler) {
  return Call<QOX_SecurityHandlerIsUserPasswordRequired>(env, handler);
}
NATIVE(jboolean, sdf_SecurityHandler_IsMasterPasswordRequired, jlong handler) {
  return Call<QOX_SecurityHandlerIsMasterPasswordRequired>(env, handler);
}
NATIVE(jboolean, sdf_SecurityHandler_GetPermission, jlong handler, jint permission) {
  return Call<QOX_SecurityHandlerGetPermission>(env, handler, permission);
}
NATIVE(void, sdf_SecurityHandler_SetPermission, jlong handler, jint permission, jboolean allow) {
  Call<QOX_SecurityHandlerSetPermission>(env, handler, permission, allow);
}
NATIVE(void, sdf_SecurityHandler_ChangeRevisionNumber, jlong handler, jint revision) {
  Call<QOX_SecurityHandlerChangeRevisionNumber>(env, handler, revision);
}
NATIVE(jint, sdf_SecurityHandler_GetRevisionNumber, jlong handler) {
  return Call<QOX_SecurityHandlerGetRevisionNumber>(env, handler);
}
NATIVE(jint, sdf_SecurityHandler_GetKeyLength, jlong handler) {
  return Call<QOX_SecurityHandlerGetKeyLength>(env, handler);
}
NATIVE(jint, sdf_SecurityHandler_GetEncryptionAlgorithmID, jlong handler) {
  return Call<QOX_SecurityHandlerGetEncryptionAlgorithmID>(env, handler);
}
NATIVE(jstring, sdf_SecurityHandler_GetHandlerDocName, jlong handler) {
  return Call<QOX_SecurityHandlerGetHandlerDocName>(env, handler);
}
NATIVE(void, sdf_SecurityHandler_SetEncryptMetadata, jlong handler, jboolean encrypt) {
  Call<QOX_SecurityHandlerSetEncryptMetadata>(env, handler, encrypt);
}
NATIVE(jboolean, sdf_SecurityHandler_IsModified, jlong handler) {
  return Call<QOX_SecurityHandlerIsModified>(env, handler);
}
NATIVE(void, sdf_SecurityHandler_SetModified, jlong handler, jboolean modified) {
  Call<QOX_SecurityHandlerSetModified>(env, handler, modified);
}
NATIVE(jboolean, sdf_SecurityHandler_IsAES__J, jlong handler) { return Call<QOX_SecurityHandlerIsAES>(env, handler); }
NATIVE(jboolean, sdf_SecurityHandler_IsAES__JJ, jlong handler, jlong stream) {
  return Call<QOX_SecurityHandlerIsAESObj>(env, handler, stream);
}
NATIVE(jboolean, sdf_SecurityHandler_IsRC4, jlong handler) { return Call<QOX_SecurityHandlerIsRC4>(env, handler); }
