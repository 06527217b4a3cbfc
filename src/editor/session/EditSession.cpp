#include "editor/session/EditSession.h"

#include <algorithm>

#include "editor/EditError.h"
#include "editor/page/write/OwnObjects.h"
#include "editor/page/write/PageWriter.h"
#include "pdf/ocg/Context.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

using SDF::N;
using SDF::Obj;

// What a page showed before it was written, to be put back when a later one fails.
class OldContent {
public:
  explicit OldContent(const Page& page) : m_page(page) {
    for (size_t i = 0; i < std::size(kKeys); ++i)
      if (const Obj* const value = page.GetSDFObj()->FindObj(kKeys[i])) m_values[i].reset(value->Clone());
  }

  void PutBack() {
    for (size_t i = 0; i < std::size(kKeys); ++i) {
      if (m_values[i])
        m_page.GetSDFObj()->Put(kKeys[i], std::move(m_values[i]));
      else
        m_page.GetSDFObj()->Erase(kKeys[i]);
    }
  }

private:
  static constexpr N kKeys[] = {N::Contents, N::Resources};
  Page m_page;
  SDF::ObjHolder m_values[std::size(kKeys)];
};

}  // namespace

EditSession::EditSession(SDF::Document& doc) : m_doc(doc) {}
EditSession::~EditSession() = default;

PageItems& EditSession::Items(uint32_t page) {
  if (PageItems* const known = FindItems(page)) return *known;
  const PDFDoc doc{RefPtr<SDF::Document>(&m_doc)};
  const Page found = doc.FindPage(page);
  if (!found.IsValid()) FailEdit(EditCode::out_of_range, "ipDocGetPage: pageNum (%d)", static_cast<int>(page));
  if (!m_layers && doc.HasOC()) m_layers = std::make_unique<OCG::Context>(OCG::Config(doc.GetOCGConfig()));
  auto items = std::make_unique<PageItems>(found, m_layers.get(), m_next_id);
  return *(m_pages[page] = std::move(items));
}

PageItems* EditSession::FindItems(uint32_t page) const noexcept {
  const auto found = m_pages.find(page);
  return found == m_pages.end() ? nullptr : found->second.get();
}

bool EditSession::IsChanged() const noexcept {
  return std::ranges::any_of(m_pages, [](const auto& page) { return page.second->is_changed; });
}

StyleStore& EditSession::Styles() {
  if (!m_styles) m_styles = std::make_unique<StyleStore>(m_doc);
  return *m_styles;
}

void EditSession::Commit() {
  const PDFDoc doc{RefPtr<SDF::Document>(&m_doc)};
  std::vector<OldContent> old;
  OwnObjects unused;
  try {
    for (const auto& [number, items] : m_pages) {
      if (!items->is_changed) continue;
      const Page page = doc.GetPage(number);
      old.emplace_back(page);
      WriteItems(page, *items, unused);
    }
  } catch (...) {
    for (OldContent& content : old) content.PutBack();
    throw;
  }
  if (!old.empty()) unused.FreeUnused(doc);
  Drop();
}

void EditSession::Drop() {
  m_pages.clear();
  m_layers.reset();
  m_styles.reset();
}

}  // namespace qox::PDF::Editor
