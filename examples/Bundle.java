import com.kavello.common.LumosaException;
import com.kavello.pdf.Action;
import com.kavello.pdf.Bookmark;
import com.kavello.pdf.Convert;
import com.kavello.pdf.Destination;
import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import com.kavello.pdf.PageSet;
import com.kavello.pdf.Stamper;
import com.kavello.sdf.SDFDoc;
import java.nio.file.Path;

/**
 * Makes one document of files of all kinds, such as a day's post: each has a bookmark, and all pages are numbered. Files
 * that can't become pages are named and left out.
 *
 * <pre>java -cp lumosa.jar Bundle.java RESULT FILE...</pre>
 */
public class Bundle {
  public static void main(String[] args) {
    if (args.length < 2) {
      System.err.println("Usage: Bundle.java RESULT FILE...");
      System.exit(2);
    }
    Lumosa.initialize();
    boolean hasAll = true;
    try (PDFDoc doc = new PDFDoc()) {
      for (int i = 1; i < args.length; i++) hasAll &= addFile(doc, args[i]);
      numberPages(doc);
      doc.save(args[0], SDFDoc.REMOVE_UNUSED);
    }
    if (!hasAll) System.exit(1);
  }

  // The bookmark comes first, so that those of the file stand behind it.
  private static boolean addFile(PDFDoc doc, String path) {
    int have = doc.getPagesCount();
    Bookmark bookmark = Bookmark.create(doc, Path.of(path).getFileName().toString());
    doc.addRootBookmark(bookmark);
    try {
      Convert.fileToPdf(doc, path);
    } catch (LumosaException error) {
      System.err.println(path + ": " + error.getText());
      bookmark.delete();
      return false;
    }
    bookmark.setAction(Action.createGoto(Destination.createFit(doc.getPage(have + 1))));
    return true;
  }

  private static void numberPages(PDFDoc doc) {
    int count = doc.getPagesCount();
    try (Stamper stamper = new Stamper(Stamper.FONT_SIZE, 9, 0)) {
      stamper.setAlignment(0, -1); // in the middle, at the bottom
      stamper.setPosition(0, 18);
      for (int i = 1; i <= count; i++) {
        try (PageSet page = new PageSet(i)) {
          stamper.stampText(doc, i + "/" + count, page);
        }
      }
    }
  }
}
