package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** A sign that text is missing. */
public final class Caret extends Markup {
  private Caret(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Caret of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Caret(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Caret(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static Caret create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return Caret.of(docUse, Create(doc.handle(), positionRecord.handle()));
    }
  }

  /** The sign: "None", or "P" for a new paragraph. */
  public String getSymbol() {
    try (Lifetime use = use()) {
      return GetSymbol(handle());
    }
  }

  /** Changes the sign. */
  public void setSymbol(String symbol) {
    requireNonNull(symbol);
    try (Lifetime use = use()) {
      SetSymbol(handle(), symbol);
    }
  }

  private static native long Create(long doc, long position);
  private static native String GetSymbol(long annot);
  private static native void SetSymbol(long annot, String symbol);
}
