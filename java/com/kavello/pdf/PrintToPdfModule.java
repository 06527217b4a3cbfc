package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/**
 * Files of any kind as pages: a program of others prints them to PDF. Options are a dictionary, or null: the numbers
 * "page-width", "page-height", "horizontal-page-margin" and "vertical-page-margin" in points, and "page-orientation",
 * which is "portrait" or "landscape".
 */
public final class PrintToPdfModule {
  static { Library.load(); }

  private PrintToPdfModule() {}

  /** Whether the program is there. */
  public static boolean isModuleAvailable() { return IsModuleAvailable(); }

  /** Appends the pages. */
  public static void printToPdf(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      PrintToPdf(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  private static native boolean IsModuleAvailable();
  private static native void PrintToPdf(long doc, String path, long options);
}
