package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/**
 * A document that a server works on by instructions in JSON: it makes pictures and tiles of pages for web viewers.
 * {@link Convert} makes it. The header QOX_BlackBoxContext.h tells the instructions. Any number of threads may ask at
 * once.
 */
public final class BlackBoxContext extends NativeObject implements AutoCloseable {
  private BlackBoxContext(long handle) {
    super(new Lifetime(handle, BlackBoxContext::Destroy), handle);
  }

  /** For the classes of the library: null for none. */
  public static BlackBoxContext of(long handle) {
    return handle == 0 ? null : new BlackBoxContext(handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Does what the text says, and answers in JSON. */
  public String doOperation(String instructions) {
    try (Lifetime use = use()) {
      return DoOperation(handle(), requireNonNull(instructions));
    }
  }

  /** The document that it works on now. */
  public PDFDoc getDoc() {
    try (Lifetime use = use()) {
      return PDFDoc.of(GetDoc(handle()));
    }
  }

  private static native void Destroy(long context);
  private static native String DoOperation(long context, String instructions);
  private static native long GetDoc(long context);
}
