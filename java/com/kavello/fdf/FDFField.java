package com.kavello.fdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.common.Uses;
import com.kavello.sdf.Obj;

/** A field among the data of a form. */
public final class FDFField extends NativeObject implements AutoCloseable {
  private FDFField(long handle, Lifetime document) {
    super(new Lifetime(handle, FDFField::Destroy, document), handle);
  }

  /** For the classes of the library: null for no field. */
  public static FDFField of(long handle, Lifetime document) {
    if (handle == 0) return null;
    FDFField field = new FDFField(handle, document);
    if (GetSDFObj(handle) != 0) return field;
    field.close();
    return null;
  }

  /** For the classes of the library: a field by its dictionary, and the array in which its full name begins. */
  static FDFField ofDict(Lifetime document, long field, long fields) {
    return new FDFField(FDFFieldCreate(field, fields), document);
  }

  /** Takes a dictionary for a field; the array is the one in which its full name begins. */
  public FDFField(Obj field, Obj fields) {
    this(create(field, fields), lifetimeOf(field));
  }

  private static long create(Obj field, Obj fields) {
    try (Uses objects = new Uses(field, fields).ofOneDocument()) {
      return FDFFieldCreate(field.handle(), fields.handle());
    }
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Its value; null for none. */
  public Obj getValue() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), GetValue(handle()));
    }
  }

  /** Changes its value. */
  public void setValue(Obj value) {
    try (Lifetime use = use(); Lifetime valueUse = value.use()) {
      SetValue(handle(), value.handle());
    }
  }

  /** Its full name, such as "person.name". */
  public String getName() {
    try (Lifetime use = use()) {
      return GetName(handle());
    }
  }

  /** Its own name, such as "name". */
  public String getPartialName() {
    try (Lifetime use = use()) {
      return GetPartialName(handle());
    }
  }

  /** Its dictionary. */
  public Obj getSDFObj() {
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), GetSDFObj(handle()));
    }
  }

  /** An entry of that dictionary; null for none. */
  public Obj findAttribute(String key) {
    requireNonNull(key);
    try (Lifetime use = use()) {
      return Obj.of(lifetimeOfDocument(), FindAttribute(handle(), key));
    }
  }

  private static native long FDFFieldCreate(long field, long fields);
  private static native long GetValue(long field);
  private static native void SetValue(long field, long value);
  private static native String GetName(long field);
  private static native String GetPartialName(long field);
  private static native long GetSDFObj(long field);
  private static native long FindAttribute(long field, String key);
  private static native void Destroy(long field);
}
