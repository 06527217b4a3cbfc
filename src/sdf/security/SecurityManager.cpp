/*
 * Keeps one process-wide table that maps a /Filter name to the factory of its handler.
 * Registration, lookup, listing and reset take the same mutex, so threads may mix them.
 */
#include "sdf/security/SecurityManager.h"

#include "base/core/Exception.h"
#include "sdf/security/DefaultSecurityHandler.h"
#include "sdf/security/KavelloCustomSecurityHandler.h"

namespace qox::SDF {

SecurityManager::SecurityManager() : m_entries{{"Standard", {"Standard Security", DefaultSecurityHandler::Create}}} {}

SecurityManager& SecurityManager::Instance() {
  static SecurityManager manager;
  return manager;
}

void SecurityManager::RegisterSecurityHandler(const std::string& filter, Entry entry) {
  std::lock_guard lock(m_lock);
  m_entries.insert_or_assign(filter, std::move(entry));
}

std::unique_ptr<SecurityHandler> SecurityManager::GetSecurityHandler(const std::string& filter, int key_bits,
                                                                     int version, void* custom_data,
                                                                     bool built_in_only) const {
  SecurityHandlerFactory factory = nullptr;
  {
    // Copies the pointer and drops the lock before the factory runs, so a factory may call the
    // manager without deadlock.
    std::lock_guard lock(m_lock);
    if (const auto entry = m_entries.find(filter); entry != m_entries.end()) factory = entry->second.factory;
  }
  QOX_REQUIRE_AS("false", factory, "Requested security handler was not found.");
  // Compares the factory and not the name, so a client's factory registered as "Standard" gives
  // null here too.
  if (built_in_only && factory != DefaultSecurityHandler::Create && factory != KavelloCustomSecurityHandler::Create)
    return nullptr;
  return std::unique_ptr<SecurityHandler>(factory(filter.c_str(), key_bits, version, custom_data));
}

std::map<std::string, SecurityManager::Entry> SecurityManager::GetEntries() const {
  std::lock_guard lock(m_lock);
  return m_entries;
}

void SecurityManager::Reset() {
  // A temporary manager supplies the built-in table. The replaced entries are destroyed after the
  // lock is released, since `built_in` was declared before it.
  auto built_in = SecurityManager().m_entries;
  std::lock_guard lock(m_lock);
  m_entries.swap(built_in);
}

}  // namespace qox::SDF
