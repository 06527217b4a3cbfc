package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** An authority that stamps documents with the time. */
public final class TimestampingConfiguration extends NativeObject implements AutoCloseable {
  /** The authority at this address. */
  public TimestampingConfiguration(String url) {
    this(Create(requireNonNull(url)));
  }

  private TimestampingConfiguration(long handle) {
    super(new Lifetime(handle, TimestampingConfiguration::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Changes the address. */
  public synchronized void setTimestampAuthorityServerURL(String url) {
    requireNonNull(url);
    try (Lifetime use = use()) {
      SetTimestampAuthorityServerURL(handle(), url);
    }
  }

  /** Sent when there are both, in clear text unless the address begins with https. */
  public synchronized void setTimestampAuthorityServerUsername(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      SetTimestampAuthorityServerUsername(handle(), name);
    }
  }

  /** The password for that name. */
  public synchronized void setTimestampAuthorityServerPassword(String password) {
    requireNonNull(password);
    try (Lifetime use = use()) {
      SetTimestampAuthorityServerPassword(handle(), password);
    }
  }

  /** Whether a number goes along with the request that shows that the answer is to it; so at first. */
  public synchronized void setUseNonce(boolean useNonce) {
    try (Lifetime use = use()) {
      SetUseNonce(handle(), useNonce);
    }
  }

  /** Has the authority stamp a sample. The options say whether to trust it. */
  public synchronized TimestampingResult testConfiguration(VerificationOptions options) {
    try (Lifetime use = use(); Lifetime optionsUse = options.use()) {
      return TimestampingResult.of(TestConfiguration(handle(), options.handle()));
    }
  }

  private static native long Create(String url);
  private static native void SetTimestampAuthorityServerURL(long configuration, String url);
  private static native void SetTimestampAuthorityServerUsername(long configuration, String name);
  private static native void SetTimestampAuthorityServerPassword(long configuration, String password);
  private static native void SetUseNonce(long configuration, boolean useNonce);
  private static native long TestConfiguration(long configuration, long options);
  private static native void Destroy(long configuration);
}
