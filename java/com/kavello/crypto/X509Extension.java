package com.kavello.crypto;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** What else a certificate says. Who does not understand a critical extension must refuse the certificate. */
public final class X509Extension extends NativeObject implements AutoCloseable {
  private X509Extension(long handle, Lifetime... needs) {
    super(new Lifetime(handle, X509Extension::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static X509Extension of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new X509Extension(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Whether it is critical. */
  public boolean isCritical() {
    try (Lifetime use = use()) {
      return IsCritical(handle());
    }
  }

  /** Its kind. */
  public ObjectIdentifier getObjectIdentifier() {
    try (Lifetime use = use()) {
      return ObjectIdentifier.of(GetObjectIdentifier(handle()));
    }
  }

  /** Its value in DER. */
  public byte[] getData() {
    try (Lifetime use = use()) {
      return GetData(handle());
    }
  }

  /** All of it, for people to read. */
  @Override
  public String toString() {
    try (Lifetime use = use()) {
      return ToString(handle());
    }
  }

  private static native boolean IsCritical(long extension);
  private static native long GetObjectIdentifier(long extension);
  private static native byte[] GetData(long extension);
  private static native String ToString(long extension);
  private static native void Destroy(long extension);
}
