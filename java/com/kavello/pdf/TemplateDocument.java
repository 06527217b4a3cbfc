package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.filters.Filter;

/**
 * A Word document or a workbook whose text has tags, such as {{name}}, and the pages or Word file that it becomes with
 * data in their places. {@link Convert#createOfficeTemplate} makes them.
 *
 * <p>The data are a JSON object. The value of a tag is a text, or an object with one of these: "text", "text_lines" (an
 * array of texts), "markdown", "image_url" (with "width" and "height", or "size"), and in tables "table_cells" or
 * "insert_rows" (an array of rows, each an array of values).
 */
public final class TemplateDocument extends NativeObject implements AutoCloseable {
  private TemplateDocument(long handle, Lifetime... needs) {
    super(new Lifetime(handle, TemplateDocument::Destroy, needs), handle);
  }

  /** For the classes of the library: null for none. */
  public static TemplateDocument of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new TemplateDocument(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** A new document with these data. */
  public synchronized PDFDoc fillTemplateJson(String json) {
    requireNonNull(json);
    try (Lifetime use = use()) {
      return PDFDoc.of(FillTemplateJson(handle(), json));
    }
  }

  /**
   * The same as a Word file (DOCX), which looks and edits like the template. An existing file, which may be the template,
   * is replaced when all is written.
   */
  public synchronized void fillTemplateJsonToOffice(String json, String path) {
    requireNonNull(json);
    requireNonNull(path);
    try (Lifetime use = use()) {
      FillTemplateJsonToOffice(handle(), json, path);
    }
  }

  /** The same into a filter, which stays the caller's. */
  public synchronized void fillTemplateJsonToOffice(String json, Filter output) {
    requireNonNull(json);
    try (Lifetime use = use(); Lifetime outputUse = output.use()) {
      FillTemplateJsonToOfficeWithFilter(handle(), json, output.handle());
    }
  }

  /** What data the tags ask for, as JSON. */
  public synchronized String getTemplateKeysJson() {
    try (Lifetime use = use()) {
      return GetTemplateKeysJson(handle());
    }
  }

  /** How the last filling went: {@link DocumentConversion#FINISHED} and so on. */
  public synchronized int getConversionStatus() {
    try (Lifetime use = use()) {
      return GetConversionStatus(handle());
    }
  }

  /** Why it failed. */
  public synchronized String getErrorString() {
    try (Lifetime use = use()) {
      return GetErrorString(handle());
    }
  }

  /** How many warnings there were. */
  public synchronized int getNumWarnings() {
    try (Lifetime use = use()) {
      return GetNumWarnings(handle());
    }
  }

  /** One of them, from 0; empty for none. */
  public synchronized String getWarningString(int index) {
    try (Lifetime use = use()) {
      return GetWarningString(handle(), index);
    }
  }

  /** Stops what another thread may be filling; the template makes no more pages. */
  public void cancelConversion() {
    try (Lifetime use = use()) {
      CancelConversion(handle());
    }
  }

  /** Whether it was cancelled. */
  public synchronized boolean isCancelled() {
    try (Lifetime use = use()) {
      return IsCancelled(handle());
    }
  }

  private static native long FillTemplateJson(long document, String json);
  private static native void FillTemplateJsonToOffice(long document, String json, String path);
  private static native void FillTemplateJsonToOfficeWithFilter(long document, String json, long output);
  private static native String GetTemplateKeysJson(long document);
  private static native int GetConversionStatus(long document);
  private static native String GetErrorString(long document);
  private static native int GetNumWarnings(long document);
  private static native String GetWarningString(long document, int index);
  private static native void CancelConversion(long document);
  private static native boolean IsCancelled(long document);
  private static native void Destroy(long document);
}
