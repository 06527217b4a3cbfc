package com.kavello.pdf;

import static org.junit.Assert.assertArrayEquals;
import static org.junit.Assert.assertEquals;
import static org.junit.Assert.assertNull;
import static org.junit.Assert.assertTrue;

import java.util.Arrays;
import java.util.concurrent.CompletableFuture;
import java.util.concurrent.TimeUnit;
import org.junit.BeforeClass;
import org.junit.Test;

/** A document in a window. */
public class ViewerTest {
  @BeforeClass
  public static void start() {
    Lumosa.initialize();
  }

  private static int[] waitForPicture(PDFViewCtrl view) throws InterruptedException {
    for (int i = 0; i < 3000 && !view.isFinishedRendering(true); ++i) Thread.sleep(10);
    int[] pixels = new int[view.getBufferWidth() * view.getBufferHeight()];
    view.getBuffer(pixels);
    return pixels;
  }

  @Test
  public void aWindowShowsPagesAndFindsText() throws Exception {
    try (PDFDoc doc = new PDFDoc("examples/garden.pdf"); PDFViewCtrl view = new PDFViewCtrl()) {
      CompletableFuture<String> found = new CompletableFuture<>();
      CompletableFuture<int[]> thumbnail = new CompletableFuture<>();
      view.setFindTextHandler((success, selection, data) -> {
        try (PDFViewCtrl.Selection hit = selection) {
          found.complete(success + " " + hit.getAsUnicode() + " " + hit.getQuads().length + data);
        }
      }, "!");
      view.onSize(300, 400);
      view.setDoc(doc);
      view.setPageSpacing(1, 2, 3, 4);
      assertArrayEquals(new int[] {1, 2, 3, 4}, view.getPageSpacing());
      view.setPagePresentationMode(PDFViewCtrl.SINGLE_PAGE);
      assertEquals(3 * view.getPagesCount(), view.getAllCanvasPixelSizes().length);
      assertTrue(Arrays.stream(waitForPicture(view)).distinct().count() > 3);

      String word;
      try (TextExtractor extractor = new TextExtractor()) {
        extractor.begin(doc.getPage(1));
        word = extractor.getFirstLine().getFirstWord().getString();
      }
      view.findTextAsync(word, true, true, false, false);
      assertEquals("true " + word + " 8!", found.get(30, TimeUnit.SECONDS));

      view.getThumbAsync(1, (page, picture, data) -> {
        thumbnail.complete(new int[] {page, picture == null ? 0 : picture.getWidth()});
      }, null);
      assertTrue(thumbnail.get(30, TimeUnit.SECONDS)[1] > 10);
      double[] corner = view.convScreenPtToPagePt(0, 0, 1);
      assertArrayEquals(new double[] {0, 0}, view.convPagePtToScreenPt(corner[0], corner[1], 1), 1e-6);
      view.setPagePresentationMode(PDFViewCtrl.SINGLE_CONT);
      view.setZoom(0.01);
      assertArrayEquals(new long[] {0, 300, 400}, view.getAllCanvasPixelSizes());
      view.closeDoc();
      assertNull(view.getDoc());
    }
  }

  @Test
  public void annotationsComeAsPicturesOfTheirOwn() throws Exception {
    try (PDFDoc doc = new PDFDoc(); PDFViewCtrl view = new PDFViewCtrl()) {
      Page page = doc.pageCreate(new Rect(0, 0, 300, 300));
      doc.pagePushBack(page);
      page.annotPushBack(com.kavello.pdf.annots.Square.create(doc, new Rect(50, 50, 90, 70)));
      CompletableFuture<int[]> tile = new CompletableFuture<>();
      view.enableFloatingAnnotTiles((event, pixels, width, height, stride, number, index, annot, x, y, offsetX, offsetY,
          remaining, stamp) -> {
        if (event == 1) tile.complete(new int[] {pixels.length - width * height, stride - 4 * width, number, index});
      }, 0);
      view.onSize(300, 300);
      view.setDoc(doc);
      assertArrayEquals(new int[] {0, 0, 1, 0}, tile.get(30, TimeUnit.SECONDS));
    }
  }
}
