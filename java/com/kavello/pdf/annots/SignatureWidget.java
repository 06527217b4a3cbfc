package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.pdf.DigitalSignatureField;
import com.kavello.pdf.Field;
import com.kavello.pdf.Image;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** Shows a signature. */
public final class SignatureWidget extends Widget {
  private SignatureWidget(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static SignatureWidget of(Lifetime owner, long handle) {
    return handle == 0 ? null : new SignatureWidget(owner, handle);
  }

  /** Takes an object of a document for one. */
  public SignatureWidget(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes a signature field of this name, and shows it in this rectangle. */
  public static SignatureWidget create(Doc doc, Rect position, String fieldName) {
    requireNonNull(fieldName);
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return SignatureWidget.of(
          docUse, CreateSigWidgetAndFieldWithName(doc.handle(), positionRecord.handle(), fieldName));
    }
  }

  /** Shows a signature field in this rectangle. */
  public static SignatureWidget create(Doc doc, Rect position, Field field) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record(); Lifetime fieldUse = field.use()) {
      return SignatureWidget.of(docUse, CreateFromField(doc.handle(), positionRecord.handle(), field.handle()));
    }
  }

  /** The same. */
  public static SignatureWidget create(Doc doc, Rect position, DigitalSignatureField field) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record(); Lifetime fieldUse = field.use()) {
      return SignatureWidget.of(
          docUse, CreateFromDigitalSignatureField(doc.handle(), positionRecord.handle(), field.handle()));
    }
  }

  /** The field that it shows. */
  public DigitalSignatureField getDigitalSignatureField() {
    try (Lifetime use = use()) {
      return DigitalSignatureField.of(GetDigitalSignatureField(handle()), lifetime());
    }
  }

  /** Lets it show an image. */
  public void createSignatureAppearance(Image image) {
    try (Lifetime use = use(); Lifetime imageUse = image.use()) {
      CreateSignatureAppearance(handle(), image.handle());
    }
  }

  /** The same with a name that is free. */
  public static SignatureWidget create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record record = position.record()) {
      return of(docUse, CreateSigWidgetAndFieldWithName(doc.handle(), record.handle()));
    }
  }

  private static native long CreateSigWidgetAndFieldWithName(long doc, long position, String fieldName);
  private static native long CreateFromField(long doc, long position, long field);
  private static native long CreateFromDigitalSignatureField(long doc, long position, long field);
  private static native long GetDigitalSignatureField(long widget);
  private static native void CreateSignatureAppearance(long widget, long image);
  private static native long CreateSigWidgetAndFieldWithName(long doc, long position);
}
