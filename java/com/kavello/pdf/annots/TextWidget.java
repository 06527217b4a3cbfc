package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.Field;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** A text that users fill in. */
public final class TextWidget extends Widget {
  private TextWidget(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static TextWidget of(Lifetime owner, long handle) {
    return handle == 0 ? null : new TextWidget(owner, handle);
  }

  /** Takes an object of a document for one. */
  public TextWidget(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes a field of this name, and shows it in this rectangle. An empty name stands for one that is free. */
  public static TextWidget create(Doc doc, Rect position, String fieldName) {
    requireNonNull(fieldName);
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return TextWidget.of(docUse, Create(doc.handle(), positionRecord.handle(), fieldName));
    }
  }

  /** Shows a field in this rectangle. */
  public static TextWidget create(Doc doc, Rect position, Field field) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record(); Lifetime fieldUse = field.use()) {
      return TextWidget.of(docUse, Create(doc.handle(), positionRecord.handle(), field.handle()));
    }
  }

  /** Changes the text. */
  public void setText(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      SetText(handle(), text);
    }
  }

  /** The text. */
  public String getText() {
    try (Lifetime use = use()) {
      return GetText(handle());
    }
  }

  private static native long Create(long doc, long position, String fieldName);
  private static native long Create(long doc, long position, long field);
  private static native void SetText(long widget, String text);
  private static native String GetText(long widget);
}
