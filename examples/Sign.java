import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import com.kavello.sdf.SDFDoc;

/**
 * Signs a document with the private key of a PKCS #12 file, whose password is in the variable KEY_PASSWORD.
 *
 * <pre>KEY_PASSWORD=... java -cp lumosa.jar Sign.java DOCUMENT KEY-FILE RESULT</pre>
 */
public class Sign {
  public static void main(String[] args) {
    String password = System.getenv("KEY_PASSWORD");
    if (args.length != 3 || password == null) {
      System.err.println("Usage: KEY_PASSWORD=... Sign.java DOCUMENT KEY-FILE RESULT");
      System.exit(2);
    }
    Lumosa.initialize();
    try (PDFDoc doc = new PDFDoc(args[0])) {
      if (doc.hasSignatures() && doc.hasRepairedXRef())
        throw new IllegalStateException("The file is damaged: written anew, it would lose its signatures");
      doc.createDigitalSignatureField().signOnNextSave(args[1], password);
      // An update keeps the signatures that are there already. A damaged file can't be updated, only written anew.
      doc.save(args[2], doc.hasRepairedXRef() ? 0 : SDFDoc.INCREMENTAL);
    }
  }
}
