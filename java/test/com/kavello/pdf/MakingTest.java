package com.kavello.pdf;

import static org.junit.Assert.assertArrayEquals;
import static org.junit.Assert.assertEquals;
import static org.junit.Assert.assertFalse;
import static org.junit.Assert.assertThrows;
import static org.junit.Assert.assertTrue;

import com.kavello.common.LumosaException;
import com.kavello.filters.Filter;
import com.kavello.filters.FilterReader;
import com.kavello.filters.FilterWriter;
import com.kavello.filters.MappedFile;
import com.kavello.filters.MemoryFilter;
import com.kavello.layout.ContentElement;
import com.kavello.layout.FlowDocument;
import com.kavello.layout.List;
import com.kavello.layout.ListItem;
import com.kavello.layout.Paragraph;
import com.kavello.layout.Table;
import com.kavello.pdf.pdfa.PDFACompliance;
import com.kavello.sdf.Obj;
import java.awt.image.BufferedImage;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.concurrent.CompletableFuture;
import org.junit.BeforeClass;
import org.junit.Test;

/** Documents out of other things, and what is done to whole pages. */
public class MakingTest {
  @BeforeClass
  public static void start() {
    Lumosa.initialize();
  }

  private static String textOf(PDFDoc doc) {
    try (TextExtractor extractor = new TextExtractor()) {
      extractor.begin(doc.getPage(1));
      return extractor.getAsText(true).trim().replaceAll("\\s+", " ");
    }
  }

  @Test
  public void documentsBecomeArchives() {
    try (PDFACompliance archive =
        new PDFACompliance(true, "examples/garden.pdf", null, PDFACompliance.LEVEL_2B, 10, false)) {
      assertTrue(archive.getErrorCount() > 0);
      assertTrue(archive.getRefObjCount(archive.getError(0)) >= 0);
      byte[] saved = archive.save(false);
      try (PDFACompliance check = new PDFACompliance(false, saved, null, PDFACompliance.LEVEL_2B, 10, false)) {
        assertEquals(0, check.getErrorCount());
      }
      try (PDFDoc doc = new PDFDoc(saved)) {
        assertEquals(PDFACompliance.LEVEL_2B, PDFACompliance.getDeclaredConformance(doc));
      }
    }
    assertEquals("Corrupt document", PDFACompliance.getPDFAErrorMessage(11));
  }

  @Test
  public void elementsBecomePages() {
    try (FlowDocument doc = new FlowDocument()) {
      Paragraph title = doc.addParagraph();
      title.addText("Gärten").setBold(true);
      title.setJustificationMode(Paragraph.JUSTIFY_CENTER);
      List list = doc.addList();
      list.setNumberFormat(List.DECIMAL, ".", false);
      list.addItem().addParagraph().addText("Apples");
      ListItem item = list.addItem();
      item.addParagraph().addText("Pears");
      assertEquals(1, item.getIndex());
      Table table = doc.addTable();
      table.addTableRow().addTableCell().addParagraph().addText("Plums");
      java.util.List<Class<?>> kinds = new ArrayList<>();
      for (var elements = doc.getBody().getContentNodeIterator(); elements.hasNext();) {
        ContentElement element = elements.next();
        kinds.add(element.asTable() != null ? Table.class : element.asList() != null ? List.class : Paragraph.class);
      }
      assertEquals(java.util.List.of(Paragraph.class, List.class, Paragraph.class, Table.class), kinds);
      try (PDFDoc pages = doc.paginateToPDF()) {
        String text = textOf(pages);
        for (String part : java.util.List.of("Gärten", "1.", "2.", "Apples", "Pears", "Plums"))
          assertTrue(text, text.contains(part));
      }
    }
  }

  @Test
  public void filesAreConvertedStepByStep() throws Exception {
    Path file = Files.createTempFile("lumosa", ".txt");
    Files.write(file, "Bäume und Wege".getBytes(StandardCharsets.UTF_8));
    try (PDFDoc doc = new PDFDoc(); MappedFile source = new MappedFile(file.toString())) {
      Obj options = doc.createIndirectDict();
      options.putString("FileExtension", "txt");
      for (int i = 0; i < 2; i++) { // the filter stays as it is
        try (DocumentConversion conversion = Convert.universalConversion(doc, source, options)) {
          conversion.convert();
          assertEquals(DocumentConversion.FINISHED, conversion.getConversionStatus());
        }
      }
      assertEquals(2, doc.getPagesCount());
      assertEquals("Bäume und Wege", textOf(doc));
      try (DocumentConversion one = Convert.universalConversion(doc, source, options);
           DocumentConversion two = Convert.appendUniversalConversion(one, file.toString(), null);
           DocumentConversion three = Convert.appendUniversalConversion(two, source, options)) {
        one.close();
        three.convert();
        assertEquals(5, doc.getPagesCount());
        assertThrows(LumosaException.class, () -> Convert.appendUniversalConversion(two, "missing.txt", null));
      }
      Convert.fileToPdf(doc, "examples/garden.pdf");
      assertTrue(doc.getPagesCount() > 2);
    } finally {
      Files.delete(file);
    }
  }

  @Test
  public void documentsBecomeWebPagesAndBooks() throws Exception {
    Path folder = Files.createTempDirectory("lumosa");
    try (PDFDoc doc = new PDFDoc("examples/garden.pdf")) {
      Convert.docToHtml(doc, folder + "/web", null);
      assertTrue(Files.exists(folder.resolve("web/cover.xhtml")));
      Convert.docToEpub(doc, folder + "/book", null, null);
      Convert.fileToEpub("examples/garden.pdf", folder + "/other.epub", null, null);
      assertTrue(Files.size(folder.resolve("book.epub")) > 1000);
      try (Reflow reflow = Convert.createReflow(doc.getPage(1), null)) {
        assertTrue(reflow.getHtml().contains("<p "));
        assertEquals("1", reflow.setAnnot("{\"type\": 8, \"ranges\": [0, 3]}"));
        assertTrue(reflow.getAnnot("").contains("\"id\": \"1\""));
      }
    } finally {
      try (java.util.stream.Stream<Path> files = Files.walk(folder)) {
        files.sorted(java.util.Comparator.reverseOrder()).forEach(file -> file.toFile().delete());
      }
    }
  }

  @Test
  public void othersAskHowFarAConversionIs() throws Exception {
    try (DocumentConversion conversion = Convert.universalConversion("examples/garden.pdf", null)) {
      synchronized (conversion) { // as it is while it runs
        assertEquals("0.0 0 false", CompletableFuture.supplyAsync(() -> conversion.getProgress() + " "
            + conversion.getNumConvertedPages() + conversion.getProgressLabel() + " " + conversion.isCancelled()).get());
      }
    }
  }

  @Test
  public void drawingsAndPicturesBecomePages() throws Exception {
    Path file = Files.createTempFile("lumosa", ".svg");
    Files.writeString(file, "<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'/>");
    try (PDFDoc doc = new PDFDoc(); MemoryFilter tiff = new MemoryFilter(1000);
         FilterWriter writer = new FilterWriter(tiff)) {
      Obj options = doc.createIndirectDict();
      options.putNumber("ForcedWidth", 70);
      options.putNumber("ForcedHeight", 50);
      Convert.fromSVG(doc, file.toString(), options);
      assertEquals(70, doc.getPage(1).getPageWidth(Page.CROP_BOX), 1e-6);
      Image.create(doc, new BufferedImage(3, 2, BufferedImage.TYPE_INT_RGB)).exportAsTiff(writer);
      tiff.setAsInputFilter();
      for (int i = 0; i < 2; i++) Convert.fromTiff(doc, tiff); // the filter stays as it is
      assertEquals(3, doc.getPagesCount());
      assertThrows(LumosaException.class, () -> Convert.fromEmf(doc, file.toString()));
    } finally {
      Files.delete(file);
    }
  }

  @Test
  public void papersHaveLimits() {
    for (double spacing : new double[] {1e-9, Double.NaN, Double.POSITIVE_INFINITY}) {
      assertThrows(
          LumosaException.class, () -> PDFDocGenerator.generateDottedPaperDoc(8, 11, spacing, 1, 0, 0, 0, 1, 1, 1));
    }
    assertThrows(LumosaException.class, () -> PDFDocGenerator.generateBlankPaperDoc(-1, 11, 1, 1, 1));
  }

  @Test
  public void stampsComeAndRedactedTextGoes() {
    try (PDFDoc doc = new PDFDoc("examples/garden.pdf"); Stamper stamper = new Stamper(Stamper.FONT_SIZE, 20, 0);
         TextExtractor extractor = new TextExtractor()) {
      PageSet pages = new PageSet(1);
      assertFalse(Stamper.hasStamps(doc, pages));
      assertTrue(LumosaInternalTools.checkDocIntegrity(doc));
      stamper.setFontColor(new ColorPt(1, 0, 0));
      stamper.stampText(doc, "Entwurf", pages);
      assertTrue(Stamper.hasStamps(doc, pages));
      assertTrue(textOf(doc).contains("Entwurf"));
      Stamper.deleteStamps(doc, pages);
      assertFalse(textOf(doc).contains("Entwurf"));
      extractor.begin(doc.getPage(1));
      TextLine line = extractor.getFirstLine();
      String gone = textOf(doc).split("\n")[0];
      Rect box = line.getBBox();
      doc.getPage(1).setMediaBox(new Rect(-40, -40, 600, 850)); // the page is displayed from there on
      Rect shown = new Rect(box.x1 + 40, box.y1 + 40, box.x2 + 40, box.y2 + 40);
      Redactor.Area[] areas = {new Redactor.Area(1, shown, false, "X")};
      Redactor.redact(doc, areas, new Redactor.Appearance(), false, true);
      assertTrue(textOf(doc), textOf(doc).contains("X") && !textOf(doc).contains(gone));
      Obj kinds = doc.createIndirectDict();
      kinds.putBool("Other", true);
      Sanitizer.sanitizeDocument(doc, kinds);
      kinds.putBool("metaData", true);
      assertThrows(LumosaException.class, () -> Sanitizer.sanitizeDocument(doc, kinds));
      Sanitizer.sanitizeDocument(doc, null);
      assertEquals("{}", Sanitizer.getSanitizableContent(doc));
    }
  }

  @Test
  public void documentsBecomeSmaller() {
    try (PDFDoc doc = new PDFDoc()) {
      Page page = doc.pageCreate(new Rect(0, 0, 72, 72));
      doc.pagePushBack(page);
      try (ElementWriter writer = new ElementWriter(); ElementBuilder builder = new ElementBuilder()) {
        writer.begin(page, ElementWriter.OVERLAY);
        Image image = Image.create(doc, new BufferedImage(600, 600, BufferedImage.TYPE_INT_RGB));
        writer.writePlacedElement(builder.createImage(image, 0, 0, 72, 72));
        writer.end();
      }
      Optimizer.Images images = new Optimizer.Images();
      images.compression = Optimizer.FLATE;
      images.resampleDPI = 100;
      Optimizer.optimize(doc, images, images, new Optimizer.MonoImages(), true, false, true);
      try (ElementReader reader = new ElementReader()) {
        reader.begin(page);
        Element element = reader.next();
        while (element.getType() != Element.IMAGE) element = reader.next();
        assertEquals(100, element.getImageWidth());
        try (Filter pixels = new Image2RGBA(element, false); FilterReader bytes = new FilterReader(pixels)) {
          assertEquals(40_000, bytes.read(new byte[50_000]));
        }
      }
    }
  }

  @Test
  public void pagesBecomeSimpleAndXps() throws Exception {
    Path file = Files.createTempFile("lumosa", ".xps");
    try (PDFDoc doc = new PDFDoc("examples/garden.pdf"); Flattener flattener = new Flattener()) {
      Convert.docToXps(doc, file.toString(), null);
      byte[] xps = Files.readAllBytes(file);
      Obj options = doc.createIndirectDict();
      options.putString("DPI", "many");
      assertThrows(LumosaException.class, () -> Convert.docToXps(doc, file.toString(), options));
      assertArrayEquals(xps, Files.readAllBytes(file));
      Convert.fileToXps(file.toString(), file.toString(), null); // copied as it is
      assertArrayEquals(xps, Files.readAllBytes(file));
      try (Filter stream = Convert.docToWvpStream(doc, null)) {
        stream.writeToFile(file.toString(), false);
      }
      assertEquals('P', Files.readAllBytes(file)[0]); // as of any package
      Files.write(file, new byte[0]);
      Convert.fileToXps("examples/garden.pdf", file.toString(), null);
      assertEquals(xps.length, Files.size(file), 100); // fonts have other names each time
      try (PDFDoc back = new PDFDoc()) {
        Convert.fromXps(back, xps);
        Convert.fromXps(back, file.toString());
        assertEquals(2 * doc.getPagesCount(), back.getPagesCount());
        assertThrows(LumosaException.class, () -> Convert.fromXps(back, new byte[9]));
      }

      String text = textOf(doc);
      flattener.setMaximumImagePixels(1);
      assertThrows(LumosaException.class, () -> flattener.process(doc, Flattener.FULL));
      flattener.setMaximumImagePixels(1_000_000);
      flattener.setDPI(0);
      assertThrows(LumosaException.class, () -> flattener.process(doc, Flattener.FULL));
      flattener.setDPI(50);
      flattener.process(doc, Flattener.FULL);
      assertEquals(text, textOf(doc));
      try (ElementReader reader = new ElementReader()) {
        reader.begin(doc.getPage(1));
        Element element = reader.next();
        while (element.getType() != Element.IMAGE) element = reader.next();
        assertTrue(element.getImageWidth() < 600);
      }
    } finally {
      Files.delete(file);
    }
  }

  @Test
  public void translationsTakeThePlaceOfText() {
    try (FlowDocument letter = new FlowDocument()) {
      letter.addParagraph().addText("Good morning");
      try (PDFDoc doc = letter.paginateToPDF(); MemoryFilter file = new MemoryFilter(1000);
          MemoryFilter translated = new MemoryFilter(1000)) {
        TransPDF.extractXLIFF(doc, file, null);
        String text = new String(file.getBuffer(), StandardCharsets.UTF_8);
        try (FilterWriter writer = new FilterWriter(translated)) {
          writer.writeBuffer(text.replace("<target/>", "<target>Bonjour</target>").getBytes(StandardCharsets.UTF_8));
          writer.flush();
        }
        translated.setAsInputFilter();
        TransPDF.applyXLIFF(doc, translated, null);
        assertEquals("Bonjour", textOf(doc));
      }
    }
  }

  @Test
  public void keysOfTemplatesBecomeValues() {
    try (FlowDocument letter = new FlowDocument(); ContentReplacer replacer = new ContentReplacer()) {
      letter.addParagraph().addText("Dear [NAME], welcome");
      replacer.addString("NAME", "Zoë");
      try (PDFDoc doc = letter.paginateToPDF(); PDFDoc second = letter.paginateToPDF()) {
        replacer.process(doc.getPage(1));
        doc.close();
        replacer.process(second.getPage(1));
        assertEquals("Dear Zoë, welcome", textOf(second));
        replacer.addImage(new Rect(0, 0, 9, 9), second.createIndirectDict());
      }
      try (PDFDoc third = letter.paginateToPDF()) {
        Page page = third.getPage(1);
        assertThrows(IllegalStateException.class, () -> replacer.process(page)); // its picture is gone
      }
    }
  }

  @Test
  public void commandsChangeWhatPagesShow() {
    try (FlowDocument letter = new FlowDocument()) {
      letter.addParagraph().addText("Welcome");
      try (PDFDoc doc = letter.paginateToPDF()) {
        ContentEdit.begin(doc);
        assertTrue(ContentEdit.runXML("<Command Name='Edit Page'/>").contains("<Status>OK</Status>"));
        ContentEdit.end();
        assertEquals("Welcome", textOf(doc));
      }
      assertThrows(LumosaException.class, ContentEdit::end); // it was closed
    }
  }

  @Test
  public void wordsAreReplaced() {
    try (FlowDocument letter = new FlowDocument()) {
      letter.addParagraph().addText("Welcome to the garden");
      try (PDFDoc doc = letter.paginateToPDF()) {
        Obj options = doc.createIndirectDict();
        options.putBool("MatchCase", true);
        FindReplace.findReplaceText(doc, "Garden", "house", options);
        assertEquals("Welcome to the garden", textOf(doc));
        FindReplace.findReplaceText(doc, "welcome", "come in", null);
        assertEquals("Come In to the garden", textOf(doc));
      }
    }
  }
}
