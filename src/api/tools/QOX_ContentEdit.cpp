/*
 * Runs editing commands given as XML between a Begin for one document and an End, with no handle
 * passed along, so the session's state is kept by the library.
 */
#include "lumosa/QOX_ContentEdit.h"

#include "api/frame/Frame.h"
#include "api/pdfdoc/Doc.h"
#include "editor/commands/run/ContentEdit.h"

using namespace qox;
using namespace qox::api;
namespace ContentEdit = PDF::Editor::ContentEdit;

QOX_Exception QOX_ContentEditBegin(QOX_PDFDoc doc) {
  return Guard([&] { ContentEdit::Begin(Doc(doc)); });
}
QOX_Exception QOX_ContentEditRunXML(QOX_UString commands, QOX_UString* answer) {
  return Guard([&] { *answer = NewHandle(ContentEdit::RunXML(Text(commands))); });
}
QOX_Exception QOX_ContentEditEnd(void) {
  return Guard([] { ContentEdit::End(); });
}
