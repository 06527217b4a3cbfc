package com.kavello.layout;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;

/** Text of one style. */
public final class TextRun extends ContentElement {
  private TextRun(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static TextRun of(Lifetime owner, long handle) {
    return handle == 0 ? null : new TextRun(owner, handle);
  }

  /** Changes the text. */
  public void setText(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetText(handle(), text);
    }
  }

  /** The text. */
  public String getText() {
    try (Lifetime use = use()) {
      return GetText(handle());
    }
  }

  private static native void SetText(long run, String text);
  private static native String GetText(long run);
}
