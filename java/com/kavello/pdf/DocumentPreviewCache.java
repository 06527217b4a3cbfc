package com.kavello.pdf;

import com.kavello.common.LumosaException;
import com.kavello.filters.Filter;

/**
 * Pictures of documents for lists of files. The library keeps none: every method says so by its exception. {@link
 * PDFDraw} makes such pictures, and {@link com.kavello.common.RecentlyUsedCache} keeps those of the last documents.
 */
public final class DocumentPreviewCache {
  private DocumentPreviewCache() {}

  /** Starts the cache. */
  public static void initialize() {
    throw notThere();
  }

  /** Gets the picture of a file to a callback. */
  public static void getBitmapWithPath(String path, int width, int height, Object callback, Object data) {
    throw notThere();
  }

  /** The same for a document that the program has named. */
  public static void getBitmapWithID(String id, int width, int height, Object callback, Object data) {
    throw notThere();
  }

  /** The same for one that need not be known yet. */
  public static void getBitmapWithID(
      String id, Filter file, int width, int height, Object callback, Object data) {
    throw notThere();
  }

  /** Makes the picture anew. */
  public static void createBitmapWithID(
      String id, Filter file, int width, int height, Object callback, Object data) {
    throw notThere();
  }

  /** Drops what is waiting for a file. */
  public static void cancelRequest(String path) {
    throw notThere();
  }

  /** Drops all that is waiting. */
  public static void cancelAllRequests() {
    throw notThere();
  }

  /** Tells that a file has changed, but not its first page. */
  public static void irrelevantChangeMade(String path) {
    throw notThere();
  }

  /** Deletes all pictures. */
  public static void clearCache() {
    throw notThere();
  }

  private static LumosaException notThere() {
    return new LumosaException("Not Implemented");
  }
}
