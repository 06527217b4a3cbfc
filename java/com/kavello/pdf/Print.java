package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import com.kavello.pdf.ocg.Context;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** Prints documents, on any printer that CUPS knows. */
public final class Print {
  static {
    Library.load();
  }

  private Print() {}

  /**
   * Returns when the printer's queue has the job. An empty name of the printer stands for the default one, and one of the
   * job for the title of the document. With an output file, the sheets are saved there as PDF, and no printer is asked.
   * Pages, settings and layers may be null.
   *
   * <p>The settings are a dictionary with some of these numbers and booleans: "CopyCount", "Collation", "Duplexing" (1 one
   * side, 2 both, turned at the long edge, 3 at the short one), "OutputColor" (1: grey), "DPI", "PaperSize" (1 Letter, 9
   * A4), "Orientation" (1: landscape), "NupType" (1 to 5: 2, 4, 6, 9 or 16 pages on a sheet), "ScaleType" (1: as large as
   * fits), "AutoCenter", "AutoRotate", "OutputPageBorder", and "PrintContent" (0 pages without comments, 1 with them, 2
   * also a list of them, 3 only that).
   */
  public static void startPrintJob(Doc doc, String printer, String job, String outputFile, PageSet pages, Obj settings,
                                   Context layers) {
    requireNonNull(printer);
    requireNonNull(job);
    requireNonNull(outputFile);
    try (Lifetime use = doc.use(); Lifetime pagesUse = pages == null ? null : pages.use();
         Lifetime settingsUse = settings == null ? null : settings.use();
         Lifetime layersUse = layers == null ? null : layers.use()) {
      StartPrintJob(doc.handle(), printer, job, outputFile, NativeObject.handleOf(pages),
                    NativeObject.handleOf(settings), NativeObject.handleOf(layers));
    }
  }

  private static native void StartPrintJob(long doc, String printer, String job, String outputFile, long pages,
                                           long settings, long layers);
}
