package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** A stamp. */
public final class RubberStamp extends Markup {
  public static final int APPROVED = 0;
  public static final int EXPERIMENTAL = 1;
  public static final int NOT_APPROVED = 2;
  public static final int AS_IS = 3;
  public static final int EXPIRED = 4;
  public static final int NOT_FOR_PUBLIC_RELEASE = 5;
  public static final int CONFIDENTIAL = 6;
  public static final int FINAL = 7;
  public static final int SOLD = 8;
  public static final int DEPARTMENTAL = 9;
  public static final int FOR_COMMENT = 10;
  public static final int TOP_SECRET = 11;
  public static final int FOR_PUBLIC_RELEASE = 12;
  public static final int DRAFT = 13;
  public static final int UNKNOWN = 14;

  private RubberStamp(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static RubberStamp of(Lifetime owner, long handle) {
    return handle == 0 ? null : new RubberStamp(owner, handle);
  }

  /** Takes an object of a document for one. */
  public RubberStamp(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static RubberStamp create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return RubberStamp.of(docUse, Create(doc.handle(), positionRecord.handle()));
    }
  }

  /** A stamp with a text of its own, at the lower left corner of the rectangle, which gets its size. */
  public static RubberStamp createCustom(Doc doc, Rect position, Obj options) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record();
         Lifetime optionsUse = options == null ? null : options.use()) {
      return RubberStamp.of(docUse, CreateCustom(doc.handle(), positionRecord.handle(), handleOf(options)));
    }
  }

  /** Which sign it shows. */
  public int getIcon() {
    try (Lifetime use = use()) {
      return GetIcon(handle());
    }
  }

  /** Changes which sign it shows. */
  public void setIcon(int icon) {
    try (Lifetime use = use()) {
      SetIcon(handle(), icon);
    }
  }

  /** The name of that sign. */
  public String getIconName() {
    try (Lifetime use = use()) {
      return GetIconName(handle());
    }
  }

  /** Changes it by its name. */
  public void setIcon(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      SetIcon(handle(), name);
    }
  }

  /** Changes its appearance, too. Nothing happens to a stamp without one. */
  public void setOpacity(double opacity) {
    try (Lifetime use = use()) {
      SetOpacity(handle(), opacity);
    }
  }

  private static native long Create(long doc, long position);
  private static native long CreateCustom(long doc, long position, long options);
  private static native int GetIcon(long annot);
  private static native void SetIcon(long annot, int icon);
  private static native String GetIconName(long annot);
  private static native void SetIcon(long annot, String name);
  private static native void SetOpacity(long annot, double opacity);
}
