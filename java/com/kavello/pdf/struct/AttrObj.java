package com.kavello.pdf.struct;

import com.kavello.common.Lifetime;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** Attributes of an element. */
public final class AttrObj extends ObjectView {
  private AttrObj(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static AttrObj of(Lifetime owner, long handle) {
    return handle == 0 ? null : new AttrObj(owner, handle);
  }

  /** Takes an object of a document for one. */
  public AttrObj(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Who defines them, such as "Layout". */
  public String getOwner() {
    try (Lifetime use = use()) {
      return GetOwner(handle());
    }
  }

  private static native String GetOwner(long attributes);
}
