// The library's own OpenSSL context, apart from the one that the host program uses: neither sees the other's providers.
// Every call of OpenSSL that takes a context gets this one.
#pragma once

#include <openssl/types.h>

namespace qox::Crypto {

// Loaded at its first use. Null, OpenSSL's default context, while the library is not started.
OSSL_LIB_CTX* GetLibraryContext();

// Part of the library's start and stop. OpenSSL itself is not touched before it is needed, unless its old ciphers are
// not where they should be: then the start tries to load them, and raises "Failed to load providers" when it can't.
void CreateLibraryContext();
void FreeLibraryContext() noexcept;

}  // namespace qox::Crypto
