package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/**
 * A conversion that is driven by its caller: to the end in one call, or page by page. {@link Convert} makes them.
 *
 * <p>While one thread converts, others can cancel it and ask how far it is; all else waits for its end.
 */
public final class DocumentConversion extends NativeObject implements AutoCloseable {
  /** All pages are converted. */
  public static final int FINISHED = 0;

  /** Pages are left, also in a conversion that was cancelled. */
  public static final int INCOMPLETE = 1;

  /** The document keeps the pages that it has got. */
  public static final int FAILED = 2;

  private DocumentConversion(long handle, Lifetime... needs) {
    super(new Lifetime(handle, DocumentConversion::Destroy, needs), handle);
    lifetime().holdDocument(0);
  }

  /** For the classes of the library: null for none. */
  public static DocumentConversion of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new DocumentConversion(handle, needs);
  }

  /** A conversion that has this one in it, and another one that points to {@code more}. It may be the same object. */
  DocumentConversion combined(long handle, Lifetime... more) {
    for (Lifetime need : more) lifetime().addNeed(need);
    return of(handle, needs());
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Converts all pages that are left; {@link #FINISHED} and so on. */
  public synchronized int tryConvert() {
    try (Lifetime use = use()) {
      return TryConvert(handle());
    }
  }

  /** The same, but throws when the conversion fails. */
  public synchronized void convert() {
    try (Lifetime use = use()) {
      Convert(handle());
    }
  }

  /** Converts one page. */
  public synchronized void convertNextPage() {
    try (Lifetime use = use()) {
      ConvertNextPage(handle());
    }
  }

  /** Stops the conversion, which another thread may be running, after its next page. */
  public void cancelConversion() {
    try (Lifetime use = use()) {
      CancelConversion(handle());
    }
  }

  /** The document with the pages. */
  public synchronized PDFDoc getDoc() {
    try (Lifetime use = use()) {
      return PDFDoc.of(GetDoc(handle()));
    }
  }

  /** {@link #FINISHED} and so on. */
  public synchronized int getConversionStatus() {
    try (Lifetime use = use()) {
      return GetConversionStatus(handle());
    }
  }

  /** Whether it was cancelled. */
  public boolean isCancelled() {
    try (Lifetime use = use()) {
      return IsCancelled(handle());
    }
  }

  /** Whether it can tell how far it is. */
  public synchronized boolean hasProgressTracking() {
    try (Lifetime use = use()) {
      return HasProgressTracking(handle());
    }
  }

  /** How far it is, from 0 to 1. */
  public double getProgress() {
    try (Lifetime use = use()) {
      return GetProgress(handle());
    }
  }

  /** What it does now, for people to read. */
  public String getProgressLabel() {
    try (Lifetime use = use()) {
      return GetProgressLabel(handle());
    }
  }

  /** How many pages it has made. */
  public int getNumConvertedPages() {
    try (Lifetime use = use()) {
      return GetNumConvertedPages(handle());
    }
  }

  /** Why it failed. */
  public synchronized String getErrorString() {
    try (Lifetime use = use()) {
      return GetErrorString(handle());
    }
  }

  /** How many warnings there are. */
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

  /** The sheet of a workbook that the last page shows; empty for other files. */
  public synchronized String getCurrentExcelSheetName() {
    try (Lifetime use = use()) {
      return GetCurrentExcelSheetName(handle());
    }
  }

  /** How many cells the first sheet has that has no page yet; 0 when there is none. */
  public synchronized int getNextExcelSheetCellCount() {
    try (Lifetime use = use()) {
      return GetNextExcelSheetCellCount(handle());
    }
  }

  /** Leaves that sheet out. The conversion fails when all sheets are left out. */
  public synchronized void skipNextExcelSheet() {
    try (Lifetime use = use()) {
      SkipNextExcelSheet(handle());
    }
  }

  private static native int TryConvert(long conversion);
  private static native void Convert(long conversion);
  private static native void ConvertNextPage(long conversion);
  private static native void CancelConversion(long conversion);
  private static native long GetDoc(long conversion);
  private static native int GetConversionStatus(long conversion);
  private static native boolean IsCancelled(long conversion);
  private static native boolean HasProgressTracking(long conversion);
  private static native double GetProgress(long conversion);
  private static native String GetProgressLabel(long conversion);
  private static native int GetNumConvertedPages(long conversion);
  private static native String GetErrorString(long conversion);
  private static native int GetNumWarnings(long conversion);
  private static native String GetWarningString(long conversion, int index);
  private static native String GetCurrentExcelSheetName(long conversion);
  private static native int GetNextExcelSheetCellCount(long conversion);
  private static native void SkipNextExcelSheet(long conversion);
  private static native void Destroy(long conversion);
}
