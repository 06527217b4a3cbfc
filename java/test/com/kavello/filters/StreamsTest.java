package com.kavello.filters;

import static org.junit.Assert.assertArrayEquals;
import static org.junit.Assert.assertEquals;
import static org.junit.Assert.assertSame;
import static org.junit.Assert.assertThrows;
import static org.junit.Assert.assertTrue;

import com.kavello.common.LumosaException;
import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import com.kavello.sdf.Obj;
import java.io.ByteArrayInputStream;
import java.io.ByteArrayOutputStream;
import java.io.FilterInputStream;
import java.io.IOException;
import java.io.InputStream;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Arrays;
import java.util.Random;
import org.junit.BeforeClass;
import org.junit.Test;

public class StreamsTest {
  @BeforeClass
  public static void start() {
    Lumosa.initialize();
  }

  /** A stream in memory, which throws at one of its calls. */
  private static class Memory implements CustomFilter.Stream {
    byte[] data = {};
    int at;
    int calls;
    int failing = -1;
    int closed;
    final RuntimeException failure = new IllegalArgumentException("by intention");

    private void call() {
      if (calls++ == failing) throw failure;
    }

    @Override
    public int read(byte[] buffer) {
      call();
      int size = Math.min(buffer.length, data.length - at);
      System.arraycopy(data, at, buffer, 0, size);
      at += size;
      return size;
    }

    @Override
    public void write(byte[] bytes) {
      call();
      data = Arrays.copyOf(data, Math.max(data.length, at + bytes.length));
      System.arraycopy(bytes, 0, data, at, bytes.length);
      at += bytes.length;
    }

    @Override
    public void seek(long offset, int origin) {
      call();
      at = (int) offset + (origin == Filter.BEGIN ? 0 : origin == Filter.CURRENT ? at : data.length);
    }

    @Override
    public long tell() {
      call();
      return at;
    }

    @Override
    public void close() {
      closed++;
    }
  }

  @Test
  public void encodersWriteWhatStreamsRead() {
    byte[] data = new byte[100_000];
    new Random(1).nextBytes(data);
    Arrays.fill(data, 0, 50_000, (byte) 'a');
    try (PDFDoc doc = new PDFDoc()) {
      Obj stream = doc.createIndirectStream(data, new FlateEncode(new ASCII85Encode(null, 80, 1000), 9, 1000));
      assertTrue(stream.getRawStreamLength() < data.length);
      byte[] read = new byte[data.length];
      try (Filter decoded = stream.getDecodedStream(); FilterReader reader = new FilterReader(decoded)) {
        assertEquals(data.length, reader.read(read));
        assertEquals(-1, reader.get());
      }
      assertArrayEquals(data, read);
    }
  }

  @Test
  public void memoryIsWrittenAndRead() {
    try (MemoryFilter memory = new MemoryFilter(10)) {
      try (FilterWriter writer = new FilterWriter(memory)) {
        writer.writeInt(-42);
        writer.writeLine("ä");
        writer.flush();
        assertThrows(LumosaException.class, () -> writer.seek(0, 3));
      }
      assertArrayEquals(new byte[] {'-', '4', '2', (byte) 0xC3, (byte) 0xA4, 13}, memory.getBuffer());
      memory.setAsInputFilter();
      FilterReader reader = new FilterReader(memory);
      assertEquals('-', reader.peek());
      assertEquals('-', reader.get());
      memory.close();
      assertThrows(IllegalStateException.class, reader::get);
    }
  }

  @Test
  public void writersShareAFilterThatMovesItsMemory() {
    try (MemoryFilter memory = new MemoryFilter(10); FilterWriter first = new FilterWriter(memory);
         FilterWriter second = new FilterWriter(memory)) {
      first.writeInt(1);
      second.writeBuffer(new byte[1_000_000]);
      first.writeInt(2);
      byte[] written = memory.getBuffer();
      assertEquals(1_000_002, written.length);
      assertEquals('1', written[0]);
      assertEquals('2', written[1_000_001]);
    }
  }

  @Test
  public void documentsUseStreamsOfPrograms() throws Exception {
    Memory file = new Memory();
    file.data = Files.readAllBytes(Path.of("examples/garden.pdf"));
    Memory saved = new Memory();
    Filter filter = new CustomFilter(file, CustomFilter.READ);
    try (PDFDoc doc = new PDFDoc(filter); Filter out = new CustomFilter(saved, CustomFilter.WRITE)) {
      assertThrows(IllegalStateException.class, filter::size); // now the document's
      assertEquals(3, doc.getPagesCount());
      doc.save(out, 0);
    }
    assertEquals(1, file.closed);
    assertEquals(1, saved.closed);
    try (PDFDoc doc = new PDFDoc(saved.data)) {
      assertEquals(3, doc.getPagesCount());
    }
  }

  @Test
  public void documentsUseStreamsOfJava() throws Exception {
    byte[] data = new byte[200_000]; // several pieces
    new Random(1).nextBytes(data);
    ByteArrayOutputStream file = new ByteArrayOutputStream();
    try (PDFDoc doc = new PDFDoc()) {
      doc.getRoot().put("Data", doc.createIndirectStream(data));
      doc.save(file, 0);
    }
    InputStream slow = new FilterInputStream(new ByteArrayInputStream(file.toByteArray())) {
      private boolean waits;

      @Override
      public int read(byte[] buffer, int offset, int length) throws IOException {
        waits = !waits;
        return waits ? 0 : super.read(buffer, offset, Math.min(length, 1000));
      }
    };
    try (PDFDoc doc = new PDFDoc(slow); Filter stream = doc.getRoot().findObj("Data").getDecodedStream();
         FilterReader reader = new FilterReader(stream)) {
      byte[] read = new byte[data.length];
      assertEquals(data.length, reader.read(read));
      assertArrayEquals(data, read);
    }
  }

  /** Whatever call it is that throws: the operation ends, and the caller gets that exception. */
  @Test
  public void exceptionsOfStreamsReachTheCaller() throws Exception {
    byte[] data = Files.readAllBytes(Path.of("examples/garden.pdf"));
    for (int which = 0; which < 2; which++) {
      int calls = 1;
      for (int failing = -1; failing < calls; failing++) { // first without a failure, to count the calls
        Memory[] streams = {new Memory(), new Memory()};
        streams[0].data = data;
        streams[which].failing = failing;
        Throwable thrown = null;
        try (PDFDoc doc = new PDFDoc(new CustomFilter(streams[0], CustomFilter.READ));
            Filter out = new CustomFilter(streams[1], CustomFilter.WRITE)) {
          doc.save(out, 0);
        } catch (RuntimeException e) {
          thrown = e;
        }
        if (failing < 0) calls = streams[which].calls;
        assertSame("call " + failing, failing < 0 ? null : streams[which].failure, thrown);
      }
      assertTrue(calls > 5);
    }
  }
}
