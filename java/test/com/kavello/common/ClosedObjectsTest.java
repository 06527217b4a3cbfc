package com.kavello.common;

import static org.junit.Assert.assertEquals;
import static org.junit.Assert.assertNotNull;
import static org.junit.Assert.assertThrows;
import static org.junit.Assert.assertTrue;

import com.kavello.filters.FilterReader;
import com.kavello.filters.FilterWriter;
import com.kavello.filters.MemoryFilter;
import com.kavello.pdf.Action;
import com.kavello.pdf.Bookmark;
import com.kavello.pdf.ColorPt;
import com.kavello.pdf.Date;
import com.kavello.pdf.Destination;
import com.kavello.pdf.ErrorReport;
import com.kavello.pdf.FileSpec;
import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import com.kavello.pdf.PDFDraw;
import com.kavello.pdf.PDFRasterizer;
import com.kavello.pdf.Page;
import com.kavello.pdf.PageSet;
import com.kavello.pdf.Rect;
import com.kavello.sdf.NameTree;
import com.kavello.sdf.NumberTree;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjSet;
import com.kavello.sdf.SDFDoc;
import com.kavello.sdf.SecurityHandler;
import java.io.ByteArrayInputStream;
import java.io.ByteArrayOutputStream;
import java.io.InputStream;
import java.io.OutputStream;
import java.lang.reflect.Array;
import java.lang.reflect.InvocationTargetException;
import java.lang.reflect.Method;
import java.lang.reflect.Modifier;
import java.util.ArrayDeque;
import java.util.ArrayList;
import java.util.HashMap;
import java.util.List;
import java.util.Map;
import java.util.Set;
import org.junit.Test;

/** Each public method of an object must refuse it once it is closed: one that forgets ends the virtual machine. */
public class ClosedObjectsTest {
  private static final Set<String> NO_USE = Set.of("close", "equals", "hashCode", "toString", "handle", "needs", "copy");

  private final Map<Class<?>, Object> found = new HashMap<>();

  @Test
  public void refuseAllCalls() throws Exception {
    Lumosa.initialize();
    List<NativeObject> closed = gather(); // one object of each class
    found.clear();
    gather(); // others, which are arguments
    for (NativeObject object : closed) {
      if (object instanceof AutoCloseable) ((AutoCloseable) object).close();
    }
    List<String> checked = new ArrayList<>();
    for (NativeObject object : closed) {
      for (Method method : object.getClass().getMethods()) {
        if (method.getDeclaringClass().getName().startsWith("java.") || NO_USE.contains(method.getName())) continue;
        if (Modifier.isStatic(method.getModifiers()) || method.isBridge()) continue;
        Object[] arguments = new Object[method.getParameterCount()];
        for (int i = 0; i < arguments.length; i++) arguments[i] = sample(method.getParameterTypes()[i], method);
        InvocationTargetException thrown =
            assertThrows(method.toString(), InvocationTargetException.class, () -> method.invoke(object, arguments));
        assertEquals(method.toString(), IllegalStateException.class, thrown.getCause().getClass());
        checked.add(method.toString());
      }
    }
    assertTrue(checked.size() + " methods", checked.size() > 300);
  }

  /** Opens a document and walks through all that its getters give. */
  private List<NativeObject> gather() throws Exception {
    PDFDoc doc = new PDFDoc("examples/garden.pdf");
    Page page = doc.getPage(1);
    SDFDoc low = page.getSDFObj().getDoc();
    Bookmark bookmark = Bookmark.create(doc, "Trees");
    doc.addRootBookmark(bookmark);
    MemoryFilter memory = new MemoryFilter(64);
    Obj trees = doc.createIndirectDict();
    ArrayDeque<NativeObject> waiting = new ArrayDeque<>(List.of(
        doc, low, page, bookmark, memory, new FilterReader(memory), new FilterWriter(memory), new PDFDraw(72),
        new PDFRasterizer(), new ObjSet(), new SecurityHandler(), Action.createResetForm(doc), Destination.createFit(page),
        FileSpec.createURL(doc, "https://example.org"), NameTree.create(doc, "Dests"), new NumberTree(trees),
        new PageSet(1)));
    List<NativeObject> all = new ArrayList<>();
    while (!waiting.isEmpty()) {
      NativeObject object = waiting.remove();
      if (found.putIfAbsent(object.getClass(), object) != null) continue;
      all.add(object);
      for (Method method : object.getClass().getMethods()) {
        boolean isGetter = method.getParameterCount() == 0 && !Modifier.isStatic(method.getModifiers());
        if (!isGetter || !NativeObject.class.isAssignableFrom(method.getReturnType())) continue;
        try {
          Object got = method.invoke(object);
          if (got != null) waiting.add((NativeObject) got);
        } catch (InvocationTargetException e) { // not of this kind
          if (!(e.getCause() instanceof LumosaException)) throw e;
        }
      }
    }
    return all;
  }

  private Object sample(Class<?> type, Method method) {
    if (type.isArray()) {
      Object array = Array.newInstance(type.getComponentType(), 1);
      Array.set(array, 0, sample(type.getComponentType(), method));
      return array;
    }
    if (type == boolean.class) return true;
    if (type == byte.class) return (byte) 1;
    if (type == double.class) return 1.0;
    if (type == int.class) return 1;
    if (type == long.class) return 1L;
    if (type == String.class || type == Object.class) return "x";
    if (type == Rect.class) return new Rect(0, 0, 1, 1);
    if (type == Matrix2D.class) return Matrix2D.IDENTITY;
    if (type == ColorPt.class) return new ColorPt(1);
    if (type == Date.class) return Date.now();
    if (type == InputStream.class) return new ByteArrayInputStream(new byte[1]);
    if (type == OutputStream.class) return new ByteArrayOutputStream();
    if (type == ErrorReport.class) return (ErrorReport) (message, data) -> {};
    Object object = found.values().stream().filter(type::isInstance).findFirst().orElse(null);
    assertNotNull("a sample of " + type + " for " + method, object);
    return object;
  }
}
