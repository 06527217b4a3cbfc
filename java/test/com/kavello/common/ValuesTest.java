package com.kavello.common;

import static org.junit.Assert.assertArrayEquals;
import static org.junit.Assert.assertEquals;

import com.kavello.pdf.ColorPt;
import com.kavello.pdf.Date;
import com.kavello.pdf.PDFDoc;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Obj;
import java.lang.reflect.Method;
import java.util.Arrays;
import org.junit.Test;

/** Values are plain Java objects; the native methods for their records give the same answers. */
public class ValuesTest {
  private static Object call(Object value, String name, Object... arguments) throws Exception {
    try (Record record = (Record) value.getClass().getMethod("record").invoke(value)) {
      Object[] all = new Object[arguments.length + 1];
      all[0] = record.handle();
      System.arraycopy(arguments, 0, all, 1, arguments.length);
      for (Method method : value.getClass().getDeclaredMethods()) {
        if (!method.getName().equals(name) || method.getParameterCount() != all.length) continue;
        method.setAccessible(true);
        return method.invoke(null, all);
      }
      throw new NoSuchMethodException(name);
    }
  }

  @Test
  public void areWhatTheLibraryHas() throws Exception {
    for (double[] n : new double[][] {{2, 0.5, -1, 3, 7, -9.25}, {1, 2, 2, 4, 1, 1}, {0, 0, 0, 0, 1e12, Double.NaN}}) {
      Matrix2D matrix = new Matrix2D(n[0], n[1], n[2], n[3], n[4], n[5]);
      assertEquals(call(matrix, "HashCode"), matrix.hashCode());
      assertArrayEquals((double[]) call(matrix, "Mult", 3.0, 4.0), matrix.mult(3, 4), 1e-12);
      assertEquals(Matrix2D.take((long) call(matrix, "Inverse")).toString(), matrix.inverse().toString());
      assertEquals(call(matrix, "getC"), matrix.c);
      Rect rect = new Rect(n[0], n[1], n[4], n[3]);
      assertEquals(call(rect, "HashCode"), rect.hashCode());
      assertEquals(call(rect, "Width"), rect.width());
      assertEquals(call(rect, "Contains", 3.0, 0.0), rect.contains(3, 0));
      ColorPt color = new ColorPt(n);
      assertEquals(call(color, "HashCode"), color.hashCode());
      assertEquals(call(color, "Get", 5), color.get(5));
    }
    Matrix2D turn = Matrix2D.rotationMatrix(1).multiply(new Matrix2D(1, 2, 3, 4, 5, 6)).scale(2, 3).postTranslate(1, 1);
    double[] point = Matrix2D.rotationMatrix(1).mult(1 * 2 + 3 * 3 + 5, 2 * 2 + 4 * 3 + 6);
    assertArrayEquals(point, turn.mult(0, 0), 1e-12);
    Date date = new Date(2024, 1, 2, 3, 4, 5, '+', 1, 30);
    assertEquals(call(date, "HashCode"), date.hashCode());
    assertEquals((short) 2024, call(date, "GetYear"));
    assertEquals(-2126442496, new Date(2024, 1, 1, 0, 0, 0).hashCode());
  }

  @Test
  public void areWrittenIntoDocuments() {
    try (PDFDoc doc = new PDFDoc()) {
      Obj text = doc.createIndirectString("");
      Date date = new Date(2024, 1, 2, 3, 4, 5, '+', 1, 30);
      date.write(text);
      assertEquals("D:20240102030405+01'30'", text.getAsPDFText());
      assertEquals(date, Date.read(text));
      Obj array = doc.createIndirectDict().putRect("Box", 0, 0, 0, 0);
      new Rect(1, 2, 3, 4).write(array);
      assertEquals(new Rect(1, 2, 3, 4), Rect.read(array));
      assertEquals(
          "[1.0, 2.0]", Arrays.toString(new double[] {array.getAt(0).getNumber(), array.getAt(1).getNumber()}));
    }
  }
}
