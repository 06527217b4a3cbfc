package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** Numbers of pages, in the order in which they were added. */
public final class PageSet extends NativeObject implements AutoCloseable {
  /** Which numbers of a range are added. Java programs have these numbers in them; the headers have others. */
  public static final int ALL = 0;
  public static final int ODD = 1;
  public static final int EVEN = 2;

  private PageSet(long handle) {
    super(new Lifetime(handle, PageSet::Destroy), handle);
  }

  /** An empty set. */
  public PageSet() {
    this(PageSetCreate());
  }

  /** One page. */
  public PageSet(int page) {
    this(PageSetCreate(page));
  }

  /** All pages from one to another. */
  public PageSet(int first, int last) {
    this(PageSetCreate(first, last));
  }

  /** Some of them: {@link #ALL}, {@link #ODD} or {@link #EVEN}. */
  public PageSet(int first, int last, int filter) {
    this(PageSetCreate(first, last, filter));
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Adds a page. */
  public synchronized void addPage(int page) {
    try (Lifetime use = use()) {
      AddPage(handle(), page);
    }
  }

  /** Adds all pages from one to another. */
  public synchronized void addRange(int first, int last) {
    try (Lifetime use = use()) {
      AddRange(handle(), first, last);
    }
  }

  /** Adds some of them: {@link #ALL}, {@link #ODD} or {@link #EVEN}. */
  public synchronized void addRange(int first, int last, int filter) {
    try (Lifetime use = use()) {
      AddRange(handle(), first, last, filter);
    }
  }

  private static native long PageSetCreate();
  private static native long PageSetCreate(int onePage);
  private static native long PageSetCreate(int rangeStart, int rangeEnd);
  private static native long PageSetCreate(int rangeStart, int rangeEnd, int filter);
  private static native void Destroy(long pageSet);
  private static native void AddPage(long pageSet, int onePage);
  private static native void AddRange(long pageSet, int rangeStart, int rangeEnd);
  private static native void AddRange(long pageSet, int rangeStart, int rangeEnd, int filter);
}
