package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** What came of a request for a time stamp. */
public final class TimestampingResult extends NativeObject implements AutoCloseable {
  private TimestampingResult(long handle, Lifetime... needs) {
    super(new Lifetime(handle, TimestampingResult::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static TimestampingResult of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new TimestampingResult(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Whether there is a stamp. */
  public boolean getStatus() {
    try (Lifetime use = use()) {
      return GetStatus(handle());
    }
  }

  /** What went wrong. */
  public String getString() {
    try (Lifetime use = use()) {
      return GetString(handle());
    }
  }

  /** Whether a stamp came that could be read. */
  public boolean hasResponseVerificationResult() {
    try (Lifetime use = use()) {
      return HasResponseVerificationResult(handle());
    }
  }

  /** What came out when it was checked; throws when there is none. */
  public EmbeddedTimestampVerificationResult getResponseVerificationResult() {
    try (Lifetime use = use()) {
      return EmbeddedTimestampVerificationResult.of(GetResponseVerificationResult(handle()));
    }
  }

  /** The stamp, or the signature with it; throws when the status is false. */
  public byte[] getData() {
    try (Lifetime use = use()) {
      return GetData(handle());
    }
  }

  private static native boolean GetStatus(long result);
  private static native String GetString(long result);
  private static native boolean HasResponseVerificationResult(long result);
  private static native long GetResponseVerificationResult(long result);
  private static native byte[] GetData(long result);
  private static native void Destroy(long result);
}
