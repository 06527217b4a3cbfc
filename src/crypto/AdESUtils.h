// The signed attributes that bind a signature to one certificate of the signer.
#pragma once

#include <openssl/ess.h>
#include <openssl/pkcs7.h>

// These return false when the attribute can't be added. The last argument stays the caller's.
bool pkcs7_add1_signing_cert_lumosa(PKCS7_SIGNER_INFO* signer, const ESS_SIGNING_CERT* attribute);
bool pkcs7_add1_signing_cert_v2_lumosa(PKCS7_SIGNER_INFO* signer, const ESS_SIGNING_CERT_V2* attribute);
