import com.kavello.pdf.ColorPt;
import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import com.kavello.pdf.Redactor;
import com.kavello.pdf.Sanitizer;
import com.kavello.pdf.TextExtractor;
import com.kavello.pdf.TextLine;
import com.kavello.pdf.TextWord;
import java.util.ArrayList;
import java.util.List;

/**
 * Blacks out a word wherever it stands on the pages, also in forms and comments, and removes it from the file. What else
 * may have it goes, too: all that readers don't see on the pages, such as bookmarks, attached files and scripts.
 *
 * <pre>java -cp lumosa.jar Redact.java DOCUMENT NEW-FILE WORD</pre>
 */
public class Redact {
  public static void main(String[] args) {
    if (args.length != 3) {
      System.err.println("Usage: Redact.java DOCUMENT NEW-FILE WORD");
      System.exit(2);
    }
    Lumosa.initialize();
    try (PDFDoc doc = new PDFDoc(args[0])) {
      doc.flattenAnnotations(false); // what they show becomes text of the pages, and is searched
      List<Redactor.Area> areas = new ArrayList<>();
      for (int page = 1; page <= doc.getPagesCount(); page++) findWord(doc, page, args[2], areas);
      Redactor.Appearance look = new Redactor.Appearance();
      look.areaColor = new ColorPt(0, 0, 0);
      Redactor.redact(doc, areas.toArray(new Redactor.Area[0]), look, false, false);
      Sanitizer.sanitizeDocument(doc, null);
      doc.save(args[1], 0);
      System.out.println("redacted: " + areas.size());
    }
  }

  private static void findWord(PDFDoc doc, int page, String wanted, List<Redactor.Area> areas) {
    try (TextExtractor extractor = new TextExtractor()) {
      extractor.begin(doc.getPage(page), null, TextExtractor.BREAK_AT_PUNCTUATION);
      for (TextLine line = extractor.getFirstLine(); line != null; line = line.getNextLine())
        for (TextWord word = line.getFirstWord(); word != null; word = word.getNextWord())
          if (word.getString().equals(wanted)) areas.add(new Redactor.Area(page, word.getBBox(), false, ""));
    }
  }
}
