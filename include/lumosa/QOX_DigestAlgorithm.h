/* Digests and bare signatures, for programs that put a signature together themselves. Vectors hold bytes and are the
 * caller's.
 */
#ifndef QOX_DIGESTALGORITHM_H
#define QOX_DIGESTALGORITHM_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_DigestAlgorithmType {
  QOX_DigestAlgorithmSHA1,
  QOX_DigestAlgorithmSHA256,
  QOX_DigestAlgorithmSHA384,
  QOX_DigestAlgorithmSHA512,
  QOX_DigestAlgorithmRIPEMD160,
  QOX_DigestAlgorithmUnknown
} QOX_DigestAlgorithmType;

/* The digest of the data, by SHA-1 or SHA-2. */
QOX_Exception QOX_DigestAlgorithmCalculateDigest(QOX_DigestAlgorithmType type, const uint8_t* data, uint64_t size,
                                                 QOX_Vector* result);

/* Signs a digest, which must be of the given type, with the private key of a PKCS #12 file. */
QOX_Exception QOX_DigestAlgorithmSignDigest(const uint8_t* digest, uint64_t digest_size, QOX_DigestAlgorithmType type,
                                            QOX_UString key_file, QOX_UString password, QOX_Vector* result);
QOX_Exception QOX_DigestAlgorithmSignDigestWithKeyfileBuffer(const uint8_t* digest, uint64_t digest_size,
                                                             QOX_DigestAlgorithmType type, const uint8_t* key_file,
                                                             uint64_t key_file_size, QOX_UString password,
                                                             QOX_Vector* result);

#ifdef __cplusplus
}
#endif

#endif
