/*
 * Exposes reflowed HTML, its marks and its options through a QOX_Reflow handle. The option setters
 * write one field of the object's ReflowOptions through one of the two Set overloads and produce
 * no HTML themselves, while GetHtml, GetAnnot and SetAnnot call into the PageReflow and return new
 * text handles. Text is a UString at the interface and UTF-8 inside. The processor functions at
 * the end share one refusal and touch no PageReflow.
 */
#include "lumosa/QOX_Reflow.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "base/core/Exception.h"
#include "convert/html/reflow/PageReflow.h"

using namespace qox;
using namespace qox::api;
using HTML::PageReflow;
using HTML::ReflowOptions;

namespace {

PageReflow& Get(QOX_Reflow handle) { return Unwrap<PageReflow>(handle); }

// The pointer to member lets one function serve all the on/off options: the caller names the
// field, and the handle is unwrapped inside Guard together with the write.
QOX_Exception Set(QOX_Reflow reflow, bool ReflowOptions::*option, bool value) {
  return Guard([&] { Get(reflow).options.*option = value; });
}
// Overload resolution picks this one when the named field is a string. The text is converted to
// UTF-8 and stored in the object's own std::string, so the caller's handle is not needed
// afterwards.
QOX_Exception Set(QOX_Reflow reflow, std::string ReflowOptions::*option, QOX_UString text) {
  return Guard([&] { Get(reflow).options.*option = Text(text).ConvertToUtf8(); });
}

// QOX_FAIL raises inside Guard, so callers get an ordinary QOX_Exception back rather than a C++
// exception crossing the C boundary.
QOX_Exception RefuseProcessor() {
  return Guard([] { QOX_FAIL("This Lumosa does not support the ReflowProcessor API."); });
}

}  // namespace

QOX_Exception QOX_ReflowGetHtml(QOX_Reflow reflow, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(UString(StringRef(Get(reflow).GetHtml()))); });
}
QOX_Exception QOX_ReflowGetAnnot(QOX_Reflow reflow, QOX_UString id, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(UString(StringRef(Get(reflow).GetMarks(Text(id).ConvertToUtf8())))); });
}
QOX_Exception QOX_ReflowSetAnnot(QOX_Reflow reflow, QOX_UString json, QOX_UString* result) {
  // The JSON goes in as UTF-8, and whatever text SetMark returns goes back behind a new handle.
  return Guard([&] { *result = NewHandle(UString(StringRef(Get(reflow).SetMark(Text(json).ConvertToUtf8())))); });
}

QOX_Exception QOX_ReflowSetIncludeImages(QOX_Reflow reflow, bool include) {
  return Set(reflow, &ReflowOptions::shows_images, include);
}
QOX_Exception QOX_ReflowSetHideBackgroundImages(QOX_Reflow reflow, bool hide) {
  return Set(reflow, &ReflowOptions::hides_page_images, hide);
}
QOX_Exception QOX_ReflowSetHideImagesUnderText(QOX_Reflow reflow, bool hide) {
  return Set(reflow, &ReflowOptions::hides_images_under_text, hide);
}
QOX_Exception QOX_ReflowSetHideImagesUnderInvisibleText(QOX_Reflow reflow, bool hide) {
  return Set(reflow, &ReflowOptions::hides_images_under_invisible, hide);
}
QOX_Exception QOX_ReflowSetDoNotReflowTextOverImages(QOX_Reflow reflow, bool do_not_reflow) {
  return Set(reflow, &ReflowOptions::drops_text_over_images, do_not_reflow);
}
QOX_Exception QOX_ReflowSetHTMLOutputTextMarkup(QOX_Reflow reflow, bool include) {
  return Set(reflow, &ReflowOptions::shows_marks, include);
}
QOX_Exception QOX_ReflowSetIncludeBBoxForRecognizedZones(QOX_Reflow reflow, bool include) {
  return Set(reflow, &ReflowOptions::has_boxes, include);
}
QOX_Exception QOX_ReflowSetFontOverrideName(QOX_Reflow reflow, QOX_UString font_family) {
  return Set(reflow, &ReflowOptions::font_family, font_family);
}
QOX_Exception QOX_ReflowSetCustomStyles(QOX_Reflow reflow, QOX_UString styles) {
  return Set(reflow, &ReflowOptions::styles, styles);
}
QOX_Exception QOX_ReflowSetMessageWhenNoReflowContent(QOX_Reflow reflow, QOX_UString content) {
  return Set(reflow, &ReflowOptions::empty_message, content);
}
QOX_Exception QOX_ReflowSetMessageWhenReflowFailed(QOX_Reflow reflow, QOX_UString content) {
  return Set(reflow, &ReflowOptions::failure_message, content);
}

QOX_Exception QOX_ReflowDestroy(QOX_Reflow reflow) {
  // Adopts the reference the handle holds, without adding one, so reset gives back just that one.
  return Guard([&] { RefPtr<PageReflow>::Adopt(reinterpret_cast<PageReflow*>(reflow)).reset(); });
}

QOX_Exception QOX_ReflowProcessorInitialize(void) { return RefuseProcessor(); }
// The output pointer stays unwritten here and in GetReflow, so check the returned exception before
// reading it.
QOX_Exception QOX_ReflowProcessorIsInitialized(bool*) { return RefuseProcessor(); }
QOX_Exception QOX_ReflowProcessorGetReflow(QOX_Page, QOX_Reflow*) { return RefuseProcessor(); }
QOX_Exception QOX_ReflowProcessorCancelAllRequests(void) { return RefuseProcessor(); }
QOX_Exception QOX_ReflowProcessorCancelRequest(QOX_Page) { return RefuseProcessor(); }
QOX_Exception QOX_ReflowProcessorClearCache(void) { return RefuseProcessor(); }
QOX_Exception QOX_SetNoReflowContent(QOX_UString) { return RefuseProcessor(); }
QOX_Exception QOX_SetReflowFailedContent(QOX_UString) { return RefuseProcessor(); }
