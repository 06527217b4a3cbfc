package com.kavello.pdf.annots;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** A closed line of several parts. */
public final class Polygon extends PolyLine {
  private Polygon(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Polygon of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Polygon(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Polygon(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static Polygon create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return Polygon.of(docUse, Create(doc.handle(), positionRecord.handle()));
    }
  }

  private static native long Create(long doc, long position);
}
