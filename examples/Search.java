import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import com.kavello.pdf.TextSearch;
import com.kavello.pdf.TextSearchResult;

/**
 * Prints where a document has some words, with the text around them.
 *
 * <pre>java -cp lumosa.jar Search.java DOCUMENT WORDS</pre>
 */
public class Search {
  public static void main(String[] args) {
    if (args.length != 2) {
      System.err.println("Usage: Search.java DOCUMENT WORDS");
      System.exit(2);
    }
    Lumosa.initialize();
    try (PDFDoc doc = new PDFDoc(args[0]); TextSearch search = new TextSearch()) {
      search.begin(doc, args[1], TextSearch.AMBIENT_STRING, 0, 0); // 0, 0: on all pages
      while (true) {
        try (TextSearchResult hit = search.run()) {
          if (hit.getCode() != TextSearchResult.FOUND) break;
          System.out.println("page " + hit.getPageNum() + ": " + hit.getAmbientStr());
        }
      }
    }
  }
}
