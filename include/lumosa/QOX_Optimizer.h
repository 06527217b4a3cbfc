/* Makes documents smaller. The next full save has the result:
 *
 *   QOX_OptimizerImageSettingsInit(&images);
 *   QOX_OptimizerMonoImageSettingsInit(&mono);
 *   QOX_OptimizerTextSettingsInit(&text);
 *   QOX_OptimizerOptimize(doc, &images, &images, &mono, &text, true);
 *   QOX_PDFDocSave(doc, path, QOX_SDFDocSaveRemoveUnused);
 *
 * Equal streams become one, all are compressed well, and what no page uses goes. With these settings, images with more
 * than 225 dots per inch get 150, and are compressed anew.
 */
#ifndef QOX_OPTIMIZER_H
#define QOX_OPTIMIZER_H

#include "lumosa/QOX_PDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

enum {
  QOX_OptimizerRetain = 0, /* as the image was; JPEG 2000 becomes JPEG */
  QOX_OptimizerFlate = 1,
  QOX_OptimizerJpeg = 2,
  QOX_OptimizerJpeg2000 = 3,
  QOX_OptimizerNone = 4
};
typedef struct {
  uint64_t m_max_pixels;   /* an image with more of them is cut into bands */
  int32_t m_compression;   /* of images that are changed */
  int32_t m_downsampling;  /* 1: images are scaled down; any other number: they aren't */
  int32_t m_quality;       /* of JPEG, from 0 to 10 */
  double m_max_dpi;        /* only images with a higher resolution on their pages are scaled */
  double m_resample_dpi;   /* what they have then */
  bool m_force_recompress; /* the others are compressed anew, too, unless their compression is retained */
  bool m_force_replace;    /* an image is replaced by a larger one, too */
} QOX_OptimizerImageSettings;

enum {
  QOX_OptimizerMonoJbig2 = 0, /* alike letters become equal: digits may be taken for others, so check the result */
  QOX_OptimizerMonoFlate = 1,
  QOX_OptimizerMonoNone = 2,
  QOX_OptimizerMonoCcitt = 3
};
/* Of images with one bit a pixel. The other fields are as above. */
typedef struct {
  uint64_t m_max_pixels;
  int32_t m_compression;
  int32_t m_downsampling;
  double m_max_dpi;
  double m_resample_dpi;
  double m_jbig2_threshold; /* from 0.4 to 0.9: how much letters must be alike to become equal */
  bool m_force_recompress;
  bool m_force_replace;
} QOX_OptimizerMonoImageSettings;

typedef struct {
  bool m_subset_fonts; /* embedded fonts keep only the letters that are in use */
  bool m_embed_fonts;  /* others are embedded, with these letters */
} QOX_OptimizerTextSettings;

QOX_Exception QOX_OptimizerImageSettingsInit(QOX_OptimizerImageSettings* result);
QOX_Exception QOX_OptimizerMonoImageSettingsInit(QOX_OptimizerMonoImageSettings* result);
QOX_Exception QOX_OptimizerTextSettingsInit(QOX_OptimizerTextSettings* result);

/* With `remove_custom`, entries of the catalog, of pages and of forms go that the standard doesn't know. */
QOX_Exception QOX_OptimizerOptimize(QOX_PDFDoc doc, const QOX_OptimizerImageSettings* color_settings,
                                    const QOX_OptimizerImageSettings* gray_settings,
                                    const QOX_OptimizerMonoImageSettings* mono_settings,
                                    const QOX_OptimizerTextSettings* text_settings, bool remove_custom);
/* Of streams with the same content, one remains. */
QOX_Exception QOX_OptimizerRemoveDuplicateStreams(QOX_PDFDoc doc);

#ifdef __cplusplus
}
#endif
#endif
