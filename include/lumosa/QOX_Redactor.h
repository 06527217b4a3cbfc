/* Removes content from a document for good: text, drawings, parts of pictures and notes under rectangles.
 *
 *   QOX_Redactor_RedactionCreate(1, &rect, false, text, &area);
 *   QOX_RedactorRedact(doc, &area, 1, appearance, false, false);
 *   QOX_PDFDocSave(doc, path, 0);
 *
 * What was there is in no byte of the new file. The next save writes all of it, even when an update is asked for. The
 * same words in other places stay: on other pages, in the document's information and metadata, in attached files, names
 * and scripts, in the addresses of links, in bookmarks that lead nowhere, page labels, titles of articles and names of
 * destinations; and the width of a gap in a line may tell how long a word was.
 */
#ifndef QOX_REDACTOR_H
#define QOX_REDACTOR_H

#include "lumosa/QOX_ColorPt.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_Rect.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_RedactionBody* QOX_Redaction;
typedef struct QOX_RedactionAppearanceBody* QOX_RedactionAppearance;

/* An area of a page, which count from 1. With `negative`, it stays and all around it goes. The text, which is copied,
 * stands in its place afterwards. */
QOX_Exception QOX_Redactor_RedactionCreate(int32_t page_num, const QOX_Rect* bbox, bool negative, QOX_UString text,
                                           QOX_Redaction* result);
QOX_Exception QOX_Redactor_RedactionCopy(QOX_Redaction other, QOX_Redaction* result);
QOX_Exception QOX_Redactor_RedactionDestroy(QOX_Redaction redaction);

/* How the areas look afterwards.
 *
 * draw_overlay: without it, they are left empty
 * font: null for one that has the letters; it belongs to the document, so destroy the appearance first
 * smallest_text_size, largest_text_size: a text takes the largest size between them that fits
 * text_align_x: below 0 left, 0 centred, above 0 right; text_align_y: below 0 at the bottom, 0 centred, above 0 top
 * wrap_text: the text is set in lines, at the largest size
 * mark_removed_regions: on pages with negative areas, shows where content was
 */
QOX_Exception QOX_RedactionAppearanceCreate(bool draw_overlay, const QOX_ColorPt* area_fill_color,
                                            const QOX_ColorPt* negative_fill_color, bool draw_border, bool draw_text,
                                            QOX_Font font, double smallest_text_size, double largest_text_size,
                                            const QOX_ColorPt* font_color, int32_t text_align_x, int32_t text_align_y,
                                            bool wrap_text, bool mark_removed_regions,
                                            const QOX_ColorPt* removed_region_color, QOX_RedactionAppearance* result);
QOX_Exception QOX_RedactionAppearanceDestroy(QOX_RedactionAppearance app);

/* With `negative_all_pages`, pages without a negative area are blanked when there is one elsewhere. With
 * `display_coordinates`, areas lie on the page as it is displayed, else in its own space. Areas on pages that don't
 * exist are ignored. The structure of the document goes in any case, and with the first area its XFA form. */
QOX_Exception QOX_RedactorRedact(QOX_PDFDoc doc, const QOX_Redaction* areas, int32_t count, QOX_RedactionAppearance app,
                                 bool negative_all_pages, bool display_coordinates);

#ifdef __cplusplus
}
#endif
#endif
