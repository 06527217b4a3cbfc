import com.kavello.pdf.Convert;
import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;

/**
 * Makes one document of files of all kinds: the pages of one come behind those of the other.
 *
 * <pre>java -cp lumosa.jar ToPdf.java RESULT FILE...</pre>
 */
public class ToPdf {
  public static void main(String[] args) {
    if (args.length < 2) {
      System.err.println("Usage: ToPdf.java RESULT FILE...");
      System.exit(2);
    }
    Lumosa.initialize();
    try (PDFDoc doc = new PDFDoc()) {
      for (int i = 1; i < args.length; i++) Convert.fileToPdf(doc, args[i]);
      doc.save(args[0], 0);
    }
  }
}
