package com.kavello.pdf;

import static org.junit.Assert.assertEquals;
import static org.junit.Assert.assertFalse;
import static org.junit.Assert.assertNotEquals;
import static org.junit.Assert.assertNull;
import static org.junit.Assert.assertThrows;
import static org.junit.Assert.assertTrue;

import com.kavello.common.LumosaException;
import com.kavello.fdf.FDFDoc;
import com.kavello.fdf.FDFField;
import com.kavello.filters.MappedFile;
import com.kavello.pdf.annots.RubberStamp;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjSet;
import java.io.ByteArrayInputStream;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.List;
import org.junit.BeforeClass;
import org.junit.Test;

/** What pages say, and data of forms apart from them. */
public class TextTest {
  @BeforeClass
  public static void start() {
    Lumosa.initialize();
  }

  @Test
  public void linesAndWordsAreTheText() {
    try (PDFDoc doc = new PDFDoc("examples/garden.pdf"); TextExtractor extractor = new TextExtractor()) {
      extractor.begin(doc.getPage(1));
      List<String> words = new ArrayList<>();
      TextWord last = null;
      for (TextLine line = extractor.getFirstLine(); line != null; line = line.getNextLine()) {
        Rect box = line.getBBox();
        for (TextWord word = line.getFirstWord(); word != null; word = word.getNextWord()) {
          words.add(word.getString());
          assertTrue(box.x1 <= word.getBBox().x1 + 0.1 && word.getBBox().x2 <= box.x2 + 0.1);
          assertEquals(word, line.getWord(word.getCurrentNum() - 1));
          assertNotEquals(word, last);
          last = word;
        }
      }
      assertEquals(extractor.getWordCount(), words.size());
      assertEquals(String.join(" ", words), extractor.getAsText(false).trim().replaceAll("\\s+", " "));
      assertEquals(last.getStyle().getFontName(), new Font(last.getStyle().getFont()).getName());
      extractor.begin(doc.getPage(2));
      assertThrows(IllegalStateException.class, last::getString); // it stood on the page before
    }
  }

  @Test
  public void aSearchTellsWhereItsWordsStand() {
    try (PDFDoc doc = new PDFDoc("examples/garden.pdf"); TextSearch search = new TextSearch();
         TextExtractor extractor = new TextExtractor()) {
      assertThrows(LumosaException.class, search::run);
      extractor.begin(doc.getPage(1));
      String word = extractor.getFirstLine().getFirstWord().getString();
      int mode = TextSearch.WHOLE_WORD | TextSearch.HIGHLIGHT | TextSearch.AMBIENT_STRING | TextSearch.CASE_SENSITIVE;
      assertFalse(search.begin(doc, "", mode, 0, 0));
      assertTrue(search.begin(doc, word, mode, 0, 0));
      try (TextSearchResult hit = search.run()) {
        assertEquals(TextSearchResult.FOUND, hit.getCode());
        assertEquals(word, hit.getResultStr());
        assertTrue(
            hit.getAmbientStr(), hit.getAmbientStr().startsWith(word) && hit.getAmbientStr().length() > word.length());
        Highlights places = hit.getHighlights();
        places.begin(doc);
        assertEquals(hit.getPageNum(), places.getCurrentPageNumber());
        assertEquals(word, places.getCurrentTextRange().getText());
        assertEquals(extractor.getFirstLine().getFirstWord().getBBox().x1, places.getCurrentQuads()[0], 0.01);
      }
    }
  }

  @Test
  public void formDataGoFromOneDocumentToAnother() throws Exception {
    byte[] data;
    String xml;
    try (PDFDoc doc = new PDFDoc()) {
      doc.pagePushBack(doc.pageCreate(new Rect(0, 0, 100, 100)));
      doc.fieldCreate("person.name", Field.TEXT, "Zoë 🌱", "");
      RubberStamp stamp = RubberStamp.create(doc, new Rect(0, 0, 50, 20));
      doc.getPage(1).annotPushBack(stamp);
      stamp.refreshAppearance();
      try (FDFDoc form = doc.fdfExtract(PDFDoc.FDF_FORMS); FDFDoc comments = doc.fdfExtract(PDFDoc.FDF_COMMENTS);
           ObjSet options = new ObjSet()) {
        data = form.save();
        xml = form.saveAsXFDF();
        Obj pictures = options.createFromJson("{\"WriteImagedata\": true}");
        assertFalse(comments.saveAsXFDF().contains("<imagedata"));
        assertTrue(comments.saveAsXFDF(pictures).contains("<imagedata"));
      }
    }
    try (PDFDoc doc = new PDFDoc(); FDFDoc form = new FDFDoc(new ByteArrayInputStream(data))) {
      doc.fieldCreate("person.name", Field.TEXT, "", "");
      FDFField field = form.getFieldIterator().next();
      assertEquals("person.name", field.getName());
      assertNull(form.getField("nobody"));
      doc.fdfMerge(form);
      assertEquals("Zoë 🌱", doc.getField("person.name").getValueAsString());
      doc.getField("person.name").setValue("");
      Path file = Files.createTempFile("lumosa", ".xfdf");
      Files.writeString(file, xml);
      try (MappedFile source = new MappedFile(file.toString())) {
        doc.mergeXFDF(source, null);
      }
      Files.delete(file);
      assertEquals("Zoë 🌱", doc.getField("person.name").getValueAsString());
    }
  }
}
