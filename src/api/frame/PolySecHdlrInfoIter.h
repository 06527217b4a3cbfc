// The registered kinds of security handlers, as they were when the C interface was asked for them.
#pragma once

#include "api/frame/PolyIterator.h"
#include "lumosa/QOX_Lumosa.h"
#include "sdf/security/SecurityManager.h"

namespace qox {

class PolySecHdlrInfoIter final : public PolyIterator {
public:
  using Entries = std::map<std::string, SDF::SecurityManager::Entry>;

  explicit PolySecHdlrInfoIter(Entries entries)
      : m_entries(std::make_shared<const Entries>(std::move(entries))), m_current(m_entries->begin()) {}

  void Next() override { ++m_current; }
  bool HasNext() const override { return m_current != m_entries->end(); }
  void* Current() override {
    m_info = {m_current->first.c_str(), m_current->second.description.c_str(),
              reinterpret_cast<QOX_SecurityHandlerFactory>(m_current->second.factory)};
    return &m_info;
  }
  void Assign(const PolyIterator& source) override {
    *this = SameKind<PolySecHdlrInfoIter>(source, "qox::PolySecHdlrInfoIter::Assign");
  }
  std::unique_ptr<PolyIterator> Clone() const override { return std::make_unique<PolySecHdlrInfoIter>(*this); }

private:
  std::shared_ptr<const Entries> m_entries;  // also of the copies
  Entries::const_iterator m_current;
  QOX_SecurityHandlerInfo m_info{};
};

}  // namespace qox
