package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.filters.Filter;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/**
 * Takes data out of PDF files. Programs of others do this, which aren't part of the library. The header
 * QOX_DataExtractionModule.h tells the options, which may be null.
 */
public final class DataExtractionModule {
  static { Library.load(); }

  private DataExtractionModule() {}

  /** What is wanted: tables, the fields of a form that is only drawn, and so on. */
  public enum Engine { TABULAR, FORM, DOC_STRUCTURE, FORM_KEY_VALUE, GENERIC_KEY_VALUE, DOC_CLASSIFICATION }

  /** Whether the program for this is there. */
  public static boolean isModuleAvailable(Engine engine) { return IsModuleAvailable(engine.ordinal()); }

  /** Data of a PDF file as JSON. */
  public static String extractDataAsString(String path, Engine engine, Obj options) {
    requireNonNull(path);
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      return ExtractDataAsString(path, engine.ordinal(), NativeObject.handleOf(options));
    }
  }

  /** The same into a file. An old one stays when this fails. */
  public static void extractData(String path, String to, Engine engine, Obj options) {
    requireNonNull(path);
    requireNonNull(to);
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      ExtractData(path, to, engine.ordinal(), NativeObject.handleOf(options));
    }
  }

  /** The tables of a PDF file as a workbook (XLSX). */
  public static void extractToXLSX(String path, String to, Obj options) {
    requireNonNull(path);
    requireNonNull(to);
    try (Lifetime optionsUse = options == null ? null : options.use()) {
      ExtractToXLSX(path, to, NativeObject.handleOf(options));
    }
  }

  /** The same into a filter, which is at its beginning then. */
  public static void extractToXLSX(String path, Filter to, Obj options) {
    requireNonNull(path);
    try (Lifetime use = to.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      ExtractToXLSXWithFilter(path, to.handle(), NativeObject.handleOf(options));
    }
  }

  /** Puts form fields where a form has lines and boxes for them. */
  public static void detectAndAddFormFieldsToPDF(Doc doc, Obj options) {
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      DetectAndAddFormFieldsToPDF(doc.handle(), NativeObject.handleOf(options));
    }
  }

  private static native boolean IsModuleAvailable(int engine);
  private static native String ExtractDataAsString(String path, int engine, long options);
  private static native void ExtractData(String path, String to, int engine, long options);
  private static native void ExtractToXLSX(String path, String to, long options);
  private static native void ExtractToXLSXWithFilter(String path, long to, long options);
  private static native void DetectAndAddFormFieldsToPDF(long doc, long options);
}
