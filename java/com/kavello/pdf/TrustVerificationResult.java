package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.crypto.X509Certificate;
import java.util.Arrays;

/** What is known about who signed. */
public final class TrustVerificationResult extends NativeObject implements AutoCloseable {
  private TrustVerificationResult(long handle, Lifetime... needs) {
    super(new Lifetime(handle, TrustVerificationResult::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static TrustVerificationResult of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new TrustVerificationResult(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Whether the signer is trusted. */
  public boolean wasSuccessful() {
    try (Lifetime use = use()) {
      return WasSuccessful(handle());
    }
  }

  /** All that was checked, for people to read. */
  public String getResultString() {
    try (Lifetime use = use()) {
      return GetResultString(handle());
    }
  }

  /** At what time certificates had to be valid: seconds since the beginning of 1970 in universal time. */
  public long getTimeOfTrustVerification() {
    try (Lifetime use = use()) {
      return GetTimeOfTrustVerification(handle());
    }
  }

  /** Why at this time: {@link VerificationResult} has the names. */
  public int getTimeOfTrustVerificationEnum() {
    try (Lifetime use = use()) {
      return GetTimeOfTrustVerificationEnum(handle());
    }
  }

  /** The certificates from the signer to the one that is trusted. */
  public X509Certificate[] getCertPath() {
    try (Lifetime use = use()) {
      return Arrays.stream(GetCertPath(handle()))
          .mapToObj(element -> X509Certificate.of(element))
          .toArray(X509Certificate[]::new);
    }
  }

  /** Whether there is a time stamp in the signature. */
  public boolean hasEmbeddedTimestampVerificationResult() {
    try (Lifetime use = use()) {
      return HasEmbeddedTimestampVerificationResult(handle());
    }
  }

  /** What came out when that was checked; throws when there is none. */
  public EmbeddedTimestampVerificationResult getEmbeddedTimestampVerificationResult() {
    try (Lifetime use = use()) {
      return EmbeddedTimestampVerificationResult.of(GetEmbeddedTimestampVerificationResult(handle()));
    }
  }

  private static native boolean WasSuccessful(long result);
  private static native String GetResultString(long result);
  private static native long GetTimeOfTrustVerification(long result);
  private static native int GetTimeOfTrustVerificationEnum(long result);
  private static native long[] GetCertPath(long result);
  private static native boolean HasEmbeddedTimestampVerificationResult(long result);
  private static native long GetEmbeddedTimestampVerificationResult(long result);
  private static native void Destroy(long result);
}
