package com.kavello.pdf.ocg;

import com.kavello.common.Lifetime;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;

/** Lets content show when certain layers do. */
public final class OCMD extends ObjectView {
  /** The content shows when all its layers do. */
  public static final int ALL_ON = 0;

  /** When one of them does. */
  public static final int ANY_ON = 1;

  /** When one of them doesn't. */
  public static final int ANY_OFF = 2;

  /** When none of them does. */
  public static final int ALL_OFF = 3;

  private OCMD(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static OCMD of(Lifetime owner, long handle) {
    return handle == 0 ? null : new OCMD(owner, handle);
  }

  /** Takes an object of a document for one. */
  public OCMD(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Of one layer or an array of them, with a policy: {@link #ALL_ON} and so on. */
  public static OCMD create(Doc doc, Obj groups, int policy) {
    try (Lifetime docUse = doc.use(); Lifetime groupsUse = groups.use()) {
      return OCMD.of(docUse, Create(doc.handle(), groups.handle(), policy));
    }
  }

  /** False for an object that is none. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** The layer, or the array of them. */
  public Obj getOCGs() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetOCGs(handle()));
    }
  }

  /** An expression with And, Or and Not that counts more than the policy; null when there is none. */
  public Obj getVisibilityExpression() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetVisibilityExpression(handle()));
    }
  }

  /** When the content shows: {@link #ALL_ON} and so on. */
  public int getVisibilityPolicy() {
    try (Lifetime use = use()) {
      return GetVisibilityPolicy(handle());
    }
  }

  /** Changes when the content shows. */
  public void setVisibilityPolicy(int policy) {
    try (Lifetime use = use()) {
      SetVisibilityPolicy(handle(), policy);
    }
  }

  /** Whether it shows in a context. */
  public boolean isCurrentlyVisible(Context context) {
    try (Lifetime use = use(); Lifetime contextUse = context.use()) {
      return IsCurrentlyVisible(handle(), context.handle());
    }
  }

  private static native long Create(long doc, long groups, int policy);
  private static native boolean IsValid(long membership);
  private static native long GetOCGs(long membership);
  private static native long GetVisibilityExpression(long membership);
  private static native int GetVisibilityPolicy(long membership);
  private static native void SetVisibilityPolicy(long membership, int policy);
  private static native boolean IsCurrentlyVisible(long membership, long context);
}
