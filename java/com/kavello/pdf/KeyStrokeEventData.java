package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** What a user is about to change in the text of a field. */
public final class KeyStrokeEventData extends NativeObject implements AutoCloseable {
  /** The full name of the field, its text, what is typed, and from where to where that takes the place of the text. */
  public KeyStrokeEventData(String fieldName, String current, String change, int selectionStart, int selectionEnd) {
    this(KeyStrokeEventDataCreate(
        requireNonNull(fieldName), requireNonNull(current), requireNonNull(change), selectionStart, selectionEnd));
  }

  private KeyStrokeEventData(long handle) {
    super(new Lifetime(handle, KeyStrokeEventData::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  private static native long KeyStrokeEventDataCreate(
      String fieldName, String current, String change, int selectionStart, int selectionEnd);
  private static native void Destroy(long data);
}
