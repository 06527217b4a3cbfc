/*
 * Reads a page for selection and keeps the finished work until it is fetched. Run fills m_work
 * under a shared lock of the document and then moves it to m_result. TakeResult moves it out from
 * there, so it can be had once.
 */
#include "text/select/PrepareWordsTask.h"

#include <shared_mutex>
#include <utility>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::Text {

PrepareWordsTask::PrepareWordsTask(PDFDoc doc, uint32_t page, const SinglePageTextSelection::Options& options)
    : m_doc(std::move(doc)), m_page(page), m_work(std::make_unique<SinglePageTextSelection>()) {
  m_work->options = options;
  if (options.layers) m_work->options.layers = &m_layers.emplace(*options.layers);
}

bool PrepareWordsTask::Run() {
  try {
    const std::shared_lock reading(m_doc.GetDocument().lock);
    if (IsCancelled() || !m_work->PreparePage(m_doc.GetPage(m_page), &StopFlag())) return false;
  } catch (const Common::Exception&) {  // whoever selects on the page meets it again
    return false;
  }
  // Taken after the reading, so that TakeResult doesn't wait for it.
  const std::lock_guard guard(m_lock);
  m_result = std::move(m_work);
  return false;
}

std::unique_ptr<SinglePageTextSelection> PrepareWordsTask::TakeResult() {
  const std::lock_guard guard(m_lock);
  return std::move(m_result);
}

}  // namespace qox::PDF::Text
