package com.kavello.pdf.annots;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Annot;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** A sign behind the content of printed pages. */
public final class Watermark extends Annot {
  private Watermark(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Watermark of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Watermark(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Watermark(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static Watermark create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return Watermark.of(docUse, Create(doc.handle(), positionRecord.handle()));
    }
  }

  private static native long Create(long doc, long position);
}
