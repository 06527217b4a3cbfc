package com.kavello.sdf;

import static org.junit.Assert.assertArrayEquals;
import static org.junit.Assert.assertEquals;
import static org.junit.Assert.assertFalse;
import static org.junit.Assert.assertNull;
import static org.junit.Assert.assertThrows;
import static org.junit.Assert.assertTrue;

import com.kavello.common.LumosaException;
import com.kavello.common.Matrix2D;
import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import java.io.ByteArrayInputStream;
import java.io.ByteArrayOutputStream;
import java.util.Arrays;
import org.junit.BeforeClass;
import org.junit.Test;

public class ObjectsTest {
  private static final byte[] KEY = {1, 0, 2};

  @BeforeClass
  public static void start() {
    Lumosa.initialize();
  }

  @Test
  public void objectsComeBackAsTheyWerePut() throws Exception {
    ByteArrayOutputStream file = new ByteArrayOutputStream();
    String text = "Größe \uD83C\uDF37";
    try (SDFDoc doc = new SDFDoc()) {
      Obj dict = doc.createIndirectDict();
      doc.getTrailer().put("Root", dict);
      dict.putName("Type", "Catalog");
      dict.putName("Half", "x\uD800y"); // one half of a pair
      assertThrows(LumosaException.class, () -> dict.putName("Half", "x\0y"));
      dict.putText("Text", text);
      dict.putString("Bytes", KEY);
      dict.putMatrix("Matrix", new Matrix2D(1, 2, 3, 4, 5, 6));
      Obj array = dict.putArray("Array");
      array.pushBackNumber(2);
      array.insertBool(0, true);
      array.insertName(-1, "last");
      dict.put("Stream", doc.createIndirectStream("data".getBytes("US-ASCII")));
      NameTree.create(doc, "Dests").put(KEY, dict);
      doc.save(file, 0, "%PDF-1.5");
    }
    try (SDFDoc doc = new SDFDoc(new ByteArrayInputStream(file.toByteArray()))) {
      assertEquals("%PDF-1.5", doc.getHeader());
      Obj dict = doc.getTrailer().findObj("Root");
      assertEquals(Obj.KIND_DICT, dict.getType());
      assertEquals(text, dict.findObj("Text").getAsPDFText());
      assertEquals("x\uFFFDy", dict.findObj("Half").getName());
      assertArrayEquals(KEY, dict.findObj("Bytes").getBuffer());
      assertEquals(5, dict.findObj("Matrix").getAt(4).getNumber(), 0);
      Obj array = dict.findObj("Array");
      assertTrue(array.getAt(0).getBool());
      assertEquals("last", array.getAt(2).getName());
      assertEquals(4, dict.findObj("Stream").getRawStreamLength());
      assertEquals(dict.getObjNum(), NameTree.find(doc, "Dests").getValue(KEY).getObjNum());
      assertNull(NameTree.find(doc, "Dests").getValue(new byte[1]));
      assertNull(dict.findObj("Missing"));
      assertThrows(LumosaException.class, () -> dict.get("Missing"));
      assertThrows(LumosaException.class, () -> array.getAt(3));
      LumosaException error = assertThrows(LumosaException.class, dict::getNumber);
      assertTrue(error.getText(), error.getText().contains("GetNumber() can't be invoked"));
    }
  }

  /** What was replaced or erased may still be in use: it must not be freed before the document is closed. */
  @Test
  public void valuesOutliveTheirContainers() {
    try (PDFDoc doc = new PDFDoc()) {
      Obj dict = doc.createIndirectDict();
      for (int i = 0; i < 1000; i++) {
        Obj inner = dict.putDict("Dict");
        Obj number = inner.putNumber("Number", i);
        DictIterator entry = dict.find("Dict");
        Obj key = entry.key();
        if (i % 2 == 0) dict.erase("Dict");
        dict.putString("Dict", "in the place of what was there");
        assertEquals(i, number.getNumber(), 0);
        number.setNumber(-1);
        assertEquals("Dict", key.getName());
        entry.next();
        assertEquals(-1, dict.putArray("Array").pushBack(inner).findObj("Number").getNumber(), 0);
      }
    }
    try (ObjSet set = new ObjSet()) {
      Obj options = set.createFromJson("{\"a\": {\"b\": [1, \"two\"]}}");
      Obj list = options.findObj("a").findObj("b");
      options.erase("a");
      assertEquals("two", list.getAt(1).getAsPDFText());
      assertThrows(LumosaException.class, () -> set.createFromJson("{"));
    }
  }

  @Test
  public void passwordsProtectDocuments() {
    byte[] locked;
    String password = "Schlüssel";
    try (PDFDoc doc = new PDFDoc("examples/garden.pdf")) {
      assertNull(doc.getSecurityHandler());
      SecurityHandler handler = new SecurityHandler();
      handler.changeUserPassword(password);
      doc.setSecurityHandler(handler);
      assertThrows(IllegalStateException.class, handler::isAES); // now the document's
      SecurityHandler its = doc.getSecurityHandler();
      its.setPermission(SecurityHandler.PERMISSION_PRINT, false);
      locked = doc.save(0);
      doc.removeSecurity();
      assertEquals(6, its.getRevisionNumber());
    }
    try (PDFDoc doc = new PDFDoc(locked)) {
      assertTrue(doc.isEncrypted());
      assertFalse(doc.initStdSecurityHandler("wrong"));
      assertTrue(doc.initStdSecurityHandler(password));
      assertEquals(3, doc.getPagesCount());
    }
  }

  @Test
  public void changesCanBeUndone() {
    try (PDFDoc doc = new PDFDoc("examples/garden.pdf")) {
      UndoManager history = doc.getUndoManager();
      doc.getPage(1).setRotation(1);
      assertTrue(doc.hasChangesSinceSnapshot());
      DocSnapshot turned = history.takeSnapshot().currentState();
      assertTrue(history.undo().isOk());
      assertEquals(0, doc.getPage(1).getRotation());
      assertEquals(turned, history.getNextRedoSnapshot());
      history.redo();
      assertEquals(1, doc.getPage(1).getRotation());
    }
  }

  @Test
  public void objectsAreCopiedBetweenDocuments() {
    try (SDFDoc from = new SDFDoc("examples/garden.pdf"); SDFDoc to = new SDFDoc()) {
      Obj root = from.getTrailer().findObj("Root");
      Obj pages = root.findObj("Pages");
      Obj[] copies = to.importObjs(new Obj[] {root, pages}, new Obj[0]);
      assertEquals(copies[1], copies[0].findObj("Pages"));
      assertThrows(IllegalArgumentException.class, () -> to.importObjs(new Obj[] {root, copies[0]}, new Obj[0]));
      assertEquals("[R, R]", Arrays.toString(Arrays.stream(copies).map(c -> c.isIndirect() ? "R" : "?").toArray()));
    }
  }
}
