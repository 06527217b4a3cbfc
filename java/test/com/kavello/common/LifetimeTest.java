package com.kavello.common;

import static org.junit.Assert.assertTrue;

import java.util.concurrent.atomic.AtomicInteger;
import org.junit.Test;

public class LifetimeTest {
  @Test
  public void whatNobodyClosesDoesNotFillTheMemory() {
    AtomicInteger freed = new AtomicInteger();
    long half = Runtime.getRuntime().maxMemory() / 2;
    for (int i = 0; i < 4; i++) new Lifetime(1, handle -> freed.incrementAndGet()).hold(half);
    assertTrue(freed.get() > 0);
  }

  @Test
  public void documentsThatNobodyClosesDoNotKeepTheirFiles() {
    AtomicInteger open = new AtomicInteger();
    int most = 0;
    for (int i = 0; i < 1000; i++) {
      most = Math.max(most, open.incrementAndGet());
      new Lifetime(1, handle -> open.decrementAndGet()).holdDocument(0);
    }
    assertTrue(most + " documents were open", most < 500);
  }
}
