import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import com.kavello.pdf.TransPDF;
import com.kavello.sdf.SDFDoc;

/**
 * Gives the text of a document to translators as an XLIFF file, or saves a copy of the document with what they have
 * written.
 *
 * <pre>java -cp lumosa.jar Translate.java DOCUMENT TEXT.xlf
 * java -cp lumosa.jar Translate.java DOCUMENT TRANSLATED.xlf RESULT</pre>
 */
public class Translate {
  public static void main(String[] args) {
    if (args.length != 2 && args.length != 3) {
      System.err.println("Usage: Translate.java DOCUMENT TEXT.xlf [RESULT]");
      System.exit(2);
    }
    Lumosa.initialize();
    try (PDFDoc doc = new PDFDoc(args[0])) {
      if (args.length == 2) {
        TransPDF.extractXLIFF(doc, args[1], null);
        return;
      }
      if (doc.hasSignatures()) System.err.println("In the new file, the signatures of the document are void.");
      TransPDF.applyXLIFF(doc, args[1], null);
      doc.save(args[2], SDFDoc.REMOVE_UNUSED);
    }
  }
}
