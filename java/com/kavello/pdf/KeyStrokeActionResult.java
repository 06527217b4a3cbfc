package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** What the scripts of a field say about a change of its text. */
public final class KeyStrokeActionResult extends NativeObject implements AutoCloseable {
  private KeyStrokeActionResult(long handle, Lifetime... needs) {
    super(new Lifetime(handle, KeyStrokeActionResult::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static KeyStrokeActionResult of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new KeyStrokeActionResult(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Whether the change is accepted. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** The text to enter, which may be another than the one that was typed. */
  public String getText() {
    try (Lifetime use = use()) {
      return GetText(handle());
    }
  }

  private static native boolean IsValid(long data);
  private static native String GetText(long data);
  private static native void Destroy(long data);
}
