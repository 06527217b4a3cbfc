package com.kavello.pdf.annots;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Annot;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** The window that shows the text of a remark. */
public final class Popup extends Annot {
  private Popup(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Popup of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Popup(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Popup(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static Popup create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return Popup.of(docUse, Create(doc.handle(), positionRecord.handle()));
    }
  }

  /** The remark; null for none. */
  public Annot getParent() {
    try (Lifetime use = use()) {
      return Annot.of(lifetime(), GetParent(handle()));
    }
  }

  /** Changes the remark. */
  public void setParent(Annot parent) {
    try (Lifetime use = use(); Lifetime parentUse = parent == null ? null : parent.use()) {
      SetParent(handle(), handleOf(parent));
    }
  }

  /** Whether it is open at first. */
  public boolean isOpen() {
    try (Lifetime use = use()) {
      return IsOpen(handle());
    }
  }

  /** Changes whether it is open at first. */
  public void setOpen(boolean value) {
    try (Lifetime use = use()) {
      SetOpen(handle(), value);
    }
  }

  private static native long Create(long doc, long position);
  private static native long GetParent(long annot);
  private static native void SetParent(long annot, long parent);
  private static native boolean IsOpen(long annot);
  private static native void SetOpen(long annot, boolean value);
}
