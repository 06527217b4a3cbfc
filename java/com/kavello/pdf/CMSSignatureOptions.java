package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** What a signature has beside the usual. */
public final class CMSSignatureOptions extends NativeObject implements AutoCloseable {
  /** Nothing at first. */
  public CMSSignatureOptions() {
    this(Create());
  }

  private CMSSignatureOptions(long handle) {
    super(new Lifetime(handle, CMSSignatureOptions::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Adds a time stamp. */
  public synchronized void addTimestampToken(byte[] token) {
    requireNonNull(token);
    try (Lifetime use = use()) {
      AddTimestampToken(handle(), token);
    }
  }

  private static native long Create();
  private static native void AddTimestampToken(long options, byte[] token);
  private static native void Destroy(long options);
}
