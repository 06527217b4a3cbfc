// The numbers of a document's pages. The page tree is walked once, as far as it was asked for, and again only after it
// changed.
#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <unordered_map>

#include "pdf/doc/PageIterator.h"
#include "sdf/doc/CacheIdentifier.h"
#include "sdf/doc/DocPart.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

class PageIndex : public SDF::DocPart {
public:
  explicit PageIndex(SDF::Document& doc) noexcept : m_doc(doc) {}

  uint32_t GetNumber(const SDF::Obj& page);  // from 1; 0 when the page isn't in the page tree

private:
  bool Refresh();

  SDF::Document& m_doc;
  std::mutex m_lock;
  std::unique_ptr<SDF::CacheIdentifier> m_identifier;
  std::unordered_map<const SDF::Obj*, uint32_t> m_numbers;
  std::optional<PageIterator> m_next;  // where the walk goes on
};

}  // namespace qox::PDF
