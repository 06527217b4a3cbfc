// Reads the text of a page in the background, so that the first drag over it doesn't wait.
#pragma once

#include <memory>
#include <mutex>
#include <optional>

#include "base/sys/Task.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/ocg/Context.h"
#include "text/select/SinglePageTextSelection.h"

namespace qox::PDF::Text {

class PrepareWordsTask final : public iTask {
public:
  PrepareWordsTask(PDFDoc doc, uint32_t page, const SinglePageTextSelection::Options& options);
  bool Run() override;

  uint32_t GetPageNumber() const noexcept { return m_page; }
  std::unique_ptr<SinglePageTextSelection> TakeResult();  // null while it isn't ready

private:
  PDFDoc m_doc;
  uint32_t m_page;
  std::optional<OCG::Context> m_layers;  // a copy: their owner may go first
  std::unique_ptr<SinglePageTextSelection> m_work;
  std::mutex m_lock;  // guards the result
  std::unique_ptr<SinglePageTextSelection> m_result;
};

}  // namespace qox::PDF::Text
