// Text that is selected in a viewer, or searched there.
#include "api/frame/NewObjects.h"
#include "api/view/Viewer.h"
#include "base/text/PresentationForms.h"
#include "text/search/SearchText.h"

using namespace qox;
using namespace qox::api;
using View::TextPart;
using Snap = View::View::Snap;

namespace {

// Gives a reference to the object behind the handle, not a copy, so the getters can hand out
// pointers into it and Assign can write through it.
TextPart& Part(QOX_PDFViewSelection selection) { return Unwrap<TextPart>(selection); }

}  // namespace

// The new selection is empty, and the handle belongs to the caller until
// QOX_PDFViewSelectionDestroy gets it.
QOX_Exception QOX_PDFViewSelectionCreate(QOX_PDFViewSelection* result) {
  return Guard([&] { *result = NewObject<QOX_PDFViewSelection>(TextPart()); });
}
QOX_Exception QOX_PDFViewSelectionDestroy(QOX_PDFViewSelection selection) { return Destroy<TextPart>(selection); }
// Copies the whole part, so both handles stay independent and each still needs its own Destroy.
// Pointers that GetQuads or GetAsHtml gave out for the left selection must not be used afterwards.
QOX_Exception QOX_PDFViewSelectionAssign(QOX_PDFViewSelection left, QOX_PDFViewSelection right) {
  return Guard([&] { Part(left) = Part(right); });
}
QOX_Exception QOX_PDFViewSelectionGetPageNum(QOX_PDFViewSelection selection, int32_t* result) {
  return Guard([&] { *result = Part(selection).page; });
}
QOX_Exception QOX_PDFViewSelectionGetQuads(QOX_PDFViewSelection selection, const double** quads, int32_t* count) {
  // Clients read the quads as a plain row of doubles, eight to a quad, which works only while Quad
  // has no other data or padding.
  static_assert(sizeof(Quad) == 8 * sizeof(double));
  return Guard([&] {
    // The pointer leads into the selection's own vector and lasts only until the selection is
    // assigned to or destroyed. The count is in quads, not doubles: a count of 3 means 24 doubles.
    // An empty selection gives null and 0, since there is no first element to point to.
    const std::vector<Quad>& pieces = Part(selection).quads;
    *quads = pieces.empty() ? nullptr : &pieces[0][0].x;
    *count = static_cast<int32_t>(pieces.size());
  });
}
// The text is decomposed on its way out into the caller's string; the HTML below is handed out as
// it is stored.
QOX_Exception QOX_PDFViewSelectionGetAsUnicode(QOX_PDFViewSelection selection, QOX_UString result) {
  return Guard([&] { Text(result) = Uni::DecomposeString(Part(selection).text.View()); });
}
// The characters belong to the selection, so the caller must not free them and must copy what has
// to outlive it.
QOX_Exception QOX_PDFViewSelectionGetAsHtml(QOX_PDFViewSelection selection, const char** result) {
  return Guard([&] { *result = Part(selection).html.c_str(); });
}

// Like the other calls here that go through Viewer(), this one first lets the view take its news,
// and only then acts on it.
QOX_Exception QOX_PDFViewSetTextSelectionMode(QOX_PDFView view, int32_t mode) {
  return Guard([&] { Viewer(view).SetSelectionMode(static_cast<uint32_t>(mode)); });
}
QOX_Exception QOX_PDFViewGetTextSelectionMode(QOX_PDFView view, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Viewer(view).GetSelectionMode()); });
}
QOX_Exception QOX_PDFViewSetToolMode(QOX_PDFView view, int32_t mode) {
  return Guard([&] { Viewer(view).tool_mode = mode; });
}
QOX_Exception QOX_PDFViewGetToolMode(QOX_PDFView view, int32_t* result) {
  return Guard([&] { *result = Viewer(view).tool_mode; });
}

QOX_Exception QOX_PDFViewSelect(QOX_PDFView view, double x1, double y1, double x2, double y2, bool* result) {
  return Guard([&] { *result = Viewer(view).SelectOnScreen({x1, y1}, {x2, y2}); });
}
// ToSnap folds the two flags into the one Snap value that the view takes.
QOX_Exception QOX_PDFViewSelectWithSnapping(QOX_PDFView view, double x1, double y1, double x2, double y2,
                                            bool snap_start, bool snap_end, bool* result) {
  return Guard([&] {
    *result = Viewer(view).SelectAlongScreen({x1, y1}, {x2, y2}, View::View::ToSnap(snap_start, snap_end));
  });
}
// Smart snapping is a Snap value of its own, so there are no flags for the start and the end.
QOX_Exception QOX_PDFViewSelectWithSmartSnapping(QOX_PDFView view, double x1, double y1, double x2, double y2,
                                                 bool* result) {
  return Guard([&] { *result = Viewer(view).SelectAlongScreen({x1, y1}, {x2, y2}, Snap::smart); });
}
// Each point comes with its own page number here, so this goes to SelectAlong and not to
// SelectAlongScreen, which gets points alone. The two variants below differ only in the Snap
// value.
QOX_Exception QOX_PDFViewSelectByStruct(QOX_PDFView view, double x1, double y1, int32_t page1, double x2, double y2,
                                        int32_t page2, bool* result) {
  return Guard([&] { *result = Viewer(view).SelectAlong({x1, y1}, page1, {x2, y2}, page2, Snap::none); });
}
QOX_Exception QOX_PDFViewSelectByStructWithSnapping(QOX_PDFView view, double x1, double y1, int32_t page1, double x2,
                                                    double y2, int32_t page2, bool snap_start, bool snap_end,
                                                    bool* result) {
  return Guard([&] {
    *result = Viewer(view).SelectAlong({x1, y1}, page1, {x2, y2}, page2, View::View::ToSnap(snap_start, snap_end));
  });
}
QOX_Exception QOX_PDFViewSelectByStructWithSmartSnapping(QOX_PDFView view, double x1, double y1, int32_t page1,
                                                         double x2, double y2, int32_t page2, bool* result) {
  return Guard([&] { *result = Viewer(view).SelectAlong({x1, y1}, page1, {x2, y2}, page2, Snap::smart); });
}
QOX_Exception QOX_PDFViewSelectByHighlights(QOX_PDFView view, QOX_Highlights highlights, bool* result) {
  return Guard([&] { *result = Viewer(view).Select(Unwrap<const PDF::Text::Highlights>(highlights)); });
}
QOX_Exception QOX_PDFViewSelectBySelection(QOX_PDFView view, QOX_PDFViewSelection selection, bool* result) {
  return Guard([&] { *result = Viewer(view).Select(Part(selection)); });
}
QOX_Exception QOX_PDFViewSelectAll(QOX_PDFView view) {
  return Guard([&] { Viewer(view).SelectAll(); });
}
QOX_Exception QOX_PDFViewClearSelection(QOX_PDFView view) {
  return Guard([&] { Viewer(view).ClearSelection(); });
}
QOX_Exception QOX_PDFViewHasSelection(QOX_PDFView view, bool* result) {
  return Guard([&] { *result = !Viewer(view).GetSelectedAreas()->empty(); });
}
QOX_Exception QOX_PDFViewHasSelectionOnPage(QOX_PDFView view, int32_t page, bool* result) {
  // A negative page becomes a huge unsigned number, -1 for instance 4294967295, and is looked up
  // like any other key.
  return Guard([&] { *result = Viewer(view).GetSelectedAreas()->contains(static_cast<uint32_t>(page)); });
}
QOX_Exception QOX_PDFViewGetSelectionBeginPage(QOX_PDFView view, int32_t* result) {
  return Guard([&] {
    // One fetched result serves both the test and the read, so the two can't disagree. The areas
    // are keyed by page in rising order: with pages 3, 5 and 8 selected this gives 3, and the end
    // page below gives 8. Without a selection both give -1.
    const auto pages = Viewer(view).GetSelectedAreas();
    *result = pages->empty() ? -1 : static_cast<int32_t>(pages->begin()->first);
  });
}
QOX_Exception QOX_PDFViewGetSelectionEndPage(QOX_PDFView view, int32_t* result) {
  return Guard([&] {
    const auto pages = Viewer(view).GetSelectedAreas();
    *result = pages->empty() ? -1 : static_cast<int32_t>(pages->rbegin()->first);
  });
}
// Makes a new object on each call, which the caller has to destroy.
QOX_Exception QOX_PDFViewGetSelection(QOX_PDFView view, int32_t page, QOX_PDFViewSelection* result) {
  return Guard([&] { *result = NewObject<QOX_PDFViewSelection>(Viewer(view).GetSelection(page)); });
}

QOX_Exception QOX_PDFViewSetFindTextHandler(QOX_PDFView view, QOX_PDFViewFindTextHandler proc, void* data) {
  return Guard([&] {
    View::TextFinder::Report report;
    // Without a handler the report stays empty, and passing it on replaces the one that was set
    // before.
    if (proc) {
      // The lambda keeps copies of proc and data, so whatever data points to must live until
      // another handler is set or the view is gone. Each report makes a new selection, and nothing
      // here destroys it: that is up to the handler.
      report = [=](bool is_found, TextPart part) {
        proc(is_found, NewObject<QOX_PDFViewSelection>(std::move(part)), data);
      };
    }
    Viewer(view).SetFindReport(std::move(report));
  });
}
QOX_Exception QOX_PDFViewFindTextAsync(QOX_PDFView view, QOX_UString search_str, bool match_case, bool match_whole_word,
                                       bool search_up, bool reg_exp) {
  return Guard([&] {
    using namespace PDF::Text;
    // A bool times a flag is either the flag or 0, so the sum of choices needs no branches: with
    // only match_case and search_up set, the mode is e_match_case | e_backward.
    const uint32_t mode =
        reg_exp * e_expression | match_case * e_match_case | match_whole_word * e_whole_words | search_up * e_backward;
    Viewer(view).FindText(api::Text(search_str), mode, -1);
  });
}
QOX_Exception QOX_PDFViewCancelFindText(QOX_PDFView view) {
  return Guard([&] { Viewer(view).CancelFindText(); });
}
