package com.kavello.common;

import static java.util.Objects.requireNonNull;

import com.kavello.sdf.Doc;

/**
 * The documents that were used last, each with a picture of its first page, kept on the disk for the next run.
 *
 * <p>One process at a time can use the cache. Until it is initialised all else does nothing. Names are those that the
 * program gives to documents.
 */
public final class RecentlyUsedCache {
  static {
    Library.load();
  }

  private RecentlyUsedCache() {}

  /**
   * Opens the cache, and sets how many documents it keeps, how many bytes it takes, and which part of the free disk,
   * from 0 to 1. What was not used for longest goes first.
   */
  public static void initialize(long maxDocuments, long maxBytes, double maxFraction) {
    InitializeRecentlyUsedCache(maxDocuments, maxBytes, maxFraction);
  }

  /** Notes that the document was used now. */
  public static void accessDocument(String document) {
    requireNonNull(document);
    AccessDocument(document);
  }

  /** The same for one that is open: pictures that are made of it come under this name. */
  public static void accessDocument(String name, Doc document) {
    requireNonNull(name);
    try (Lifetime use = document.use()) {
      AccessDocument(name, document.handle());
    }
  }

  /** Forgets the document and deletes its picture. */
  public static void removeDocument(String document) {
    requireNonNull(document);
    RemoveDocument(document);
  }

  /** The path of the document's picture, a PNG file, or an empty string when there is none. */
  public static String getBitmapPathIfExists(String document) {
    requireNonNull(document);
    return GetBitmapPathIfExists(document);
  }

  /** Forgets all documents. */
  public static void reset() {
    ResetCache();
  }

  /** Gives the document that was used last another name. */
  public static void renameDocument(String oldName, String newName) {
    requireNonNull(oldName);
    requireNonNull(newName);
    RenameDocument(oldName, newName);
  }

  private static native void InitializeRecentlyUsedCache(long maxDocuments, long maxBytes, double maxFraction);
  private static native void AccessDocument(String document);
  private static native void AccessDocument(String name, long document);
  private static native void RemoveDocument(String document);
  private static native String GetBitmapPathIfExists(String document);
  private static native void ResetCache();
  private static native void RenameDocument(String oldName, String newName);
}
