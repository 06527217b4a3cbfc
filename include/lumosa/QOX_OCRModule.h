/* Reads the text of scanned pages, and puts it above their pictures so that it can be searched, selected and copied. It
 * isn't seen.
 *
 * A program does this for each page, several at once. It knows the languages whose packages tesseract-ocr-... are
 * installed; others may lie as files such as jpn.traineddata where QOX_LumosaAddResourceSearchPath says.
 *
 * Options are dictionaries (QOX_ObjSetCreateFromJson), or null. They may have these, in which pages have their places
 * in the arrays:
 *
 *   "Langs"                the codes of languages: ["eng", "deu"]; English without it
 *   "DPI"                  the resolution of the pictures; without it that of the page's own, else 300
 *   "TextZones"            what is read of each page: [[[x1, y1, x2, y2], ...], ...]; all without it
 *   "IgnoreZones"          what isn't
 *   "Units"                of the zones: "Points", the usual one for documents, or "Pixels"
 *   "UsePDFPageCoords"     true: y counts from the lower edge, in zones and results
 *   "IncludeExistingText"  true: also text that isn't a picture is read
 *   "AutoRotate"           true: the text may lie on its side
 *   "OCREngine"            "default" or "iris", a program that others sell
 *
 * Results are texts in JSON or XML: words with their places, in points, in lines and paragraphs. A changed one can be
 * applied, too. The caller frees them with QOX_UStringDestroy. */
#ifndef QOX_OCRMODULE_H
#define QOX_OCRMODULE_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_OCRModuleIsModuleAvailable(bool* result);
QOX_Exception QOX_OCRModuleIsIRISModuleAvailable(bool* result);

QOX_Exception QOX_OCRModuleProcessPDF(QOX_PDFDoc doc, QOX_Obj options);
/* Appends the picture first. Pages that the document had are read, too. */
QOX_Exception QOX_OCRModuleImageToPDF(QOX_PDFDoc doc, QOX_UString image_path, QOX_Obj options);

/* These leave the pages as they are, but for those that the picture becomes. */
QOX_Exception QOX_OCRModuleGetOCRJsonFromPDF(QOX_PDFDoc doc, QOX_Obj options, QOX_UString* result);
QOX_Exception QOX_OCRModuleGetOCRXmlFromPDF(QOX_PDFDoc doc, QOX_Obj options, QOX_UString* result);
QOX_Exception QOX_OCRModuleGetOCRJsonFromImage(QOX_PDFDoc doc, QOX_UString image_path, QOX_Obj options,
                                               QOX_UString* result);
QOX_Exception QOX_OCRModuleGetOCRXmlFromImage(QOX_PDFDoc doc, QOX_UString image_path, QOX_Obj options,
                                              QOX_UString* result);

/* These need no program. Applied twice, a text is there twice. */
QOX_Exception QOX_OCRModuleApplyOCRJsonToPDF(QOX_PDFDoc doc, QOX_UString json);
QOX_Exception QOX_OCRModuleApplyOCRXmlToPDF(QOX_PDFDoc doc, QOX_UString xml);

#ifdef __cplusplus
}
#endif
#endif
