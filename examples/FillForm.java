import com.kavello.pdf.Field;
import com.kavello.pdf.Lumosa;
import com.kavello.pdf.PDFDoc;
import com.kavello.sdf.SDFDoc;

/**
 * Fills the fields of a form; "Off" empties a check box, all else ticks it. Without fields, it tells what they are
 * called and what they hold.
 *
 * <pre>java -cp lumosa.jar FillForm.java FORM [RESULT NAME VALUE...]</pre>
 */
public class FillForm {
  public static void main(String[] args) {
    if (args.length == 0 || args.length == 2 || (args.length > 2 && args.length % 2 != 0)) {
      System.err.println("Usage: FillForm.java FORM [RESULT NAME VALUE...]");
      System.exit(2);
    }
    Lumosa.initialize();
    try (PDFDoc doc = new PDFDoc(args[0])) {
      if (args.length == 1) {
        doc.getFieldIterator().forEachRemaining(
            field -> System.out.println(field.getName() + ": " + field.getValueAsString()));
        return;
      }
      for (int i = 2; i < args.length; i += 2) {
        Field field = doc.getField(args[i]);
        if (field == null) throw new IllegalArgumentException("There is no field " + args[i]);
        if (field.getType() == Field.CHECK) {
          field.setValue(!args[i + 1].equals("Off")); // each form has its own name for "on"
        } else {
          field.setValue(args[i + 1]);
        }
        field.refreshAppearance(); // now pages show it, too
      }
      // Signatures stay valid in an update only. A damaged file can't be updated.
      boolean update = doc.hasSignatures() && !doc.hasRepairedXRef();
      if (doc.hasSignatures() && !update) System.err.println("In the new file, the signatures are void.");
      doc.save(args[1], update ? SDFDoc.INCREMENTAL : 0);
    }
  }
}
