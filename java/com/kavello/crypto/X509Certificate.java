package com.kavello.crypto;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import java.util.Arrays;

/** A certificate: who has which public key, from when to when, and who vouches for it. */
public final class X509Certificate extends NativeObject implements AutoCloseable {
  private X509Certificate(long handle, Lifetime... needs) {
    super(new Lifetime(handle, X509Certificate::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static X509Certificate of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new X509Certificate(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Reads the bytes of one, in DER or PEM. */
  public static X509Certificate create(byte[] data) {
    requireNonNull(data);
    return X509Certificate.of(CreateFromBuffer(data));
  }

  /** Reads such a file. */
  public static X509Certificate create(String path) {
    requireNonNull(path);
    return X509Certificate.of(CreateFromFile(path));
  }

  /** Who vouches. */
  public X501DistinguishedName getIssuerField() {
    try (Lifetime use = use()) {
      return X501DistinguishedName.of(GetIssuerField(handle()));
    }
  }

  /** For whom. */
  public X501DistinguishedName getSubjectField() {
    try (Lifetime use = use()) {
      return X501DistinguishedName.of(GetSubjectField(handle()));
    }
  }

  /** From when on it is valid: seconds since the beginning of 1970 in universal time. */
  public long getNotBeforeEpochTime() {
    try (Lifetime use = use()) {
      return GetNotBeforeEpochTime(handle());
    }
  }

  /** Until when it is. */
  public long getNotAfterEpochTime() {
    try (Lifetime use = use()) {
      return GetNotAfterEpochTime(handle());
    }
  }

  /** The number as certificates have it: 2 stands for version 3. */
  public int getRawX509VersionNumber() {
    try (Lifetime use = use()) {
      return GetRawX509VersionNumber(handle());
    }
  }

  /** Its number at its issuer: bytes, the most significant one first. */
  public byte[] getSerialNumber() {
    try (Lifetime use = use()) {
      return GetSerialNumber(handle());
    }
  }

  /** What else it says. */
  public X509Extension[] getExtensions() {
    try (Lifetime use = use()) {
      return Arrays.stream(GetExtensions(handle()))
          .mapToObj(element -> X509Extension.of(element))
          .toArray(X509Extension[]::new);
    }
  }

  /** Its bytes in DER. */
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

  /** Its digest, such as "0A:FF:...", by {@link DigestAlgorithm#SHA256} or the like. */
  public String getFingerprint(int type) {
    try (Lifetime use = use()) {
      return GetFingerprint(handle(), type);
    }
  }

  private static native long CreateFromBuffer(byte[] data);
  private static native long CreateFromFile(String path);
  private static native void Destroy(long certificate);
  private static native long GetIssuerField(long certificate);
  private static native long GetSubjectField(long certificate);
  private static native long GetNotBeforeEpochTime(long certificate);
  private static native long GetNotAfterEpochTime(long certificate);
  private static native int GetRawX509VersionNumber(long certificate);
  private static native byte[] GetSerialNumber(long certificate);
  private static native long[] GetExtensions(long certificate);
  private static native byte[] GetData(long certificate);
  private static native String ToString(long certificate);
  private static native String GetFingerprint(long certificate, int type);
}
