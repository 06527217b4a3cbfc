/*
 * Optimizes a document's images and text according to settings structs that the caller fills in,
 * and can remove duplicate streams as a separate call. The structs are not converted: the library
 * reads the caller's memory directly as its own types, so both declarations must keep the same
 * layout.
 */
#include "lumosa/QOX_Optimizer.h"

#include <cstddef>

#include "api/frame/Frame.h"
#include "api/pdfdoc/Doc.h"
#include "tools/optimize/Optimizer.h"

using namespace qox;
using namespace qox::api;
using PDF::ImageSettings;
using PDF::MonoImageSettings;
using PDF::TextSettings;

// The settings of the C interface are the library's own, under another name.
static_assert(sizeof(QOX_OptimizerImageSettings) == sizeof(ImageSettings) &&
              offsetof(QOX_OptimizerImageSettings, m_max_dpi) == offsetof(ImageSettings, max_dpi));
// Size and one offset catch many slips but not two swapped members of the same size, so a change
// to either struct has to be made in both, in the same order.
static_assert(sizeof(QOX_OptimizerMonoImageSettings) == sizeof(MonoImageSettings) &&
              offsetof(QOX_OptimizerMonoImageSettings, m_max_dpi) == offsetof(MonoImageSettings, max_dpi));
static_assert(sizeof(QOX_OptimizerTextSettings) == sizeof(TextSettings));

// C structs have no initial values of their own, so callers should start here and then change
// single fields. The assignment overwrites the whole struct, including anything set before.
QOX_Exception QOX_OptimizerImageSettingsInit(QOX_OptimizerImageSettings* result) {
  return Guard([&] { Unwrap<ImageSettings>(result) = {}; });
}
QOX_Exception QOX_OptimizerMonoImageSettingsInit(QOX_OptimizerMonoImageSettings* result) {
  return Guard([&] { Unwrap<MonoImageSettings>(result) = {}; });
}
QOX_Exception QOX_OptimizerTextSettingsInit(QOX_OptimizerTextSettings* result) {
  return Guard([&] { Unwrap<TextSettings>(result) = {}; });
}

QOX_Exception QOX_OptimizerOptimize(QOX_PDFDoc doc, const QOX_OptimizerImageSettings* color_settings,
                                    const QOX_OptimizerImageSettings* gray_settings,
                                    const QOX_OptimizerMonoImageSettings* mono_settings,
                                    const QOX_OptimizerTextSettings* text_settings, bool remove_custom) {
  return Guard([&] {
    PDF::PDFDoc document = Doc(doc);
    // The order counts: color first, then gray, then mono. Color and gray share one type, so the
    // compiler would not notice if they were swapped.
    const PDF::ImageRules images{Unwrap<const ImageSettings>(color_settings),
                                 Unwrap<const ImageSettings>(gray_settings),
                                 Unwrap<const MonoImageSettings>(mono_settings)};
    PDF::Optimize(document, images, Unwrap<const TextSettings>(text_settings), remove_custom);
  });
}
QOX_Exception QOX_OptimizerRemoveDuplicateStreams(QOX_PDFDoc doc) {
  return Guard([&] {
    PDF::PDFDoc document = Doc(doc);
    PDF::RemoveDuplicateStreams(document);
  });
}
