package com.kavello.common;

import java.util.concurrent.atomic.AtomicLong;

/**
 * Counts what native objects take outside Java's memory. Java doesn't see it, and so finds too late those that nobody
 * has closed: once they could take more than all of its own, this lets it look for them, as it does for direct buffers.
 */
final class HeldMemory {
  private static final long LEAST_LIMIT = Runtime.getRuntime().maxMemory();
  private static final int MOST_FILES = 128; // many systems allow a process 1,024, and a document can take several

  /** What an open file counts as. */
  static final long OPEN_FILE = LEAST_LIMIT / MOST_FILES;

  private static final long LONGEST_WAIT = 500_000_000; // nanoseconds
  private static final AtomicLong HELD = new AtomicLong();
  private static volatile long limit = LEAST_LIMIT;

  private HeldMemory() {}

  static void add(long bytes) {
    if (HELD.addAndGet(bytes) > limit && bytes > 0) collect();
  }

  static void remove(long bytes) {
    HELD.addAndGet(-bytes);
  }

  private static synchronized void collect() {
    if (HELD.get() <= limit) return; // another thread has done it
    System.gc();
    long start = System.nanoTime();
    try {
      while (HELD.get() > LEAST_LIMIT / 2 && System.nanoTime() - start < LONGEST_WAIT) Thread.sleep(5);
    } catch (InterruptedException e) {
      Thread.currentThread().interrupt();
    }
    limit = Math.max(LEAST_LIMIT, 2 * HELD.get());
  }
}
