// Certificate revocation lists that were downloaded, kept for later validations of this process.
#pragma once

#include <ctime>
#include <memory>
#include <mutex>
#include <vector>

namespace Botan {
class X509_CRL;
}

namespace qox {

// Any thread may call any operation.
class CRLCache {
public:
  using CRL = std::shared_ptr<const Botan::X509_CRL>;

  static CRLCache& GetInstance();

  size_t GetSize() const;
  CRL GetItem(size_t index) const;
  // Lets the oldest list go when there are too many.
  void PushBackItemIfNotPresent(const CRL& crl);
  // 0, as it is at first, keeps nothing new. Lists that are too many stay until new ones come.
  void SetMaxSize(size_t count);
  void Reset();  // empty and without room, as at first

private:
  struct Entry {
    CRL crl;
    time_t insertion_time;
  };

  mutable std::mutex m_mutex;
  std::vector<Entry> m_entries;  // in the order of their insertion
  size_t m_max_size = 0;
};

}  // namespace qox
