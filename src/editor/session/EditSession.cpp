/*
 * Holds changes to pages in memory and writes them together in Commit. A page number is looked up
 * when a call comes in, and what belongs to the page is then kept under its dictionary, so edits
 * follow their page when others are inserted before it. Items and layers are read when first
 * needed, while the Find functions only look. Commit first writes page contents, which can be put
 * back, then annotations and properties, and ends in Drop, after which references to items or
 * stories are stale.
 */
#include "editor/session/EditSession.h"

#include <algorithm>
#include <utility>

#include "editor/EditError.h"
#include "editor/page/PageId.h"
#include "editor/page/write/OwnObjects.h"
#include "editor/page/write/PageWriter.h"
#include "editor/story/StoryEdits.h"
#include "editor/story/covers/CoverEdits.h"
#include "editor/story/growth/LowerObjects.h"
#include "editor/story/marks/FrameMarks.h"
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
  // A key that the page's own dictionary lacks leaves a null here, which PutBack turns into an
  // erase. A page that inherited its Resources thus inherits them again.
  explicit OldContent(const Page& page) : m_page(page) {
    for (size_t i = 0; i < std::size(kKeys); ++i)
      if (const Obj* const value = page.GetSDFObj()->FindObj(kKeys[i])) m_values[i].reset(value->Clone());
  }

  const Page& GetPage() const noexcept { return m_page; }

  // Moves the values out, so it works once per object.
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

using Streams = std::vector<std::pair<const Obj*, uint64_t>>;  // with their sizes

// Notes which stream objects make up the content and how long they are, without reading their
// bytes. Contents may be one stream or an array of them; entries that are no streams are left out.
Streams ListStreams(const Page& page) {
  Streams streams;
  const auto add = [&streams](const Obj& stream) {
    if (stream.IsStream()) streams.emplace_back(stream.GetDirect(), stream.GetRawStreamLength());
  };
  const Obj* const contents = SDF::FindLive(page.GetSDFObj(), N::Contents);
  if (contents && contents->IsArray())
    for (size_t i = 0; i < contents->Size(); ++i) add(*contents->GetAt(i));
  else if (contents)
    add(*contents);
  return streams;
}

}  // namespace

struct EditSession::ReadPage {
  // The streams are noted when the page is first asked for, before items are read from them, so
  // that Commit can compare against that state.
  explicit ReadPage(const Page& page) : page(page), streams(ListStreams(page)) {}
  // Kept apart from IsChanged because a page with nothing but annotation edits needs no new
  // content, and Commit then leaves its streams alone.
  bool HasNewContent() const noexcept { return (items && items->is_changed) || (story && story->is_changed); }
  bool IsChanged() const noexcept { return HasNewContent() || !added_annots.empty() || !removed_annots.empty(); }

  Page page;
  Streams streams;  // that the items and the story were read from
  std::unique_ptr<PageItems> items;
  std::unique_ptr<Story> story;
  std::vector<Obj*> added_annots{}, removed_annots{};
};

EditSession::EditSession(SDF::Document& doc) : m_doc(doc) {}
EditSession::~EditSession() = default;

EditSession::ReadPage* EditSession::Find(const Page& page) const noexcept {
  const auto found = m_pages.find(page.GetSDFObj());
  return found == m_pages.end() ? nullptr : found->second.get();
}

EditSession::ReadPage& EditSession::GetPage(uint32_t page) {
  const PDFDoc doc{RefPtr<SDF::Document>(&m_doc)};
  const Page found = doc.FindPage(page);
  if (!found.IsValid()) FailEdit(EditCode::out_of_range, "ipDocGetPage: pageNum (%d)", static_cast<int>(page));
  // The lookup makes an empty slot for a new page, which the next line fills. Invalid numbers have
  // thrown before, so they leave no entry.
  std::unique_ptr<ReadPage>& read = m_pages[found.GetSDFObj()];
  if (!read) read = std::make_unique<ReadPage>(found);
  return *read;
}

PageItems& EditSession::Items(uint32_t page) {
  ReadPage& read = GetPage(page);
  if (read.items) return *read.items;
  const PDFDoc doc{RefPtr<SDF::Document>(&m_doc)};
  // Made once, for the first page that is read while the document has layers, and shared by later
  // pages until Drop.
  if (!m_layers && doc.HasOC()) m_layers = std::make_unique<OCG::Context>(OCG::Config(doc.GetOCGConfig()));
  read.items = std::make_unique<PageItems>(read.page, m_layers.get(), m_next_id);
  return *read.items;
}

// Also null for a page that is known only through its annotations or its story, since those make
// an entry without items.
PageItems* EditSession::FindItems(uint32_t page) const {
  ReadPage* const found = Find(PDFDoc(RefPtr<SDF::Document>(&m_doc)).FindPage(page));
  return found ? found->items.get() : nullptr;
}

Story* EditSession::FindStory(uint32_t page) const {
  ReadPage* const found = Find(PDFDoc(RefPtr<SDF::Document>(&m_doc)).FindPage(page));
  return found ? found->story.get() : nullptr;
}

// Replaces an earlier story of the page, so references to that one end here.
Story& EditSession::KeepStory(uint32_t page, std::unique_ptr<Story> story) {
  ReadPage& read = GetPage(page);
  read.story = std::move(story);
  return *read.story;
}

void EditSession::AddAnnot(uint32_t page, Obj& annot) { GetPage(page).added_annots.push_back(&annot); }

void EditSession::RemoveAnnot(uint32_t page, Obj& annot) {
  ReadPage& read = GetPage(page);
  if (read.story) LeaveAnnot(*read.story, annot);
  // An annotation that was added since the last commit is just taken off the list again. Others
  // are in the document and have to be removed from it later.
  if (std::erase(read.added_annots, &annot) == 0) read.removed_annots.push_back(&annot);
}

std::vector<Obj*> EditSession::ListAnnots(uint32_t number) const {
  const Page page = PDFDoc(RefPtr<SDF::Document>(&m_doc)).FindPage(number);
  std::vector<Obj*> annots;
  for (uint32_t i = 0; page.IsValid() && i < page.GetNumAnnots(); ++i) annots.push_back(page.GetAnnot(i));
  if (const ReadPage* const read = Find(page)) {
    std::erase_if(annots, [read](Obj* annot) { return std::ranges::count(read->removed_annots, annot); });
    // Added ones come last, in the order they were added, which is where Commit puts them.
    annots.insert(annots.end(), read->added_annots.begin(), read->added_annots.end());
  }
  return annots;
}

bool EditSession::IsChanged() const noexcept {
  return !new_properties.empty() ||
         std::ranges::any_of(m_pages, [](const auto& page) { return page.second->IsChanged(); });
}

StyleStore& EditSession::Styles() {
  if (!m_styles) m_styles = std::make_unique<StyleStore>(m_doc);
  return *m_styles;
}

void EditSession::Reopened() {
  // Asked before Drop, which clears both the edits and the flag. The old flag counts too, so a
  // second save in a row doesn't hide the loss.
  const bool has_lost_edits = m_has_lost_edits || IsChanged();
  Drop();
  m_has_lost_edits = has_lost_edits;
}

void EditSession::Commit() {
  // The exchange clears the flag, so the loss is told once and the next commit goes ahead.
  if (std::exchange(m_has_lost_edits, false))
    FailEdit(EditCode::does_not_exist, "The document was saved before its edits were written, which are lost");
  const PDFDoc doc{RefPtr<SDF::Document>(&m_doc)};
  std::vector<OldContent> old;
  // Annotation changes and page growth are gathered here and wait until the content of the last
  // page is written, as OldContent can't bring them back.
  std::vector<std::pair<Page, std::vector<CoverChange>>> changes;
  std::vector<std::pair<Page, std::vector<Lowering>>> grown;
  OwnObjects objects;
  try {
    for (const auto& [dictionary, read] : m_pages) {
      if (!read->IsChanged() || !read->page.IsValid()) continue;
      if (!read->HasNewContent()) {
        if (read->story) changes.emplace_back(read->page, FindAnnotChanges(*read->story, read->items.get()));
        continue;
      }
      // Compared before anything of this page is written. Edits refer to the content as it was
      // read, so they can't be applied to other streams.
      if (ListStreams(read->page) != read->streams)
        FailEdit(EditCode::invalid_data, "The content of page %u has changed since it was read", read->page.GetIndex());
      old.emplace_back(read->page);
      Story* const story = read->story.get();
      if (story && !story->lowered.empty()) {
        // Items rather than FindItems: a page of which only the story was edited gets its items
        // read here.
        LowerObjects(*story, Items(read->page.GetIndex()));
        grown.emplace_back(read->page, story->lowered);
      }
      // PagePreviews::Copy goes through the same steps, so a change of their order has to be made
      // there too.
      if (story && read->items) PlaceCoverLines(*story, *read->items);
      TextEdits texts;
      if (story && story->is_changed) texts = GetTextEdits(*story, MakeMarks(*story, Styles(), read->page.GetIndex()));
      WriteItems(read->page, read->items.get(), texts, objects);
      // Only a story fills the texts, so it can't be null here.
      if (!texts.marks.empty() || !texts.placed.empty()) SaveParagraphs(*story);
      if (story) changes.emplace_back(read->page, FindAnnotChanges(*story, read->items.get()));
    }
  } catch (...) {
    // The edits themselves stay in m_pages, so the caller can commit again once the cause is gone.
    for (OldContent& content : old) content.PutBack();
    throw;
  }
  for (const OldContent& content : old) StorePageId(content.GetPage());
  for (const auto& [dictionary, read] : m_pages)
    for (Obj* const annot : read->added_annots)
      if (read->page.IsValid()) read->page.AnnotInsert(read->page.GetNumAnnots(), annot, false);
  for (const auto& [page, annots] : changes) ChangeAnnots(page, annots);
  for (const auto& [page, lowered] : grown) ExtendPage(page, lowered);
  for (const auto& [dictionary, read] : m_pages)
    for (Obj* const annot : read->removed_annots)
      if (read->page.IsValid()) read->page.AnnotRemove(annot);
  if (SDF::Obj* const info = new_properties.empty() ? nullptr : SDF::FindDict(m_doc.GetObj(0), N::Info))
    for (const auto& [key, text] : new_properties) info->PutText(key, text);
  if (m_styles) m_styles->SaveFrameId();
  // Without rewritten content there is nothing to finish: an entry in old stands for each page
  // that reached WriteItems.
  if (!old.empty()) objects.Finish(doc);
  Drop();
}

void EditSession::Drop() {
  m_pages.clear();
  m_layers.reset();
  m_styles.reset();
  new_properties.clear();
  m_has_lost_edits = false;
  // Tells holders of pointers into the pages that these are gone. The text rules and the next id
  // are kept for the pages read afterwards.
  ++m_reading;
}

}  // namespace qox::PDF::Editor
