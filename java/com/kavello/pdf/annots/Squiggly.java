package com.kavello.pdf.annots;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** Text with a wavy line below. */
public final class Squiggly extends TextMarkup {
  private Squiggly(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Squiggly of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Squiggly(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Squiggly(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static Squiggly create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return Squiggly.of(docUse, Create(doc.handle(), positionRecord.handle()));
    }
  }

  private static native long Create(long doc, long position);
}
