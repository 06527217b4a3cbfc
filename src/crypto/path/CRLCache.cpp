/*
 * Keeps downloaded revocation lists in one cache for the process, found by address and guarded by
 * one lock. The cache is made by the first KeepCRL and dropped by ForgetCRLs; a KeepCRL after that
 * would start a new one.
 */
#include "crypto/path/CRLCache.h"

#include <openssl/x509.h>

#include <algorithm>
#include <mutex>
#include <optional>

#include "base/memory/LRUObjectCache.h"

namespace qox::Crypto {
namespace {

constexpr uint64_t kBudget = 256 << 20;
constexpr size_t kSizeInMemory = 4;  // times that in the file

struct KeptCRL : iSizedObject {
  KeptCRL(std::shared_ptr<X509_CRL> list, size_t bytes) : crl(std::move(list)), size(bytes) {}
  uint32_t GetSizeInBytes() const override {
    // Multiplied in 64 bits and then capped: a file of 1 GiB would count as 2^32, which is 0 in 32
    // bits.
    return static_cast<uint32_t>(std::min<uint64_t>(uint64_t{size} * kSizeInMemory, UINT32_MAX));
  }

  const std::shared_ptr<X509_CRL> crl;
  const size_t size;
};

struct Cache {
  std::mutex lock;
  std::optional<LRUObjectCache> lists;
};

Cache& GetCache() {
  static Cache cache;
  return cache;
}

}  // namespace

std::shared_ptr<X509_CRL> FindCRL(const std::string& address) {
  Cache& cache = GetCache();
  std::lock_guard lock(cache.lock);
  const auto kept = cache.lists ? cache.lists->Get(address) : nullptr;
  if (!kept) return nullptr;
  const auto& crl = static_cast<const KeptCRL&>(*kept).crl;
  // OpenSSL answers 0 for a time it can't read, so such a list counts as expired too. The caller
  // gets a share of the list, which outlives its removal from the cache.
  return X509_cmp_current_time(X509_CRL_get0_nextUpdate(crl.get())) > 0 ? crl : nullptr;
}

void KeepCRL(const std::string& address, const std::shared_ptr<X509_CRL>& crl, size_t size_in_bytes) {
  Cache& cache = GetCache();
  std::lock_guard lock(cache.lock);
  if (!cache.lists) cache.lists.emplace(kBudget);
  cache.lists->Put(address, std::make_shared<KeptCRL>(crl, size_in_bytes));
}

void ForgetCRLs() noexcept {
  Cache& cache = GetCache();
  std::lock_guard lock(cache.lock);
  cache.lists.reset();
}

}  // namespace qox::Crypto
