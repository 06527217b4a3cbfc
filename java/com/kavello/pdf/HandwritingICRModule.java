package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/**
 * Reads handwriting, and puts its text above it so that it can be searched, selected and copied. It isn't seen.
 *
 * <p>A program of others does this. Options are a dictionary, or null: "Pages" is a text such as "2-5"; the header
 * QOX_HandwritingICRModule.h tells of zones.
 */
public final class HandwritingICRModule {
  static { Library.load(); }

  private HandwritingICRModule() {}

  /** Whether the program is there. */
  public static boolean isModuleAvailable() { return IsModuleAvailable(); }

  /** Adds the text that is read to the pages. */
  public static void processPDF(Doc doc, Obj options) {
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      ProcessPDF(doc.handle(), NativeObject.handleOf(options));
    }
  }

  /** Tells what is read, as JSON. The pages stay as they are. */
  public static String getICRJsonFromPDF(Doc doc, Obj options) {
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      return GetICRJsonFromPDF(doc.handle(), NativeObject.handleOf(options));
    }
  }

  /** Adds the text of a result, which needs no program. */
  public static void applyICRJsonToPDF(Doc doc, String json) {
    requireNonNull(json);
    try (Lifetime docUse = doc.use()) {
      ApplyICRJsonToPDF(doc.handle(), json);
    }
  }

  private static native boolean IsModuleAvailable();
  private static native void ProcessPDF(long doc, long options);
  private static native String GetICRJsonFromPDF(long doc, long options);
  private static native void ApplyICRJsonToPDF(long doc, String json);
}
