/* Fills pages that are templates: keys such as [NAME] become values, and areas get another text or picture.
 *
 *   QOX_ContentReplacerCreate(&replacer);
 *   QOX_ContentReplacer_AddString(replacer, key, value);
 *   QOX_ContentReplacer_Process(replacer, page);
 *   QOX_ContentReplacerDestroy(replacer);
 *
 * The text behind a key keeps its distance to the value, and values look like their keys. What was set holds for all
 * pages that follow. Texts are copied.
 */
#ifndef QOX_CONTENTREPLACER_H
#define QOX_CONTENTREPLACER_H

#include "lumosa/QOX_Page.h"
#include "lumosa/QOX_Rect.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_ContentReplacerBody* QOX_ContentReplacer;

QOX_Exception QOX_ContentReplacerCreate(QOX_ContentReplacer* result);
QOX_Exception QOX_ContentReplacerDestroy(QOX_ContentReplacer replacer);

/* A key has one value: the last one counts. Keys without a value stay on the page. */
QOX_Exception QOX_ContentReplacer_AddString(QOX_ContentReplacer replacer, QOX_UString template_text,
                                            QOX_UString replacement_text);
/* What stands around keys, "[" and "]" unless this is called. When one of them is empty, keys are words, whose case
 * doesn't count. */
QOX_Exception QOX_ContentReplacer_SetMatchStrings(QOX_ContentReplacer replacer, QOX_UString start_str,
                                                  QOX_UString end_str);
/* The text takes the place of what is in the area, and looks like that. */
QOX_Exception QOX_ContentReplacer_AddText(QOX_ContentReplacer replacer, const QOX_Rect* target_region,
                                          QOX_UString replacement_text);
/* The picture, an image of the same document, takes the place of the one that fits the area best. */
QOX_Exception QOX_ContentReplacer_AddImage(QOX_ContentReplacer replacer, const QOX_Rect* target_region,
                                           QOX_Obj replacement_image);

QOX_Exception QOX_ContentReplacer_Process(QOX_ContentReplacer replacer, QOX_Page page);

#ifdef __cplusplus
}
#endif
#endif
