import com.kavello.pdf.Convert;
import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;

/**
 * Writes a document in another format, which the ending of the new name tells: XPS, TIFF, EPUB, SVG, EMF, or HTML, which
 * is a folder.
 *
 * <pre>java -cp lumosa.jar FromPdf.java DOCUMENT RESULT</pre>
 */
public class FromPdf {
  public static void main(String[] args) {
    if (args.length != 2) {
      System.err.println("Usage: FromPdf.java DOCUMENT RESULT");
      System.exit(2);
    }
    Lumosa.initialize();
    try (PDFDoc doc = new PDFDoc(args[0])) {
      write(doc, args[1]);
    }
  }

  private static void write(PDFDoc doc, String path) {
    String ending = path.substring(path.lastIndexOf('.') + 1).toLowerCase();
    switch (ending) {
      case "xps": Convert.docToXps(doc, path, null); break;
      case "tif":
      case "tiff": Convert.docToTiff(doc, path, null); break;
      case "epub": Convert.docToEpub(doc, path, null, null); break;
      case "svg": Convert.docToSvg(doc, path, null); break;
      case "emf": Convert.docToEmf(doc, path); break;
      case "html": Convert.docToHtml(doc, path, null); break;
      default: throw new IllegalArgumentException(path + ": unknown format");
    }
  }
}
