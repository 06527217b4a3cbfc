// A viewer: what a program shows of a document in one of its windows. It has the parts of all other rooms as members,
// and none of them knows it.
//
//   View view;
//   view.OnSize(1000, 1200);
//   view.SetDoc(doc);
//   ... until view.IsFinishedRendering(true)
//   const uint8_t* pixels = view.GetBuffer();
//
// Threads never hold a viewer. They get what they need as copies that nobody changes, and report through the callbacks
// of DrawSettings. A callback may call the viewer again: its own lock is held only while members change, never while
// somebody is called or waited for, and it comes after the lock of the document.
#pragma once

#include <mutex>
#include <thread>

#include "base/sys/RecursiveSharedMutex.h"
#include "pdf/content/GeometryCollection.h"

#include "forms/actions/ActionRunner.h"
#include "viewer/changes/AnnotPlaces.h"
#include "viewer/changes/News.h"
#include "viewer/changes/PageProducer.h"
#include "viewer/changes/PendingChanges.h"
#include "viewer/changes/UndoSteps.h"
#include "viewer/core/DrawSettings.h"
#include "viewer/core/LayerChoice.h"
#include "viewer/core/ShownDocument.h"
#include "viewer/download/WebDocument.h"
#include "viewer/layout/Viewport.h"
#include "viewer/picture/FloatingAnnots.h"
#include "viewer/picture/ThumbQueue.h"
#include "viewer/picture/WindowPicture.h"
#include "viewer/pointer/AnnotShapes.h"
#include "viewer/pointer/LinkFinder.h"
#include "viewer/pointer/PreparedPages.h"
#include "viewer/pointer/TextFinder.h"
#include "viewer/review/ReviewManager.h"
#include "viewer/tiles/TilePainter.h"

namespace qox::View {

class View {
public:
  View();
  View(const View&) = delete;
  View& operator=(const View&) = delete;
  ~View();

  // The document, see View.cpp
  void SetDoc(RefPtr<SDF::Document> doc);
  void CloseDoc();
  SDF::Document* GetDoc() const;  // null without one
  void LockDoc(bool stops_drawing);
  void UnlockDoc();
  bool TryLockDoc(int32_t milliseconds);
  void LockDocToRead();
  void UnlockDocToRead();
  bool TryLockDocToRead(int32_t milliseconds);

  // Pages and their places, see ViewLayout.cpp. Numbers begin with 1, points on the screen are its pixels.
  Viewport GetViewport() const;  // to ask for places
  void SetFit(uint32_t fit);
  void SetReferenceFit(uint32_t fit);  // above 3: none
  void ChangeArrangement(const std::function<void(Arrangement&)>& change);
  void SetPageBox(uint32_t box);
  uint32_t GetPageBox() const;
  bool OnSize(int32_t width, int32_t height);
  void OnScroll(int32_t dx, int32_t dy);
  void ScrollTo(std::optional<double> x, std::optional<double> y);  // pixels of the canvas
  bool SetCurrentPage(int64_t page);
  bool GoToNextPage(int32_t direction);  // by a row, for 1 and -1
  bool ZoomAt(double x, double y, double zoom);
  bool ShowRect(int64_t page, Rect rect);  // in the space of the page
  void Rotate(int quarter_turns);
  void SetRightToLeft(bool right_to_left);  // pages and text; nothing is selected any more
  void SetDevicePixelDensity(double density, double scale);
  double GetDeviceResolution() const;
  void UpdatePageLayout();  // after the document's pages have changed
  uint32_t CountVisiblePages();
  uint32_t GetVisiblePage(int64_t index) const;  // of those that were counted last

  // How pages look, see ViewPicture.cpp
  std::shared_ptr<const DrawSettings> GetSettings() const;
  void ChangeSettings(const std::function<void(DrawSettings&)>& change, bool draws_again = true);
  void SetBackgroundColor(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha);
  void SetLayers(const PDF::OCG::Context* layers);
  PDF::OCG::Context* GetLayers();  // the viewer's own; null: the document has none
  void UpdateLayers();

  // The picture
  void Update(bool all);                             // what shows, or everything, is drawn again
  void UpdateScreen(Rect area);                      // pixels of the window
  void UpdatePage(uint32_t page, const Rect& area);  // in the space of the page
  const uint8_t* GetBuffer();                        // BGRA, until the next call or another size; null without a size
  // The same for a short look at it, during which no other thread changes it. Nothing happens without a size.
  void ReadPicture(const std::function<void(const PixelView& picture)>& read);
  void UpdateBuffer();  // lets it have what is drawn of a page that isn't complete
  bool IsFinishedRendering(bool visible_only) const;
  void CancelRendering(bool waits = true);  // until nothing is drawn any more
  TileStore& GetTiles() noexcept { return *m_tiles; }

  // Text, see ViewText.cpp. The results are true when something is selected.
  enum class Snap { none, start, end, both, smart };  // to whole words
  static Snap ToSnap(bool start, bool end) {
    return start ? end ? Snap::both : Snap::start : end ? Snap::end : Snap::none;
  }
  std::atomic<int32_t> tool_mode = 1;  // kept for the program
  void SetSelectionMode(uint32_t mode);
  uint32_t GetSelectionMode() const;
  bool SelectOnScreen(Point from, Point to);  // as the mode says
  bool SelectAlongScreen(Point from, Point to, Snap snap);
  bool SelectAlong(Point from, int64_t first_page, Point to, int64_t last_page, Snap snap);  // points of pages
  bool SelectAll();
  bool Select(const TextPart& part);                     // and shows it
  bool Select(const PDF::Text::Highlights& highlights);  // the same
  void ClearSelection();
  TextPart GetSelection(int64_t page) const;  // 0 and less: of the first page that has some
  std::shared_ptr<const TextPointer::Areas> GetSelectedAreas() const;
  void PrepareWords(uint32_t page);
  bool WereWordsPrepared(uint32_t page) const;
  bool HasTextIn(Rect screen) const;  // on the page of its first corner, once its words are prepared
  void SetFindReport(TextFinder::Report report);
  void FindText(const UString& text, uint32_t mode, int32_t page);  // 0 and less: from the current page on
  void CancelFindText();
  double GetFindProgress() const;

  // What lies under the pointer, see ViewPointer.cpp
  void EnableLinks(bool enable);  // addresses in the text of pages
  std::optional<PDF::Text::WebLink> FindLinkAt(Point screen) const;
  void PrepareAnnots(uint32_t page, double distance, double least_width);  // for FindPreparedAnnot; both in pixels
  bool WereAnnotsPrepared(uint32_t page) const;
  PDF::Annot::Type FindPreparedAnnot(Point screen) const;  // e_unknown when there is none
  SDF::Obj* FindAnnotAt(Point screen, double distance, double least_width) const;
  std::vector<SDF::Obj*> FindAnnotsAlong(Point from, Point to) const;
  std::vector<SDF::Obj*> GetAnnots(uint32_t page) const;
  Rect GetScreenRect(const PDF::Annot& annot, int64_t page) const;  // of a wrong page: in the space of the page
  void UpdateAnnot(const PDF::Annot& annot, int64_t page);          // draws it again; 0 and less: on its own page
  Rect ShowAnnot(const PDF::Annot& annot, int64_t page);            // brings it into the window; its place there
  Point SnapToNearest(Point screen);                                // the point itself while the page is read
  void SetSnapping(uint32_t kinds);                                 // see GeometryCollection
  bool ShowParagraphAt(Point screen);

  // Annotations become pictures of their own, which the program shows; null: they belong to their pages again. See
  // FloatingAnnots::Option.
  void SetFloatingAnnots(FloatingAnnots::Report report, uint32_t options);

  // Small pictures of pages, see ViewPicture.cpp
  void SetUpThumbnails(const ThumbOptions& options);  // sides and limits of 0 stay as they are
  void GetThumbnail(uint32_t page, ThumbQueue::Report report);
  uint64_t MeasureThumbnail(uint32_t page);  // in bytes; 0 when there is none yet
  std::shared_ptr<const Thumbnail> TakeMeasuredThumbnail(uint32_t page);
  void CancelThumbnails();
  void ForgetThumbnails();

  // Changes of the document, see ViewChanges.cpp
  void Edit(const std::function<void()>& change);  // has the document for itself; all is drawn again afterwards
  // What the changes concern is drawn again. Fields get new appearances before, unless they have them already.
  void Refresh(const PDF::ViewChangeCollection& changes, bool draws_fields);
  void EnableUndo();
  void TakeSnapshot(const UString& label);
  UString Undo();  // the label of the step; empty when there was none
  UString Redo();
  UString GetNextUndo() const;
  UString GetNextRedo() const;
  bool CanUndo() const;
  bool CanRedo() const;
  bool HasChanges() const;  // since the last snapshot
  void RevertChanges(bool all);
  RefPtr<ReviewManager> GetReview(const UString& author, uint32_t mode);

  // Links, buttons and pages, see ViewActions.cpp
  void DoAction(const PDF::ActionParameter& action);  // and those that follow it
  // Pages that open may change the document in the background.
  size_t GetPendingTaskCount() const { return m_pending->Count(); }
  void WaitForModificationEvents() const;

  // Documents that still arrive, see ViewArrivals.cpp
  void ShowWhileMade(std::shared_ptr<iPageProducer> producer);
  // Closes the document, and shows the one of a web server when enough of it is there. A cache file may keep it.
  void OpenURL(const char* url, const char* password, const UString& cache_path, const HTTPRequestOptions& options);
  void SetHTTPRequestHeaders(HTTPHeaders headers);     // of further requests for it
  void SetDocumentReport(WebDocument::Report report);  // of documents that are opened from now on
  void TakeNews();  // what the viewer's threads have for it; every call of a program begins with it

  using PageReport = std::function<void(uint32_t page, uint32_t num_pages)>;
  using ZoomReport = std::function<void(double zoom)>;
  void SetPageReport(PageReport report);
  void SetZoomReport(ZoomReport report);
  using ScriptReport = void (*)(const char* first, const char* second, void* data);
  void SetScriptReport(ScriptReport report, void* data);

private:
  std::shared_ptr<ShownDocument> Shown() const;
  std::shared_ptr<TilePainter> Painter() const;
  std::shared_ptr<const DocShape> ReadShape(ShownDocument& shown) const;
  // Changes members under the lock; when the answer is true, what shows now is drawn and reported.
  bool Change(const std::function<bool()>& change);
  void RequestDrawing();       // under the lock
  void ForgetPages();          // the same: all that is known of what is on them
  void StartFloatingAnnots();  // the same
  bool TakeLock(const std::function<bool(ShownDocument&)>& take);
  std::shared_ptr<ShownDocument> TakeLocked();
  bool ChangeText(const std::function<bool(TextPointer&)>& change);
  bool ShowSelected(const TextPart& part);
  std::shared_ptr<const Thumbnail> FindThumbnail(uint32_t page) const;
  uint32_t FindPage(const PDF::Annot& annot, int64_t page) const;
  void Report();  // not under it
  void ShowAnew(ShownDocument& shown);
  UndoSteps* Steps() const;
  void BeginUndo();
  // The work has the document for itself, and nothing is drawn meanwhile.
  void WithDocLocked(const std::function<void()>& work);
  bool IsReviewed() const { return m_review && GetDoc(); }
  void ReportNews();  // as the settings say
  void TakeItems();
  void Navigate(const PDF::Action& action);
  void OnPageChosen(uint32_t before);
  void FollowDownload(ShownDocument& shown);
  void FetchVisiblePages(ShownDocument& shown);

  mutable std::recursive_mutex m_lock;
  std::shared_ptr<ShownDocument> m_shown;
  std::vector<std::shared_ptr<ShownDocument>> m_closing;                             // whose tasks haven't ended
  std::vector<std::pair<std::thread::id, std::shared_ptr<ShownDocument>>> m_locked;  // by callers, latest last
  std::shared_ptr<TilePainter> m_painter;                                            // of the document
  const std::shared_ptr<TileStore> m_tiles = std::make_shared<TileStore>();
  Viewport m_viewport;
  std::shared_ptr<const DrawSettings> m_settings = std::make_shared<const DrawSettings>();
  LayerChoice m_layers;
  uint32_t m_page_box = static_cast<uint32_t>(PDF::PageBox::crop);  // others than those of a page count as this one
  double m_device_resolution = 96;
  std::vector<uint32_t> m_visible_pages;
  PictureColor m_background{190, 190, 190, 255};
  std::vector<uint8_t> m_picture;
  bool m_draws_after_unlock = false;

  ThumbOptions m_thumb_options;
  // A caller measures a thumbnail, makes room and fetches it: it must be the same one.
  std::pair<uint32_t, std::shared_ptr<const Thumbnail>> m_measured;

  FloatingAnnots::Report m_on_annot;
  uint32_t m_annot_options = 0;

  // Of the document
  std::shared_ptr<FloatingAnnots> m_floating;
  std::shared_ptr<WebDocument> m_web;
  std::shared_ptr<ThumbQueue> m_thumbs;
  std::shared_ptr<TextPointer> m_text;
  std::shared_ptr<TextFinder> m_finder;
  std::shared_ptr<LinkFinder> m_links;
  PreparedPages<PDF::GeometryCollection> m_corners{3};
  struct MouseShapes {
    PageShapes shapes;
    double distance;  // in pixels
  };
  PreparedPages<MouseShapes> m_shapes{9};

  mutable std::mutex m_text_lock;  // of m_text; it comes after the document's lock, and before the viewer's own
  std::shared_ptr<const TextPointer::Areas> m_selected;
  uint32_t m_selection_mode = e_along_text;
  TextFinder::Report m_on_found;
  bool m_finds_links = false;
  uint32_t m_snapping = PDF::GeometryCollection::e_default;

  std::shared_ptr<AnnotPlaces> m_annot_places = std::make_shared<AnnotPlaces>();
  const std::shared_ptr<News> m_news = std::make_shared<News>();
  const std::shared_ptr<PendingChanges> m_pending = std::make_shared<PendingChanges>();
  WebDocument::Report m_on_doc;
  bool m_has_undo = false;  // in every document that it shows
  std::unique_ptr<UndoSteps> m_steps;
  struct Reviewed;
  std::shared_ptr<Reviewed> m_reviewed;  // what the review sees of this viewer
  RefPtr<ReviewManager> m_review;
  UString m_author;  // of the comments that are made here
  std::atomic<bool> m_opens_page{false};
  std::atomic<bool> m_has_made_pages{false};  // that are in no state of the history yet, and no step of the user's

  PageReport m_on_page;
  ZoomReport m_on_zoom;
  ScriptReport m_on_script = nullptr;
  void* m_script_data = nullptr;
  int64_t m_reported_page = -1;
  double m_reported_zoom = -1;
};

}  // namespace qox::View
