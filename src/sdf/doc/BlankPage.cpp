/*
 * Keeps one blank page for a document, as a part of it, and hands out the same object at each
 * request.
 */
#include "sdf/doc/BlankPage.h"

#include "sdf/doc/Document.h"

namespace qox::SDF {

namespace {

class BlankPage final : public DocPart {
public:
  explicit BlankPage(Document& doc) : m_page(*new DummyPage(doc)) {}
  // Objects of the document may refer to the page, and go later.
  ~BlankPage() override {
    m_page.UnloadDirect();
    m_page.GetDocument().xref.Retire(&m_page);
  }

  Obj* Get() {
    std::lock_guard lock(m_page.GetDocument().object_lock);
    // Under the lock, two threads that ask at once still get one dictionary. Its box of 612 by 792
    // units is 8.5 by 11 inches.
    if (!m_page.Loaded()) {
      std::unique_ptr<Dict> page(new Dict);
      page->PutName(N::Type, N::Page);
      page->PutRect(N::MediaBox, 0, 0, 612, 792);
      page->PutDict(N::Resources);
      m_page.SetDirect(std::move(page));
    }
    return &m_page;
  }

private:
  DummyPage& m_page;
};

}  // namespace

Obj* GetDummyPage(Document& doc) { return doc.Part<BlankPage>().Get(); }

}  // namespace qox::SDF
