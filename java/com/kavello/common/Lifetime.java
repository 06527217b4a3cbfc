package com.kavello.common;

import java.lang.invoke.MethodHandles;
import java.lang.invoke.VarHandle;
import java.lang.ref.Cleaner;
import java.util.function.LongConsumer;

/**
 * How long a native object can be used. It is freed once: when its user has ended it and the last call that uses it has
 * returned, or when nobody can reach it any more.
 *
 * <pre>try (Lifetime use = use()) { return GetRotation(handle()); }</pre>
 */
public final class Lifetime implements AutoCloseable {
  private static final Cleaner CLEANER = Cleaner.create();
  private static final VarHandle STATE;
  private static final int ENDED = Integer.MIN_VALUE;

  static {
    try {
      STATE = MethodHandles.lookup().findVarHandle(Lifetime.class, "state", int.class);
    } catch (ReflectiveOperationException e) {
      throw new ExceptionInInitializerError(e);
    }
  }

  private final Cleaner.Cleanable object;
  private volatile int state; // how many calls use the object now, and ENDED

  /** For a new native object, which {@code free} will free. */
  public Lifetime(long handle, LongConsumer free) {
    object = CLEANER.register(this, () -> free.accept(handle));
  }

  /** Begins a call that uses the object; throws {@link IllegalStateException} when it has been closed. */
  public Lifetime use() {
    if ((int) STATE.getAndAdd(this, 1) < 0) {
      close();
      throw new IllegalStateException("This object, or what it belongs to, has been closed");
    }
    return this;
  }

  /** Ends that call. */
  @Override
  public void close() {
    if ((int) STATE.getAndAdd(this, -1) == ENDED + 1) object.clean();
  }

  /** Lets no further call begin. */
  public void end() {
    if ((int) STATE.getAndBitwiseOr(this, ENDED) == 0) object.clean();
  }
}
