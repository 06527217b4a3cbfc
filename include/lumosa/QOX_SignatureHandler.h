/* Signature handlers: the client's own way to sign documents, for instance with a key on a card.
 *
 * When a document is saved that such a handler signs, the library resets it, gives it all bytes that the signature
 * covers, in pieces of at most 4096, asks for the signature and resets it again. The callbacks run on the thread that
 * saves. Each gets the client's `impl` as its last argument and returns null, or an error object, which makes the save
 * fail.
 *
 * The caller owns a handler until a document takes it over.
 */
#ifndef QOX_SIGNATUREHANDLER_H
#define QOX_SIGNATUREHANDLER_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct {
  const uint8_t* m_data;
  uint64_t m_size;
} QOX_ByteSpan;

/* Puts the name of the handler, the /Filter of its signatures, into an empty string; a new string in its place is the
 * handler's, too. */
typedef QOX_Exception (*QOX_SignatureHandlerGetNameProc)(QOX_UString* name, void* impl);
/* Takes the next bytes, which are valid during the call only. */
typedef QOX_Exception (*QOX_SignatureHandlerAppendDataProc)(const QOX_ByteSpan* data, void* impl);
/* Forgets all bytes and sets *done, which is false, to true. */
typedef QOX_Exception (*QOX_SignatureHandlerResetProc)(bool* done, void* impl);
/* Tells where the signature of the bytes is. They stay the client's; the library copies them at once. */
typedef QOX_Exception (*QOX_SignatureHandlerCreateSignatureProc)(QOX_ByteSpan* signature, void* impl);
/* The end of the handler. What this returns is ignored. */
typedef QOX_Exception (*QOX_SignatureHandlerDestructorProc)(void* impl);

/* Any callback may be null; a document can't be signed without the first four. */
QOX_Exception QOX_SignatureHandlerCreate(QOX_SignatureHandlerGetNameProc get_name,
                                         QOX_SignatureHandlerAppendDataProc append_data,
                                         QOX_SignatureHandlerResetProc reset,
                                         QOX_SignatureHandlerCreateSignatureProc create_signature,
                                         QOX_SignatureHandlerDestructorProc destructor, void* impl,
                                         QOX_SignatureHandler* result);

/* Frees a handler that the caller owns. When `impl` is not null, the caller gets the client's object back there and the
 * destructor callback is not called. Does nothing for a null handler. */
QOX_Exception QOX_SignatureHandlerDestroy(QOX_SignatureHandler handler, void** impl);

/* The client's object. */
QOX_Exception QOX_SignatureHandlerGetUserImpl(QOX_SignatureHandler handler, void** impl);

/* These call the callbacks, with the arguments as they are, and fail when there is none. */
QOX_Exception QOX_SignatureHandlerGetName(QOX_SignatureHandler handler, QOX_UString* name);
QOX_Exception QOX_SignatureHandlerAppendData(QOX_SignatureHandler handler, const QOX_ByteSpan* data);
QOX_Exception QOX_SignatureHandlerReset(QOX_SignatureHandler handler, bool* done);
QOX_Exception QOX_SignatureHandlerCreateSignature(QOX_SignatureHandler handler, QOX_ByteSpan* signature);
QOX_Exception QOX_SignatureHandlerDestructor(QOX_SignatureHandler handler);

#ifdef __cplusplus
}
#endif

#endif
