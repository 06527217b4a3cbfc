/* Prints documents, on any printer that CUPS knows. */
#ifndef QOX_PRINT_H
#define QOX_PRINT_H

#include "lumosa/QOX_OCG.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_PageSet.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Returns when the printer's queue has the job. An empty name of the printer stands for the default one, and one of the
 * job for the title of the document. With an output file, the sheets are saved there as PDF, and no printer is asked.
 * Null pages are all of them. `cancel`, which may be null, can be set by another thread: then nothing is printed,
 * without an error.
 *
 * Layers show as in the context, or without one as the document says; in either case, those don't that aren't meant to
 * be printed.
 *
 * The settings may be null, or a dictionary with some of these numbers and booleans:
 * - "CopyCount", and "Collation" (true): each copy is complete before the next one begins;
 * - "Duplexing": 1 one side, 2 both sides, turned at the long edge, 3 at the short one; 0: as the printer is set;
 * - "OutputColor": 0 in colour, else in grey; "DPI" (300);
 * - "PaperSize": a number of Windows' list, such as 1 for Letter and 9 for A4; or 0 with "PaperSizeX1", "PaperSizeY1",
 *   "PaperSizeX2" and "PaperSizeY2" in points; "Orientation": 1 is landscape;
 * - "NupType": 1 to 5 put 2, 4, 6, 9 or 16 pages on a sheet; 0 with "NupX" and "NupY", as many as these say. Only
 * beside it, "NUpPageOrder": 0 in rows, 1 in rows from the right, 2 in columns, 3 in columns from the right;
 * - "ScaleType": 1 makes pages as large as fits, 0 with "ScaleValue" is a factor; without it they keep their size;
 * - "AutoCenter" and "AutoRotate" (true), "OutputPageBorder" (a frame around each page);
 * - "PrintContent": 0 pages without comments, 1 with those that are meant to be printed, 2 also a list of all comments,
 *   3 only that list. */
QOX_Exception QOX_PrintStartPrintJob(QOX_PDFDoc doc, QOX_UString printer_name, QOX_UString job_name,
                                     QOX_UString output_file, QOX_PageSet pages, QOX_Obj printer_mode,
                                     const bool* cancel, QOX_OCGContext context);

/* Puts the sheets that would be printed of some pages behind those of another document. The options may be null, or a
 * dictionary with some of these:
 * - the numbers "PAPER_SIZE_WIDTH" and "PAPER_SIZE_HEIGHT", in thousandths of an inch, or the boolean "PORTRAIT";
 * - the number "PRINT_CONTENT": see above, and the boolean "IS_RTL": its list reads from the right;
 * - the boolean "IS_PAGE_SCALE_TYPE_FIT_PAGE": where it is there, small pages are made larger, too;
 * - the number "PLATFORM": with 1 the comments of each page are listed behind it;
 * - the boolean "PRESERVE_LAYOUT": pages stay as they are, without sheets. */
QOX_Exception QOX_PDFPrintDocFormatterFormat(QOX_PDFDoc in_doc, const int32_t* pages, int32_t num_pages,
                                             QOX_PDFDoc out_doc, QOX_Obj options, const bool* cancel,
                                             QOX_OCGContext context);

#ifdef __cplusplus
}
#endif

#endif
