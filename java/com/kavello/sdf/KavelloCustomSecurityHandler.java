package com.kavello.sdf;

import com.kavello.common.Library;

/**
 * Makes security handlers of the library's own kind, which only programs open that have registered the same identifier.
 */
public final class KavelloCustomSecurityHandler {
  static {
    Library.load();
  }

  private KavelloCustomSecurityHandler() {}

  /** Makes one for this identifier. */
  public static SecurityHandler create(int customId) {
    return new SecurityHandler(Create(customId));
  }

  private static native long Create(int customId);
}
