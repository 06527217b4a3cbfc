import com.kavello.common.LumosaIterator;
import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import com.kavello.pdf.PDFDraw;
import com.kavello.pdf.Page;
import com.kavello.sdf.SDFDoc;

/**
 * A first look at Lumosa from Java: opens a document, turns its first page, draws it and saves a copy.
 *
 * <pre>java -cp lumosa.jar Tour.java DOCUMENT PICTURE COPY</pre>
 */
public class Tour {
  public static void main(String[] args) {
    if (args.length != 3) {
      System.err.println("Usage: Tour.java DOCUMENT PICTURE COPY");
      System.exit(2);
    }
    Lumosa.initialize();
    try (PDFDoc doc = new PDFDoc(args[0]); PDFDraw draw = new PDFDraw(100)) {
      int number = 0;
      for (LumosaIterator<Page> pages = doc.getPageIterator(); pages.hasNext();) {
        Page page = pages.next();
        System.out.printf(
            "page %d  %.0f x %.0f%n", ++number, page.getPageWidth(Page.CROP_BOX), page.getPageHeight(Page.CROP_BOX));
      }
      Page first = doc.getPage(1);
      first.setRotation(Page.ROTATE_90);
      draw.export(first, args[1], "PNG");
      doc.save(args[2], SDFDoc.INCREMENTAL);
    }
  }
}
