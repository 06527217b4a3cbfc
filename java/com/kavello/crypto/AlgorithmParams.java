package com.kavello.crypto;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** The parameters of an algorithm. */
public class AlgorithmParams extends NativeObject implements AutoCloseable {
  protected AlgorithmParams(long handle) {
    super(new Lifetime(handle, AlgorithmParams::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  private static native void Destroy(long parameters);
}
