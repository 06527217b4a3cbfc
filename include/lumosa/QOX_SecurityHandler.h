/* Security handlers: what encrypts a document, with which cipher, passwords and rights.
 *
 *   QOX_SecurityHandlerCreateDefault(&handler);
 *   QOX_SecurityHandlerChangeUserPassword(handler, "to open it");
 *   QOX_SecurityHandlerChangeMasterPassword(handler, "to change it");
 *   QOX_SecurityHandlerSetPermission(handler, QOX_PERMISSION_PRINT, false);
 *   QOX_SDFDocSetSecurityHandler(doc, handler);      the next save encrypts the document
 *
 * The caller owns the handlers that functions create, until a document takes them over. The handler of a document stays
 * the document's: change it in place. A handler serves one thread at a time. A null handler is an error, except where a
 * function says otherwise.
 */
#ifndef QOX_SECURITYHANDLER_H
#define QOX_SECURITYHANDLER_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

enum QOX_SecurityAlgorithm {
  QOX_SECURITY_RC4_40 = 1,
  QOX_SECURITY_RC4_128 = 2,
  QOX_SECURITY_AES_128 = 3,
  QOX_SECURITY_AES_256 = 4
};

enum QOX_SecurityPermission {
  QOX_PERMISSION_OWNER = 1,  /* everything */
  QOX_PERMISSION_OPEN = 2,   /* open the document: asks for a password that fits */
  QOX_PERMISSION_MODIFY = 3, /* change it in other ways than those below */
  QOX_PERMISSION_PRINT = 4,
  QOX_PERMISSION_PRINT_HIGH = 5,    /* print in full quality */
  QOX_PERMISSION_EXTRACT = 6,       /* copy text and graphics */
  QOX_PERMISSION_ANNOTATE = 7,      /* annotate, and fill in forms */
  QOX_PERMISSION_FILL_IN = 8,       /* fill in forms, and sign */
  QOX_PERMISSION_ACCESSIBILITY = 9, /* extract text for people who can't see it */
  QOX_PERMISSION_ASSEMBLE = 10      /* insert, turn and remove pages, make bookmarks */
};

/* Creation */

/* A password handler for an algorithm of QOX_SecurityAlgorithm, without passwords and with all rights granted. */
QOX_Exception QOX_SecurityHandlerCreate(uint32_t algorithm, QOX_SecurityHandler* result);

/* The same for AES with a key of 256 bits. */
QOX_Exception QOX_SecurityHandlerCreateDefault(QOX_SecurityHandler* result);

/* A password handler from what an encryption dictionary says: its /Filter, the size of the key in bits, and its /V.
 * These are also the first arguments of a factory that a client registers. */
QOX_Exception QOX_SecurityHandlerCreateFromEncCode(const char* name, int32_t key_bits, int32_t encoding_code,
                                                   QOX_SecurityHandler* result);

/* The library's own encryption. Only a program that has registered the same identifier opens such a document. */
QOX_Exception QOX_KavelloCustomSecurityHandlerCreate(uint32_t custom_id, QOX_SecurityHandler* result);

/* A new handler with the same settings and passwords, without the callbacks. Null for null. */
QOX_Exception QOX_SecurityHandlerClone(QOX_SecurityHandler handler, QOX_SecurityHandler* result);

/* Frees a handler that the caller owns; null is allowed. */
QOX_Exception QOX_SecurityHandlerDestroy(QOX_SecurityHandler handler);

/* Passwords. The user password opens the document, the master password gives all rights.
 *
 * The functions named Change set the passwords of the next save. Null texts and bytes change nothing, except that a
 * null buffer is an error; an empty text or count removes the password, except for a UString or a buffer, which then
 * change nothing. A UString is stored in the encoding that the revision asks for; before revision 5 it must consist of
 * characters of PDFDocEncoding. The other functions store the bytes as they are. */
QOX_Exception QOX_SecurityHandlerChangeUserPassword(QOX_SecurityHandler handler, const char* password);
QOX_Exception QOX_SecurityHandlerChangeUserPasswordNonAscii(QOX_SecurityHandler handler, const uint8_t* password,
                                                            uint64_t size);
QOX_Exception QOX_SecurityHandlerChangeUserPasswordUString(QOX_SecurityHandler handler, QOX_UString password);
QOX_Exception QOX_SecurityHandlerChangeUserPasswordBuffer(QOX_SecurityHandler handler, const uint8_t* password,
                                                          uint64_t size);
QOX_Exception QOX_SecurityHandlerChangeMasterPassword(QOX_SecurityHandler handler, const char* password);
QOX_Exception QOX_SecurityHandlerChangeMasterPasswordNonAscii(QOX_SecurityHandler handler, const uint8_t* password,
                                                              uint64_t size);
QOX_Exception QOX_SecurityHandlerChangeMasterPasswordUString(QOX_SecurityHandler handler, QOX_UString password);
QOX_Exception QOX_SecurityHandlerChangeMasterPasswordBuffer(QOX_SecurityHandler handler, const uint8_t* password,
                                                            uint64_t size);

/* The password to open a document with, whoever's it is. Null texts and bytes change nothing, a null buffer is an
 * error; an empty password is one, too. */
QOX_Exception QOX_SecurityHandlerInitPassword(QOX_SecurityHandler handler, const char* password);
QOX_Exception QOX_SecurityHandlerInitPasswordNonAscii(QOX_SecurityHandler handler, const uint8_t* password,
                                                      uint64_t size);
QOX_Exception QOX_SecurityHandlerInitPasswordUString(QOX_SecurityHandler handler, QOX_UString password);
QOX_Exception QOX_SecurityHandlerInitPasswordBuffer(QOX_SecurityHandler handler, const uint8_t* password,
                                                    uint64_t size);

/* The passwords as far as they are known. The handler keeps the text until the same function is called again; a
 * password may hold zero bytes, the size counts them. */
QOX_Exception QOX_SecurityHandlerGetUserPassword(QOX_SecurityHandler handler, const char** result);
QOX_Exception QOX_SecurityHandlerGetUserPasswordSize(QOX_SecurityHandler handler, uint32_t* result);
QOX_Exception QOX_SecurityHandlerGetMasterPassword(QOX_SecurityHandler handler, const char** result);
QOX_Exception QOX_SecurityHandlerGetMasterPasswordSize(QOX_SecurityHandler handler, uint32_t* result);

/* Whether there is a user password. */
QOX_Exception QOX_SecurityHandlerIsUserPasswordRequired(QOX_SecurityHandler handler, bool* result);

/* Whether all rights need a password of their own, as far as is known of a document that was opened. */
QOX_Exception QOX_SecurityHandlerIsMasterPasswordRequired(QOX_SecurityHandler handler, bool* result);

/* Rights, of QOX_SecurityPermission */

/* Whether a right is granted to users; other passwords are asked for up to three times. Who has opened the document
 * with the master password may do everything: QOX_PERMISSION_OWNER tells. */
QOX_Exception QOX_SecurityHandlerGetPermission(QOX_SecurityHandler handler, uint32_t permission, bool* result);

/* The steps of that: whether the right is granted now, whether there is another password to try, and what the handler
 * does when that one failed, too. */
QOX_Exception QOX_SecurityHandlerAuthorize(QOX_SecurityHandler handler, uint32_t permission, bool* result);
QOX_Exception QOX_SecurityHandlerGetAuthorizationData(QOX_SecurityHandler handler, uint32_t permission, bool* result);
QOX_Exception QOX_SecurityHandlerAuthorizeFailed(QOX_SecurityHandler handler);

/* Grants or denies a right to those who only know the user password. Does nothing for the first two. What is denied
 * counts only when there is a master password, and another one than that of users. */
QOX_Exception QOX_SecurityHandlerSetPermission(QOX_SecurityHandler handler, uint32_t permission, bool allow);

/* Settings */

/* 3 chooses RC4 with 128 bits, 4 AES with 128 bits, 6 AES with 256 bits, 2 RC4 with 40 bits. A document can't be saved
 * with any other number. */
QOX_Exception QOX_SecurityHandlerChangeRevisionNumber(QOX_SecurityHandler handler, uint32_t revision);
QOX_Exception QOX_SecurityHandlerGetRevisionNumber(QOX_SecurityHandler handler, uint32_t* result);

/* The size of the key in bytes, the /V and the /Filter of the encryption dictionary. The text belongs to the handler.
 */
QOX_Exception QOX_SecurityHandlerGetKeyLength(QOX_SecurityHandler handler, uint32_t* result);
QOX_Exception QOX_SecurityHandlerGetEncryptionAlgorithmID(QOX_SecurityHandler handler, uint32_t* result);
QOX_Exception QOX_SecurityHandlerGetHandlerDocName(QOX_SecurityHandler handler, const char** result);

/* Whether the document's metadata are encrypted, too; at first they are. */
QOX_Exception QOX_SecurityHandlerSetEncryptMetadata(QOX_SecurityHandler handler, bool encrypt);

/* Whether settings were changed since the last save. The next one then makes new keys and writes the whole document. */
QOX_Exception QOX_SecurityHandlerIsModified(QOX_SecurityHandler handler, bool* result);
QOX_Exception QOX_SecurityHandlerSetModified(QOX_SecurityHandler handler, bool modified);

/* The cipher. That of AES is chosen when a document is opened or saved: before, the answer is false. The second
 * function tells it for streams; the object is not looked at. */
QOX_Exception QOX_SecurityHandlerIsAES(QOX_SecurityHandler handler, bool* result);
QOX_Exception QOX_SecurityHandlerIsAESObj(QOX_SecurityHandler handler, QOX_Obj stream, bool* result);
QOX_Exception QOX_SecurityHandlerIsRC4(QOX_SecurityHandler handler, bool* result);

/* Handlers of the client's own making */

/* Reads the settings of an encryption dictionary, as the document does when it is opened. Does nothing when that is
 * null. The custom data are not used. */
QOX_Exception QOX_SecurityHandlerInitialize(QOX_SecurityHandler handler, QOX_SDFDoc doc, QOX_Obj encrypt_dict,
                                            void* custom_data);

/* Makes the encryption dictionary and the keys of the next save; the dictionary belongs to the document. After a
 * callback has made it, this still makes the standard one. */
QOX_Exception QOX_SecurityHandlerFillEncryptDict(QOX_SecurityHandler handler, QOX_SDFDoc doc, QOX_Obj* result);

/* Lets the user edit the settings, if the handler has a way to do that. The result tells whether it has. */
QOX_Exception QOX_SecurityHandlerEditSecurityData(QOX_SecurityHandler handler, QOX_SDFDoc doc, bool* result);

/* Functions of the client that take the place of the handler's own. All get the client's data as their first argument,
 * and again as their last one. They run on the thread that uses the handler. They may call functions of this header on
 * it, but none that calls them again. */
typedef void (*QOX_SecurityHandlerDestroyProc)(void* data);
typedef void* (*QOX_SecurityHandlerCloneProc)(void* data);
typedef bool (*QOX_SecurityHandlerAuthorizeProc)(void* data, uint32_t permission, void* same_data);
typedef void (*QOX_SecurityHandlerAuthorizeFailedProc)(void* data, void* same_data);
typedef bool (*QOX_SecurityHandlerGetAuthorizationDataProc)(void* data, uint32_t permission, void* same_data);
typedef bool (*QOX_SecurityHandlerEditSecurityDataProc)(void* data, QOX_SDFDoc doc, void* same_data);
typedef QOX_Obj (*QOX_SecurityHandlerFillEncryptDictProc)(void* data, QOX_SDFDoc doc, void* same_data);

/* Each function may be null; without data, none is called.
 *
 * `destroy` is called once, when the handler is destroyed. `clone` is only kept: copies of the handler have no
 * callbacks. `authorize` decides about rights; a document is opened only when a password fits, too.
 * `get_authorization_data` gives the handler another password with QOX_SecurityHandlerInitPassword and returns whether
 * it did. `fill_encrypt_dict` returns the encryption dictionary of a save: that of QOX_SecurityHandlerFillEncryptDict,
 * with the client's own entries.
 *
 * What was set before is forgotten, without a call of its `destroy`. Handlers that were cloned, and those of
 * QOX_KavelloCustomSecurityHandlerCreate, take no callbacks: both functions fail for them. */
QOX_Exception QOX_SecurityHandlerSetDerived(QOX_SecurityHandler handler, void* data,
                                            QOX_SecurityHandlerDestroyProc destroy, QOX_SecurityHandlerCloneProc clone,
                                            QOX_SecurityHandlerAuthorizeProc authorize,
                                            QOX_SecurityHandlerAuthorizeFailedProc authorize_failed,
                                            QOX_SecurityHandlerGetAuthorizationDataProc get_authorization_data,
                                            QOX_SecurityHandlerEditSecurityDataProc edit_security_data,
                                            QOX_SecurityHandlerFillEncryptDictProc fill_encrypt_dict);

/* What was set. Results that are not wanted may be null; a null handler changes none of them. */
QOX_Exception QOX_SecurityHandlerGetDerived(QOX_SecurityHandler handler, void** data,
                                            QOX_SecurityHandlerDestroyProc* destroy,
                                            QOX_SecurityHandlerCloneProc* clone,
                                            QOX_SecurityHandlerAuthorizeProc* authorize,
                                            QOX_SecurityHandlerAuthorizeFailedProc* authorize_failed,
                                            QOX_SecurityHandlerGetAuthorizationDataProc* get_authorization_data,
                                            QOX_SecurityHandlerEditSecurityDataProc* edit_security_data,
                                            QOX_SecurityHandlerFillEncryptDictProc* fill_encrypt_dict);

#ifdef __cplusplus
}
#endif

#endif
