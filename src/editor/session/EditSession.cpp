#include "editor/session/EditSession.h"

#include <algorithm>
#include <set>

#include "editor/EditError.h"
#include "editor/page/write/PageWriter.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/ocg/Context.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/ContentWalk.h"

namespace qox::PDF::Editor {
namespace {

using SDF::N;
using SDF::Obj;

void ForEachStream(const Page& page, auto visit) {
  Obj* const contents = SDF::FindLive(page.GetSDFObj(), N::Contents);
  if (!contents) return;
  if (!contents->IsArray()) return visit(AsIndirect(contents));
  for (size_t i = 0; i < contents->Size(); ++i) visit(AsIndirect(contents->GetAt(i)));
}

// What a page showed before it was written, to be put back when a later one fails.
class OldContent {
public:
  explicit OldContent(const Page& page) : m_page(page) {
    for (size_t i = 0; i < std::size(kKeys); ++i)
      if (const Obj* const value = page.GetSDFObj()->FindObj(kKeys[i])) m_values[i].reset(value->Clone());
    ForEachStream(page, [this](SDF::Indirect* stream) {
      if (stream) streams.insert(stream);
    });
  }

  void PutBack() {
    for (size_t i = 0; i < std::size(kKeys); ++i) {
      if (m_values[i])
        m_page.GetSDFObj()->Put(kKeys[i], std::move(m_values[i]));
      else
        m_page.GetSDFObj()->Erase(kKeys[i]);
    }
  }

  std::set<SDF::Indirect*> streams;

private:
  static constexpr N kKeys[] = {N::Contents, N::Resources};
  Page m_page;
  SDF::ObjHolder m_values[std::size(kKeys)];
};

// Nobody refers to them any more, but plain saves would keep them.
void FreeUnused(const PDFDoc& doc, const std::vector<OldContent>& old) {
  std::set<SDF::Indirect*> streams;
  for (const OldContent& content : old) streams.insert(content.streams.begin(), content.streams.end());
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page)
    ForEachStream(page.Current(), [&streams](SDF::Indirect* stream) { streams.erase(stream); });
  for (SDF::Indirect* const stream : streams) doc.GetDocument().FreeObj(*stream);
}

}  // namespace

EditSession::EditSession(SDF::Document& doc) : m_doc(doc) {}
EditSession::~EditSession() = default;

PageItems& EditSession::Items(uint32_t page) {
  std::unique_ptr<PageItems>& items = m_pages[page];
  if (items) return *items;
  const PDFDoc doc{RefPtr<SDF::Document>(&m_doc)};
  const Page found = doc.FindPage(page);
  if (!found.IsValid()) {
    m_pages.erase(page);
    FailEdit(EditCode::out_of_range, "ipDocGetPage: pageNum (%d)", static_cast<int>(page));
  }
  if (!m_layers && doc.HasOC()) m_layers = std::make_unique<OCG::Context>(OCG::Config(doc.GetOCGConfig()));
  items = std::make_unique<PageItems>(found, m_layers.get(), m_next_id);
  return *items;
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
  try {
    for (const auto& [number, items] : m_pages) {
      if (!items->is_changed) continue;
      const Page page = doc.GetPage(number);
      old.emplace_back(page);
      WriteItems(page, *items);
    }
  } catch (...) {
    for (OldContent& content : old) content.PutBack();
    throw;
  }
  if (!old.empty()) FreeUnused(doc, old);
  Drop();
}

void EditSession::Drop() {
  m_pages.clear();
  m_layers.reset();
  m_styles.reset();
}

}  // namespace qox::PDF::Editor
