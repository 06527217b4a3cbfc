package com.kavello.common;

import static org.junit.Assert.assertEquals;
import static org.junit.Assert.assertNotNull;
import static org.junit.Assert.assertThrows;
import static org.junit.Assert.assertTrue;

import com.kavello.crypto.AlgorithmIdentifier;
import com.kavello.crypto.DigestAlgorithm;
import com.kavello.crypto.RSASSAPSSParams;
import com.kavello.crypto.X509Certificate;
import com.kavello.fdf.FDFDoc;
import com.kavello.filters.FilterReader;
import com.kavello.filters.FilterWriter;
import com.kavello.filters.MemoryFilter;
import com.kavello.layout.FlowDocument;
import com.kavello.layout.Table;
import com.kavello.layout.TableRow;
import com.kavello.pdf.Action;
import com.kavello.pdf.ActionParameter;
import com.kavello.pdf.Bookmark;
import com.kavello.pdf.BorderStyle;
import com.kavello.pdf.CMSSignatureOptions;
import com.kavello.pdf.CharData;
import com.kavello.pdf.ColorPt;
import com.kavello.pdf.ColorSpace;
import com.kavello.pdf.ContentReplacer;
import com.kavello.pdf.Convert;
import com.kavello.pdf.CubicCurveBuilder;
import com.kavello.pdf.Date;
import com.kavello.pdf.Destination;
import com.kavello.pdf.DigitalSignatureField;
import com.kavello.pdf.Element;
import com.kavello.pdf.ElementBuilder;
import com.kavello.pdf.ElementReader;
import com.kavello.pdf.ElementWriter;
import com.kavello.pdf.ErrorReport;
import com.kavello.pdf.Field;
import com.kavello.pdf.FileSpec;
import com.kavello.pdf.Flattener;
import com.kavello.pdf.Font;
import com.kavello.pdf.Function;
import com.kavello.pdf.GeometryCollection;
import com.kavello.pdf.HTML2PDF;
import com.kavello.pdf.Highlights;
import com.kavello.pdf.Image;
import com.kavello.pdf.KeyFile;
import com.kavello.pdf.KeyStrokeEventData;
import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import com.kavello.pdf.PDFDraw;
import com.kavello.pdf.PDFRasterizer;
import com.kavello.pdf.Page;
import com.kavello.pdf.PageLabel;
import com.kavello.pdf.PageSet;
import com.kavello.pdf.PatternColor;
import com.kavello.pdf.Rect;
import com.kavello.pdf.SignatureHandler;
import com.kavello.pdf.Stamper;
import com.kavello.pdf.TextExtractor;
import com.kavello.pdf.TextSearch;
import com.kavello.pdf.TimestampingConfiguration;
import com.kavello.pdf.VerificationOptions;
import com.kavello.pdf.VerificationResult;
import com.kavello.pdf.ViewChangeCollection;
import com.kavello.pdf.annots.Caret;
import com.kavello.pdf.annots.CheckBoxWidget;
import com.kavello.pdf.annots.Circle;
import com.kavello.pdf.annots.ComboBoxWidget;
import com.kavello.pdf.annots.FileAttachment;
import com.kavello.pdf.annots.FreeText;
import com.kavello.pdf.annots.Highlight;
import com.kavello.pdf.annots.Ink;
import com.kavello.pdf.annots.Line;
import com.kavello.pdf.annots.Link;
import com.kavello.pdf.annots.ListBoxWidget;
import com.kavello.pdf.annots.Movie;
import com.kavello.pdf.annots.PolyLine;
import com.kavello.pdf.annots.Polygon;
import com.kavello.pdf.annots.Popup;
import com.kavello.pdf.annots.PushButtonWidget;
import com.kavello.pdf.annots.QuadPoint;
import com.kavello.pdf.annots.RadioButtonGroup;
import com.kavello.pdf.annots.Redaction;
import com.kavello.pdf.annots.RubberStamp;
import com.kavello.pdf.annots.Screen;
import com.kavello.pdf.annots.SignatureWidget;
import com.kavello.pdf.annots.Sound;
import com.kavello.pdf.annots.Square;
import com.kavello.pdf.annots.Squiggly;
import com.kavello.pdf.annots.StrikeOut;
import com.kavello.pdf.annots.Text;
import com.kavello.pdf.annots.TextWidget;
import com.kavello.pdf.annots.Underline;
import com.kavello.pdf.annots.Watermark;
import com.kavello.pdf.ocg.Config;
import com.kavello.pdf.ocg.Context;
import com.kavello.pdf.ocg.Group;
import com.kavello.pdf.ocg.OCMD;
import com.kavello.pdf.struct.AttrObj;
import com.kavello.pdf.struct.ClassMap;
import com.kavello.pdf.struct.RoleMap;
import com.kavello.pdf.struct.SElement;
import com.kavello.pdf.struct.STree;
import com.kavello.pdf.pdfa.PDFACompliance;
import com.kavello.pdf.pdfua.PDFUAConformance;
import com.kavello.sdf.Doc;
import com.kavello.sdf.NameTree;
import com.kavello.sdf.NumberTree;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjSet;
import com.kavello.sdf.SecurityHandler;
import java.awt.image.BufferedImage;
import java.io.ByteArrayInputStream;
import java.io.ByteArrayOutputStream;
import java.io.InputStream;
import java.io.OutputStream;
import java.lang.reflect.Array;
import java.lang.reflect.InvocationTargetException;
import java.lang.reflect.Method;
import java.lang.reflect.Modifier;
import java.lang.reflect.Proxy;
import java.util.ArrayDeque;
import java.util.ArrayList;
import java.util.HashMap;
import java.util.List;
import java.util.Map;
import java.util.Set;
import org.junit.Test;

/** Each public method of an object must refuse it once it is closed: one that forgets ends the virtual machine. */
public class ClosedObjectsTest {
  private static final Set<String> NO_USE =
      Set.of("close", "equals", "hashCode", "toString", "handle", "needs", "copy", "unlock", "unlockRead");

  private static final Set<String> NO_GETTERS = Set.of("next", "pathEnd", "end"); // these go on with something else

  private final Map<Class<?>, Object> found = new HashMap<>();
  private CharData character;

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
    Rect rect = new Rect(0, 0, 100, 100);
    Bookmark bookmark = Bookmark.create(doc, "Trees");
    doc.addRootBookmark(bookmark);
    Config layers = Config.create(doc, true);
    Group layer = Group.create(doc, "Paths");
    MemoryFilter memory = new MemoryFilter(64);
    Font font = Font.create(doc, Font.HELVETICA, false);
    ElementBuilder builder = new ElementBuilder();
    ElementReader reader = new ElementReader();
    reader.begin(page);
    Element element = reader.next();
    while (element.getType() != Element.TEXT) element = reader.next();
    character = element.getChars().get(0);
    Field field = doc.fieldCreate("name", Field.TEXT, "x", "y");
    ArrayDeque<NativeObject> waiting = new ArrayDeque<>(List.of(doc, page.getSDFObj().getDoc(), page, bookmark, memory,
        new FilterReader(memory), new FilterWriter(memory), new PDFDraw(72), new PDFRasterizer(), new ObjSet(),
        new SecurityHandler(), Action.createResetForm(doc), Destination.createFit(page),
        FileSpec.createURL(doc, "https://example.org"), NameTree.create(doc, "Dests"),
        new NumberTree(doc.createIndirectDict()), new PageSet(1), layers, layer, new Context(layers),
        OCMD.create(doc, layer.getSDFObj(), OCMD.ALL_ON), reader, element, element.getGState(), builder,
        new ElementWriter(), font, font.getShapedText("x"), new CubicCurveBuilder(), new GeometryCollection(doc, 1),
        ColorSpace.create(doc.createIndirectName("DeviceRGB")), field, new ViewChangeCollection(),
        new KeyStrokeEventData("name", "", "x", 0, 0), new ActionParameter(Action.createResetForm(doc)),
        Image.create(doc, new BufferedImage(1, 1, BufferedImage.TYPE_INT_RGB)), TextWidget.create(doc, rect, field),
        CheckBoxWidget.create(doc, rect, "check"), ComboBoxWidget.create(doc, rect, "combo"),
        ListBoxWidget.create(doc, rect, "list"), PushButtonWidget.create(doc, rect, "push"),
        SignatureWidget.create(doc, rect), RadioButtonGroup.create(doc, "radio").add(rect, "on")));
    for (Class<?> kind : List.of(Caret.class, Circle.class, FreeText.class, Highlight.class, Ink.class, Line.class,
             Link.class, Movie.class, Polygon.class, PolyLine.class, Popup.class, Redaction.class, Screen.class,
             Sound.class, Square.class, Squiggly.class, StrikeOut.class, Underline.class, Watermark.class)) {
      waiting.add((NativeObject) kind.getMethod("create", Doc.class, Rect.class).invoke(null, doc, rect));
    }
    Obj pattern = makeGradient(doc);
    waiting.add(new PatternColor(pattern));
    Obj marked = doc.createIndirectDict();
    marked.putNumber("K", 0);
    SElement paragraph = new SElement(marked);
    waiting.addAll(List.of(paragraph, paragraph.getAsContentItem(0), new STree(marked), new RoleMap(marked),
        new ClassMap(marked), new AttrObj(marked)));
    waiting.addAll(sign());
    waiting.addAll(layOut());
    waiting.addAll(List.of(new Stamper(Stamper.FONT_SIZE, 12, 0), new ContentReplacer(), new Flattener(),
        new PDFACompliance(false, "examples/garden.pdf", null),
        Convert.universalConversion("examples/garden.pdf", null), Convert.createBlackBoxContext(""), new PDFUAConformance(),
        Convert.createReflow(page, null)));
    waiting.addAll(List.of(new HTML2PDF(), new HTML2PDF.WebPageSettings(), new HTML2PDF.Proxy(),
        new HTML2PDF.TOCSettings()));
    TextExtractor extractor = new TextExtractor();
    extractor.begin(page);
    TextSearch search = new TextSearch();
    search.begin(doc, "a", TextSearch.HIGHLIGHT, 1, 0);
    Highlights highlights = search.run().getHighlights();
    highlights.begin(doc);
    FDFDoc data = new FDFDoc();
    waiting.addAll(List.of(extractor, search, highlights, data, data.fieldCreate("name", Field.TEXT, "x")));
    waiting.add(new Function(pattern.findObj("Shading").findObj("Function")));
    waiting.add(Text.create(doc, 1, 1));
    waiting.add(RubberStamp.create(doc, rect));
    waiting.add(FileAttachment.create(doc, rect, "examples/garden.pdf"));

    List<NativeObject> all = new ArrayList<>();
    while (!waiting.isEmpty()) {
      NativeObject object = waiting.remove();
      if (found.putIfAbsent(object.getClass(), object) != null) continue;
      all.add(object);
      for (Method method : object.getClass().getMethods()) {
        boolean isGetter = method.getParameterCount() == 0 && !Modifier.isStatic(method.getModifiers());
        if (!isGetter || !NativeObject.class.isAssignableFrom(method.getReturnType())) continue;
        if (NO_GETTERS.contains(method.getName())) continue;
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

  /** What comes of a signed document. */
  private static List<NativeObject> sign() throws Exception {
    PDFDoc doc = new PDFDoc("examples/garden.pdf");
    DigitalSignatureField field = doc.createDigitalSignatureField();
    field.certifyOnNextSave(KeyFile.getPath(), KeyFile.PASSWORD);
    doc = new PDFDoc(doc.save(0));
    field = doc.getDigitalSignatureFieldIterator().next();
    VerificationOptions options = new VerificationOptions(0);
    options.enableOnlineRevocationChecking(false);
    VerificationResult result = field.verify(options);
    X509Certificate certificate = field.getSignerCertFromCMS();
    return List.of(field, options, result, certificate, certificate.getExtensions()[0],
        certificate.getSubjectField().getAllAttributesAndValues()[0], new CMSSignatureOptions(),
        AlgorithmIdentifier.createFromDigestAlgorithm(DigestAlgorithm.SHA256), new RSASSAPSSParams(),
        new TimestampingConfiguration("http://localhost:1"));
  }

  private static List<NativeObject> layOut() {
    FlowDocument doc = new FlowDocument();
    Table table = doc.addTable();
    TableRow row = table.addTableRow();
    com.kavello.layout.List list = doc.addList();
    return List.of(doc, table, row, row.addTableCell(), list, list.addItem(), doc.addParagraph().addText("x"),
        doc.getBody().getContentNodeIterator().next());
  }

  private static Obj makeGradient(PDFDoc doc) {
    Obj pattern = doc.createIndirectDict();
    pattern.putNumber("PatternType", 2);
    Obj shading = pattern.putDict("Shading");
    shading.putNumber("ShadingType", 2);
    shading.putName("ColorSpace", "DeviceGray");
    shading.putRect("Coords", 0, 0, 1, 1);
    Obj function = shading.putDict("Function");
    function.putNumber("FunctionType", 2);
    function.putNumber("N", 1);
    Obj domain = function.putArray("Domain");
    domain.pushBackNumber(0);
    domain.pushBackNumber(1);
    return pattern;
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
    if (type == BorderStyle.class) return new BorderStyle(BorderStyle.SOLID, 1);
    if (type == QuadPoint.class) return new QuadPoint(0, 0, 1, 0, 0, 1, 1, 1);
    if (type == PageLabel.class) return PageLabel.create((Doc) found.get(PDFDoc.class), 0, "", 1);
    if (type == CharData.class) return character;
    if (type == BufferedImage.class) return new BufferedImage(1, 1, BufferedImage.TYPE_INT_RGB);
    if (type == InputStream.class) return new ByteArrayInputStream(new byte[1]);
    if (type == SignatureHandler.class) {
      return Proxy.newProxyInstance(type.getClassLoader(), new Class<?>[] {type}, (proxy, called, given) -> null);
    }
    if (type == OutputStream.class) return new ByteArrayOutputStream();
    if (type == ErrorReport.class) return (ErrorReport) (message, data) -> {};
    Object object = found.values().stream().filter(type::isInstance).findFirst().orElse(null);
    assertNotNull("a sample of " + type + " for " + method, object);
    return object;
  }
}
