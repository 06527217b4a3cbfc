/*
 * Runs text searches as background tasks of a ShownDocument and reports each result once. Find
 * queues Run, which holds m_lock while Begin sets up or continues m_search and FindNext steps it
 * from page to page. m_has_begun carries the search over from one call to the next, so a further
 * hit continues where the last one ended. The object must be owned by a shared_ptr, because both
 * callbacks take their pointer from it.
 */
#include "viewer/pointer/TextFinder.h"

namespace qox::View {

using PDF::Text::Highlights;
using PDF::Text::TextSearch;

namespace {

// The page is that of the first highlight. Without highlights it stays -1 and the part is empty.
TextPart ReadPart(const PDF::PDFDoc& doc, Highlights& highlights) {
  TextPart part;
  for (highlights.Begin(doc); highlights.HasNext(); highlights.Next()) {
    if (part.page < 0) part.page = highlights.GetCurrentPageNumber();
    const std::vector<Quad>& quads = highlights.GetCurrentQuads();
    part.quads.insert(part.quads.end(), quads.begin(), quads.end());
    part.text += highlights.GetCurrentTextRange().GetText();
  }
  return part;
}

}  // namespace

void TextFinder::Start(ShownDocument& shown) {
  // A weak pointer, so that the document's callback does not keep the finder alive.
  shown.OnClose([weak = weak_from_this()] {
    if (const auto self = weak.lock()) self->Cancel();
  });
}

void TextFinder::Find(ShownDocument& shown, Question question) {
  m_is_cancelled = false;
  // Copied before the question is moved into the task, as it is still needed when the task is
  // refused.
  const Report report = question.report;
  const bool runs = shown.Start("text search", [self = shared_from_this(), question = std::move(question)](
                                                   ShownDocument& doc) { self->Run(doc, question); });
  if (!runs && report) report(false, {});
}

void TextFinder::Cancel() {
  // The flag stops a task that has not begun yet and waits for its lock, while the call below is
  // for the search that runs.
  m_is_cancelled = true;
  m_search.Cancel();
}

void TextFinder::Run(ShownDocument& shown, const Question& question) {
  std::optional<TextPart> found;
  {
    const std::lock_guard lock(m_lock);
    try {
      if (!m_is_cancelled && Begin(shown, question)) found = FindNext(shown);
    } catch (const std::exception&) {  // the next search begins anew
      m_has_begun = false;
    }
    // A cancelled search keeps its place. One that ran out notes its page, so that Begin does not
    // skip to that page again but starts from page 1.
    if (!found && !m_is_cancelled) {
      m_page_without_more = question.page;
      m_has_begun = false;
    }
    m_progress = 1;
  }
  // Called after m_lock is released, so a slow report does not hold up the next search.
  if (question.report) question.report(found.has_value(), found.value_or(TextPart()));
}

bool TextFinder::Begin(ShownDocument& shown, const Question& question) {
  const ReadLock reading(shown, &m_is_cancelled);
  if (!reading) return false;
  m_layers = question.layers ? std::make_unique<PDF::OCG::Context>(*question.layers) : nullptr;
  // The search gets a bare pointer: the copy has to live in a member, and this call has to follow
  // whenever it is replaced.
  m_search.SetLayers(m_layers.get());
  m_search.SetRightToLeftLanguage(question.right_to_left);
  const uint32_t mode = question.mode | PDF::Text::e_highlights | PDF::Text::e_stop_at_page_end;
  // Reading the request of ForgetPlace also uses it up.
  const bool is_moved = m_begins_anew.exchange(false);
  if (m_has_begun) {
    if (m_search.GetMode() != mode) m_search.SetMode(mode);
    if (!(m_text == question.text) && !m_search.SetPattern(question.text)) return false;
    // Whoever looks at the hit, or still where the search began, wants the next one.
    const bool is_same_place = question.page == m_search.GetCurrentPage() || question.page == m_asked_page;
    // If the search was asked from page 3 and hit on page 7, a question from 3 or 7 goes on behind
    // the hit, but one from page 5 moves there.
    if (is_moved || !is_same_place) m_search.SetCurrentPage(question.page);
  } else {
    m_search.wraps_around = true;
    const auto count = static_cast<int32_t>(shown.GetDoc().GetPageCount());
    if (!m_search.Begin(shown.GetDoc(), question.text, mode, 1, count)) return false;
    m_has_begun = true;
    if (m_page_without_more != question.page) m_search.SetCurrentPage(question.page);
  }
  m_text = question.text;
  m_asked_page = question.page;
  return true;
}

// Writers get their turn after each page.
std::optional<TextPart> TextFinder::FindNext(ShownDocument& shown) {
  // With 4 pages a step is 0.25. The sum is capped at 1, since a search that wraps around can pass
  // more page ends than there are pages.
  const double step = 1. / std::max(shown.GetDoc().GetPageCount(), 1u);
  for (m_progress = 0;; m_progress = std::min(m_progress + step, 1.)) {
    const ReadLock reading(shown, &m_is_cancelled);
    if (!reading) return std::nullopt;
    TextSearch::Match match;
    Highlights highlights;
    switch (m_search.Run(match, highlights)) {
      case TextSearch::Result::found:
        return ReadPart(shown.GetDoc(), highlights);
      case TextSearch::Result::page_end:
        break;
      // Whatever is neither a hit nor the end of a page ends the search without a hit.
      default:
        return std::nullopt;
    }
  }
}

}  // namespace qox::View
