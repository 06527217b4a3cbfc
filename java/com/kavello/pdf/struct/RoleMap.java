package com.kavello.pdf.struct;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** Says what types of elements stand for that are a document's own. */
public final class RoleMap extends ObjectView {
  private RoleMap(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static RoleMap of(Lifetime owner, long handle) {
    return handle == 0 ? null : new RoleMap(owner, handle);
  }

  /** Takes an object of a document for one. */
  public RoleMap(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Whether it is a dictionary, as it has to be. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** The next type, which may have a role itself; null when there is none. */
  public String getDirectMap(String type) {
    requireNonNull(type);
    try (Lifetime use = use()) {
      return GetDirectMap(handle(), type);
    }
  }

  private static native boolean IsValid(long map);
  private static native String GetDirectMap(long map, String type);
}
