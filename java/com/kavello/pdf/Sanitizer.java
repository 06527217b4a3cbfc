package com.kavello.pdf;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/**
 * Removes what a document hides: "Actions", "Bookmarks", "EmbeddedContent", "FormData", "HiddenLayers", "HiddenText",
 * "Markups", "Metadata", "OccludedText" and "SearchIndices".
 */
public final class Sanitizer {
  static {
    Library.load();
  }

  private Sanitizer() {}

  /** Which of these the document has, as JSON: {"Metadata": true}. */
  public static String getSanitizableContent(Doc doc) {
    try (Lifetime docUse = doc.use()) {
      return GetSanitizableContent(doc.handle());
    }
  }

  /** Removes those that the dictionary says true of; all without options. A misspelled name is an error. */
  public static void sanitizeDocument(Doc doc, Obj options) {
    try (Lifetime docUse = doc.use(); Lifetime optionsUse = options == null ? null : options.use()) {
      SanitizeDocument(doc.handle(), NativeObject.handleOf(options));
    }
  }

  private static native String GetSanitizableContent(long doc);
  private static native void SanitizeDocument(long doc, long options);
}
