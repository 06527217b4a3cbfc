package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/**
 * Writes elements as the content of a page, of a form, or of a new stream: {@link #begin}, {@link #writeElement} for
 * each, {@link #end}.
 *
 * <p>What was begun and not ended is lost.
 */
public final class ElementWriter extends NativeObject implements AutoCloseable {
  /** Where new content of a page goes: below what is there, above it, or in its place. */
  public static final int UNDERLAY = 0;
  public static final int OVERLAY = 1;
  public static final int REPLACEMENT = 2;

  /** Makes a writer. */
  public ElementWriter() {
    this(ElementWriterCreate());
  }

  private ElementWriter(long handle) {
    super(new Lifetime(handle, ElementWriter::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Writes on a page: {@link #UNDERLAY}, {@link #OVERLAY} or {@link #REPLACEMENT} of what is there. */
  public void begin(Page page, int placement) {
    begin(page, placement, true, true, null);
  }

  /**
   * The same. The origin can be the lower left corner of the page as it is seen, cropped and rotated, or else that of
   * its own coordinates. The resources, which may be null, become those of the page.
   */
  public synchronized void begin(Page page, int placement, boolean pageCoordinates, boolean compress, Obj resources) {
    try (Lifetime use = lifetime().useAnew(); Lifetime pageUse = page.use();
         Lifetime more = resources == null ? null : resources.use()) {
      use.replaceNeeds(
          () -> Begin(handle(), page.handle(), placement, pageCoordinates, compress, handleOf(resources)),
          pageUse, more == null ? pageUse : more);
    }
  }

  /** Writes a new stream of a document. */
  public synchronized void begin(Doc doc, boolean compress) {
    try (Lifetime use = lifetime().useAnew(); Lifetime docUse = doc.use()) {
      use.replaceNeeds(() -> Begin(handle(), doc.handle(), compress), docUse);
    }
  }

  /** Writes new data for a stream, such as a form. The resources, which may be null, become its own. */
  public synchronized void begin(Obj stream, boolean compress, Obj resources) {
    try (Lifetime use = lifetime().useAnew(); Lifetime streamUse = stream.use();
         Lifetime more = resources == null ? null : resources.use()) {
      use.replaceNeeds(() -> BeginObj(handle(), stream.handle(), compress, handleOf(resources)), streamUse,
          more == null ? streamUse : more);
    }
  }

  /** Ends the content, and returns the stream that has it. */
  public synchronized Obj end() {
    try (Lifetime use = use()) {
      long stream = End(handle());
      return stream == 0 ? null : Obj.of(lifetime().needOf(Obj.docOf(stream)), stream);
    }
  }

  /** Writes an element. */
  public synchronized void writeElement(Element element) {
    try (Lifetime use = use(); Lifetime elementUse = element.use()) {
      WriteElement(handle(), element.handle());
    }
  }

  /** The same; the graphics state is afterwards as it was. */
  public synchronized void writePlacedElement(Element element) {
    try (Lifetime use = use(); Lifetime elementUse = element.use()) {
      WritePlacedElement(handle(), element.handle());
    }
  }

  /** For an element that is left out: what it has changed of the state still holds for the next ones. */
  public synchronized void writeGStateChanges(Element element) {
    try (Lifetime use = use(); Lifetime elementUse = element.use()) {
      WriteGStateChanges(handle(), element.handle());
    }
  }

  /** Tells the state that the content is drawn with at first: that of the reader's current element. */
  public synchronized void setDefaultGState(ElementReader reader) {
    try (Lifetime use = use(); Lifetime readerUse = reader.use()) {
      SetDefaultGState(handle(), reader.handle());
    }
  }

  /** Writes operators as they are. {@link #flush} first, as text waits until something follows it. */
  public synchronized void writeBuffer(byte[] data) {
    requireNonNull(data);
    try (Lifetime use = use()) {
      WriteBuffer(handle(), data);
    }
  }

  /** The same with a text, such as "0 0 m\n". */
  public synchronized void writeString(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      WriteString(handle(), text);
    }
  }

  /** Writes what still waits. */
  public synchronized void flush() {
    try (Lifetime use = use()) {
      Flush(handle());
    }
  }

  private static native long ElementWriterCreate();
  private static native void Destroy(long writer);
  private static native void Begin(
      long writer, long page, int placement, boolean pageCoordinates, boolean compress, long resources);
  private static native void Begin(long writer, long doc, boolean compress);
  private static native void BeginObj(long writer, long stream, boolean compress, long resources);
  private static native long End(long writer);
  private static native void WriteElement(long writer, long element);
  private static native void WritePlacedElement(long writer, long element);
  private static native void WriteGStateChanges(long writer, long element);
  private static native void SetDefaultGState(long writer, long reader);
  private static native void WriteBuffer(long writer, byte[] data);
  private static native void WriteString(long writer, String text);
  private static native void Flush(long writer);
}
