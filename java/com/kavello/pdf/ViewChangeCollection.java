package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** What changed on pages with the value of a field. */
public final class ViewChangeCollection extends NativeObject implements AutoCloseable {
  /** A collection without any changes. */
  public ViewChangeCollection() {
    this(ViewChangeCollectionCreate());
  }

  private ViewChangeCollection(long handle) {
    super(new Lifetime(handle, ViewChangeCollection::Destroy), handle);
  }

  /** For the classes of the library: null for none. */
  public static ViewChangeCollection of(long handle) {
    return handle == 0 ? null : new ViewChangeCollection(handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  private static native long ViewChangeCollectionCreate();
  private static native void Destroy(long changes);
}
