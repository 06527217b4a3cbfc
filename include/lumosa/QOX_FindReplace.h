/* Replaces words on the pages of a document. Paragraphs flow anew, and keep their look.
 *
 *   QOX_OptionBase options = {"{\"WholeWords\": true, \"Pages\": \"1-3,7\"}", QOX_OptionJSON};
 *   QOX_FindReplaceFindReplaceText(doc, colour, color, &options);
 *
 * Options:
 *
 *   Pages       such as "1-2,5,8-"; without it, all. Numbers behind the last page choose none
 *   MatchMode   1: the text as it is. 2: "?" stands for a character, "*" for any number of them, "+" for at least one.
 *               3: a regular expression, whose case never counts
 *   MatchCase   true: "Colour" isn't "colour". Otherwise the new text begins with a capital where the old one did
 *   WholeWords  true: "art" isn't in "part"
 *   ReflowMode  1: the rest of the line moves along. 2: it also becomes smaller when it must.
 *               3: words go to the next line, and the paragraph becomes smaller when it must
 *   Alignment   of changed paragraphs. 1: left, 2: centred, 3: right, 4: both. Without it, they keep theirs
 *
 * Text stays as it is where no font has the new letters, where it runs downwards, and on pages whose content is
 * damaged. After an error, nothing has changed.
 */
#ifndef QOX_FINDREPLACE_H
#define QOX_FINDREPLACE_H

#include "lumosa/QOX_PDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_FindReplaceFindReplaceText(QOX_PDFDoc doc, QOX_UString find, QOX_UString replacement,
                                             const QOX_OptionBase* options);
QOX_Exception QOX_FindReplaceFindReplaceTextWithOptsObj(QOX_PDFDoc doc, QOX_UString find, QOX_UString replacement,
                                                        QOX_Obj options);

#ifdef __cplusplus
}
#endif
#endif
