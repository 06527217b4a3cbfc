package com.kavello.common;

import java.util.Arrays;

/** A call that uses several objects at once. */
public final class Uses implements AutoCloseable {
  private final NativeObject[] objects;
  private final Lifetime[] uses;

  /** Begins it; throws {@link IllegalStateException} when one of them has been closed. */
  public Uses(NativeObject... objects) {
    this.objects = objects.clone();
    uses = new Lifetime[objects.length];
    try {
      for (int i = 0; i < uses.length; i++) uses[i] = this.objects[i].use();
    } catch (RuntimeException e) {
      close();
      throw e;
    }
  }

  /** The native objects. */
  public long[] handles() {
    return Arrays.stream(objects).mapToLong(NativeObject::handle).toArray();
  }

  /** Throws when they belong to several documents. */
  public Uses ofOneDocument() {
    if (Arrays.stream(uses).distinct().count() > 1) {
      close();
      throw new IllegalArgumentException("The objects belong to several documents");
    }
    return this;
  }

  @Override
  public void close() {
    for (Lifetime use : uses) {
      if (use != null) use.close();
    }
    Arrays.fill(uses, null);
  }
}
