import com.kavello.common.LumosaException;
import com.kavello.pdf.Convert;
import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import java.nio.file.Path;
import java.util.Arrays;

/**
 * Makes a PDF file of each file, several at a time, as a server does: a job that fails tells why, and the others go on.
 *
 * <pre>java -cp lumosa.jar ConvertAll.java FOLDER FILE...</pre>
 *
 * The results are named after the files, so two files of one name need a run each, into folders of their own.
 */
public class ConvertAll {
  public static void main(String[] args) {
    if (args.length < 2) {
      System.err.println("Usage: ConvertAll.java FOLDER FILE...");
      System.exit(2);
    }
    Lumosa.initialize(); // once; any thread can use the library then
    Path folder = Path.of(args[0]);
    long failed = Arrays.stream(args).skip(1).parallel().filter(file -> !convert(file, folder)).count();
    if (failed > 0) System.exit(1);
  }

  private static boolean convert(String file, Path folder) {
    String result = folder.resolve(Path.of(file).getFileName() + ".pdf").toString();
    try (PDFDoc doc = new PDFDoc()) {
      Convert.fileToPdf(doc, file);
      doc.save(result, 0);
      return true;
    } catch (LumosaException error) {
      System.err.println(file + ": " + error.getText());
      return false;
    }
  }
}
