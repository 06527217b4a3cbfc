package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Annot;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** A film. */
public final class Movie extends Annot {
  private Movie(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Movie of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Movie(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Movie(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static Movie create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return Movie.of(docUse, Create(doc.handle(), positionRecord.handle()));
    }
  }

  /** What it is called. */
  public String getTitle() {
    try (Lifetime use = use()) {
      return GetTitle(handle());
    }
  }

  /** Changes what it is called. */
  public void setTitle(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetTitle(handle(), text);
    }
  }

  /** Whether it plays when it is clicked. */
  public boolean isToBePlayed() {
    try (Lifetime use = use()) {
      return IsToBePlayed(handle());
    }
  }

  /** Changes that. */
  public void setToBePlayed(boolean value) {
    try (Lifetime use = use()) {
      SetToBePlayed(handle(), value);
    }
  }

  private static native long Create(long doc, long position);
  private static native String GetTitle(long annot);
  private static native void SetTitle(long annot, String text);
  private static native boolean IsToBePlayed(long annot);
  private static native void SetToBePlayed(long annot, boolean value);
}
