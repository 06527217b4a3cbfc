// Which handler opens the documents of which /Filter.
#pragma once

#include <map>
#include <mutex>

#include "sdf/doc/SecurityHandler.h"

namespace qox::SDF {

// Makes a handler, which the caller owns, or none. `custom_data` comes from who opens the document.
using SecurityHandlerFactory = SecurityHandler* (*)(const char* filter, int key_bits, int version, void* custom_data);

class SecurityManager {
public:
  struct Entry {
    std::string description;  // for people
    SecurityHandlerFactory factory;
  };

  static SecurityManager& Instance();

  void RegisterSecurityHandler(const std::string& filter, Entry entry);  // takes the place of an earlier one
  // An unknown filter is an error. With `built_in_only` there is no handler when it would be a client's.
  std::unique_ptr<SecurityHandler> GetSecurityHandler(const std::string& filter, int key_bits, int version,
                                                      void* custom_data, bool built_in_only) const;
  std::map<std::string, Entry> GetEntries() const;
  void Reset();  // leaves only what is built in

private:
  SecurityManager();

  mutable std::mutex m_lock;
  std::map<std::string, Entry> m_entries;
};

}  // namespace qox::SDF
