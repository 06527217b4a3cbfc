// The library's own OpenSSL context, apart from the one that the host program uses: neither sees the other's providers.
// Every call of OpenSSL that takes a context gets this one.
#pragma once

#include <openssl/types.h>

namespace qox::Crypto {

// Null, OpenSSL's default context, while the library is not started.
OSSL_LIB_CTX* GetLibraryContext() noexcept;

// Part of the library's start and stop. A failure raises "Failed to load providers" and leaves nothing behind.
void CreateLibraryContext();
void FreeLibraryContext() noexcept;

}  // namespace qox::Crypto
