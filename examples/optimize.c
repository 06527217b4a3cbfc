/* Makes a document smaller. With a resolution, images on its pages get no more dots per inch than that.
 *
 *   optimize DOCUMENT RESULT [RESOLUTION]
 */
#include "example.h"

int main(int argc, char** argv) {
  if (argc < 3) return Usage(argv[0], "DOCUMENT RESULT [RESOLUTION]");
  Check(QOX_LumosaInitialize(NULL));
  QOX_PDFDoc doc = Open(argv[1]);
  WarnSigners(doc);
  QOX_OptimizerImageSettings images;
  QOX_OptimizerMonoImageSettings mono;
  QOX_OptimizerTextSettings text;
  Check(QOX_OptimizerImageSettingsInit(&images));
  Check(QOX_OptimizerMonoImageSettingsInit(&mono));
  Check(QOX_OptimizerTextSettingsInit(&text));
  images.m_quality = 8;
  images.m_downsampling = mono.m_downsampling = argc > 3;
  if (argc > 3) images.m_max_dpi = images.m_resample_dpi = mono.m_max_dpi = mono.m_resample_dpi = atof(argv[3]);
  text.m_subset_fonts = true;
  Check(QOX_OptimizerOptimize(doc, &images, &images, &mono, &text, true));
  SaveAnew(doc, argv[2]);
  Check(QOX_PDFDocDestroy(doc));
  Check(QOX_LumosaTerminate());
  return 0;
}
