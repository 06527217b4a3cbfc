package com.kavello.crypto;

import com.kavello.common.Lifetime;

/** The parameters of RSA signatures with a salt. */
public final class RSASSAPSSParams extends AlgorithmParams {
  /** SHA-1 for digests and masks, a salt of 20 bytes, and 1 in the trailer. */
  public RSASSAPSSParams() {
    this(Create());
  }

  /** The same digest for masks. */
  public RSASSAPSSParams(AlgorithmIdentifier digestAlgorithm, int saltLength) {
    this(create(digestAlgorithm, saltLength));
  }

  private RSASSAPSSParams(long handle) {
    super(handle);
  }

  private static long create(AlgorithmIdentifier digestAlgorithm, int saltLength) {
    try (Lifetime use = digestAlgorithm.use()) {
      return CreateFromAlgoIdAndSaltLen(digestAlgorithm.handle(), saltLength);
    }
  }

  /** By what digests are made. */
  public AlgorithmIdentifier getDigestAlgorithm() {
    try (Lifetime use = use()) {
      return AlgorithmIdentifier.of(GetDigestAlgorithm(handle()));
    }
  }

  /** Changes that, but not how masks are made. */
  public void setDigestAlgorithm(AlgorithmIdentifier algorithm) {
    try (Lifetime use = use(); Lifetime algorithmUse = algorithm.use()) {
      SetDigestAlgorithm(handle(), algorithm.handle());
    }
  }

  /** By what masks are made. */
  public AlgorithmIdentifier getMaskGenAlgorithm() {
    try (Lifetime use = use()) {
      return AlgorithmIdentifier.of(GetMaskGenAlgorithm(handle()));
    }
  }

  /** Changes that. */
  public void setMaskGenAlgorithm(AlgorithmIdentifier algorithm) {
    try (Lifetime use = use(); Lifetime algorithmUse = algorithm.use()) {
      SetMaskGenAlgorithm(handle(), algorithm.handle());
    }
  }

  /** How many bytes the salt has. */
  public int getSaltLength() {
    try (Lifetime use = use()) {
      return GetSaltLength(handle());
    }
  }

  /** Changes that. */
  public void setSaltLength(int length) {
    try (Lifetime use = use()) {
      SetSaltLength(handle(), length);
    }
  }

  /** The number at the end of the signed data. */
  public int getTrailerField() {
    try (Lifetime use = use()) {
      return GetTrailerField(handle());
    }
  }

  /** Changes it. */
  public void setTrailerField(int value) {
    try (Lifetime use = use()) {
      SetTrailerField(handle(), value);
    }
  }

  private static native long Create();
  private static native long CreateFromAlgoIdAndSaltLen(long digestAlgorithm, int saltLength);
  private static native long GetDigestAlgorithm(long parameters);
  private static native void SetDigestAlgorithm(long parameters, long algorithm);
  private static native long GetMaskGenAlgorithm(long parameters);
  private static native void SetMaskGenAlgorithm(long parameters, long algorithm);
  private static native int GetSaltLength(long parameters);
  private static native void SetSaltLength(long parameters, int length);
  private static native int GetTrailerField(long parameters);
  private static native void SetTrailerField(long parameters, int value);
}
