import com.kavello.pdf.ColorPt;
import com.kavello.pdf.Highlights;
import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import com.kavello.pdf.Rect;
import com.kavello.pdf.Redactor;
import com.kavello.pdf.Sanitizer;
import com.kavello.pdf.TextSearch;
import com.kavello.pdf.TextSearchResult;
import java.util.ArrayList;
import java.util.List;

/**
 * Blacks out a text wherever it stands on the pages, also within longer words, in capitals, in forms and in comments,
 * and removes it from the file. What else may have it goes, too: all that readers don't see on the pages, such as
 * bookmarks, attached files and scripts.
 *
 * <p>Missed is a word that is broken at the end of a line without a hyphen, and what only pictures show.
 *
 * <pre>java -cp lumosa.jar Redact.java DOCUMENT NEW-FILE TEXT</pre>
 */
public class Redact {
  public static void main(String[] args) {
    if (args.length != 3) {
      System.err.println("Usage: Redact.java DOCUMENT NEW-FILE TEXT");
      System.exit(2);
    }
    Lumosa.initialize();
    try (PDFDoc doc = new PDFDoc(args[0])) {
      if (doc.hasSignatures()) System.err.println("In the new file, the signatures of the document are void.");
      doc.flattenAnnotations(false); // what they show becomes text of the pages, and is searched
      List<Redactor.Area> areas = find(doc, args[2]);
      if (areas.isEmpty()) {
        System.err.println("No page has this text. Nothing was written.");
        System.exit(1);
      }
      Redactor.Appearance look = new Redactor.Appearance();
      look.areaColor = new ColorPt(0, 0, 0);
      Redactor.redact(doc, areas.toArray(new Redactor.Area[0]), look, false, false);
      Sanitizer.sanitizeDocument(doc, null);
      doc.save(args[1], 0);
      System.out.println("redacted: " + areas.size());
    }
  }

  private static List<Redactor.Area> find(PDFDoc doc, String wanted) {
    List<Redactor.Area> areas = new ArrayList<>();
    try (TextSearch search = new TextSearch()) {
      boolean goesOn = search.begin(doc, wanted, TextSearch.HIGHLIGHT, 0, 0); // 0, 0: on all pages
      while (goesOn) {
        try (TextSearchResult hit = search.run()) {
          goesOn = hit.getCode() == TextSearchResult.FOUND;
          Highlights parts = hit.getHighlights();
          for (parts.begin(doc); parts.hasNext(); parts.next()) add(hit.getPageNum(), parts.getCurrentQuads(), areas);
        }
      }
    }
    return areas;
  }

  // Each part of a line has four corners.
  private static void add(int page, double[] corners, List<Redactor.Area> areas) {
    for (int at = 0; at < corners.length; at += 8) {
      double x1 = corners[at], y1 = corners[at + 1], x2 = x1, y2 = y1;
      for (int i = at + 2; i < at + 8; i += 2) {
        x1 = Math.min(x1, corners[i]);
        x2 = Math.max(x2, corners[i]);
        y1 = Math.min(y1, corners[i + 1]);
        y2 = Math.max(y2, corners[i + 1]);
      }
      areas.add(new Redactor.Area(page, new Rect(x1, y1, x2, y2), false, ""));
    }
  }
}
