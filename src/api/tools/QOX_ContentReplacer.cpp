/*
 * Collects replacements in a heap object and applies them to a page. Strings are replaced by
 * matching a template text, while texts and images are placed by a target rectangle. Everything
 * meant for a page has to be added before Process is called with it, and the handle is destroyed
 * at the end.
 */
#include "lumosa/QOX_ContentReplacer.h"

#include "api/frame/Frame.h"
#include "api/values/RectHandle.h"
#include "tools/template/ContentReplacer.h"

using namespace qox;
using namespace qox::api;
using PDF::ContentReplacer;

QOX_Exception QOX_ContentReplacerCreate(QOX_ContentReplacer* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_ContentReplacer>(new ContentReplacer); });
}
// Take hands ownership back from the handle, and dropping its result deletes the replacer.
QOX_Exception QOX_ContentReplacerDestroy(QOX_ContentReplacer replacer) {
  return Guard([&] { Take<ContentReplacer>(replacer); });
}

QOX_Exception QOX_ContentReplacer_AddString(QOX_ContentReplacer replacer, QOX_UString template_text,
                                            QOX_UString replacement_text) {
  return Guard([&] { Unwrap<ContentReplacer>(replacer).AddString(Text(template_text), Text(replacement_text)); });
}
// Sets the start and end strings for the whole replacer, not for a single added string.
QOX_Exception QOX_ContentReplacer_SetMatchStrings(QOX_ContentReplacer replacer, QOX_UString start_str,
                                                  QOX_UString end_str) {
  return Guard([&] { Unwrap<ContentReplacer>(replacer).SetMatchStrings(Text(start_str), Text(end_str)); });
}
QOX_Exception QOX_ContentReplacer_AddText(QOX_ContentReplacer replacer, const QOX_Rect* target_region,
                                          QOX_UString replacement_text) {
  return Guard([&] { Unwrap<ContentReplacer>(replacer).AddText(Value(target_region), Text(replacement_text)); });
}
// The rectangle is read from the caller's struct, whereas the image must be an existing SDF
// object.
QOX_Exception QOX_ContentReplacer_AddImage(QOX_ContentReplacer replacer, const QOX_Rect* target_region,
                                           QOX_Obj replacement_image) {
  return Guard(
      [&] { Unwrap<ContentReplacer>(replacer).AddImage(Value(target_region), Unwrap<SDF::Obj>(replacement_image)); });
}

QOX_Exception QOX_ContentReplacer_Process(QOX_ContentReplacer replacer, QOX_Page page) {
  return Guard([&] { Unwrap<ContentReplacer>(replacer).Process(ObjectOf(page)); });
}
