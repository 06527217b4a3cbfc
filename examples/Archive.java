import com.kavello.pdf.Lumosa;
import com.kavello.pdf.pdfa.PDFACompliance;

/**
 * Makes a document fit for an archive, which keeps all that it needs to look the same in many years (PDF/A-2b), and tells
 * what is left to mend by hand.
 *
 * <pre>java -cp lumosa.jar Archive.java DOCUMENT RESULT</pre>
 */
public class Archive {
  public static void main(String[] args) {
    if (args.length != 2) {
      System.err.println("Usage: Archive.java DOCUMENT RESULT");
      System.exit(2);
    }
    Lumosa.initialize();
    try (PDFACompliance conversion = examine(true, args[0])) {
      conversion.save(args[1], false);
    }
    try (PDFACompliance check = examine(false, args[1])) {
      for (int i = 0; i < check.getErrorCount(); i++) {
        System.out.println(PDFACompliance.getPDFAErrorMessage(check.getError(i)));
      }
      if (check.getErrorCount() > 0) System.exit(1);
    }
  }

  private static PDFACompliance examine(boolean convert, String path) {
    return new PDFACompliance(convert, path, null, PDFACompliance.LEVEL_2B, 10, false);
  }
}
