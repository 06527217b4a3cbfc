/*
 * Optimizes one document in a single call. Java passes the settings as a flat list of plain
 * values, which are packed into four local structs, for colour, grey and mono images and for
 * fonts; the C function gets their addresses, so they must live until it returns.
 */
#include "com_kavello_pdf_Optimizer.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(void, pdf_Optimizer_Optimize, jlong doc, jint color_compression, jboolean color_downsample, jint color_quality,
       jdouble color_max_dpi, jdouble color_resample_dpi, jboolean color_force_recompress, jboolean color_force_replace,
       jint gray_compression, jboolean gray_downsample, jint gray_quality, jdouble gray_max_dpi,
       jdouble gray_resample_dpi, jboolean gray_force_recompress, jboolean gray_force_replace, jint mono_compression,
       jboolean mono_downsample, jdouble mono_max_dpi, jdouble mono_resample_dpi, jboolean mono_force_recompress,
       jboolean mono_force_replace, jboolean subset_fonts, jboolean embed_fonts, jboolean remove_custom,
       jdouble jbig2_threshold) {
  // Java has no argument for this limit, so all three image structs start with the largest 32-bit
  // value, 4294967295, held in 64 bits.
  constexpr uint64_t kMaxPixels = UINT32_MAX;
  const QOX_OptimizerImageSettings color = {
      kMaxPixels,         color_compression,           color_downsample,        color_quality, color_max_dpi,
      color_resample_dpi, color_force_recompress != 0, color_force_replace != 0};
  const QOX_OptimizerImageSettings gray = {
      kMaxPixels,        gray_compression,           gray_downsample,        gray_quality, gray_max_dpi,
      gray_resample_dpi, gray_force_recompress != 0, gray_force_replace != 0};
  // The fields don't follow Java's order: jbig2_threshold is the last argument but sits before the
  // two force flags. Mono images take no quality value.
  const QOX_OptimizerMonoImageSettings mono = {
      kMaxPixels,      mono_compression,           mono_downsample,        mono_max_dpi, mono_resample_dpi,
      jbig2_threshold, mono_force_recompress != 0, mono_force_replace != 0};
  const QOX_OptimizerTextSettings text = {subset_fonts != 0, embed_fonts != 0};
  Enter(env, [&] {
    Check([&] {
      return QOX_OptimizerOptimize(reinterpret_cast<QOX_PDFDoc>(doc), &color, &gray, &mono, &text, remove_custom != 0);
    });
  });
}
