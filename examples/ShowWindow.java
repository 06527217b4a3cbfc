import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import com.kavello.pdf.PDFViewCtrl;
import java.awt.image.BufferedImage;
import java.io.File;
import java.io.IOException;
import javax.imageio.ImageIO;

/**
 * Shows a page in a window of a viewer. This program has no screen, so it writes what the window shows as a picture.
 *
 * <pre>java -cp lumosa.jar ShowWindow.java DOCUMENT PAGE PICTURE.png</pre>
 */
public class ShowWindow {
  public static void main(String[] args) throws InterruptedException, IOException {
    if (args.length != 3) {
      System.err.println("Usage: ShowWindow.java DOCUMENT PAGE PICTURE.png");
      System.exit(2);
    }
    Lumosa.initialize();
    try (PDFDoc doc = new PDFDoc(args[0]); PDFViewCtrl view = new PDFViewCtrl()) {
      view.onSize(1000, 1200);
      view.setPagePresentationMode(PDFViewCtrl.SINGLE_CONT);
      view.setDoc(doc);
      if (!view.setCurrentPage(Integer.parseInt(args[1]))) System.err.println("There is no page " + args[1]);

      // A program with a screen paints the picture again each time that its RenderListener hears of a new one.
      while (!view.isFinishedRendering(true)) Thread.sleep(1);
      int width = view.getBufferWidth(), height = view.getBufferHeight();
      int[] pixels = new int[width * height];
      view.getBuffer(pixels);
      BufferedImage picture = new BufferedImage(width, height, BufferedImage.TYPE_INT_RGB);
      picture.setRGB(0, 0, width, height, pixels, 0, width);
      ImageIO.write(picture, "png", new File(args[2]));
    }
  }
}
