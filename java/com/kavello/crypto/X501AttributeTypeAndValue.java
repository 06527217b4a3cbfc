package com.kavello.crypto;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** An attribute of a name. */
public final class X501AttributeTypeAndValue extends NativeObject implements AutoCloseable {
  private X501AttributeTypeAndValue(long handle, Lifetime... needs) {
    super(new Lifetime(handle, X501AttributeTypeAndValue::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static X501AttributeTypeAndValue of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new X501AttributeTypeAndValue(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Its kind. */
  public ObjectIdentifier getAttributeTypeOID() {
    try (Lifetime use = use()) {
      return ObjectIdentifier.of(GetAttributeTypeOID(handle()));
    }
  }

  /** Its value. */
  public String getStringValue() {
    try (Lifetime use = use()) {
      return GetStringValue(handle());
    }
  }

  private static native long GetAttributeTypeOID(long attribute);
  private static native String GetStringValue(long attribute);
  private static native void Destroy(long attribute);
}
