package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;

/** Fonts from a server, for documents that lack theirs. */
public final class WebFontDownloader {
  static {
    Library.load();
  }

  private WebFontDownloader() {}

  /** Always true: this library can download fonts. */
  public static boolean isAvailable() {
    return IsAvailable();
  }

  /** Allows to download fonts. What was downloaded before is used in either case. */
  public static void enableDownloads() {
    EnableDownloads();
  }

  /** Forbids that, as at first. */
  public static void disableDownloads() {
    DisableDownloads();
  }

  /** Makes the cache ready. Does nothing unless the library is started. */
  public static void preCacheAsync() {
    PreCacheAsync();
  }

  /** Deletes the cache on the disk. Does nothing unless the library is started. */
  public static void clearCache() {
    ClearCache();
  }

  /**
   * Where the fonts come from: a URL, or the path of a folder. There is no location at first, and an empty one takes it
   * away.
   */
  public static void setCustomWebFontURL(String location) {
    requireNonNull(location);
    SetCustomWebFontURL(location);
  }

  private static native boolean IsAvailable();
  private static native void EnableDownloads();
  private static native void DisableDownloads();
  private static native void PreCacheAsync();
  private static native void ClearCache();
  private static native void SetCustomWebFontURL(String location);
}
