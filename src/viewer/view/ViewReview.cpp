// The comments of several people in a viewer.
#include "viewer/view/View.h"
#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "viewer/changes/GoTo.h"

namespace qox::View {

// Connects a ReviewManager with the view whose document is discussed. Reviewed passes the
// manager's requests on to the View: edits, undo steps, comments to draw beside the document and
// annotations to show. It holds a plain reference, so it must not be used after the view has gone.
// GetReview makes both objects once and attaches the document and the author at each call.
struct View::Reviewed final : iReviewedView {
  explicit Reviewed(View& owner) : view(owner) {}
  UndoSteps* GetSteps() override { return view.Steps(); }
  void Edit(const std::function<void()>& change) override { view.Edit(change); }
  void ShowBeside(RefPtr<SDF::Document> comments) override {
    // Null comments put a null document into the settings, which ends the showing of earlier ones.
    const auto doc = comments ? std::make_shared<const PDF::PDFDoc>(std::move(comments)) : nullptr;
    view.ChangeSettings([&](DrawSettings& settings) { settings.options.comments = doc; });
  }
  std::optional<Rect> ShowAnnot(uint32_t page, SDF::Obj& annot) override {
    const PDF::Annot shown(&annot);
    return shown.IsValid() ? std::optional(view.ShowAnnot(shown, page)) : std::nullopt;
  }

  View& view;
};

Rect View::ShowAnnot(const PDF::Annot& annot, int64_t page) {
  if (!annot.IsValid()) return {};
  const Rect rect = annot.GetRect();
  // Read before Change moves the viewport, so that OnPageChosen gets the page that was current
  // until then.
  const uint32_t before = GetViewport().CurrentPage();
  Change([&] {
    if (!m_viewport.Shape().IsPage(page)) return false;
    ShowWhole(m_viewport, static_cast<uint32_t>(page), rect);
    return true;
  });
  OnPageChosen(before);
  return GetScreenRect(annot, page);
}

RefPtr<ReviewManager> View::GetReview(const UString& author, uint32_t mode) {
  QOX_REQUIRE_AS("author_name.GetLength() > 0", !author.Empty(), "Author name cannot be empty");
  QOX_REQUIRE(mode <= static_cast<uint32_t>(ReviewMode::student), "A review has no such mode");
  QOX_REQUIRE_AS("!m_chat_annot_manager.get() || m_chat_annot_manager->GetMode() == mode",
                 !m_review || static_cast<uint32_t>(m_review->GetMode()) == mode,
                 "Cannot change ChatAnnotManager mode on the fly");
  EnableUndo();
  // Made before the manager, whose constructor takes a reference to it.
  if (!m_reviewed) m_reviewed = std::make_shared<Reviewed>(*this);
  if (!m_review) m_review = MakeRef<ReviewManager>(*m_reviewed, static_cast<ReviewMode>(mode));
  m_author = author;
  m_review->Attach(RefPtr<SDF::Document>(GetDoc()), author);
  return m_review;
}

}  // namespace qox::View
