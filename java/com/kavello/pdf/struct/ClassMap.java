package com.kavello.pdf.struct;

import com.kavello.common.Lifetime;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** Attributes that elements share, by names. */
public final class ClassMap extends ObjectView {
  private ClassMap(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static ClassMap of(Lifetime owner, long handle) {
    return handle == 0 ? null : new ClassMap(owner, handle);
  }

  /** Takes an object of a document for one. */
  public ClassMap(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Whether it is a dictionary, as it has to be. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  private static native boolean IsValid(long map);
}
