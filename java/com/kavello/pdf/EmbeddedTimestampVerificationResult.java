package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** What came out when a time stamp was checked. */
public final class EmbeddedTimestampVerificationResult extends NativeObject implements AutoCloseable {
  private EmbeddedTimestampVerificationResult(long handle, Lifetime... needs) {
    super(new Lifetime(handle, EmbeddedTimestampVerificationResult::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static EmbeddedTimestampVerificationResult of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new EmbeddedTimestampVerificationResult(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Whether nothing is wrong. */
  public boolean getVerificationStatus() {
    try (Lifetime use = use()) {
      return GetVerificationStatus(handle());
    }
  }

  /** Whether the stamp itself is unchanged: {@link VerificationResult#DIGEST_CORRECT} and so on. */
  public int getCMSDigestStatus() {
    try (Lifetime use = use()) {
      return GetCMSDigestStatus(handle());
    }
  }

  /** Whether it stamps these data. */
  public int getMessageImprintDigestStatus() {
    try (Lifetime use = use()) {
      return GetMessageImprintDigestStatus(handle());
    }
  }

  /** Whether the authority is trusted: {@link VerificationResult#TRUST_ESTABLISHED} and so on. */
  public int getTrustStatus() {
    try (Lifetime use = use()) {
      return GetTrustStatus(handle());
    }
  }

  /** The same for people to read. */
  public String getCMSDigestStatusAsString() {
    try (Lifetime use = use()) {
      return GetCMSDigestStatusAsString(handle());
    }
  }

  /** The same for people to read. */
  public String getMessageImprintDigestStatusAsString() {
    try (Lifetime use = use()) {
      return GetMessageImprintDigestStatusAsString(handle());
    }
  }

  /** The same for people to read. */
  public String getTrustStatusAsString() {
    try (Lifetime use = use()) {
      return GetTrustStatusAsString(handle());
    }
  }

  /** Whether trust was checked. */
  public boolean hasTrustVerificationResult() {
    try (Lifetime use = use()) {
      return HasTrustVerificationResult(handle());
    }
  }

  /** What came out of that; throws when it was not checked. */
  public TrustVerificationResult getTrustVerificationResult() {
    try (Lifetime use = use()) {
      return TrustVerificationResult.of(GetTrustVerificationResult(handle()));
    }
  }

  /** How the digest of the stamp was made: {@link com.kavello.crypto.DigestAlgorithm#SHA256} and so on. */
  public int getCMSSignatureDigestAlgorithm() {
    try (Lifetime use = use()) {
      return GetCMSSignatureDigestAlgorithm(handle());
    }
  }

  /** And that of the data. */
  public int getMessageImprintDigestAlgorithm() {
    try (Lifetime use = use()) {
      return GetMessageImprintDigestAlgorithm(handle());
    }
  }

  /** What the signature has that the library can't check. */
  public String[] getUnsupportedFeatures() {
    try (Lifetime use = use()) {
      return GetUnsupportedFeatures(handle());
    }
  }

  private static native boolean GetVerificationStatus(long result);
  private static native int GetCMSDigestStatus(long result);
  private static native int GetMessageImprintDigestStatus(long result);
  private static native int GetTrustStatus(long result);
  private static native String GetCMSDigestStatusAsString(long result);
  private static native String GetMessageImprintDigestStatusAsString(long result);
  private static native String GetTrustStatusAsString(long result);
  private static native boolean HasTrustVerificationResult(long result);
  private static native long GetTrustVerificationResult(long result);
  private static native int GetCMSSignatureDigestAlgorithm(long result);
  private static native int GetMessageImprintDigestAlgorithm(long result);
  private static native String[] GetUnsupportedFeatures(long result);
  private static native void Destroy(long result);
}
