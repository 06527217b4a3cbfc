package com.kavello.pdf;

import static org.junit.Assert.assertArrayEquals;
import static org.junit.Assert.assertEquals;
import static org.junit.Assert.assertNull;
import static org.junit.Assert.assertThrows;
import static org.junit.Assert.assertTrue;

import com.kavello.common.LumosaException;
import com.kavello.common.Matrix2D;
import com.kavello.filters.Filter;
import com.kavello.filters.FilterReader;
import com.kavello.layout.FlowDocument;
import com.kavello.pdf.ocg.Config;
import com.kavello.pdf.ocg.Context;
import com.kavello.pdf.ocg.Group;
import com.kavello.pdf.struct.AttrObj;
import com.kavello.pdf.struct.ContentItem;
import com.kavello.pdf.struct.SElement;
import com.kavello.pdf.struct.STree;
import com.kavello.sdf.Obj;
import java.awt.image.BufferedImage;
import java.util.ArrayList;
import java.util.List;
import org.junit.BeforeClass;
import org.junit.Test;

public class ContentTest {
  private static final String TEXT = "Größe 5 €";

  @BeforeClass
  public static void start() {
    Lumosa.initialize();
  }

  private static Page write(PDFDoc doc) {
    Page page = doc.pageCreate(new Rect(0, 0, 200, 100));
    doc.pagePushBack(page);
    BufferedImage picture = new BufferedImage(2, 1, BufferedImage.TYPE_INT_ARGB);
    picture.setRGB(0, 0, 0xFF0000FF);
    picture.setRGB(1, 0, 0x80FF0000);
    try (ElementBuilder builder = new ElementBuilder(); ElementWriter writer = new ElementWriter()) {
      writer.begin(page, ElementWriter.OVERLAY);
      Element rect = builder.createRect(10, 10, 50, 20);
      rect.setPathFill(true);
      rect.getGState().setFillColorSpace(ColorSpace.createDeviceRGB());
      rect.getGState().setFillColor(new ColorPt(0, 1, 0));
      writer.writeElement(rect);
      writer.writePlacedElement(builder.createImage(Image.create(doc, picture), 100, 50, 40, 20));
      assertThrows(IllegalStateException.class, rect::getType); // the builder has gone on
      writer.writeElement(builder.createTextBegin(Font.create(doc, Font.HELVETICA, true), 12));
      Element run = builder.createTextRun(TEXT);
      run.setTextMatrix(new Matrix2D(1, 0, 0, 1, 10, 80));
      writer.writeElement(run);
      writer.writeElement(builder.createTextEnd());
      writer.end();
    }
    return page;
  }

  @Test
  public void contentIsWrittenAndRead() {
    byte[] saved;
    try (PDFDoc doc = new PDFDoc()) {
      write(doc);
      saved = doc.save(0);
    }
    try (PDFDoc doc = new PDFDoc(saved); ElementReader reader = new ElementReader(); PDFDraw draw = new PDFDraw(72)) {
      BufferedImage drawn = draw.getBitmap(doc.getPage(1));
      assertEquals(0xFF00FF00, drawn.getRGB(20, 80));
      assertEquals(0xFF0000FF, drawn.getRGB(101, 40));
      List<Integer> types = new ArrayList<>();
      reader.begin(doc.getPage(1));
      for (Element element = reader.next(); element != null; element = reader.next()) {
        types.add(element.getType());
        if (element.getType() == Element.PATH) {
          assertArrayEquals(new byte[] {PathData.RECT}, element.getPathTypes());
          assertArrayEquals(new double[] {10, 10, 50, 20}, element.getPathPoints(), 0);
          assertEquals(new ColorPt(0, 1, 0), element.getGState().getFillColor());
        } else if (element.getType() == Element.TEXT) {
          assertEquals(TEXT, element.getTextString());
          assertEquals(TEXT.length(), element.getChars().size());
          assertTrue(element.getChars().get(1).getGlyphX() > 1);
          assertEquals("Helvetica", element.getGState().getFont().getName());
        } else if (element.getType() == Element.IMAGE) {
          BufferedImage picture = new Image(element.getXObject()).getPicture();
          assertEquals(0x80FF0000, picture.getRGB(1, 0));
        }
      }
      assertTrue(types.toString(), types.containsAll(List.of(Element.PATH, Element.TEXT, Element.IMAGE)));
      reader.begin(doc.getPage(1));
      doc.close();
      assertThrows(IllegalStateException.class, reader::next);
      try (PDFDoc other = new PDFDoc(saved)) {
        reader.begin(other.getPage(1)); // a reader goes on with another document
        assertTrue(reader.next() != null);
      }
    }
  }

  @Test
  public void imagesWithoutPixelsHaveNoPicture() {
    try (PDFDoc doc = new PDFDoc()) {
      Image image = Image.create(doc, new BufferedImage(1, 1, BufferedImage.TYPE_INT_RGB));
      for (int width : new int[] {-2, -1, 0}) {
        image.getSDFObj().putNumber("Width", width);
        assertThrows(LumosaException.class, image::getPicture);
      }
    }
  }

  @Test
  public void fontsTellTheirGlyphs() {
    try (PDFDoc doc = new PDFDoc()) {
      Font font = Font.create(doc, Font.HELVETICA, true);
      assertEquals("Helvetica", font.getName());
      assertEquals(667, font.getWidth('A'), 0);
      assertEquals("A", font.mapToUnicode('A'));
      assertEquals("A", font.getEncoding()['A']);
      assertNull(font.getEncoding()[0]);
      PathData outline = font.getGlyphPath('A', true, new Matrix2D(2, 0, 0, 2, 0, 0));
      assertTrue(outline.isDefined());
      assertEquals(PathData.MOVE_TO, outline.getOperators()[0]);
      assertThrows(LumosaException.class, () -> Font.createTrueTypeFont(doc, "/missing.ttf", true, true));
    }
  }

  @Test
  public void coloursAreConverted() {
    ColorSpace rgb = ColorSpace.createDeviceRGB();
    assertEquals(ColorSpace.DEVICE_RGB, rgb.getType());
    assertEquals(3, rgb.getComponentNum());
    assertEquals(1, rgb.convert2Gray(new ColorPt(1, 1, 1)).get(0), 1e-6);
    assertNull(rgb.getAlternateColorSpace());
    assertThrows(LumosaException.class, () -> rgb.initComponentRanges(new double[2], new double[3]));
  }

  @Test
  public void layersShowOrNot() {
    try (PDFDoc doc = new PDFDoc("examples/garden.pdf")) {
      Config config = Config.create(doc, true);
      Group layer = Group.create(doc, "Paths");
      config.setOrder(doc.createIndirectArray());
      Context context = new Context(config);
      assertTrue(layer.getCurrentState(context));
      context.setState(layer, false);
      assertTrue(layer.getInitialState(config));
      assertEquals(false, layer.getCurrentState(context));
      try (PDFDraw draw = new PDFDraw(20)) {
        draw.setOCGContext(context);
        draw.getBitmap(doc.getPage(1));
        TextSearch search = new TextSearch();
        search.setOCGContext(context);
        search.begin(doc, "a", 0, 0, 0);
        context.close();
        assertThrows(IllegalStateException.class, () -> draw.getBitmap(doc.getPage(1)));
        assertThrows(IllegalStateException.class, search::run);
      }
    }
  }

  @Test
  public void imagesKeepTheirData() {
    try (PDFDoc doc = new PDFDoc()) {
      byte[] samples = {1, 2, 3, 4};
      Obj lossless = doc.createIndirectArray();
      lossless.pushBackName("Flate");
      Image image = Image.create(doc, samples, 2, 2, 8, ColorSpace.createDeviceGray(), lossless);
      assertEquals(4, image.getImageDataSize());
      byte[] read = new byte[4];
      try (Filter data = image.getImageData(); FilterReader reader = new FilterReader(data)) {
        reader.read(read);
      }
      assertArrayEquals(samples, read);
      Image copy = Image.create(doc, image.getBitmap(), null); // as a PNG file
      assertEquals(2, copy.getImageWidth());
      assertThrows(LumosaException.class, () -> Image.create(doc, new byte[] {1, 2}, null));

      BufferedImage pixel = new BufferedImage(1, 1, BufferedImage.TYPE_INT_ARGB);
      pixel.setRGB(0, 0, 0x40102030);
      Image glass = Image.create(doc, pixel);
      try (Filter plain = new Image2RGB(glass); Filter masked = new Image2RGBA(glass.getSDFObj(), false);
           FilterReader reader = new FilterReader(plain)) {
        assertEquals(3, reader.read(read));
        reader.attachFilter(masked);
        assertEquals(4, reader.read(read));
      }
      assertArrayEquals(new byte[] {0x10, 0x20, 0x30, 0x40}, read);

      Page page = doc.pageCreate(new Rect(0, 0, 9, 9));
      assertNull(page.getThumbInfo());
      page.getSDFObj().put("Thumb", glass.getSDFObj());
      assertArrayEquals(new int[] {0x40102030, 1, 1}, page.getThumbInfo());
    }
  }

  /** What a reader has found belongs to the document; only what the element itself has ends with it. */
  @Test
  public void keepWhatWasFound() {
    try (PDFDoc doc = new PDFDoc("examples/garden.pdf")) {
      Font font = null;
      try (ElementReader reader = new ElementReader()) {
        reader.begin(doc.getPage(1));
        for (Element element = reader.next(); element != null; element = reader.next()) {
          if (element.getType() == Element.TEXT) font = element.getGState().getFont();
        }
      }
      assertTrue(font.getName().length() > 0);
      Obj form;
      try (ElementWriter writer = new ElementWriter(); ElementBuilder builder = new ElementBuilder();
           ElementReader reader = new ElementReader()) {
        writer.begin(doc, true);
        writer.writeElement(builder.createMarkedContentBegin("Artifact", null));
        writer.writeElement(builder.createMarkedContentEnd());
        form = writer.end();
        reader.begin(form);
        Obj tag = reader.next().getMCTag();
        assertEquals("Artifact", tag.getName());
        reader.next();
        assertThrows(IllegalStateException.class, tag::getName);
      }
      assertTrue(form.isStream());
    }
  }

  @Test
  public void contentLeadsToTheLogicalStructure() {
    try (FlowDocument letter = new FlowDocument(); ElementReader reader = new ElementReader()) {
      letter.addParagraph().addText("Pears");
      PDFDoc doc = letter.paginateToPDF();
      reader.begin(doc.getPage(1));
      Element run = reader.next();
      while (run.getType() != Element.TEXT) run = reader.next();
      SElement paragraph = run.getParentStructElement();
      Obj dict = paragraph.getSDFObj();
      assertEquals("P", paragraph.getType());
      assertTrue(paragraph.isContentItem(0));
      ContentItem item = paragraph.getAsContentItem(0);
      assertEquals(run.getStructMCID(), item.getMCID());
      assertEquals(doc.getPage(1), item.getPage());
      assertEquals(dict, item.getParent().getSDFObj());
      assertThrows(LumosaException.class, () -> paragraph.getAsContentItem(9));
      assertNull(paragraph.getAsStructElem(9));

      dict.putText("Alt", TEXT);
      assertEquals(TEXT, paragraph.getAlt());
      assertEquals("", paragraph.getTitle());
      dict.putDict("A").putName("O", "Layout");
      assertEquals("Layout", new AttrObj(dict.findObj("A")).getOwner());

      STree tree = doc.getStructTree();
      assertEquals(tree, paragraph.getStructTreeRoot());
      Obj names = tree.getSDFObj().putDict("IDTree").putArray("Names");
      names.pushBackString("first");
      names.pushBack(dict);
      assertEquals(dict, tree.getElement("first").getSDFObj());
      assertEquals(dict, tree.getElement("first".getBytes()).getSDFObj());
      assertNull(tree.getElement("second"));
      tree.getSDFObj().putDict("RoleMap").putName("Fruit", "P");
      assertEquals("P", tree.getRoleMap().getDirectMap("Fruit"));
      assertNull(tree.getRoleMap().getDirectMap("P"));
      doc.close();
      assertThrows(IllegalStateException.class, paragraph::getType);
    }
  }
}
