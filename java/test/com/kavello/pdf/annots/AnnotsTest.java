package com.kavello.pdf.annots;

import static org.junit.Assert.assertArrayEquals;
import static org.junit.Assert.assertEquals;
import static org.junit.Assert.assertFalse;
import static org.junit.Assert.assertNull;
import static org.junit.Assert.assertThrows;
import static org.junit.Assert.assertTrue;

import com.kavello.common.LumosaIterator;
import com.kavello.pdf.Action;
import com.kavello.pdf.Annot;
import com.kavello.pdf.BorderStyle;
import com.kavello.pdf.ColorPt;
import com.kavello.pdf.Destination;
import com.kavello.pdf.Field;
import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import com.kavello.pdf.Page;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Obj;
import java.util.ArrayList;
import java.util.List;
import org.junit.BeforeClass;
import org.junit.Test;

public class AnnotsTest {
  private static final Rect RECT = new Rect(10, 10, 60, 40);

  @BeforeClass
  public static void start() {
    Lumosa.initialize();
  }

  @Test
  public void annotationsComeBackInTheirClasses() {
    byte[] saved;
    List<Class<?>> kinds = new ArrayList<>();
    try (PDFDoc doc = new PDFDoc("examples/garden.pdf")) {
      Page page = doc.getPage(1);
      Text note = Text.create(doc, 20, 30, "Wörter");
      note.setTitle("Gärtner");
      note.setColor(new ColorPt(1, 0.5, 0), 3);
      Line line = Line.create(doc, RECT);
      line.setEndPoint(40, 20);
      line.setBorderStyle(new BorderStyle(BorderStyle.DASHED, 1.5, 3, 1));
      Ink ink = Ink.create(doc, RECT);
      for (int i = 0; i < 5; i++) ink.setPoint(0, i, 10 + 10 * i, 20);
      ink.setPoint(1, 0, 100, 100);
      assertTrue(ink.erasePaths(20, 10, 20, 30, 1));
      assertEquals(1, ink.getPathCount());
      Highlight mark = Highlight.create(doc, RECT);
      mark.setQuadPoint(0, new QuadPoint(10, 40, 60, 40, 10, 10, 60, 10));
      Link link = Link.create(doc, RECT, Action.createGoto(Destination.createFit(doc.getPage(2))));
      for (Annot annot : List.of(note, line, ink, mark, link, Polygon.create(doc, RECT), Redaction.create(doc, RECT))) {
        page.annotPushBack(annot);
        annot.refreshAppearance();
        kinds.add(annot.getClass());
      }
      saved = doc.save(0);
    }
    try (PDFDoc doc = new PDFDoc(saved)) {
      Page page = doc.getPage(1);
      List<Class<?>> found = new ArrayList<>();
      for (int i = 0; i < page.getNumAnnots(); i++) found.add(page.getAnnot(i).getClass());
      assertEquals(kinds, found.subList(found.size() - kinds.size(), found.size()));
      int first = found.size() - kinds.size();
      Text note = (Text) page.getAnnot(first);
      assertEquals("Wörter", note.getContents());
      assertEquals("Gärtner", note.getTitle());
      assertEquals(0.5, note.getColorAsRGB().get(1), 1e-6);
      Line line = (Line) page.getAnnot(first + 1);
      assertEquals(40, line.getEndPoint().x, 0);
      assertEquals(1.5, line.getBorderStyle().width, 0);
      assertArrayEquals(new double[] {3, 1}, line.getBorderStyle().dashes(), 0);
      assertEquals(60, ((Highlight) page.getAnnot(first + 3)).getQuadPoint(0).x2, 0);
      assertEquals(2, ((Link) page.getAnnot(first + 4)).getAction().getDest().getPage().getIndex());
    }
  }

  @Test
  public void fieldsAreMadeFilledAndShown() {
    try (PDFDoc doc = new PDFDoc("examples/garden.pdf")) {
      Page page = doc.getPage(1);
      TextWidget name = TextWidget.create(doc, RECT, "person.name");
      ComboBoxWidget colour = ComboBoxWidget.create(doc, RECT, "colour");
      CheckBoxWidget check = CheckBoxWidget.create(doc, RECT, "check");
      for (Widget widget : List.of(name, colour, check)) page.annotPushBack(widget);
      name.setText("Ümit");
      colour.addOptions(new String[] {"rot", "grün"});
      colour.setSelectedOption("grün");
      check.setChecked(true);
      List<String> values = new ArrayList<>();
      for (LumosaIterator<Field> fields = doc.getFieldIterator(); fields.hasNext(); ) {
        Field field = fields.next();
        values.add(field.getName() + "=" + (field.getType() == Field.CHECK ? "on" : field.getValueAsString()));
      }
      assertTrue(values.toString(), values.containsAll(List.of("person.name=Ümit", "colour=grün", "check=on")));
      Field field = doc.getField("person.name");
      field.setValue("Ada");
      assertEquals("Ada", name.getText());
      RadioButtonGroup group = RadioButtonGroup.create(doc, "size");
      group.add(RECT, "S");
      group.add(new Rect(70, 10, 90, 30), "L").enableButton();
      group.addGroupButtonsToPage(page);
      assertEquals(2, group.getNumButtons());
      assertFalse(group.getButton(0).isEnabled());
      assertEquals("L", group.getField().getValueAsString());
      assertNull(doc.getField("Size"));
      assertThrows(NullPointerException.class, () -> colour.addOptions(new String[] {"blau", null}));
    }
  }

  @Test
  public void looksHaveNamesOrNone() {
    try (PDFDoc doc = new PDFDoc()) {
      Square square = Square.create(doc, RECT);
      Obj look = doc.createIndirectStream(new byte[0]);
      Obj other = doc.createIndirectStream(new byte[0]);
      square.setAppearance(look, Annot.NORMAL, null);
      assertEquals(look, square.getAppearance(Annot.NORMAL, null));
      square.removeAppearance(Annot.NORMAL, null);
      assertNull(square.getAppearance(Annot.NORMAL, null));
      square.setAppearance(look, Annot.NORMAL, "On");
      square.setAppearance(other, Annot.NORMAL, "Off");
      square.setActiveAppearanceState("Off");
      assertEquals(look, square.getAppearance(Annot.NORMAL, "On"));
      assertEquals(other, square.getAppearance(Annot.NORMAL, null));
    }
  }
}
