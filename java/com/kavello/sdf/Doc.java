package com.kavello.sdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.filters.Filter;
import java.io.IOException;
import java.io.InputStream;
import java.io.OutputStream;
import java.util.function.LongUnaryOperator;

/**
 * A document: {@link SDFDoc} shows it as a store of objects, {@link com.kavello.pdf.PDFDoc} as its readers know it.
 * Both can be faces of the same one, which closes them together.
 */
public abstract class Doc extends NativeObject implements AutoCloseable {
  private static final int PIECE = 1 << 16; // of a file on its way, so that Java never holds the whole

  /** The native method that appends the first bytes of an array to a filter in memory. */
  protected interface PieceWriter {
    void write(long filter, byte[] piece, int size);
  }

  /** The native method that fills the beginning of an array with what lies at an address. */
  protected interface PieceReader {
    void read(byte[] piece, int size, long address);
  }

  protected Doc(Lifetime lifetime, long handle) {
    super(lifetime, handle);
  }

  /** Frees the document as soon as no other thread uses it; nothing of it can be used afterwards. */
  @Override
  public final void close() {
    lifetime().end();
  }

  /** Copies all that a stream delivers into a new filter in memory, which is the caller's. */
  protected static Filter read(InputStream stream, LongUnaryOperator createFilter, PieceWriter writer)
      throws IOException {
    Filter memory = Filter.of(createFilter.applyAsLong(PIECE));
    try {
      byte[] piece = new byte[PIECE];
      long total = 0;
      int size;
      do {
        size = stream.readNBytes(piece, 0, PIECE);
        writer.write(memory.handle(), piece, size);
        total += size;
      } while (size == PIECE);
      lifetimeOf(memory).hold(total);
      return memory;
    } catch (IOException | RuntimeException e) {
      memory.close();
      throw e;
    }
  }

  /** For a new document that has taken a filter over, with the memory that this holds. */
  protected final void holdAs(Filter file) {
    lifetime().holdDocument(lifetimeOf(file).held());
  }

  /** Copies a file in memory into a stream. It has a first address, one behind its last, and a filter that keeps it. */
  protected static void copy(long[] file, PieceReader reader, OutputStream out) throws IOException {
    byte[] piece = new byte[PIECE];
    try (Filter keeper = Filter.of(file[2])) {
      for (long at = file[0]; at < file[1]; at += PIECE) {
        int size = (int) Math.min(PIECE, file[1] - at);
        reader.read(piece, size, at);
        out.write(piece, 0, size);
      }
    }
  }
}
