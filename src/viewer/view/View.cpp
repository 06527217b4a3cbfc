// The document of a viewer, its locks, and who is told of what.
#include "viewer/view/View.h"

#include <algorithm>

#include "forms/script/DocJSContext.h"
#include "render/image/PictureVersions.h"
#include "sdf/doc/Document.h"
#include "viewer/tiles/TileSummary.h"

namespace qox::View {

View::View() { AddToTileSummary(m_tiles); }

View::~View() {
  CloseDoc();
  if (m_review) m_review->End();
}

// The copy keeps the document alive for the caller, even when another thread closes it meanwhile.
std::shared_ptr<ShownDocument> View::Shown() const {
  const std::lock_guard lock(m_lock);
  return m_shown;
}

std::shared_ptr<TilePainter> View::Painter() const {
  const std::lock_guard lock(m_lock);
  return m_painter;
}

std::shared_ptr<const DocShape> View::ReadShape(ShownDocument& shown) const {
  auto shape = std::make_shared<DocShape>();
  shape->Read(shown.GetDoc(), static_cast<PDF::PageBox>(m_page_box));
  return shape;
}

// Closes the old document first, then keeps the new one locked for reading while its parts are
// made. Change takes the viewer's own lock after that of the document, which is the order to keep.
// All members that belong to the document are set in one step under it, so no other thread that
// takes the lock sees half of them.
void View::SetDoc(RefPtr<SDF::Document> doc) {
  CloseDoc();
  const auto shown = std::make_shared<ShownDocument>(std::move(doc));
  std::shared_lock reading(shown->GetDocument().lock);
  if (m_on_script) shown->GetDocument().Part<js::DocJSContext>().SetEventCallback(m_on_script, m_script_data);
  const std::shared_ptr<const DocShape> shape = ReadShape(*shown);
  shown->GetDocument().Part<PDF::PictureVersions>();  // the same pictures are drawn again after each change
  Change([&] {
    m_layers = {};
    m_layers.Update(&shown->GetDocument());
    m_shown = shown;
    m_painter = std::make_shared<TilePainter>(shown, m_tiles);
    m_painter->Start();
    m_thumbs = std::make_shared<ThumbQueue>();
    m_thumbs->Start(*shown);
    m_text = std::make_shared<TextPointer>(shown);
    m_finder = std::make_shared<TextFinder>();
    m_finder->Start(*shown);
    m_links = std::make_shared<LinkFinder>();
    m_links->Enable(m_finds_links);
    m_links->Start(*shown);
    // Threads may still draw with the old settings, so a changed copy replaces them.
    auto settings = std::make_shared<DrawSettings>(*m_settings);
    settings->layers = m_layers.Copy();
    // The references are weak because m_settings stays after CloseDoc, which drops both objects. A
    // late call then finds neither and does nothing.
    settings->on_drawn = [links = std::weak_ptr(m_links), thumbs = std::weak_ptr(m_thumbs)](uint32_t page) {
      if (const auto finder = links.lock()) finder->Add(page);
      if (const auto queue = page == 1 ? thumbs.lock() : nullptr) queue->MakeFirst();
    };
    settings->while_drawn = [places = m_annot_places](const PDF::Page& page, uint32_t number) {
      places->Note(page, number);
    };
    m_settings = std::move(settings);
    ReportNews();
    m_thumbs->Change(m_thumb_options, m_settings);
    m_viewport.SetShape(shape, 1);
    StartFloatingAnnots();
    return true;
  });
  reading.unlock();
  try {
    FollowDownload(*shown);
    if (m_has_undo) BeginUndo();
    if (m_review) m_review->Attach(shown->GetDoc().GetHandle(), m_author);
  } catch (...) {  // callers who get an error expect no document
    CloseDoc();
    throw;
  }
}

// Works without a document too. Members are emptied under the lock, but the download is cancelled
// and documents are closed outside it, so that other threads can use the viewer meanwhile. A
// document stays in m_closing until its Close has returned; a second thread that calls this in
// between finds it there and closes it as well, instead of returning early.
void View::CloseDoc() {
  if (m_review) m_review->Detach();
  std::shared_ptr<WebDocument> web;
  {
    const std::lock_guard lock(m_lock);
    web.swap(m_web);
  }
  if (web) web->Cancel();
  std::vector<std::shared_ptr<ShownDocument>> closing;
  // Declared after `closing`, so it is destroyed before the documents held there.
  std::unique_ptr<UndoSteps> steps;  // which end before their document
  {
    const std::lock_guard lock(m_lock);
    steps.swap(m_steps);
    m_annot_places->Clear();
    m_news->Take();
    m_has_made_pages = false;
    if (m_shown) m_closing.push_back(std::exchange(m_shown, nullptr));
    closing = m_closing;
    m_painter.reset();
    m_floating.reset();
    m_thumbs.reset();
    m_measured = {};
    m_text.reset();
    m_finder.reset();
    m_links.reset();
    m_corners.Clear();
    m_shapes.Clear();
    m_selected.reset();
    m_layers = {};
    m_viewport.SetShape(std::make_shared<const DocShape>(), 0);
    m_tiles->Clear();
  }
  for (const std::shared_ptr<ShownDocument>& shown : closing) shown->Close();
  m_news->EndReports();
  m_news->Take();  // what the last tasks have left isn't for the next document
  const std::lock_guard lock(m_lock);
  // Another thread may have added documents since the copy was made, so only those closed here go.
  // `closing` still holds them, and lets go after the lock is released.
  std::erase_if(m_closing, [&](const auto& shown) { return std::ranges::find(closing, shown) != closing.end(); });
}

SDF::Document* View::GetDoc() const {
  const std::shared_ptr<ShownDocument> shown = Shown();
  return shown ? &shown->GetDocument() : nullptr;
}

// Waits for the document without holding the viewer's lock. The thread is noted only when `take`
// succeeded; false means that there is no document or that the time ran out.
bool View::TakeLock(const std::function<bool(ShownDocument&)>& take) {
  const std::shared_ptr<ShownDocument> shown = Shown();
  if (!shown || !take(*shown)) return false;
  const std::lock_guard lock(m_lock);
  m_locked.emplace_back(std::this_thread::get_id(), shown);
  return true;
}

// The document that this thread has locked, which another thread may have closed since
std::shared_ptr<ShownDocument> View::TakeLocked() {
  const std::lock_guard lock(m_lock);
  // Searched from the end, so nested locks of one thread are undone latest first, even if the
  // viewer shows another document by now.
  const auto last = std::ranges::find(m_locked.rbegin(), m_locked.rend(), std::this_thread::get_id(),
                                      &std::pair<std::thread::id, std::shared_ptr<ShownDocument>>::first);
  if (last == m_locked.rend()) return m_shown;
  std::shared_ptr<ShownDocument> shown = std::move(last->second);
  // The base of a reverse iterator lies one element further on: for the entry at index 2,
  // last.base() is at 3 and std::next(last).base() at 2.
  m_locked.erase(std::next(last).base());
  return shown;
}

void View::LockDoc(bool stops_drawing) {
  // Drawing that was cancelled for the lock is noted here, and UnlockDoc asks for it again.
  if (const std::shared_ptr<TilePainter> painter = Painter(); stops_drawing && painter && painter->Cancel()) {
    const std::lock_guard lock(m_lock);
    m_draws_after_unlock = true;
  }
  TakeLock([stops_drawing](ShownDocument& shown) {
    stops_drawing ? shown.LockAtOnce() : shown.GetDocument().lock.lock();
    return true;
  });
}

void View::UnlockDoc() {
  const std::shared_ptr<ShownDocument> shown = TakeLocked();
  if (!shown) return;
  shown->GetDocument().lock.unlock();
  const std::lock_guard lock(m_lock);
  // Reading the flag also clears it, so later unlocks don't ask for drawing again.
  if (std::exchange(m_draws_after_unlock, false)) RequestDrawing();
}

bool View::TryLockDoc(int32_t milliseconds) {
  return TakeLock([&](ShownDocument& shown) { return shown.GetDocument().lock.timed_lock(milliseconds); });
}

void View::LockDocToRead() {
  TakeLock([](ShownDocument& shown) {
    shown.GetDocument().lock.lock_shared();
    return true;
  });
}

void View::UnlockDocToRead() {
  if (const std::shared_ptr<ShownDocument> shown = TakeLocked()) shown->GetDocument().lock.unlock_shared();
}

bool View::TryLockDocToRead(int32_t milliseconds) {
  return TakeLock([&](ShownDocument& shown) { return shown.GetDocument().lock.timed_lock_shared(milliseconds); });
}

// When `change` answers false, nothing is drawn or reported. Otherwise drawing is requested in the
// same locked step, so it sees just what was changed, and reports follow after this lock is
// released.
bool View::Change(const std::function<bool()>& change) {
  {
    const std::lock_guard lock(m_lock);
    if (!change()) return false;
    RequestDrawing();
  }
  Report();
  return true;
}

void View::RequestDrawing() {
  // SetDoc and CloseDoc set and drop the painter together with m_shown, so this check also covers
  // m_shown below.
  if (!m_painter || m_viewport.IsEmpty()) return;
  // Tiles contain the layers they were drawn with. They must go out of date before Draw is called,
  // or it could take them for current.
  if (m_layers.IsChanged()) {
    auto settings = std::make_shared<DrawSettings>(*m_settings);
    settings->layers = m_layers.Copy();
    m_settings = std::move(settings);
    m_tiles->InvalidateAll();
  }
  m_painter->Draw(m_viewport, m_settings, kTileBudget);
  if (m_floating) m_floating->Draw(m_viewport, m_settings);
  if (m_web) m_web->SetCurrentPage(m_viewport.CurrentPage());
  FetchVisiblePages(*m_shown);
}

// The calls are put together under the lock from copies, and made after it. Values are marked as
// reported before the call, so a callback that uses the viewer again isn't told the same page or
// zoom once more. Without a callback nothing is marked, so one that is set later hears of them at
// the next report. The page starts at -1, which no page number equals.
void View::Report() {
  std::function<void()> report_page, report_zoom;
  {
    const std::lock_guard lock(m_lock);
    const uint32_t page = m_viewport.CurrentPage();
    const double zoom = m_viewport.Layout().Zoom();
    if (m_on_page && m_reported_page != page) {
      m_reported_page = page;
      report_page = [report = m_on_page, page, count = m_viewport.Shape().NumPages()] { report(page, count); };
    }
    if (m_on_zoom && m_reported_zoom != zoom) {
      m_reported_zoom = zoom;
      report_zoom = [report = m_on_zoom, zoom] { report(zoom); };
    }
  }
  if (report_page) report_page();
  if (report_zoom) report_zoom();
}

void View::SetPageReport(PageReport report) {
  const std::lock_guard lock(m_lock);
  m_on_page = std::move(report);
}

void View::SetZoomReport(ZoomReport report) {
  const std::lock_guard lock(m_lock);
  m_on_zoom = std::move(report);
}

// Kept for documents that SetDoc gets later; the one that is shown now gets it at once.
void View::SetScriptReport(ScriptReport report, void* data) {
  const std::shared_ptr<ShownDocument> shown = Shown();
  {
    const std::lock_guard lock(m_lock);
    m_on_script = report;
    m_script_data = data;
  }
  if (shown) shown->GetDocument().Part<js::DocJSContext>().SetEventCallback(report, data);
}

}  // namespace qox::View
