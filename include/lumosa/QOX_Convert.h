/* Files of other kinds as pages of a document, which come behind those that it has, and documents as files of other
 * kinds.
 *
 * Options are dictionaries: QOX_ObjSetCreateFromJson makes one of a text. */
#ifndef QOX_CONVERT_H
#define QOX_CONVERT_H

#include "lumosa/QOX_Page.h"
#include "lumosa/QOX_Reflow.h"
#include "lumosa/QOX_TemplateDocument.h"

#ifdef __cplusplus
extern "C" {
#endif

/* In one call. The document has no new pages when it fails. */

/* A PDF file, a picture, a drawing (SVG, EMF, WMF), a text, Markdown or office file, an e-mail message (MSG, EML) or a
 * web page (HTML, MHTML) or one with fixed pages (XPS, OXPS), as the ending of its name tells. Where LibreOffice is
 * installed, also what only that can read: OpenDocument files (ODT, ODS, ODP), CSV, DXF, and those of Publisher and
 * Visio.
 *
 * Markdown is set on letter paper; only text files take "PageWidth" and its kin. A picture's page is as large as its
 * resolution says, else 96 pixels are an inch. Pictures of an unknown kind fail with a message about "GDI". */
QOX_Exception QOX_ConvertToPdf(QOX_PDFDoc doc, QOX_UString path);
/* A text file in UTF-8, UTF-16, UTF-32 or Windows-1252. The options may be null, or a dictionary with some of these:
 * the numbers "PageWidth", "PageHeight", "MarginLeft", "MarginTop", "MarginRight", "MarginBottom" (inches), "FontSize"
 * (points) and "LineHeightMultiplier", the string "FontFace", the boolean "UseSourceCodeFormatting", and the string
 * "FileExtension", which tells the kind of a file whose name doesn't.
 *
 * All conversions take these: with the boolean "IncludeBookmarks" false, they add nothing to the outline, and with the
 * number "structure_tag_level" 1 no tags. With "IncrementalSave" true, documents that grow very large are saved from
 * time to time, to the file that they have, if any, so that they need less memory. */
QOX_Exception QOX_ConvertFromText(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
/* One page of letter size with a metafile of Windows (EMF or WMF). */
QOX_Exception QOX_ConvertFromEmf(QOX_PDFDoc doc, QOX_UString path);
/* One page with an SVG drawing. The options may be null, or a dictionary with some of these: the numbers "ForcedWidth"
 * and "ForcedHeight" (points), or "FallbackWidth" and "FallbackHeight" for drawings that name no size, the string
 * "DefaultFontFamily" and the boolean "ConvertLinks". */
QOX_Exception QOX_ConvertFromSVG(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
/* A page for each of a TIFF file. The library takes over the filter, also when the call fails. */
QOX_Exception QOX_ConvertFromTiff(QOX_PDFDoc doc, QOX_Filter file);
/* All pages of an XPS or OpenXPS file, with text as text, links and bookmarks. Its title, author and dates replace
 * those of the document. What can't be read of a page is left out; it is an error when that is all of them. */
QOX_Exception QOX_ConvertFromXps(QOX_PDFDoc doc, QOX_UString path);
/* The same of a file in memory, which is read where it lies: it may go once the call returns. */
QOX_Exception QOX_ConvertFromXpsMem(QOX_PDFDoc doc, const uint8_t* data, uint64_t size);

/* A technical drawing (DWG, DXF, DGN, DWF or RVT), with its layers, and a medical scan (DICOM). Programs of others make
 * the pages: see QOX_StructuredOutputModule.h. Options may be null. Those of drawings are the numbers
 * "Background-color", 0xRRGGBB, and "Page-width" and "Page-height"; the programs know more. */
QOX_Exception QOX_ConvertFromCAD(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
QOX_Exception QOX_ConvertFromDICOM(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);

/* A Word document (DOCX, DOC, RTF or Word 2003 XML), a presentation (PPTX or PPT) or a workbook (XLSX or XLS), known by
 * its content. The library takes over the filter, also when the call fails. The error code 2 tells that the password is
 * missing or wrong. The options may be null, or a dictionary with some of these:
 * - the numbers "DefaultPageWidth", "DefaultPageHeight", "DefaultMarginLeft", "DefaultMarginTop", "DefaultMarginRight"
 *   and "DefaultMarginBottom" (inches) for documents that name none;
 * - the string "Password";
 * - the boolean "DisplayHiddenText";
 * - the boolean "DisplayChangeTracking": false shows the text as if all changes were accepted, else they are marked;
 * - the numbers "DisplayComments" and "DisplaySpeakerNotes" (of slides): with 1 these become annotations;
 * - the number "AnimationMode": with 1 a slide has a page for each click;
 * - the boolean "UpdateTableOfContents": tables of contents are made anew;
 * - the number "UpdateDynamicFields": with 1, fields show the present properties of the document;
 * - the boolean "HideTotalNumberOfPages", for fields that show it;
 * - the string "ResourceDocPath": a Word document whose embedded fonts count as if they were installed;
 * - the string "Locale", such as "de-DE": date fields in this language keep the date that they have;
 * - the string "TemplateParamsJson": the data for a document whose text has tags, see QOX_TemplateDocument.h.
 *
 * These are for workbooks, whose pages are as large as their sheets unless told otherwise:
 * - the boolean "ApplyPageBreaksToSheet": sheets are cut as they are printed; "DisableSheetHeightLimit": nor are very
 *   large ones cut in any other way;
 * - the booleans "DisableExcelMargins", "DisableExcelHeadersFooters", "DisplayHiddenCells" and "ShowExcelGridlines";
 * - the number "ExcelDefaultCellBorderWidth" (points), for lines around all cells;
 * - the number "ExcelMaxAllowedCellCount": larger workbooks are an error;
 * - the string "Locale": dates and numbers are written as its readers expect.
 *
 * All bookmarks of the file come into the outline, below "Bookmarks", also those that Word makes for itself, such as
 * "_Toc504472905"; these don't with "UpdateTableOfContents".
 *
 * The first two also take an e-mail message, of Outlook (MSG) or any other program (EML). Its attached files are
 * embedded as "attachment_1" and so on; "Locale" chooses the language of what stands above it. One in HTML needs a
 * browser, as web pages do (QOX_HTML2PDF.h): it runs no scripts and shows no files of this machine, but pictures of the
 * web. */
QOX_Exception QOX_ConvertOfficeToPdfWithPath(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
QOX_Exception QOX_ConvertOfficeToPdfWithFilter(QOX_PDFDoc doc, QOX_Filter file, QOX_Obj options);
QOX_Exception QOX_ConvertWordToPdf(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
QOX_Exception QOX_ConvertWordToPdfWithFilter(QOX_PDFDoc doc, QOX_Filter file, QOX_Obj options);

/* Step by step: see QOX_DocumentConversion.h. Nothing is converted yet. The kind of the file is told by the ending of
 * its name, by the option "FileExtension", or else by its content. The library takes over the filter, also when the
 * call fails. The first two add pages to a document, which is not changed by the call; the others make a new one.
 *
 * For Markdown, the string "FontFace" names the font, and with the boolean "EnableExternalMediaDownloads" false no
 * pictures are fetched.
 *
 * Pictures may come as one file, as a folder (with "FileExtension") or as a ZIP archive. All get pages of one size. Of
 * the options, these are for them, in points:
 * - the array "DefaultPageSize" (612 and 792), and "PageSizes", an array of such arrays, one for each picture;
 * - the number "DPI", without a page size: the page is as large as the picture in this resolution;
 * - the boolean "StretchToPage": the picture fills the page (true where a size is given);
 * - the boolean "RemovePadding": the page is no larger than the picture on it. */
QOX_Exception QOX_ConvertStreamingPdfConversionWithPdfAndPath(const QOX_PDFDoc* doc, QOX_UString path, QOX_Obj options,
                                                              QOX_DocumentConversion* result);
QOX_Exception QOX_ConvertStreamingPdfConversionWithPdfAndFilter(const QOX_PDFDoc* doc, QOX_Filter file, QOX_Obj options,
                                                                QOX_DocumentConversion* result);
QOX_Exception QOX_ConvertStreamingPdfConversionWithPath(QOX_UString path, QOX_Obj options,
                                                        QOX_DocumentConversion* result);
QOX_Exception QOX_ConvertStreamingPdfConversionWithFilter(QOX_Filter file, QOX_Obj options,
                                                          QOX_DocumentConversion* result);
/* The same for a Word document, known by its content, whatever its name is. */
QOX_Exception QOX_ConvertWordToPdfConversion(const QOX_PDFDoc* doc, QOX_UString path, QOX_Obj options,
                                             QOX_DocumentConversion* result);
QOX_Exception QOX_ConvertWordToPdfConversionWithFilter(const QOX_PDFDoc* doc, QOX_Filter file, QOX_Obj options,
                                                       QOX_DocumentConversion* result);

/* A Word document whose text has tags, which data can fill again and again: see QOX_TemplateDocument.h. The options are
 * those of Word documents, and the strings "TemplateLeftDelimiter" and "TemplateRightDelimiter" ("{{" and "}}") and the
 * boolean "TemplateStrictMode" (missing data are an error). */
QOX_Exception QOX_ConvertCreateOfficeTemplateWithPath(QOX_UString path, QOX_Obj options, QOX_TemplateDocument* result);
QOX_Exception QOX_ConvertCreateOfficeTemplateWithFilter(QOX_Filter file, QOX_Obj options, QOX_TemplateDocument* result);

/* A document as an XPS file, with text as text, links and bookmarks. The document stays as it is. The options may be
 * null, or a dictionary with some of these:
 * - the number "DPI" (140): the resolution of what the format can't express, and so becomes a picture;
 * - the boolean "RENDER": false shows colours that blend with what lies below them as if they were plain;
 * - the boolean "OPENXPS": the file is an OpenXPS one;
 * - the boolean "THICKENLINES": lines are no thinner than three quarters of a pixel at that resolution;
 * - the boolean "URL_LINKS": addresses that are written in the text become links, too;
 * - the string "OVERPRINT_MODE": "ON", "OFF" or "PDFX" (inks are overprinted in PDF/X documents only). */
QOX_Exception QOX_ConvertToXps(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
/* The same of a file that QOX_ConvertToPdf takes. XPS files are copied as they are. */
QOX_Exception QOX_ConvertFileToXps(QOX_UString from, QOX_UString to, QOX_Obj options);

/* A document as one TIFF file. The document stays as it is. The options may be null, or a dictionary with some of
 * these:
 * - the string "PAGES", such as "1-3,7", "even" or "4-19odd";
 * - the booleans "MONO" (black and white), "GRAY", "PALETTIZED" (256 colours), "CMYK": the first one that is true
 * counts; "DITHER": dots stand for the colours that are missing;
 * - the number "DPI" (92), or "HRES" and "VRES", the width and height in pixels: one of them is enough;
 * - the string "BOX": "media", "trim", "bleed" or "art" in place of the crop box; or the numbers "CLIP_X1", "CLIP_Y1",
 *   "CLIP_X2" and "CLIP_Y2", a part of the page in its own units;
 * - the string "ROTATE": "90", "180" or "270";
 * - the booleans "ANNOTS" and "SMOOTH" (true), "PRINTMODE" and "TRANSPARENT_PAGE", and the number "GAMMA";
 * - the string "OVERPRINT_MODE": as for XPS. */
QOX_Exception QOX_ConvertToTiff(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
QOX_Exception QOX_ConvertToTiffWithFilter(QOX_PDFDoc doc, QOX_Filter output, QOX_Obj options);
/* The same of a PDF file, which has no password. */
QOX_Exception QOX_ConvertFileToTiff(QOX_UString from, QOX_UString to, QOX_Obj options);
QOX_Exception QOX_ConvertFileToTiffWithFilter(QOX_UString from, QOX_Filter output, QOX_Obj options);

/* Pages as enhanced metafiles of Windows, with their text as outlines. Those of a document that has several are
 * numbered: "book-1.emf". The document stays as it is. */
QOX_Exception QOX_ConvertDocToEmf(QOX_PDFDoc doc, QOX_UString path);
QOX_Exception QOX_ConvertPageToEmf(QOX_Page page, QOX_UString path);

/* Pages as SVG files, named after the path without its ending. Pages of a document that has several are numbered:
 * "book-1.svg". Beside them lie their pictures and fonts, the style sheet "book.css", thumbnails ("book-1_thumb.jpg")
 * and "book.xml", which lists the pages and the bookmarks. The document stays as it is. The options may be null, or a
 * dictionary with some of these booleans:
 * - "EMBEDIMAGES", "EMBEDFONTS": pictures and fonts are part of the pages;
 * - "NOFONTS": texts name fonts of the reader's computer;
 * - "SVGFONTS": fonts are written as SVG, too; "PRESERVEFONTNAME": they are called as in the document;
 * - "REMOVECHARPLACEMENT": only the beginning of a line has a place; "INDIVIDUALCHARPLACEMENT": each letter is a text;
 * - "SVGZ": the pages are packed; "OMITDTD": they have no document type;
 * - "NOANNOTS", "NOTHUMBS", "NOXMLDOC": no annotations, thumbnails, list of pages;
 * and
 * - the number "THUMB_SIZE" (400): the longer side of thumbnails, in pixels;
 * - the string "FLATTEN_CONTENT": pages that are hard to show get a picture below their text: "OFF", "FAST" (as a
 * rule), "SIMPLE" (also paths and pictures become part of it) or "HIGH_QUALITY";
 * - the string "FLATTEN_THRESHOLD": how much text may look different then: "VERY_STRICT" to "DEFAULT" and "KEEP_ALL";
 * - the numbers "DPI" (140) and "MAX_IMAGE_PIXELS" (10,000,000) of that picture, and the string "OVERPRINT_MODE", as
 * for XPS. */
QOX_Exception QOX_ConvertDocToSvg(QOX_PDFDoc doc, QOX_UString path);
QOX_Exception QOX_ConvertDocToSvgWithOptions(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
QOX_Exception QOX_ConvertPageToSvg(QOX_Page page, QOX_UString path);
QOX_Exception QOX_ConvertPageToSvgWithOptions(QOX_Page page, QOX_UString path, QOX_Obj options);

/* A document as a folder of web pages that look like it, with text as text. Its first page is "cover.xhtml", the next
 * one "page002.xhtml"; pictures, fonts and style sheets lie in folders beside them. The document stays as it is. The
 * options may be null, or a dictionary with some of these:
 * - the booleans "INTERNAL_LINKS" and "EXTERNAL_LINKS": links to other pages of the document, and to the web, also
 * where the text names an address;
 * - the number "SCALE" (1): pixels a point;
 * - the boolean "PREFER_JPEG" (true), and the numbers "JPEG_QUALITY" (up to 100), "DPI" (140) and "MAX_IMAGE_PIXELS"
 *   (2,000,000): the pictures of what isn't text;
 * - the boolean "SIMPLIFY_TEXT": letters may stand a little beside their places, which makes the pages smaller;
 * - the string "REPORT_FILE": the path of an XML file that lists the fonts;
 * - "REFLOW": with true or the string "REFLOW_PARAGRAPHS" paragraphs flow, with "REFLOW_FULL" all does. Programs of
 * others make such pages, which have options of their own: see QOX_StructuredOutputModule.h. */
QOX_Exception QOX_ConvertToHtml(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
/* The same of a file that QOX_ConvertToPdf takes. */
QOX_Exception QOX_ConvertFileToHtml(QOX_UString from, QOX_UString to, QOX_Obj options);

/* A document as a book for e-readers (EPUB 3), whose pages look like those of QOX_ConvertToHtml and take its options.
 * The others may be null, too, or a dictionary with the booleans
 * - "EPUB_EXPANDED": the files of the book lie in a folder; else they are one file, whose name ends in ".epub";
 * - "EPUB_REUSE_COVER": the first page is a picture. */
QOX_Exception QOX_ConvertToEpub(QOX_PDFDoc doc, QOX_UString path, QOX_Obj html_options, QOX_Obj epub_options);
/* The same of a file that QOX_ConvertToPdf takes. */
QOX_Exception QOX_ConvertFileToEpub(QOX_UString from, QOX_UString to, QOX_Obj html_options, QOX_Obj epub_options);

/* The text of a page as HTML that flows, see QOX_Reflow.h; its marks are shown. */
QOX_Exception QOX_ConvertPageToHtml(QOX_Page page, QOX_UString* result);
/* The same with what a recognizer has found on the page: a JSON array of tables, figures and the like, or null.
 *
 *   [{"type": "table", "rect": [40, 140, 300, 200], "cells": [
 *       {"rect": [40, 140, 140, 170], "rowStart": 0, "rowEnd": 0, "columnStart": 0, "columnEnd": 0}, ...]},
 *    {"type": "figure", "rect": [40, 220, 300, 400]}]
 *
 * Rectangles are in points from the upper left corner of the page as it is displayed. */
QOX_Exception QOX_ConvertPageToHtmlZoned(QOX_Page page, QOX_UString zones_json, QOX_UString* result);
/* An object that gives the same, with settings. The zones may be null. */
QOX_Exception QOX_ConvertCreateReflow(QOX_Page page, QOX_UString zones_json, QOX_Reflow* result);

/* A document, or a file that QOX_ConvertToPdf takes, as a Word, Excel or PowerPoint file. A program of others makes it:
 * see QOX_StructuredOutputModule.h. A filter stays the caller's. The options may be null, or a dictionary with some of
 * these:
 * - the numbers "PAGE_FROM" and "PAGE_TO";
 * - the string "PASSWORD" of a PDF file: other users of this computer can see it while the program runs;
 * - the string "OUTPUT_FORMAT" of Word files: "RTF" or "TXT" in place of DOCX;
 * - the string "OCRED": "OFF" leaves pictures of text as they are, "ALWAYS" reads all text from pictures; "LANGUAGE";
 * - the booleans "VISUAL_REPLICA" (Word: each line where it is), "SINGLE_SHEET", "PAGE_SINGLE" and "NON_TABLES"
 * (Excel), "CONNECT_HYPHENS", "DETECT_TOC" and "USE_OCR_NSE";
 * - the numbers "DETECT_HEADERSANDFOOTERS" and "DETECT_FOOTNOTES";
 * - "!" and the name of a setting that only the program knows. */
QOX_Exception QOX_ConvertToWord(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
QOX_Exception QOX_ConvertToWordWithFilter(QOX_PDFDoc doc, QOX_Filter to, QOX_Obj options);
QOX_Exception QOX_ConvertFileToWord(QOX_UString from, QOX_UString to, QOX_Obj options);
QOX_Exception QOX_ConvertToExcel(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
QOX_Exception QOX_ConvertToExcelWithFilter(QOX_PDFDoc doc, QOX_Filter to, QOX_Obj options);
QOX_Exception QOX_ConvertFileToExcel(QOX_UString from, QOX_UString to, QOX_Obj options);
QOX_Exception QOX_ConvertToPowerPoint(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
QOX_Exception QOX_ConvertToPowerPointWithFilter(QOX_PDFDoc doc, QOX_Filter to, QOX_Obj options);
QOX_Exception QOX_ConvertFileToPowerPoint(QOX_UString from, QOX_UString to, QOX_Obj options);

#ifdef __cplusplus
}
#endif

#endif
