package com.kavello.crypto;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;

/** Digests of data, and their signatures. */
public final class DigestAlgorithm {
  public static final int SHA1 = 0;
  public static final int SHA256 = 1;
  public static final int SHA384 = 2;
  public static final int SHA512 = 3;
  public static final int RIPEMD160 = 4;
  public static final int UNKNOWN = 5;

  static {
    Library.load();
  }

  private DigestAlgorithm() {}

  /** The digest of data: {@link #SHA256} and so on. */
  public static byte[] calculateDigest(int type, byte[] data) {
    requireNonNull(data);
    return CalculateDigest(type, data);
  }

  /** Signs a digest of this kind with the private key of a PKCS #12 file. */
  public static byte[] signDigest(byte[] digest, int type, String keyFile, String password) {
    requireNonNull(digest);
    requireNonNull(keyFile);
    requireNonNull(password);
    return SignDigest(digest, type, keyFile, password);
  }

  /** The same with the bytes of such a file. */
  public static byte[] signDigest(byte[] digest, int type, byte[] keyFile, String password) {
    requireNonNull(digest);
    requireNonNull(keyFile);
    requireNonNull(password);
    return SignDigestWithKeyfileBuffer(digest, type, keyFile, password);
  }

  private static native byte[] CalculateDigest(int type, byte[] data);
  private static native byte[] SignDigest(byte[] digest, int type, String keyFile, String password);
  private static native byte[] SignDigestWithKeyfileBuffer(byte[] digest, int type, byte[] keyFile, String password);
}
