/* Everything that the library offers. A program may also include just the headers of the families that it uses. */
#ifndef LUMOSA_H
#define LUMOSA_H

/* Begin here */
#include "lumosa/QOX_Error.h"   /* what went wrong */
#include "lumosa/QOX_Lumosa.h"  /* start, stop and settings */
#include "lumosa/QOX_PDFDoc.h"  /* opens, saves, merges and splits documents */
#include "lumosa/QOX_Types.h"   /* the handles */
#include "lumosa/QOX_UString.h" /* texts */

/* Documents and their pages */
#include "lumosa/QOX_Action.h"          /* what links, buttons and bookmarks do */
#include "lumosa/QOX_ActionParameter.h" /* runs an action */
#include "lumosa/QOX_Bookmark.h"        /* the outline of a document */
#include "lumosa/QOX_Destination.h"     /* places that links and bookmarks lead to */
#include "lumosa/QOX_DocSnapshot.h"     /* for undo */
#include "lumosa/QOX_FileSpec.h"        /* attached files */
#include "lumosa/QOX_OCG.h"             /* layers */
#include "lumosa/QOX_PDFDocGenerator.h" /* blank, lined and squared paper */
#include "lumosa/QOX_PDFDocInfo.h"      /* title, author and keywords */
#include "lumosa/QOX_PDFDocViewPrefs.h" /* how viewers open the document */
#include "lumosa/QOX_Page.h"            /* size, rotation and annotations of a page */
#include "lumosa/QOX_PageLabel.h"       /* page numbers such as "iv" */
#include "lumosa/QOX_PageSet.h"         /* some of the pages */
#include "lumosa/QOX_ResultSnapshot.h"  /* for undo */
#include "lumosa/QOX_STree.h"           /* tags, for people who can't see */
#include "lumosa/QOX_SecurityHandler.h" /* passwords, encryption and rights */
#include "lumosa/QOX_UndoManager.h"     /* undo and redo */

/* Other files as pages, and pages as other files */
#include "lumosa/QOX_AppearanceLists.h"    /* how annotations look, for web viewers */
#include "lumosa/QOX_BlackBoxContext.h"    /* a document for servers, by instructions in JSON */
#include "lumosa/QOX_ConversionMonitor.h"  /* documents as packages for web viewers */
#include "lumosa/QOX_Convert.h"            /* files of nearly all kinds to PDF, and PDF to XPS, TIFF, SVG, HTML, EPUB */
#include "lumosa/QOX_ConvertPrinter.h"     /* printers, for programs that convert with them */
#include "lumosa/QOX_DocumentConversion.h" /* conversions page by page, with their progress */
#include "lumosa/QOX_HTML2PDF.h"           /* web pages as pages */
#include "lumosa/QOX_Print.h"              /* documents on paper */
#include "lumosa/QOX_PrintToPdfModule.h"   /* files of any kind as pages */
#include "lumosa/QOX_Reflow.h"             /* the text of a page as HTML that flows */
#include "lumosa/QOX_StructuredOutputModule.h" /* whether programs of others are there */
#include "lumosa/QOX_TemplateDocument.h"       /* fills Word and Excel templates with data */

/* Text that becomes pages */
#include "lumosa/QOX_ContentElement.h" /* any part of a flow document */
#include "lumosa/QOX_FlowDocument.h"   /* text, lists and tables that become pages */
#include "lumosa/QOX_List.h"           /* lists of flow documents */
#include "lumosa/QOX_Paragraph.h"      /* paragraphs of flow documents */
#include "lumosa/QOX_Table.h"          /* tables of flow documents */
#include "lumosa/QOX_TextRun.h"        /* text of flow documents, and its format */

/* Pages as pictures, and in windows */
#include "lumosa/QOX_Downloader.h"           /* documents that are shown while they arrive */
#include "lumosa/QOX_ExternalAnnotManager.h" /* comments of several people */
#include "lumosa/QOX_GeometryCollection.h"   /* what a pointer snaps to */
#include "lumosa/QOX_OwnedBitmap.h"          /* pixels */
#include "lumosa/QOX_PDFDraw.h"              /* pages to image files */
#include "lumosa/QOX_PDFRasterizer.h"        /* pages to bitmaps in memory */
#include "lumosa/QOX_PDFView.h"              /* a document in a window */
#include "lumosa/QOX_RecentlyUsedCache.h"    /* pictures of the last documents */
#include "lumosa/QOX_ViewChangeCollection.h" /* which fields to draw anew */

/* What pages say */
#include "lumosa/QOX_BarcodeModule.h"        /* barcodes on pages */
#include "lumosa/QOX_DataExtractionModule.h" /* tables, form fields and more out of documents */
#include "lumosa/QOX_HandwritingICRModule.h" /* handwriting as text */
#include "lumosa/QOX_Highlights.h"           /* places that a search has found */
#include "lumosa/QOX_OCRModule.h"            /* text out of scans */
#include "lumosa/QOX_TextExtractor.h"        /* the text of pages, with its places */
#include "lumosa/QOX_TextRange.h"            /* a place with its text */
#include "lumosa/QOX_TextSearch.h"           /* finds words */

/* Pages changed, documents made fit for their use */
#include "lumosa/QOX_ContentEdit.h"      /* changes what pages show */
#include "lumosa/QOX_ContentReplacer.h"  /* fills pages with keys such as [NAME] */
#include "lumosa/QOX_FindReplace.h"      /* words replaced on pages */
#include "lumosa/QOX_Flattener.h"        /* simple pages out of hard ones */
#include "lumosa/QOX_Optimizer.h"        /* smaller files */
#include "lumosa/QOX_PDFACompliance.h"   /* checks files for archives, and makes such */
#include "lumosa/QOX_PDFUAConformance.h" /* makes files that screen readers can read out */
#include "lumosa/QOX_Redactor.h"         /* removes words and areas for good */
#include "lumosa/QOX_Sanitizer.h"        /* removes hidden data */
#include "lumosa/QOX_Stamper.h"          /* page numbers, watermarks, letterheads */
#include "lumosa/QOX_TransPDF.h"         /* text for translators, and back */

/* Forms */
#include "lumosa/QOX_CheckBoxWidget.h"        /* places of check boxes */
#include "lumosa/QOX_ComboBoxWidget.h"        /* places of fields with options */
#include "lumosa/QOX_FDFDoc.h"                /* form data and comments without their document, as FDF or XFDF */
#include "lumosa/QOX_Field.h"                 /* values of form fields */
#include "lumosa/QOX_KeyStrokeActionResult.h" /* what scripts make of typed text */
#include "lumosa/QOX_KeyStrokeEventData.h"    /* typed text, for the scripts of a form field */
#include "lumosa/QOX_ListBoxWidget.h"         /* places of lists with options */
#include "lumosa/QOX_PushButtonWidget.h"      /* places of buttons */
#include "lumosa/QOX_RadioButtonGroup.h"      /* buttons of which one is on */
#include "lumosa/QOX_SignatureWidget.h"       /* places of signatures */
#include "lumosa/QOX_TextWidget.h"            /* places of text fields */
#include "lumosa/QOX_WidgetAnnot.h"           /* where form fields show */

/* Annotations */
#include "lumosa/QOX_Annot.h"               /* comments, links and form fields on pages, whatever their kind */
#include "lumosa/QOX_AnnotBorderStyle.h"    /* frames of annotations */
#include "lumosa/QOX_CaretAnnot.h"          /* signs for missing text */
#include "lumosa/QOX_CircleAnnot.h"         /* circles and ellipses */
#include "lumosa/QOX_CubicCurveBuilder.h"   /* smooth lines by hand */
#include "lumosa/QOX_FileAttachmentAnnot.h" /* files behind an icon */
#include "lumosa/QOX_FreeTextAnnot.h"       /* text boxes */
#include "lumosa/QOX_HighlightAnnot.h"      /* marked text */
#include "lumosa/QOX_InkAnnot.h"            /* drawings by hand */
#include "lumosa/QOX_LineAnnot.h"           /* lines, arrows and measures */
#include "lumosa/QOX_LinkAnnot.h"           /* links */
#include "lumosa/QOX_MarkupAnnot.h"         /* authors, dates and colours of comments */
#include "lumosa/QOX_MovieAnnot.h"          /* films */
#include "lumosa/QOX_PolyLineAnnot.h"       /* lines with corners */
#include "lumosa/QOX_PolygonAnnot.h"        /* areas with corners */
#include "lumosa/QOX_PopupAnnot.h"          /* windows of comments */
#include "lumosa/QOX_RedactionAnnot.h"      /* proposes what to remove */
#include "lumosa/QOX_RubberStampAnnot.h"    /* stamps that are comments */
#include "lumosa/QOX_ScreenAnnot.h"         /* places where media play */
#include "lumosa/QOX_SoundAnnot.h"          /* sounds behind an icon */
#include "lumosa/QOX_SquareAnnot.h"         /* squares and rectangles */
#include "lumosa/QOX_SquigglyAnnot.h"       /* squiggly lines under text */
#include "lumosa/QOX_StrikeOutAnnot.h"      /* lines through text */
#include "lumosa/QOX_TextAnnot.h"           /* notes behind an icon */
#include "lumosa/QOX_TextMarkupAnnot.h"     /* any marks on text */
#include "lumosa/QOX_UnderlineAnnot.h"      /* lines under text */
#include "lumosa/QOX_WatermarkAnnot.h"      /* watermarks that are annotations */

/* Signatures */
#include "lumosa/QOX_AlgorithmIdentifier.h"                 /* for signatures that a program puts together itself */
#include "lumosa/QOX_ByteRange.h"                           /* a part of a file */
#include "lumosa/QOX_DigestAlgorithm.h"                     /* digests and bare signatures */
#include "lumosa/QOX_DigitalSignatureField.h"               /* signs documents and checks signatures */
#include "lumosa/QOX_EmbeddedTimestampVerificationResult.h" /* what a time stamp is worth */
#include "lumosa/QOX_ObjectIdentifier.h"                    /* names of algorithms and attributes */
#include "lumosa/QOX_RSASSAPSSParams.h"                     /* for signatures that a program puts together itself */
#include "lumosa/QOX_SignatureHandler.h"                    /* signs with a card or a service */
#include "lumosa/QOX_TimestampingConfiguration.h"           /* time stamps of an authority */
#include "lumosa/QOX_VerificationOptions.h"                 /* whom to trust */
#include "lumosa/QOX_VerificationResult.h"                  /* what a signature is worth */
#include "lumosa/QOX_X501DistinguishedName.h"               /* who a certificate is for */
#include "lumosa/QOX_X509Certificate.h"                     /* certificates */

/* The content of pages, piece by piece */
#include "lumosa/QOX_ColorPt.h"           /* a colour */
#include "lumosa/QOX_ColorSpace.h"        /* what the numbers of a colour mean */
#include "lumosa/QOX_Element.h"           /* the texts, paths and images of a page */
#include "lumosa/QOX_ElementBuilder.h"    /* makes them */
#include "lumosa/QOX_ElementReader.h"     /* reads them */
#include "lumosa/QOX_ElementWriter.h"     /* writes them on pages */
#include "lumosa/QOX_Font.h"              /* fonts to write with */
#include "lumosa/QOX_Function.h"          /* numbers from numbers, for colours */
#include "lumosa/QOX_GState.h"            /* colours, fonts and line widths of elements */
#include "lumosa/QOX_Image.h"             /* pictures for pages, and out of them */
#include "lumosa/QOX_PDFDC.h"             /* drawing as Windows does, which fails here */
#include "lumosa/QOX_PatternColor.h"      /* patterns as colours */
#include "lumosa/QOX_Shading.h"           /* gradients */
#include "lumosa/QOX_ShapedText.h"        /* glyphs of a text */
#include "lumosa/QOX_WebFontDownloader.h" /* fonts that are missing */

/* The objects and streams that documents consist of */
#include "lumosa/QOX_Filter.h"       /* streams of bytes */
#include "lumosa/QOX_FilterReader.h" /* reads them */
#include "lumosa/QOX_FilterWriter.h" /* writes them */
#include "lumosa/QOX_NameTree.h"     /* objects by their names */
#include "lumosa/QOX_NumberTree.h"   /* objects by their numbers */
#include "lumosa/QOX_Obj.h"          /* the objects that a document consists of */
#include "lumosa/QOX_ObjSet.h"       /* options, also from JSON */
#include "lumosa/QOX_SDFDoc.h"       /* a document as a store of objects */

/* Values, diagnostics */
#include "lumosa/QOX_Date.h"                /* when something was made or changed */
#include "lumosa/QOX_Iterator.h"            /* walks through pages, fields and more */
#include "lumosa/QOX_LumosaInternalTools.h" /* diagnostics */
#include "lumosa/QOX_Matrix2D.h"            /* moves, turns and scales */
#include "lumosa/QOX_Rect.h"                /* rectangles */
#include "lumosa/QOX_Vector.h"              /* lists */

#endif
