/* Changes what pages show, by commands in XML: objects are moved, coloured, replaced and deleted, text is written,
 * linked and filled in.
 *
 *   QOX_ContentEditBegin(doc);
 *   QOX_ContentEditRunXML(commands, &answer);
 *   QOX_ContentEditEnd();
 *
 * "Edit Page" describes the objects of a page. Later commands name them by the "OID" that they have there:
 *
 *   <Command Name="Edit Page"><StartPage>1</StartPage></Command>
 *   <Command Name="DeleteObject"><OID>A-D A-F</OID></Command>
 *   <Command Name="Set Colour"><OID>A-B</OID><F><RGB>1 0 0 1</RGB></F></Command>
 *   <Command Name="Insert Hyperlink" OID="A-C" Pos="9" GlyphCount="5"><URL>https://example.org</URL></Command>
 *
 * Others need none. Here "[@$&%name@$&%]" in the document becomes "Ann", and its paragraph flows anew:
 *
 *   <Command Name="Replace Fielded Text"><Text Token="name">Ann</Text></Command>
 *
 * The library edits one document at a time. Whatever isn't edited stays as it was.
 */
#ifndef QOX_CONTENTEDIT_H
#define QOX_CONTENTEDIT_H

#include "lumosa/QOX_PDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

/* From now on, commands edit this document. Edits that were not ended are dropped. */
QOX_Exception QOX_ContentEditBegin(QOX_PDFDoc doc);
/* The answer has an element for each command; the caller frees it. The first command that fails ends the list, and the
 * error names it. */
QOX_Exception QOX_ContentEditRunXML(QOX_UString commands, QOX_UString* answer);
/* Writes the edits into the document. It fails when that was closed. */
QOX_Exception QOX_ContentEditEnd(void);

#ifdef __cplusplus
}
#endif
#endif
