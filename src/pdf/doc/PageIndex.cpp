/*
 * Finds a page's number by walking the page tree and noting each page on the way. Later questions
 * are answered from the notes or take the walk further. Refresh, called under the lock, drops both
 * once the identifier is stale.
 */
#include "pdf/doc/PageIndex.h"

#include "base/core/Exception.h"
#include "pdf/doc/PageDownload.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

// False when the document has no page tree.
bool PageIndex::Refresh() {
  if (m_identifier && !m_identifier->IsStale()) return true;
  m_numbers.clear();
  m_next.reset();
  Obj* catalog = m_doc.GetRoot();
  Obj* root = catalog->FindObj(N::Pages);
  if (!root) return false;
  m_next.emplace(root, 1);  // fails for a tree that can't be read
  // Comes last: if the iterator throws, the old identifier, stale or null, stays and the next call
  // starts afresh.
  m_identifier = std::make_unique<SDF::SkipPagesCacheIdentifier>(*catalog);
  return true;
}

uint32_t PageIndex::GetNumber(const Obj& page) {
  if (const PageDownload* download = PageDownload::Find(m_doc)) return download->FindPageNumber(page);
  std::lock_guard lock(m_lock);
  try {
    if (!Refresh()) return 0;
    if (const auto known = m_numbers.find(&page); known != m_numbers.end()) return known->second;
    while (!m_next->AtEnd()) {
      const Obj* current = m_next->Current().GetSDFObj();
      const uint32_t number = m_next->GetPageNumber();
      ++*m_next;
      // A page that stands in the tree twice keeps its first number.
      m_numbers.try_emplace(current, number);
      if (current == &page) return number;
    }
  } catch (const Common::Exception&) {  // a damaged tree doesn't have the page
  }
  return 0;
}

uint32_t Page::GetIndex() const {
  SDF::Document* doc = mp_leaf_node ? mp_leaf_node->GetDoc() : nullptr;
  return doc ? doc->Part<PageIndex>().GetNumber(*mp_leaf_node) : 0;
}

}  // namespace qox::PDF
