// Changes in a viewer: what they draw again, undo and redo, actions, documents that are still made, reviews.
#include "api/colour/Colour.h"
#include "api/view/Viewer.h"
#include "convert/flow/ShownConversion.h"
#include "pdf/doc/Action.h"

using namespace qox;
using namespace qox::api;
using View::ReviewManager;

namespace {

PDF::ViewChangeCollection& Changes(QOX_ViewChangeCollection handle) {
  return Unwrap<PDF::ViewChangeCollection>(handle);
}
ReviewManager& Manager(QOX_ExternalAnnotManager handle) { return Unwrap<ReviewManager>(handle); }

QOX_Exception SetColor(QOX_PDFView view, PDF::ColorPt PDF::PDFRasterizer::Options::*color, const QOX_ColorPt* value) {
  return Guard([&] {
    const PDF::ColorPt given = Value(value);
    Viewer(view).ChangeSettings([&](View::DrawSettings& settings) { settings.options.*color = given; });
  });
}

}  // namespace

QOX_Exception QOX_PDFViewRefreshAndUpdate(QOX_PDFView view, QOX_ViewChangeCollection changes) {
  return Guard([&] { Viewer(view).Refresh(Changes(changes), true); });
}
QOX_Exception QOX_PDFViewUpdateField(QOX_PDFView view, const QOX_Field* field) {
  return Guard([&] {
    PDF::ViewChangeCollection changes;
    changes.fields.emplace_back(ObjectOf(Unwrap<const QOX_Field>(field).mp_leaf_node));
    Viewer(view).Refresh(changes, false);
  });
}

QOX_Exception QOX_PDFViewEnableUndoRedo(QOX_PDFView view) {
  return Guard([&] { Viewer(view).EnableUndo(); });
}
QOX_Exception QOX_PDFViewTakeSnapshot(QOX_PDFView view, QOX_UString info) {
  return Guard([&] { Viewer(view).TakeSnapshot(Text(info)); });
}
QOX_Exception QOX_PDFViewUndo(QOX_PDFView view, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Viewer(view).Undo()); });
}
QOX_Exception QOX_PDFViewRedo(QOX_PDFView view, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Viewer(view).Redo()); });
}
QOX_Exception QOX_PDFViewCanUndo(QOX_PDFView view, bool* result) {
  return Guard([&] {
    if (result) *result = Viewer(view).CanUndo();
  });
}
QOX_Exception QOX_PDFViewCanRedo(QOX_PDFView view, bool* result) {
  return Guard([&] {
    if (result) *result = Viewer(view).CanRedo();
  });
}
QOX_Exception QOX_PDFViewGetNextUndoInfo(QOX_PDFView view, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Viewer(view).GetNextUndo()); });
}
QOX_Exception QOX_PDFViewGetNextRedoInfo(QOX_PDFView view, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Viewer(view).GetNextRedo()); });
}
QOX_Exception QOX_PDFViewHasChangesSinceSnapshot(QOX_PDFView view, bool* result) {
  return Guard([&] {
    if (result) *result = Viewer(view).HasChanges();
  });
}
QOX_Exception QOX_PDFViewRevertChangesSinceSnapshot(QOX_PDFView view) {
  return Guard([&] { Viewer(view).RevertChanges(false); });
}
QOX_Exception QOX_PDFViewRevertAllChanges(QOX_PDFView view) {
  return Guard([&] { Viewer(view).RevertChanges(true); });
}

QOX_Exception QOX_PDFViewDoAction(QOX_PDFView view, QOX_Action action) {
  return Guard([&] { Viewer(view).DoAction({PDF::Action(ObjectOf(action))}); });
}

QOX_Exception QOX_PDFViewSetFieldHighlightColor(QOX_PDFView view, const QOX_ColorPt* color) {
  return SetColor(view, &PDF::PDFRasterizer::Options::field_color, color);
}
QOX_Exception QOX_PDFViewSetSignatureHighlightColor(QOX_PDFView view, const QOX_ColorPt* color) {
  return SetColor(view, &PDF::PDFRasterizer::Options::signature_color, color);
}
QOX_Exception QOX_PDFViewSetRequiredFieldBorderColor(QOX_PDFView view, const QOX_ColorPt* color) {
  return SetColor(view, &PDF::PDFRasterizer::Options::required_border_color, color);
}

QOX_Exception QOX_OpenUniversalDoc(QOX_PDFView view, QOX_DocumentConversion conversion) {
  return Guard([&] {
    RefPtr<PDF::DocumentConversion> held(reinterpret_cast<PDF::DocumentConversion*>(conversion));
    QOX_REQUIRE_AS("conversion", held, "Invalid universal conversion");
    Viewer(view).ShowWhileMade(std::make_shared<PDF::ShownConversion>(std::move(held)));
  });
}

QOX_Exception QOX_PDFViewGetExternalAnnotManager(QOX_PDFView view, QOX_UString author, QOX_ExternalAnnotManager* result,
                                                 int32_t mode) {
  return Guard([&] {
    RefPtr<ReviewManager> manager = Viewer(view).GetReview(Text(author), static_cast<uint32_t>(mode));
    *result = reinterpret_cast<QOX_ExternalAnnotManager>(manager.release());
  });
}
QOX_Exception QOX_ExternalAnnotManagerDestroy(QOX_ExternalAnnotManager* manager) {
  return Guard([&] { RefPtr<ReviewManager>::Adopt(reinterpret_cast<ReviewManager*>(*manager)).reset(); });
}
QOX_Exception QOX_ExternalAnnotManagerMergeXFDF(QOX_ExternalAnnotManager manager, QOX_UString xfdf) {
  return Guard([&] { Manager(manager).MergeXFDF(Text(xfdf)); });
}
QOX_Exception QOX_ExternalAnnotManagerTakeSnapshot(QOX_ExternalAnnotManager manager, QOX_UString info,
                                                   QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Manager(manager).TakeSnapshot(Text(info))); });
}
QOX_Exception QOX_ExternalAnnotManagerUndo(QOX_ExternalAnnotManager manager, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Manager(manager).Undo()); });
}
QOX_Exception QOX_ExternalAnnotManagerRedo(QOX_ExternalAnnotManager manager, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Manager(manager).Redo()); });
}
QOX_Exception QOX_ExternalAnnotManagerGetNextUndoInfo(QOX_ExternalAnnotManager manager, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Manager(manager).GetNextUndo()); });
}
QOX_Exception QOX_ExternalAnnotManagerGetNextRedoInfo(QOX_ExternalAnnotManager manager, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Manager(manager).GetNextRedo()); });
}
QOX_Exception QOX_ExternalAnnotManagerGetLastXFDF(QOX_ExternalAnnotManager manager, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Manager(manager).GetLastXFDF()); });
}
QOX_Exception QOX_ExternalAnnotManagerGetLastJSON(QOX_ExternalAnnotManager manager, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Manager(manager).GetLastJSON()); });
}
