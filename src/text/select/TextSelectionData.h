// The text that a user selects over the pages of a document. One thread uses it at a time.
#pragma once

#include <functional>
#include <map>
#include <memory>

#include "text/select/PrepareWordsTask.h"

namespace qox::PDF::Text {

class TextSelectionData {
public:
  explicit TextSelectionData(PDFDoc doc) : m_doc(std::move(doc)) {}
  ~TextSelectionData() { CancelWordPreparation(); }

  SinglePageTextSelection::Options options;  // of the next requests

  // Each replaces what was selected on its page, and leaves other pages alone. True when something is selected. Pages
  // have their numbers, from 1; there is an error when one doesn't exist.
  bool SelectByRect(uint32_t page, const Rect& area, bool whole_line = false);
  bool SelectByStruct(uint32_t page, Point start, Point end);
  bool SelectToPageEdge(uint32_t page, Point from, bool to_end, bool forward);
  void Select(uint32_t page, SelectedText text);  // found in another way
  void KeepOnly(uint32_t first, uint32_t last);   // what is selected on other pages goes
  void ClearSelection();
  std::optional<PageBlocks::Range> FindPlaces(uint32_t page, Point start, Point end);  // see SinglePageTextSelection

  bool HasSelection() const { return GetFirstPage(); }
  uint32_t GetFirstPage() const;  // that has something selected; 0: none. The same for the last one
  uint32_t GetLastPage() const;
  const SelectedText& GetSelected(uint32_t page) const;  // empty for other pages

  void PrepareWords(uint32_t page);  // in the background; ends what was begun for another page
  void CancelWordPreparation();
  const SinglePageTextSelection* FindPrepared(uint32_t page);  // null while its text isn't there

  // Runs what PrepareWords asks for. At first, each task gets a thread of its own.
  std::function<void(std::shared_ptr<iTask>)> run_task;

private:
  using Pages = std::map<uint32_t, std::unique_ptr<SinglePageTextSelection>>;

  SinglePageTextSelection& GetSelection(uint32_t page);
  void ReleaseTexts(uint32_t page, size_t most);

  PDFDoc m_doc;
  Pages m_pages;
  std::shared_ptr<PrepareWordsTask> m_task;
};

}  // namespace qox::PDF::Text
