package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/**
 * Finds the barcodes on pages. The result is a text in JSON: the header QOX_BarcodeModule.h tells what is in it, and
 * the options, which may be null.
 */
public final class BarcodeModule {
  static { Library.load(); }

  private BarcodeModule() {}

  /** Whether the program is there. */
  public static boolean isModuleAvailable() { return IsModuleAvailable(); }

  /** Tells their kinds, values and places. */
  public static String extractBarcodesAsString(Doc doc, Obj options) {
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      return ExtractBarcodesAsString(doc.handle(), NativeObject.handleOf(options));
    }
  }

  /** The same into a file. An old one stays when this fails. */
  public static void extractBarcodes(Doc doc, String path, Obj options) {
    requireNonNull(path);
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      ExtractBarcodes(doc.handle(), path, NativeObject.handleOf(options));
    }
  }

  private static native boolean IsModuleAvailable();
  private static native String ExtractBarcodesAsString(long doc, long options);
  private static native void ExtractBarcodes(long doc, String path, long options);
}
