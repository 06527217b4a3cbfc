package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Field;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** A button that does something. */
public final class PushButtonWidget extends Widget {
  private PushButtonWidget(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static PushButtonWidget of(Lifetime owner, long handle) {
    return handle == 0 ? null : new PushButtonWidget(owner, handle);
  }

  /** Takes an object of a document for one. */
  public PushButtonWidget(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes a field of this name, and shows it in this rectangle. An empty name stands for one that is free. */
  public static PushButtonWidget create(Doc doc, Rect position, String fieldName) {
    requireNonNull(fieldName);
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return PushButtonWidget.of(docUse, Create(doc.handle(), positionRecord.handle(), fieldName));
    }
  }

  /** Shows a field in this rectangle. */
  public static PushButtonWidget create(Doc doc, Rect position, Field field) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record(); Lifetime fieldUse = field.use()) {
      return PushButtonWidget.of(docUse, Create(doc.handle(), positionRecord.handle(), field.handle()));
    }
  }

  private static native long Create(long doc, long position, String fieldName);
  private static native long Create(long doc, long position, long field);
}
