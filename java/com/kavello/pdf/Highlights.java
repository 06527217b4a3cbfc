package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Doc;

/**
 * Parts of the text of a document, as a search finds them. They can be kept in a file, and give text and
 * places.<pre>for (highlights.begin(doc); highlights.hasNext(); highlights.next()) {   double[] corners =
 * highlights.getCurrentQuads(); }</pre>
 */
public final class Highlights extends NativeObject implements AutoCloseable {
  /** A set without any. */
  public Highlights() {
    this(HighlightsCreate());
  }

  private Highlights(long handle) {
    super(new Lifetime(handle, Highlights::Delete), handle);
  }

  /** For the classes of the library. */
  static Highlights of(long handle) {
    return new Highlights(handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Takes all of another set. */
  public void add(Highlights source) {
    try (Highlights copy = new Highlights()) { // so that two threads can't wait for each other
      synchronized (source) {
        try (Lifetime sourceUse = source.use()) {
          Add(copy.handle(), source.handle());
        }
      }
      synchronized (this) {
        try (Lifetime use = use()) {
          Add(handle(), copy.handle());
        }
      }
    }
  }

  /** Reads a set: the name of a file, or its text. */
  public synchronized void load(String fileOrText) {
    requireNonNull(fileOrText);
    try (Lifetime use = use()) {
      Load(handle(), fileOrText);
    }
  }

  /** Writes the set into a file. */
  public synchronized void save(String file) {
    requireNonNull(file);
    try (Lifetime use = use()) {
      Save(handle(), file);
    }
  }

  /** The text of such a file. */
  public synchronized String saveToString() {
    try (Lifetime use = use()) {
      return SaveToString(handle());
    }
  }

  /** Empties the set. */
  public synchronized void clear() {
    try (Lifetime use = use()) {
      Clear(handle());
    }
  }

  /** Begins a walk in the order of the pages. */
  public synchronized void begin(Doc doc) {
    try (Lifetime use = lifetime().useAnew(); Lifetime docUse = doc.use()) {
      use.replaceNeeds(() -> Begin(handle(), doc.handle()), docUse);
    }
  }

  /** Whether the walk stands at a part. */
  public synchronized boolean hasNext() {
    try (Lifetime use = use()) {
      return HasNext(handle());
    }
  }

  /** Goes on to the next part. */
  public synchronized void next() {
    try (Lifetime use = use()) {
      Next(handle());
    }
  }

  /** The number of its page, from 1; 0 for none. */
  public synchronized int getCurrentPageNumber() {
    try (Lifetime use = use()) {
      return GetCurrentPageNumber(handle());
    }
  }

  /** Where it stands, as {@link TextRange#getQuads} tells. */
  public synchronized double[] getCurrentQuads() {
    try (Lifetime use = use()) {
      return GetCurrentQuads(handle());
    }
  }

  /** Its text. */
  public synchronized TextRange getCurrentTextRange() {
    try (Lifetime use = use()) {
      return TextRange.of(GetCurrentTextRange(handle()));
    }
  }

  private static native long HighlightsCreate();
  private static native void Add(long target, long source);
  private static native void Delete(long highlights);
  private static native void Load(long highlights, String fileOrText);
  private static native void Save(long highlights, String file);
  private static native String SaveToString(long highlights);
  private static native void Clear(long highlights);
  private static native void Begin(long highlights, long doc);
  private static native boolean HasNext(long highlights);
  private static native void Next(long highlights);
  private static native int GetCurrentPageNumber(long highlights);
  private static native double[] GetCurrentQuads(long highlights);
  private static native long GetCurrentTextRange(long highlights);
}
