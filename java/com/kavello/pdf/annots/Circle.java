package com.kavello.pdf.annots;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** An ellipse. */
public final class Circle extends Markup {
  private Circle(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Circle of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Circle(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Circle(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static Circle create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return Circle.of(docUse, Create(doc.handle(), positionRecord.handle()));
    }
  }

  private static native long Create(long doc, long position);
}
