package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.filters.Filter;
import com.kavello.sdf.Obj;

/**
 * Gives the text of a document to translators, as XLIFF, and puts the translation into its place.
 *
 * <p>Options for extracting, of which all may be missing, are "Pages" (a text such as "1-2,5,8-"), "XLIFFVersion" (2 for
 * XLIFF 2.0) and "SourceLanguage".
 */
public final class TransPDF {
  static {
    Library.load();
  }

  private TransPDF() {}

  /** The file is created, or written anew. */
  public static void extractXLIFF(PDFDoc doc, String path, Obj options) {
    try (Lifetime docUse = doc.use();
        Lifetime optionsUse = options == null ? null : options.use()) {
      ExtractXLIFF(doc.handle(), requireNonNull(path), NativeObject.handleOf(options));
    }
  }

  /** The filter stays open. */
  public static void extractXLIFF(PDFDoc doc, Filter to, Obj options) {
    try (Lifetime docUse = doc.use(); Lifetime toUse = to.use();
        Lifetime optionsUse = options == null ? null : options.use()) {
      ExtractXLIFFWithFilter(doc.handle(), to.handle(), NativeObject.handleOf(options));
    }
  }

  /** After an error, nothing has changed. */
  public static void applyXLIFF(PDFDoc doc, String path, Obj options) {
    try (Lifetime docUse = doc.use();
        Lifetime optionsUse = options == null ? null : options.use()) {
      ApplyXLIFF(doc.handle(), requireNonNull(path), NativeObject.handleOf(options));
    }
  }

  /** After an error, nothing has changed. */
  public static void applyXLIFF(PDFDoc doc, Filter from, Obj options) {
    try (Lifetime docUse = doc.use(); Lifetime fromUse = from.use();
        Lifetime optionsUse = options == null ? null : options.use()) {
      ApplyXLIFFWithFilter(doc.handle(), from.handle(), NativeObject.handleOf(options));
    }
  }

  private static native void ExtractXLIFF(long doc, String path, long options);

  private static native void ExtractXLIFFWithFilter(long doc, long to, long options);

  private static native void ApplyXLIFF(long doc, String path, long options);

  private static native void ApplyXLIFFWithFilter(long doc, long from, long options);
}
