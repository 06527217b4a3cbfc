package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** A part of the text of a page, with the text around it. It stays good when its document is closed. */
public final class TextRange extends NativeObject implements AutoCloseable {
  /** A range without text. */
  public TextRange() {
    this(TextRangeCreate());
  }

  private TextRange(long handle) {
    super(new Lifetime(handle, TextRange::Delete), handle);
  }

  /** For the classes of the library: null for none. */
  public static TextRange of(long handle) {
    return handle == 0 ? null : new TextRange(handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** The number of its page, from 1; 0 for none. */
  public synchronized int getPageNumber() {
    try (Lifetime use = use()) {
      return GetPageNumber(handle());
    }
  }

  /** Where it stands: eight numbers for each area, its corners from the beginning of the baseline on. */
  public synchronized double[] getQuads() {
    try (Lifetime use = use()) {
      return GetQuads(handle());
    }
  }

  /** The text. */
  public synchronized String getText() {
    try (Lifetime use = use()) {
      return GetText(handle());
    }
  }

  /** So many characters before it. */
  public synchronized String getTextBefore(int count) {
    try (Lifetime use = use()) {
      return GetTextBefore(handle(), count);
    }
  }

  /** So many characters behind it. */
  public synchronized String getTextAfter(int count) {
    try (Lifetime use = use()) {
      return GetTextAfter(handle(), count);
    }
  }

  private static native long TextRangeCreate();
  private static native void Delete(long range);
  private static native int GetPageNumber(long range);
  private static native double[] GetQuads(long range);
  private static native String GetText(long range);
  private static native String GetTextBefore(long range, int count);
  private static native String GetTextAfter(long range, int count);
}
