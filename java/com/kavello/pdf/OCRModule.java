package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/**
 * Reads the text of scanned pages, and puts it above their pictures so that it can be searched, selected and copied. It
 * isn't seen.
 *
 * <p>A program does this, with the languages whose packages tesseract-ocr-... are installed. Options are dictionaries, or
 * null: "Langs" is an array of codes such as "eng"; the header QOX_OCRModule.h tells the others. Results are texts in
 * JSON or XML, which can be applied later, also changed.
 */
public final class OCRModule {
  static {
    Library.load();
  }

  private OCRModule() {}

  /** Whether the program is there. */
  public static boolean isModuleAvailable() {
    return IsModuleAvailable();
  }

  /** The same of a program that others sell. */
  public static boolean isIRISModuleAvailable() {
    return IsIRISModuleAvailable();
  }

  /** Adds the text that is read to the pages. */
  public static void processPDF(Doc doc, Obj options) {
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      ProcessPDF(doc.handle(), NativeObject.handleOf(options));
    }
  }

  /** Appends a picture first. Pages that the document had are read, too. */
  public static void imageToPDF(Doc doc, String imagePath, Obj options) {
    requireNonNull(imagePath);
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      ImageToPDF(doc.handle(), imagePath, NativeObject.handleOf(options));
    }
  }

  /** Tells what is read. The pages stay as they are. */
  public static String getOCRJsonFromPDF(Doc doc, Obj options) {
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      return GetOCRJsonFromPDF(doc.handle(), NativeObject.handleOf(options));
    }
  }

  /** The same in XML. */
  public static String getOCRXmlFromPDF(Doc doc, Obj options) {
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      return GetOCRXmlFromPDF(doc.handle(), NativeObject.handleOf(options));
    }
  }

  /** Appends a picture first, without its text. */
  public static String getOCRJsonFromImage(Doc doc, String imagePath, Obj options) {
    requireNonNull(imagePath);
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      return GetOCRJsonFromImage(doc.handle(), imagePath, NativeObject.handleOf(options));
    }
  }

  /** The same in XML. */
  public static String getOCRXmlFromImage(Doc doc, String imagePath, Obj options) {
    requireNonNull(imagePath);
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      return GetOCRXmlFromImage(doc.handle(), imagePath, NativeObject.handleOf(options));
    }
  }

  /** Adds the text of a result, which needs no program. */
  public static void applyOCRJsonToPDF(Doc doc, String json) {
    requireNonNull(json);
    try (Lifetime docUse = doc.use()) {
      ApplyOCRJsonToPDF(doc.handle(), json);
    }
  }

  /** The same in XML. */
  public static void applyOCRXmlToPDF(Doc doc, String xml) {
    requireNonNull(xml);
    try (Lifetime docUse = doc.use()) {
      ApplyOCRXmlToPDF(doc.handle(), xml);
    }
  }

  private static native boolean IsModuleAvailable();
  private static native boolean IsIRISModuleAvailable();
  private static native void ProcessPDF(long doc, long options);
  private static native void ImageToPDF(long doc, String imagePath, long options);
  private static native String GetOCRJsonFromPDF(long doc, long options);
  private static native String GetOCRXmlFromPDF(long doc, long options);
  private static native String GetOCRJsonFromImage(long doc, String imagePath, long options);
  private static native String GetOCRXmlFromImage(long doc, String imagePath, long options);
  private static native void ApplyOCRJsonToPDF(long doc, String json);
  private static native void ApplyOCRXmlToPDF(long doc, String xml);
}
