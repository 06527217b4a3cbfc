#include "crypto/LibraryContext.h"

#include <openssl/crypto.h>
#include <openssl/err.h>
#include <openssl/provider.h>

#include <utility>

#include "base/core/Exception.h"

namespace qox::Crypto {
namespace {

struct LibraryContext {
  OSSL_LIB_CTX* context = nullptr;
  OSSL_PROVIDER* legacy_ciphers = nullptr;  // RC4 and other ciphers of old documents
  OSSL_PROVIDER* default_ciphers = nullptr;

  ~LibraryContext() {
    if (default_ciphers) OSSL_PROVIDER_unload(default_ciphers);
    if (legacy_ciphers) OSSL_PROVIDER_unload(legacy_ciphers);
    OSSL_LIB_CTX_free(context);
  }
};

// Not freed when the process ends without a stop: OpenSSL may have cleaned up before.
LibraryContext* g_current = nullptr;

}  // namespace

OSSL_LIB_CTX* GetLibraryContext() noexcept { return g_current ? g_current->context : nullptr; }

void CreateLibraryContext() {
  auto created = std::make_unique<LibraryContext>();
  ERR_set_mark();  // the host reads the same queue of errors
  created->context = OSSL_LIB_CTX_new();
  if (created->context) {
    created->legacy_ciphers = OSSL_PROVIDER_load(created->context, "legacy");
    created->default_ciphers = OSSL_PROVIDER_load(created->context, "default");
  }
  ERR_pop_to_mark();
  if (!created->legacy_ciphers || !created->default_ciphers)
    Common::Throw("load_legacy_and_default_provider()", 412, "PDF/Lumosa", "qox::Lumosa::InitOpenSSL",
                  "Failed to load providers");
  FreeLibraryContext();
  g_current = created.release();
}

void FreeLibraryContext() noexcept { delete std::exchange(g_current, nullptr); }

}  // namespace qox::Crypto
