package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import java.awt.geom.Point2D;

/** A note. */
public final class Text extends Markup {
  public static final int ICON_COMMENT = 0;
  public static final int ICON_KEY = 1;
  public static final int ICON_HELP = 2;
  public static final int ICON_NEW_PARAGRAPH = 3;
  public static final int ICON_PARAGRAPH = 4;
  public static final int ICON_INSERT = 5;
  public static final int ICON_NOTE = 6;
  public static final int ICON_CHECK = 7;
  public static final int ICON_UNKNOWN = 8;

  private Text(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Text of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Text(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Text(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes a note at a point. */
  public static Text create(Doc doc, double x, double y) {
    try (Lifetime docUse = doc.use()) {
      return of(docUse, Create(doc.handle(), x, y));
    }
  }

  /** The same with a text. */
  public static Text create(Doc doc, double x, double y, String contents) {
    requireNonNull(contents);
    try (Lifetime docUse = doc.use()) {
      return of(docUse, Create(doc.handle(), x, y, contents));
    }
  }

  /** Whether its text shows at first. */
  public boolean isOpen() {
    try (Lifetime use = use()) {
      return IsOpen(handle());
    }
  }

  /** Changes whether its text shows at first. */
  public void setOpen(boolean value) {
    try (Lifetime use = use()) {
      SetOpen(handle(), value);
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

  /** What its author thinks of what it answers to, such as "Accepted". */
  public String getState() {
    try (Lifetime use = use()) {
      return GetState(handle());
    }
  }

  /** Changes that. */
  public void setState(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetState(handle(), text);
    }
  }

  /** Which states there are: "Marked" or "Review". */
  public String getStateModel() {
    try (Lifetime use = use()) {
      return GetStateModel(handle());
    }
  }

  /** Changes which states there are. */
  public void setStateModel(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetStateModel(handle(), text);
    }
  }

  /** Changes where its sign stands. */
  public void setAnchorPosition(double x, double y) {
    try (Lifetime use = use()) {
      SetAnchorPosition(handle(), x, y);
    }
  }

  /** Where its sign stands. */
  public Point2D.Double getAnchorPosition() {
    try (Lifetime use = use()) {
      return new Point2D.Double(GetAnchorPositionX(handle()), GetAnchorPositionY(handle()));
    }
  }

  private static native long Create(long doc, double x, double y);
  private static native long Create(long doc, double x, double y, String contents);
  private static native boolean IsOpen(long annot);
  private static native void SetOpen(long annot, boolean value);
  private static native int GetIcon(long annot);
  private static native void SetIcon(long annot, int icon);
  private static native String GetIconName(long annot);
  private static native void SetIcon(long annot, String name);
  private static native String GetState(long annot);
  private static native void SetState(long annot, String text);
  private static native String GetStateModel(long annot);
  private static native void SetStateModel(long annot, String text);
  private static native void SetAnchorPosition(long annot, double x, double y);
  private static native double GetAnchorPositionX(long annot);
  private static native double GetAnchorPositionY(long annot);
}
