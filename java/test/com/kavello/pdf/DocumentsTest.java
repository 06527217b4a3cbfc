package com.kavello.pdf;

import static org.junit.Assert.assertArrayEquals;
import static org.junit.Assert.assertEquals;
import static org.junit.Assert.assertFalse;
import static org.junit.Assert.assertNotEquals;
import static org.junit.Assert.assertNull;
import static org.junit.Assert.assertThrows;
import static org.junit.Assert.assertTrue;

import com.kavello.common.LumosaException;
import com.kavello.common.LumosaIterator;
import com.kavello.filters.FilterReader;
import com.kavello.sdf.SDFDoc;
import java.awt.image.BufferedImage;
import java.io.ByteArrayOutputStream;
import java.io.FilterOutputStream;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.List;
import java.util.Random;
import java.util.concurrent.ExecutorService;
import java.util.concurrent.Executors;
import java.util.concurrent.Future;
import org.junit.BeforeClass;
import org.junit.Rule;
import org.junit.Test;
import org.junit.rules.TemporaryFolder;

public class DocumentsTest {
  private static final String GARDEN = "examples/garden.pdf"; // three pages

  @Rule public final TemporaryFolder folder = new TemporaryFolder();

  @BeforeClass
  public static void start() {
    Lumosa.initialize();
  }

  @Test
  public void documentsAreChangedAndSaved() throws Exception {
    String path = folder.getRoot() + "/Gärten \uD83C\uDF37.pdf"; // a letter beyond U+FFFF
    byte[] saved;
    try (PDFDoc doc = new PDFDoc(GARDEN); PDFDoc copies = new PDFDoc()) {
      assertEquals(3, doc.getPagesCount());
      assertNull(doc.getPage(4));
      doc.getPage(2).setRotation(Page.ROTATE_270);
      assertThrows(IllegalArgumentException.class, () -> doc.getPage(2).setRotation(90));
      assertTrue(doc.isModified());
      doc.save(path, SDFDoc.INCREMENTAL);
      copies.pagePushBack(doc.getPage(1));
      copies.pagePushFront(doc.getPage(2));
      for (Page copy : copies.importPages(new Page[] {doc.getPage(3), doc.getPage(2)}, false))
        copies.pagePushBack(copy);
      assertEquals(0, copies.importPages(new Page[0], true).length);
      Page[] mixed = {doc.getPage(1), copies.getPage(1)};
      assertThrows(IllegalArgumentException.class, () -> new PDFDoc().importPages(mixed, false));
      saved = copies.save(SDFDoc.COMPATIBLE);
    }
    byte[] old = Files.readAllBytes(Path.of(GARDEN));
    assertArrayEquals(old, Arrays.copyOf(Files.readAllBytes(Path.of(path)), old.length));
    assertEquals("%PDF-1.4", new String(saved, 0, 8, "US-ASCII"));
    try (PDFDoc doc = new PDFDoc(path); PDFDoc copies = new PDFDoc(saved)) {
      assertEquals(Page.ROTATE_270, doc.getPage(2).getRotation());
      assertEquals(4, copies.getPagesCount());
      assertEquals(Page.ROTATE_270, copies.getPage(4).getRotation());
      assertEquals(Page.ROTATE_270, copies.getPage(1).getRotation());
    }
  }

  @Test
  public void aRangeHasItsOddPages() {
    int odd = 1; // as it is in programs that were compiled long ago
    try (PDFDoc doc = new PDFDoc(GARDEN); PDFDoc copy = new PDFDoc(); PageSet pages = new PageSet(1, 3, odd)) {
      copy.insertPages(0, doc, pages, 0);
      assertEquals(2, copy.getPagesCount());
    }
  }

  @Test
  public void pagesAreDrawn() {
    try (PDFDoc doc = new PDFDoc(GARDEN); PDFDraw draw = new PDFDraw(72)) {
      Page page = doc.getPage(1);
      draw.setDefaultPageColor(255, 254, 0);
      BufferedImage image = draw.getBitmap(page);
      assertEquals(page.getPageWidth(Page.CROP_BOX), image.getWidth(), 1);
      assertEquals(page.getPageHeight(Page.CROP_BOX), image.getHeight(), 1);
      assertEquals(0xFFFFFE00, image.getRGB(0, image.getHeight() - 1));
      assertThrows(LumosaException.class, () -> draw.export(page, folder.getRoot() + "/page", "no format"));
      assertThrows(LumosaException.class, () -> draw.export(page, folder.getRoot() + "/missing/page", "PNG"));
    }
  }

  @Test
  public void pagesAreMadeAndHaveBoxes() {
    try (PDFDoc doc = new PDFDoc(); PDFDraw draw = new PDFDraw(72)) {
      Page page = doc.pageCreate(new Rect(0, 0, 300, 200));
      assertEquals(0, page.getIndex());
      doc.pagePushBack(page);
      page.setBox(Page.CROP_BOX, new Rect(110, 20, 10, 70));
      assertEquals(new Rect(10, 20, 110, 70), page.getBox(Page.CROP_BOX).normalize());
      assertEquals(100, draw.getBitmap(page).getWidth());
      draw.setClipRect(new Rect(10, 20, 60, 70));
      assertEquals(50, draw.getBitmap(page).getWidth());
      assertEquals(207, new Rect(-1, 0, 0, 0).hashCode());

      LumosaIterator<Page> all = doc.getPageIterator();
      all.next();
      assertFalse(all.hasNext());
      doc.pageInsert(all, doc.pageCreate(new Rect(0, 0, 7, 7)));
      assertEquals(7, doc.getPage(2).getMediaBox().width(), 0);
      doc.pageRemove(doc.getPageIterator(1));
      assertEquals(0, page.getIndex());
    }
  }

  @Test
  public void textsComeBackAsTheyWere() {
    byte[] saved;
    String[] texts = {"Größe", "\u0628\u0633\u062A\u0627\u0646", "\uD83C\uDF37", "half \uD83C of a pair", ""};
    for (String text : texts) {
      try (PDFDoc doc = new PDFDoc(GARDEN)) {
        doc.getDocInfo().setTitle(text);
        saved = doc.save(0);
      }
      try (PDFDoc doc = new PDFDoc(saved)) {
        assertEquals(text, doc.getDocInfo().getTitle());
      }
    }
  }

  @Test
  public void aStreamGetsItsFileThoughTheDocumentIsSavedAgain() throws Exception {
    ByteArrayOutputStream out = new ByteArrayOutputStream();
    byte[] noise = new byte[300_000]; // takes several pieces
    new Random(1).nextBytes(noise);
    try (PDFDoc doc = new PDFDoc(GARDEN)) {
      doc.getRoot().put("Noise", doc.createIndirectStream(noise, null));
      assertTrue(doc.hasChangesSinceSnapshot());
      doc.save(new FilterOutputStream(out) {
        @Override
        public void write(byte[] piece, int from, int size) throws IOException {
          out.write(piece, from, size);
          doc.getDocInfo().setTitle("Saved again");
          doc.save(0);
        }
      }, 0);
      assertFalse(doc.hasChangesSinceSnapshot());
    }
    try (PDFDoc doc = new PDFDoc(out.toByteArray()); FilterReader reader =
        new FilterReader(doc.getRoot().findObj("Noise").getDecodedStream())) {
      byte[] read = new byte[noise.length];
      assertEquals(noise.length, reader.read(read));
      assertArrayEquals(noise, read);
      assertFalse(doc.hasRepairedXRef());
    }
  }

  @Test
  public void eventsAreReported() {
    String loop = "%PDF-1.4\nxref\n0 1\n0000000000 65535 f \ntrailer <</Size 1 /Prev 9>>\nstartxref\n9\n%%EOF\n";
    List<String> events = new ArrayList<>();
    LumosaInternalTools.setAnalyticsHandler((code, event, detail) -> {
      events.add(code + event + detail);
      throw new IllegalStateException("dropped");
    });
    assertThrows(LumosaException.class, () -> new PDFDoc(loop.getBytes()));
    LumosaInternalTools.setAnalyticsHandler(null);
    assertThrows(LumosaException.class, () -> new PDFDoc(loop.getBytes()));
    assertEquals(List.of("4XRef reference loop"), events);
  }

  @Test
  public void errorsTellWhatFailed() {
    LumosaException error = assertThrows(LumosaException.class, () -> new PDFDoc("/missing/\uD83C\uDF37.pdf"));
    assertEquals(6, error.getMessage().split("%%%", -1).length);
    assertEquals("MappingManager file not found: /missing/\uD83C\uDF37.pdf", error.getText());
    assertNotEquals(0, error.getLine());
    assertThrows(LumosaException.class, () -> new PDFDoc(new byte[] {1, 2, 3}));
    assertThrows(NullPointerException.class, () -> new PDFDoc((String) null));

    LumosaException odd = new LumosaException("a%%%7%%%b%%%c%%%50%%%% of\nit%%%9");
    assertEquals("50%%%% of\nit", odd.getText());
    assertEquals(9, odd.getErrorCode());
  }

  @Test
  public void documentsMayBeClosedWhileOthersUseThem() throws Exception {
    ExecutorService threads = Executors.newFixedThreadPool(4);
    try (PDFDraw shared = new PDFDraw(20)) {
      for (int round = 0; round < 20; round++) {
        PDFDoc doc = new PDFDoc(GARDEN);
        List<Future<?>> users = new ArrayList<>();
        for (int i = 0; i < 3; i++) users.add(threads.submit(() -> drawUntilClosed(doc, shared)));
        Thread.sleep(5);
        doc.close();
        for (Future<?> user : users) user.get();
      }
    } finally {
      threads.shutdown();
    }
  }

  private static void drawUntilClosed(PDFDoc doc, PDFDraw draw) {
    assertThrows(IllegalStateException.class, () -> {
      while (true) {
        draw.getBitmap(doc.getPage(1));
      }
    });
  }

  @Test
  public void threadsLockDocuments() throws Exception {
    ExecutorService other = Executors.newSingleThreadExecutor();
    try (PDFDoc doc = new PDFDoc(GARDEN)) {
      doc.lock();
      assertFalse(other.submit(() -> doc.tryLockRead(1)).get());
      doc.unlock();
      assertTrue(other.submit(() -> doc.tryLockRead(1)).get());
      assertFalse(doc.tryLock(1));
    } finally {
      other.shutdown();
    }
  }

  @Test
  public void penStrokesHaveOutlines() {
    try (StrokeOutlineBuilder builder = new StrokeOutlineBuilder(10)) {
      assertEquals(0, builder.getOutline().length);
      builder.addPoint(5, 5, 1);
      double[] dot = builder.getOutline(); // begins at its top
      assertEquals(26, dot.length);
      assertEquals(12, dot[1], 1e-9);
    }
  }

  @Test
  public void documentsOpenWithTheActionOfABookmark() {
    try (PDFDoc doc = new PDFDoc(GARDEN)) {
      Bookmark bookmark = Bookmark.create(doc, "Print");
      bookmark.getSDFObj().putDict("A").putName("S", "Named");
      doc.setOpenAction(bookmark.getAction());
      assertEquals(Action.NAMED, doc.getOpenAction().getType());
      assertEquals(Action.NAMED, bookmark.getAction().getType());
    }
  }

  @Test
  public void aLabelEndsWithItsDocument() {
    PDFDoc closed = new PDFDoc(GARDEN);
    PageLabel label = PageLabel.create(closed, PageLabel.DECIMAL, "A-", 1);
    closed.close();
    try (PDFDoc doc = new PDFDoc(GARDEN)) {
      assertThrows(IllegalStateException.class, () -> doc.setPageLabel(1, label));
      PageLabel other = PageLabel.create(doc, PageLabel.DECIMAL, "A-", 1);
      assertEquals(1, List.of(other, label).indexOf(label)); // it equals itself alone
    }
  }

  @Test
  public void aLockEndsAfterItsDocumentWasClosed() throws Exception {
    PDFDoc doc = new PDFDoc(GARDEN);
    doc.lock();
    Thread other = new Thread(() -> {
      doc.lock();
      doc.unlock();
    });
    other.start();
    while (other.getState() == Thread.State.NEW) Thread.onSpinWait();
    Thread.sleep(20); // it waits inside the library, or will find the document closed
    doc.close();
    doc.unlock();
    other.join(10_000);
    assertFalse(other.isAlive());
  }
}
