import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import com.kavello.pdf.Page;
import com.kavello.pdf.Rect;
import com.kavello.pdf.annots.Circle;
import com.kavello.pdf.annots.FreeText;
import com.kavello.sdf.SDFDoc;

/**
 * Puts a text box and a circle on the first page, as a reviewer would.
 *
 * <pre>java -cp lumosa.jar Annotate.java DOCUMENT TEXT RESULT</pre>
 */
public class Annotate {
  public static void main(String[] args) {
    if (args.length != 3) {
      System.err.println("Usage: Annotate.java DOCUMENT TEXT RESULT");
      System.exit(2);
    }
    Lumosa.initialize();
    try (PDFDoc doc = new PDFDoc(args[0])) {
      Page page = doc.getPage(1);
      Circle circle = Circle.create(doc, new Rect(50, 50, 150, 100));
      page.annotPushBack(circle);
      circle.refreshAppearance(); // draws it as it is now: viewers show that

      FreeText note = FreeText.create(doc, new Rect(160, 60, 300, 90));
      note.setContents(args[1]);
      page.annotPushBack(note);
      note.refreshAppearance();
      // Signatures stay valid in an update only. A damaged file can't be updated.
      boolean update = doc.hasSignatures() && !doc.hasRepairedXRef();
      if (doc.hasSignatures() && !update) System.err.println("In the new file, the signatures are void.");
      doc.save(args[2], update ? SDFDoc.INCREMENTAL : 0);
    }
  }
}
