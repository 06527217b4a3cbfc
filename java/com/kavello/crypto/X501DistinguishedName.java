package com.kavello.crypto;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import java.util.Arrays;

/** Who somebody is: attributes such as a name and a country. */
public final class X501DistinguishedName extends NativeObject implements AutoCloseable {
  private X501DistinguishedName(long handle, Lifetime... needs) {
    super(new Lifetime(handle, X501DistinguishedName::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static X501DistinguishedName of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new X501DistinguishedName(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Whether there is an attribute of this kind. */
  public boolean hasAttribute(ObjectIdentifier type) {
    try (Lifetime use = use(); Lifetime typeUse = type.use()) {
      return HasAttribute(handle(), type.handle());
    }
  }

  /** The values of all attributes of this kind. */
  public String[] getStringValuesForAttribute(ObjectIdentifier type) {
    try (Lifetime use = use(); Lifetime typeUse = type.use()) {
      return GetStringValuesForAttribute(handle(), type.handle());
    }
  }

  /** All attributes. */
  public X501AttributeTypeAndValue[] getAllAttributesAndValues() {
    try (Lifetime use = use()) {
      return Arrays.stream(GetAllAttributesAndValues(handle()))
          .mapToObj(element -> X501AttributeTypeAndValue.of(element))
          .toArray(X501AttributeTypeAndValue[]::new);
    }
  }

  private static native boolean HasAttribute(long name, long type);
  private static native String[] GetStringValuesForAttribute(long name, long type);
  private static native long[] GetAllAttributesAndValues(long name);
  private static native void Destroy(long name);
}
