package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.LumosaIterator;
import com.kavello.common.Record;
import com.kavello.pdf.ocg.Context;
import com.kavello.sdf.Obj;
import java.util.ArrayList;
import java.util.List;

/**
 * Reads what a page shows, element by element: {@link #begin}, then {@link #next} until that is null, then {@link
 * #end}.
 */
public final class ElementReader extends ElementSource implements AutoCloseable {
  /** Makes a reader. */
  public ElementReader() {
    this(ElementReaderCreate());
  }

  private ElementReader(long handle) {
    super(new Lifetime(handle, ElementReader::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Begins with what a page shows, and ends what was read before. */
  public synchronized void begin(Page page) {
    try (Lifetime use = lifetime().useAnew(); Lifetime reading = page.use()) {
      forget();
      use.replaceNeeds(() -> Begin1(handle(), page.handle()), reading);
    }
  }

  /** The same; the context says which layers show, see {@link Element#isOCVisible}. */
  public synchronized void begin(Page page, Context context) {
    try (Lifetime use = lifetime().useAnew(); Lifetime reading = page.use(); Lifetime contextUse = context.use()) {
      forget();
      use.replaceNeeds(() -> Begin2(handle(), page.handle(), context.handle()), reading, contextUse);
    }
  }

  /** The next element; null at the end. When it throws, the next call goes on behind what can't be read. */
  public synchronized Element next() {
    try (Lifetime use = use()) {
      forget();
      return lend(Next(handle()));
    }
  }

  /** The element that {@link #next} returned last, as it was read. */
  public synchronized Element current() {
    try (Lifetime use = use()) {
      return lend(Current(handle()));
    }
  }

  /**
   * Ends what was begun last: false when the reader goes back to what that lies in, true when nothing is open any
   * more.
   */
  public synchronized boolean end() {
    try (Lifetime use = use()) {
      forget();
      return End(handle());
    }
  }

  /** Begins with what the current element shows, which is a form. */
  public synchronized void formBegin() {
    try (Lifetime use = use()) {
      FormBegin(handle());
    }
  }

  /**
   * Begins with the pattern that fills the current element, or that its lines are drawn with. It is read as it lies on
   * the page, or in coordinates of its own.
   */
  public synchronized void patternBegin(boolean fillPattern, boolean resetCtm) {
    try (Lifetime use = use()) {
      PatternBegin(handle(), fillPattern, resetCtm);
    }
  }

  /** Begins with what draws a character of a Type 3 font. The resources are for fonts without any, and may be null. */
  public synchronized void type3FontBegin(CharData character, Obj resources) {
    try (Lifetime use = use(); Record record = character.record();
         Lifetime more = resources == null ? null : resources.use()) {
      Type3FontBegin(handle(), record.handle(), handleOf(resources));
      if (resources != null) use.addNeed(more);
    }
  }

  /**
   * What has changed in the graphics state since {@link #clearChangeList}, the latest first: numbers of {@link
   * GState}.
   */
  public synchronized List<Integer> getChanges() {
    try (Lifetime use = use()) {
      List<Integer> changes = new ArrayList<>();
      LumosaIterator.of(use, GetChangesIterator(handle()), (owner, number) -> (int) number)
          .forEachRemaining(changes::add);
      return changes;
    }
  }

  /** Whether a part of the graphics state has changed since {@link #clearChangeList}: a number of {@link GState}. */
  public synchronized boolean isChanged(int attribute) {
    try (Lifetime use = use()) {
      return IsChanged(handle(), attribute);
    }
  }

  /** Forgets which parts have changed. */
  public synchronized void clearChangeList() {
    try (Lifetime use = use()) {
      ClearChangeList(handle());
    }
  }

  /** A font among the resources. */
  public synchronized Obj getFont(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return found(GetFont(handle(), name));
    }
  }

  /** An image or a form among the resources; null when there is none of this name. */
  public synchronized Obj getXObject(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return found(GetXObject(handle(), name));
    }
  }

  /** A shading among the resources. */
  public synchronized Obj getShading(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return found(GetShading(handle(), name));
    }
  }

  /** A colour space among the resources. */
  public synchronized Obj getColorSpace(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return found(GetColorSpace(handle(), name));
    }
  }

  /** A pattern among the resources. */
  public synchronized Obj getPattern(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return found(GetPattern(handle(), name));
    }
  }

  /** A set of parameters among the resources. */
  public synchronized Obj getExtGState(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      return found(GetExtGState(handle(), name));
    }
  }

  private Obj found(long object) {
    return Obj.of(ownerOf(object), object);
  }

  /** Begins with any stream of content. */
  public synchronized void begin(Obj stream) {
    try (Lifetime use = lifetime().useAnew(); Lifetime reading = stream.use()) {
      forget();
      use.replaceNeeds(() -> BeginStm1(handle(), stream.handle()), reading);
    }
  }

  /** The same with resources for what the stream's own ones don't have. */
  public synchronized void begin(Obj stream, Obj resources) {
    try (Lifetime use = lifetime().useAnew(); Lifetime reading = stream.use(); Lifetime more = resources.use()) {
      forget();
      use.replaceNeeds(() -> BeginStm2(handle(), stream.handle(), resources.handle()), reading, more);
    }
  }

  /** The same; the context says which layers show. */
  public synchronized void begin(Obj stream, Obj resources, Context context) {
    try (Lifetime use = lifetime().useAnew(); Lifetime reading = stream.use(); Lifetime more = resources.use();
         Lifetime contextUse = context.use()) {
      forget();
      use.replaceNeeds(() -> BeginStm3(handle(), stream.handle(), resources.handle(), context.handle()), reading, more,
          contextUse);
    }
  }

  private static native long ElementReaderCreate();
  private static native void Destroy(long reader);
  private static native void Begin1(long reader, long page);
  private static native void Begin2(long reader, long page, long context);
  private static native long Next(long reader);
  private static native long Current(long reader);
  private static native boolean End(long reader);
  private static native void FormBegin(long reader);
  private static native void PatternBegin(long reader, boolean fillPattern, boolean resetCtm);
  private static native void Type3FontBegin(long reader, long character, long resources);
  private static native long GetChangesIterator(long reader);
  private static native boolean IsChanged(long reader, int attribute);
  private static native void ClearChangeList(long reader);
  private static native long GetFont(long reader, String name);
  private static native long GetXObject(long reader, String name);
  private static native long GetShading(long reader, String name);
  private static native long GetColorSpace(long reader, String name);
  private static native long GetPattern(long reader, String name);
  private static native long GetExtGState(long reader, String name);
  private static native void BeginStm1(long reader, long stream);
  private static native void BeginStm2(long reader, long stream, long resources);
  private static native void BeginStm3(long reader, long stream, long resources, long context);
}
