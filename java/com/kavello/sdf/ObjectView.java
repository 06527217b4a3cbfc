package com.kavello.sdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** Something that is an object of a document and nothing else, such as a page. It can be used until that is closed. */
public abstract class ObjectView extends NativeObject {
  protected ObjectView(Lifetime document, long handle) {
    super(document, handle);
  }

  /** The object itself. */
  public final Obj getSDFObj() {
    try (Lifetime use = use()) {
      return Obj.of(use, handle());
    }
  }

  /** Whether both stand for the same object. */
  @Override
  public final boolean equals(Object other) {
    return other instanceof ObjectView && ((ObjectView) other).handle() == handle();
  }

  @Override
  public final int hashCode() {
    return Long.hashCode(handle());
  }
}
