/*
 * Replaces text in a document, with options given either as a record or as a dictionary object.
 */
#include "lumosa/QOX_FindReplace.h"

#include "api/frame/OptionRecord.h"
#include "api/pdfdoc/Doc.h"
#include "editor/commands/replace/FindReplace.h"

using namespace qox;
using namespace qox::api;

QOX_Exception QOX_FindReplaceFindReplaceText(QOX_PDFDoc doc, QOX_UString find, QOX_UString replacement,
                                             const QOX_OptionBase* options) {
  return Guard([&] {
    PDF::Editor::FindReplace::FindReplaceText(Doc(doc), Text(find), Text(replacement), *RequireOptions(options));
  });
}

QOX_Exception QOX_FindReplaceFindReplaceTextWithOptsObj(QOX_PDFDoc doc, QOX_UString find, QOX_UString replacement,
                                                        QOX_Obj options) {
  // Wrapping the dictionary in a record sends both calls down one path. The record may live on the
  // stack because the options are read during the call.
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_FindReplaceFindReplaceText(doc, find, replacement, &record);
}
