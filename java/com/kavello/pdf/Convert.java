package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.filters.Filter;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/**
 * Makes pages of files of other kinds, and writes documents in other formats. The pages come behind those that a document
 * has; it has no new ones when that fails. Options may be null.
 *
 * <p>For text, they are a dictionary with some of these: the numbers "PageWidth", "PageHeight", "MarginLeft",
 * "MarginTop", "MarginRight", "MarginBottom" (inches), "FontSize" (points) and "LineHeightMultiplier", the string
 * "FontFace", the boolean "UseSourceCodeFormatting", and the string "FileExtension", which tells the kind of a file
 * whose name does not.
 *
 * <p>For Word documents: the numbers "DefaultPageWidth", "DefaultPageHeight" and "DefaultMarginLeft" and so on, for
 * documents that name none; "Password"; the booleans "DisplayHiddenText", "DisplayChangeTracking",
 * "UpdateTableOfContents" and "HideTotalNumberOfPages"; the numbers "DisplayComments" (1: they become annotations) and
 * "UpdateDynamicFields" (1: fields show the present properties of the document); "Locale", such as "de-DE", in which
 * date fields keep their date; "ResourceDocPath", a Word document whose embedded fonts count as if they were installed;
 * "TemplateParamsJson", the data for a document whose text has tags. QOX_Convert.h tells those of presentations and
 * workbooks.
 *
 * <p>For pictures: "DefaultPageSize", an array of two numbers in points, or "DPI" for pages as large as their pictures.
 */
public final class Convert {
  static {
    Library.load();
  }

  private Convert() {}

  /**
   * A PDF file, a picture, a drawing, a text, Markdown, office or XPS file, an e-mail message or a web page, as the ending
   * of its name tells. QOX_Convert.h lists all kinds.
   */
  public static void fileToPdf(Doc doc, String path) {
    requireNonNull(path);
    try (Lifetime docUse = doc.use()) {
      FileToPdf(doc.handle(), path);
    }
  }

  /** A text file in UTF-8, UTF-16, UTF-32 or Windows-1252. */
  public static void fromText(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      FromText(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  /** One page of letter size with a metafile of Windows (EMF or WMF). */
  public static void fromEmf(Doc doc, String path) {
    requireNonNull(path);
    try (Lifetime use = doc.use()) {
      FromEmf(doc.handle(), path);
    }
  }

  /** False for PDF, XPS, EMF and SVG files and pictures. Others may need an installed program to become pages. */
  public static boolean requiresPrinter(String path) {
    requireNonNull(path);
    return RequiresPrinter(path);
  }

  /**
   * One page with an SVG drawing. The options are the numbers "ForcedWidth" and "ForcedHeight" (points), or
   * "FallbackWidth" and "FallbackHeight" for drawings that name no size, the string "DefaultFontFamily" and the boolean
   * "ConvertLinks".
   */
  public static void fromSVG(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      FromSVG(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  /**
   * All pages of an XPS or OpenXPS file, with text as text, links and bookmarks. Its title, author and dates replace those
   * of the document.
   */
  public static void fromXps(Doc doc, String path) {
    requireNonNull(path);
    try (Lifetime use = doc.use()) {
      FromXps(doc.handle(), path);
    }
  }

  /** The same of a file in memory. */
  public static void fromXps(Doc doc, byte[] file) {
    requireNonNull(file);
    try (Lifetime use = doc.use()) {
      FromXpsBuf(doc.handle(), file);
    }
  }

  /**
   * A technical drawing with its layers. A program of others draws it, see {@link CADModule}. The options are the numbers
   * "Background-color", 0xRRGGBB, and "Page-width" and "Page-height"; the program knows more.
   */
  public static void fromCAD(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      FromCAD(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  /** A medical scan. A program of others reads it, see {@link AdvancedImagingModule}. */
  public static void fromDICOM(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      FromDICOM(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  /** A page for each of a TIFF file. The filter stays as it is. */
  public static void fromTiff(Doc doc, Filter file) {
    try (Lifetime use = doc.use(); Lifetime fileUse = file.use()) {
      FromTiff(doc.handle(), file.handle());
    }
  }

  /**
   * Writes a document as an XPS file, with text as text. It stays as it is. The options are the number "DPI" (140) of
   * what becomes a picture, the booleans "RENDER" (false: colours don't blend), "OPENXPS", "THICKENLINES" and
   * "URL_LINKS" (addresses in the text become links), and the string "OVERPRINT_MODE": "ON", "OFF" or "PDFX".
   */
  public static void docToXps(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      DocToXps(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  /**
   * A document as one TIFF file. It stays as it is. The options may be null, or have some of these: the strings "PAGES",
   * "BOX" ("media", "trim", "bleed", "art"), "ROTATE" ("90" and so on) and "OVERPRINT_MODE"; the booleans "MONO", "GRAY",
   * "PALETTIZED", "CMYK", "DITHER", "ANNOTS", "SMOOTH", "PRINTMODE" and "TRANSPARENT_PAGE"; the numbers "DPI" (92), "HRES"
   * and "VRES" (pixels), "GAMMA", and "CLIP_X1" to "CLIP_Y2", a part of the page.
   */
  public static void docToTiff(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      DocToTiff(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  /** The same into a filter, which stays open. */
  public static void docToTiff(Doc doc, Filter output, Obj options) {
    try (Lifetime use = doc.use(); Lifetime outputUse = output.use();
         Lifetime optionsUse = options == null ? null : options.use()) {
      DocToTiffWithFilter(doc.handle(), output.handle(), NativeObject.handleOf(options));
    }
  }

  /** The same of a PDF file, which has no password. */
  public static void fileToTiff(String from, String to, Obj options) {
    requireNonNull(from);
    requireNonNull(to);
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      FileToTiff(from, to, NativeObject.handleOf(options));
    }
  }

  /** The same into a filter, which stays open. */
  public static void fileToTiff(String from, Filter output, Obj options) {
    requireNonNull(from);
    try (Lifetime outputUse = output.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      FileToTiffWithFilter(from, output.handle(), NativeObject.handleOf(options));
    }
  }

  /**
   * Pages as enhanced metafiles of Windows, with their text as outlines. Those of a document that has several are
   * numbered: "book-1.emf". The document stays as it is.
   */
  public static void docToEmf(Doc doc, String path) {
    requireNonNull(path);
    try (Lifetime use = doc.use()) {
      DocToEmf(doc.handle(), path);
    }
  }

  /** The same of one page, into the file of this name. */
  public static void pageToEmf(Page page, String path) {
    requireNonNull(path);
    try (Lifetime use = page.use()) {
      PageToEmf(page.handle(), path);
    }
  }

  /**
   * A document as SVG files, one a page, with their pictures and fonts beside them. The path without its ending names all
   * of them. The document stays as it is. The options may be null, or have some of these booleans: "EMBEDIMAGES",
   * "EMBEDFONTS", "NOFONTS", "SVGFONTS", "PRESERVEFONTNAME", "REMOVECHARPLACEMENT", "INDIVIDUALCHARPLACEMENT", "SVGZ",
   * "OMITDTD", "NOANNOTS", "NOTHUMBS", "NOXMLDOC"; the numbers "THUMB_SIZE", "DPI" and "MAX_IMAGE_PIXELS"; and the strings
   * "FLATTEN_CONTENT" and "FLATTEN_THRESHOLD".
   */
  public static void docToSvg(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      DocToSvgWithOptions(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  /** The same of one page, whose file is named after the path alone. */
  public static void pageToSvg(Page page, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = page.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      PageToSvgWithOptions(page.handle(), path, NativeObject.handleOf(options));
    }
  }

  /**
   * A document as a folder of web pages that look like it. The first one is "cover.xhtml", the next one "page002.xhtml".
   * The options may be null, or have the booleans "INTERNAL_LINKS", "EXTERNAL_LINKS", "SIMPLIFY_TEXT" and "PREFER_JPEG"
   * (true), the numbers "SCALE", "JPEG_QUALITY", "DPI" (140) and "MAX_IMAGE_PIXELS", and the string "REPORT_FILE".
   */
  public static void docToHtml(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      DocToHtml(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  /** The same of a file that {@link #fileToPdf} takes. */
  public static void fileToHtml(String from, String to, Obj options) {
    requireNonNull(from);
    requireNonNull(to);
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      FileToHtml(from, to, NativeObject.handleOf(options));
    }
  }

  /**
   * A document as a book for e-readers, whose pages take the options of {@link #docToHtml}. The others may be null, too,
   * or have the booleans "EPUB_EXPANDED" (a folder, not a file) and "EPUB_REUSE_COVER" (the first page is a picture).
   */
  public static void docToEpub(Doc doc, String path, Obj htmlOptions, Obj epubOptions) {
    requireNonNull(path);
    try (Lifetime use = doc.use(); Lifetime htmlUse = htmlOptions == null ? null : htmlOptions.use();
         Lifetime epubUse = epubOptions == null ? null : epubOptions.use()) {
      DocToEpub(doc.handle(), path, NativeObject.handleOf(htmlOptions), NativeObject.handleOf(epubOptions));
    }
  }

  /** The same of a file that {@link #fileToPdf} takes. */
  public static void fileToEpub(String from, String to, Obj htmlOptions, Obj epubOptions) {
    requireNonNull(from);
    requireNonNull(to);
    try (Lifetime htmlUse = htmlOptions == null ? null : htmlOptions.use();
         Lifetime epubUse = epubOptions == null ? null : epubOptions.use()) {
      FileToEpub(from, to, NativeObject.handleOf(htmlOptions), NativeObject.handleOf(epubOptions));
    }
  }

  /**
   * The text of a page as HTML that flows. The zones are what a recognizer has found on the page, as JSON; they may be
   * null.
   */
  public static Reflow createReflow(Page page, String zones) {
    try (Lifetime use = page.use()) {
      return Reflow.of(CreateReflow(page.handle(), zones == null ? "" : zones));
    }
  }

  /** The same of a file that {@link #fileToPdf} takes. XPS files are copied as they are. */
  public static void fileToXps(String from, String to, Obj options) {
    requireNonNull(from);
    requireNonNull(to);
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      FileToXps(from, to, NativeObject.handleOf(options));
    }
  }

  /**
   * Writes a document as a package for web viewers, with texts to search, annotations and small pictures of its pages.
   * It stays as it is. The options are those of XPS and SVG files that have a meaning there, and "ANNOTATION_OUTPUT":
   * "INTERNAL", "FLATTEN" (they are part of the pages) or "EXTERNAL" (a file of their own).
   */
  public static void docToWvp(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      DocToWvp(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  /** The same of a file that {@link #fileToPdf} takes. */
  public static void fileToWvp(String from, String to, Obj options) {
    requireNonNull(from);
    requireNonNull(to);
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      FileToWvp(from, to, NativeObject.handleOf(options));
    }
  }

  /** The same package as a filter, which makes it while it is read. */
  public static Filter docToWvpStream(Doc doc, Obj options) {
    try (Lifetime use = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      return Filter.of(DocToWvpStream(doc.handle(), NativeObject.handleOf(options)), doc.needs());
    }
  }

  /** The same of a file that {@link #fileToPdf} takes. */
  public static Filter fileToWvpStream(String path, Obj options) {
    requireNonNull(path);
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      return Filter.of(FileToWvpStream(path, NativeObject.handleOf(options)));
    }
  }

  /** A Word document, a presentation, a workbook or an e-mail message, known by its content. */
  public static void officeToPdf(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      OfficeToPdf(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  /** The same from a filter. */
  public static void officeToPdf(Doc doc, Filter file, Obj options) {
    try (Lifetime use = doc.use(); Lifetime fileUse = file.use();
         Lifetime optionsUse = options == null ? null : options.use()) {
      OfficeToPdfWithFilter(doc.handle(), file.handle(), NativeObject.handleOf(options));
    }
  }

  /** A Word document, a presentation or a workbook, known by its content. */
  public static void wordToPdf(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      WordToPdf(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  /** The same from a filter. */
  public static void wordToPdf(Doc doc, Filter file, Obj options) {
    try (Lifetime use = doc.use(); Lifetime fileUse = file.use();
         Lifetime optionsUse = options == null ? null : options.use()) {
      WordToPdfWithFilter(doc.handle(), file.handle(), NativeObject.handleOf(options));
    }
  }

  /** The same step by step: nothing is converted yet. */
  public static DocumentConversion wordToPdfConversion(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      return DocumentConversion.of(WordToPdfConversion(doc.handle(), path, NativeObject.handleOf(options)));
    }
  }

  /** The same from a filter. */
  public static DocumentConversion wordToPdfConversion(Doc doc, Filter file, Obj options) {
    try (Lifetime use = doc.use(); Lifetime fileUse = file.use();
         Lifetime optionsUse = options == null ? null : options.use()) {
      return DocumentConversion.of(
          WordToPdfConversionWithFilter(doc.handle(), file.handle(), NativeObject.handleOf(options)), file.needs());
    }
  }

  /** A new document from a file of any of these kinds, step by step. */
  public static DocumentConversion universalConversion(String path, Obj options) {
    requireNonNull(path);
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      return DocumentConversion.of(UniversalConversion(path, NativeObject.handleOf(options)));
    }
  }

  /** The same for a document that has pages. */
  public static DocumentConversion universalConversion(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      return DocumentConversion.of(UniversalConversionWithPdf(doc.handle(), path, NativeObject.handleOf(options)));
    }
  }

  /** A new document from a filter, step by step. The option "FileExtension" tells the kind. */
  public static DocumentConversion universalConversion(Filter file, Obj options) {
    try (Lifetime fileUse = file.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      return DocumentConversion.of(
          UniversalConversionWithFilter(file.handle(), NativeObject.handleOf(options)), file.needs());
    }
  }

  /** The same for a document that has pages. */
  public static DocumentConversion universalConversion(Doc doc, Filter file, Obj options) {
    try (Lifetime use = doc.use(); Lifetime fileUse = file.use();
         Lifetime optionsUse = options == null ? null : options.use()) {
      return DocumentConversion.of(
          UniversalConversionWithPdfAndFilter(doc.handle(), file.handle(), NativeObject.handleOf(options)),
          file.needs());
    }
  }

  /**
   * A conversion of one more file into the document of this one, which comes first. It goes on with this one's pages:
   * both can be used, and are closed each for itself.
   */
  public static DocumentConversion appendUniversalConversion(DocumentConversion conversion, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime use = conversion.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      return conversion.combined(
          AppendUniversalConversion(conversion.handle(), path, NativeObject.handleOf(options)));
    }
  }

  /** The same from a filter. */
  public static DocumentConversion appendUniversalConversion(DocumentConversion conversion, Filter file, Obj options) {
    try (Lifetime use = conversion.use(); Lifetime fileUse = file.use();
         Lifetime optionsUse = options == null ? null : options.use()) {
      return conversion.combined(
          AppendUniversalConversionWithFilter(conversion.handle(), file.handle(), NativeObject.handleOf(options)),
          file.needs());
    }
  }

  /**
   * A template from a Word document with tags. Further options are "TemplateLeftDelimiter", "TemplateRightDelimiter"
   * and "TemplateStrictMode", with which missing data are an error.
   */
  public static TemplateDocument createOfficeTemplate(String path, Obj options) {
    requireNonNull(path);
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      return TemplateDocument.of(CreateOfficeTemplateConversion(path, NativeObject.handleOf(options)));
    }
  }

  /** The same from a filter. */
  public static TemplateDocument createOfficeTemplate(Filter file, Obj options) {
    try (Lifetime fileUse = file.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      return TemplateDocument.of(
          CreateOfficeTemplateConversionWithFilter(file.handle(), NativeObject.handleOf(options)), file.needs());
    }
  }

  /**
   * A document as a Word file. A program of others makes it, see {@link StructuredOutputModule}; the header
   * QOX_Convert.h tells the options.
   */
  public static void docToWord(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      DocToWord(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  /** The same into a filter. */
  public static void docToWord(Doc doc, Filter to, Obj options) {
    try (Lifetime docUse = doc.use();
        Lifetime use = to.use();
        Lifetime optionsUse = options == null ? null : options.use()) {
      DocToWordWithFilter(doc.handle(), to.handle(), NativeObject.handleOf(options));
    }
  }

  /** The same of a file that {@link #fileToPdf} takes. */
  public static void fileToWord(String from, String to, Obj options) {
    requireNonNull(from);
    requireNonNull(to);
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      FileToWord(from, to, NativeObject.handleOf(options));
    }
  }

  /** The same as an Excel file. */
  public static void docToExcel(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      DocToExcel(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  /** The same into a filter. */
  public static void docToExcel(Doc doc, Filter to, Obj options) {
    try (Lifetime docUse = doc.use();
        Lifetime use = to.use();
        Lifetime optionsUse = options == null ? null : options.use()) {
      DocToExcelWithFilter(doc.handle(), to.handle(), NativeObject.handleOf(options));
    }
  }

  /** The same of a file that {@link #fileToPdf} takes. */
  public static void fileToExcel(String from, String to, Obj options) {
    requireNonNull(from);
    requireNonNull(to);
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      FileToExcel(from, to, NativeObject.handleOf(options));
    }
  }

  /** The same as a PowerPoint file. */
  public static void docToPowerPoint(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      DocToPowerPoint(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  /** The same into a filter. */
  public static void docToPowerPoint(Doc doc, Filter to, Obj options) {
    try (Lifetime docUse = doc.use();
        Lifetime use = to.use();
        Lifetime optionsUse = options == null ? null : options.use()) {
      DocToPowerPointWithFilter(doc.handle(), to.handle(), NativeObject.handleOf(options));
    }
  }

  /** The same of a file that {@link #fileToPdf} takes. */
  public static void fileToPowerPoint(String from, String to, Obj options) {
    requireNonNull(from);
    requireNonNull(to);
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      FileToPowerPoint(from, to, NativeObject.handleOf(options));
    }
  }

  /** A PDF file that a server works on by instructions, or a new document for an empty path. */
  public static BlackBoxContext createBlackBoxContext(String path) {
    return BlackBoxContext.of(CreateBlackBoxContext(requireNonNull(path)));
  }

  /** The same for any file that {@link #fileToPdf} takes. The instruction "convert" writes it as PDF to the other path. */
  public static BlackBoxContext createBlackBoxContext(String from, String to) {
    return BlackBoxContext.of(CreateBlackBoxContextConvert(requireNonNull(from), requireNonNull(to)));
  }

  private static native void FileToPdf(long doc, String path);
  private static native void FromText(long doc, String path, long options);
  private static native void FromEmf(long doc, String path);
  private static native boolean RequiresPrinter(String path);
  private static native void FromSVG(long doc, String path, long options);
  private static native void FromXps(long doc, String path);
  private static native void FromXpsBuf(long doc, byte[] file);
  private static native void FromTiff(long doc, long filter);
  private static native void DocToTiff(long doc, String path, long options);
  private static native void DocToTiffWithFilter(long doc, long filter, long options);
  private static native void FileToTiff(String from, String to, long options);
  private static native void FileToTiffWithFilter(String from, long filter, long options);
  private static native void DocToEmf(long doc, String path);
  private static native void PageToEmf(long page, String path);
  private static native void DocToXps(long doc, String path, long options);
  private static native void DocToSvgWithOptions(long doc, String path, long options);
  private static native void PageToSvgWithOptions(long page, String path, long options);
  private static native void DocToHtml(long doc, String path, long options);
  private static native void FileToHtml(String from, String to, long options);
  private static native void DocToEpub(long doc, String path, long htmlOptions, long epubOptions);
  private static native void FileToEpub(String from, String to, long htmlOptions, long epubOptions);
  private static native long CreateReflow(long page, String zones);
  private static native void FileToXps(String from, String to, long options);
  private static native void DocToWvp(long doc, String path, long options);
  private static native void FileToWvp(String from, String to, long options);
  private static native long DocToWvpStream(long doc, long options);
  private static native long FileToWvpStream(String path, long options);
  private static native void OfficeToPdf(long doc, String path, long options);
  private static native void OfficeToPdfWithFilter(long doc, long filter, long options);
  private static native void WordToPdf(long doc, String path, long options);
  private static native void WordToPdfWithFilter(long doc, long filter, long options);
  private static native long WordToPdfConversion(long doc, String path, long options);
  private static native long WordToPdfConversionWithFilter(long doc, long filter, long options);
  private static native long UniversalConversion(String path, long options);
  private static native long UniversalConversionWithPdf(long doc, String path, long options);
  private static native long UniversalConversionWithFilter(long filter, long options);
  private static native long UniversalConversionWithPdfAndFilter(long doc, long filter, long options);
  private static native long AppendUniversalConversion(long conversion, String path, long options);
  private static native long AppendUniversalConversionWithFilter(long conversion, long filter, long options);
  private static native long CreateOfficeTemplateConversion(String path, long options);
  private static native long CreateOfficeTemplateConversionWithFilter(long filter, long options);
  private static native void FromCAD(long doc, String path, long options);
  private static native void FromDICOM(long doc, String path, long options);
  private static native void DocToWord(long doc, String path, long options);
  private static native void DocToWordWithFilter(long doc, long to, long options);
  private static native void FileToWord(String from, String to, long options);
  private static native void DocToExcel(long doc, String path, long options);
  private static native void DocToExcelWithFilter(long doc, long to, long options);
  private static native void FileToExcel(String from, String to, long options);
  private static native void DocToPowerPoint(long doc, String path, long options);
  private static native void DocToPowerPointWithFilter(long doc, long to, long options);
  private static native void FileToPowerPoint(String from, String to, long options);
  private static native long CreateBlackBoxContext(String path);
  private static native long CreateBlackBoxContextConvert(String from, String to);
}
