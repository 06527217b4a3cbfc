/* Finds the barcodes on pages: all common kinds, also several on a page, turned, small and pale ones.
 *
 * A program does this for each page, several at once. The result is a text in JSON. Places are in points from the upper
 * left corner of the page as it is seen:
 *
 *   {"pages": [{"barcodes": [{"type": "QRCode", "value": "...", "rect": [left, top, right, bottom],
 *                             "corners": [[x, y], ...], "angle": 90}, ...],
 *               "properties": {"pageNumber": 1}}, ...], ...}
 *
 * Options may be null. Numbers that choose several things are sums:
 *
 *   Pages                such as "1-2,5,8-"; without it, all
 *   BarcodeSearchTypes   1: EAN and UPC, 2: Code 39, 4: Code 93, 8: Code 128, 16: Codabar, 32: Interleaved 2 of 5,
 *                        64: DataBar, 128: QR, 256: Data Matrix, 512: Aztec, 1024: PDF417, 2048: MaxiCode
 *   BarcodeOrientations  1: upright, 2: turned to the right, 4: upside down, 8: turned to the left
 *   BarcodeProfile       0: quick, 1: thorough (the usual one), 2: also very thin bars beside text
 *   DataOutputFormat     0: values are texts, 1: bytes as "48 69" */
#ifndef QOX_BARCODEMODULE_H
#define QOX_BARCODEMODULE_H

#include "lumosa/QOX_PDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_BarcodeModuleIsModuleAvailable(bool* result);
/* The caller frees the text with QOX_UStringDestroy. */
QOX_Exception QOX_BarcodeModuleExtractBarcodesAsString(QOX_PDFDoc doc, const QOX_OptionBase* options,
                                                       QOX_UString* result);
QOX_Exception QOX_BarcodeModuleExtractBarcodesAsStringWithOptsObj(QOX_PDFDoc doc, QOX_Obj options, QOX_UString* result);
/* Into a file. An old one stays when this fails. */
QOX_Exception QOX_BarcodeModuleExtractBarcodes(QOX_PDFDoc doc, QOX_UString path, const QOX_OptionBase* options);
QOX_Exception QOX_BarcodeModuleExtractBarcodesWithOptsObj(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);

#ifdef __cplusplus
}
#endif
#endif
