/*
 * Holds one OpenSSL context with its legacy and default providers behind an atomic pointer. When
 * the legacy module can be read, the start only sets a flag, and the first request for the context
 * loads it under the lock. The stop clears the flag and deletes the context, so pointers handed
 * out before must not be used after it.
 */
#include "crypto/LibraryContext.h"

#include <openssl/crypto.h>
#include <openssl/err.h>
#include <openssl/provider.h>
#include <unistd.h>

#include <atomic>
#include <cstdlib>
#include <mutex>

#include "base/core/Exception.h"
#include "crypto/OpenSSLObjects.h"

namespace qox::Crypto {
namespace {

struct LibraryContext {
  OSSL_LIB_CTX* context = nullptr;
  OSSL_PROVIDER* legacy_ciphers = nullptr;  // RC4 and other ciphers of old documents
  OSSL_PROVIDER* default_ciphers = nullptr;

  // The providers live in the context, so they are unloaded before it is freed. Each may be null
  // when loading broke off half-way.
  ~LibraryContext() {
    if (default_ciphers) OSSL_PROVIDER_unload(default_ciphers);
    if (legacy_ciphers) OSSL_PROVIDER_unload(legacy_ciphers);
    OSSL_LIB_CTX_free(context);
  }
};

std::unique_ptr<LibraryContext> Load() {
  auto loaded = std::make_unique<LibraryContext>();
  const ErrorQueueGuard guard;
  loaded->context = OSSL_LIB_CTX_new();
  if (loaded->context) {
    // Once a provider is loaded by name, OpenSSL no longer adds the default one by itself, so both
    // are named.
    loaded->legacy_ciphers = OSSL_PROVIDER_load(loaded->context, "legacy");
    loaded->default_ciphers = OSSL_PROVIDER_load(loaded->context, "default");
  }
  if (!loaded->legacy_ciphers || !loaded->default_ciphers)
    Common::Throw("load_legacy_and_default_provider()", 412, "PDF/Lumosa", "qox::Lumosa::InitOpenSSL",
                  "Failed to load providers");
  return loaded;
}

bool HasLegacyModule() {
  const char* const folder = std::getenv("OPENSSL_MODULES");
  return access((std::string(folder ? folder : LUMOSA_OPENSSL_MODULES) + "/legacy.so").c_str(), R_OK) == 0;
}

std::mutex g_lock;
bool g_is_started = false;
// Not freed when the process ends without a stop: OpenSSL may have cleaned up before.
std::atomic<LibraryContext*> g_current{nullptr};

}  // namespace

OSSL_LIB_CTX* GetLibraryContext() {
  if (const LibraryContext* const current = g_current) return current->context;
  std::lock_guard lock(g_lock);
  if (!g_is_started) return nullptr;
  // Tested again under the lock, as another thread may have loaded it since the first look.
  if (!g_current) g_current = Load().release();
  return g_current.load()->context;
}

void CreateLibraryContext() {
  // Runs before the lock is taken, as it takes the same non-recursive mutex. It leaves the flag
  // false, and so it stays when Load raises an error.
  FreeLibraryContext();
  std::lock_guard lock(g_lock);
  if (!HasLegacyModule()) g_current = Load().release();
  g_is_started = true;
}

void FreeLibraryContext() noexcept {
  std::lock_guard lock(g_lock);
  g_is_started = false;
  delete g_current.exchange(nullptr);
}

}  // namespace qox::Crypto
