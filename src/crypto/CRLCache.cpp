/*
 * Keeps a bounded list of revocation lists behind one mutex, which each operation on the list
 * holds while it runs. An insertion passes over a list that is already there, stamps a new one
 * with the current time and, when the limit is exceeded, removes an old one.
 */
#include "crypto/CRLCache.h"

#include <botan/x509_crl.h>

#include <algorithm>

#include "base/core/Exception.h"

namespace qox {

CRLCache& CRLCache::GetInstance() {
  static CRLCache instance;
  return instance;
}

size_t CRLCache::GetSize() const {
  std::lock_guard lock(m_mutex);
  return m_entries.size();
}

CRLCache::CRL CRLCache::GetItem(size_t index) const {
  std::lock_guard lock(m_mutex);
  // Another thread may have changed the list since the caller asked for its size; at() throws for
  // an index that is no longer valid.
  return m_entries.at(index).crl;
}

void CRLCache::PushBackItemIfNotPresent(const CRL& crl) {
  std::lock_guard lock(m_mutex);
  if (m_max_size == 0) return;
  const auto is_same = [contents = crl->tbs_data()](const Entry& entry) { return entry.crl->tbs_data() == contents; };
  if (std::ranges::any_of(m_entries, is_same)) return;
  const time_t now = std::time(nullptr);
  QOX_REQUIRE(now != -1, "Could not initialize time_t for purposes of CRL caching");
  m_entries.push_back({crl, now});
  if (m_entries.size() <= m_max_size) return;
  // Of those that came in the same second, the last one goes.
  const auto oldest = std::min_element(m_entries.rbegin(), m_entries.rend(), [](const Entry& a, const Entry& b) {
    return a.insertion_time < b.insertion_time;
  });
  // The base of a reverse iterator lies one behind its element, hence the step. With times 5, 5, 7
  // the second entry goes.
  m_entries.erase(std::next(oldest).base());
}

void CRLCache::SetMaxSize(size_t count) {
  std::lock_guard lock(m_mutex);
  m_max_size = count;
  m_entries.shrink_to_fit();
}

void CRLCache::Reset() {
  std::lock_guard lock(m_mutex);
  m_entries = {};
  m_max_size = 0;
}

}  // namespace qox
