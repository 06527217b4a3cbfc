package com.kavello.sdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/**
 * A document: {@link SDFDoc} shows it as a store of objects, {@link com.kavello.pdf.PDFDoc} as its readers know it.
 * Both can be faces of the same one, which closes them together.
 */
public abstract class Doc extends NativeObject implements AutoCloseable {
  protected Doc(Lifetime lifetime, long handle) {
    super(lifetime, handle);
  }

  /** Frees the document as soon as no other thread uses it; nothing of it can be used afterwards. */
  @Override
  public final void close() {
    lifetime().end();
  }
}
