/*
 * Flattens the pages of a document, or a single page, with settings kept behind a handle. The
 * handle is nothing but a FlattenSettings object that the setters write to. Each processing call
 * copies it into a Run, which adds what depends on the mode and the document and then handles page
 * after page. Later setter calls thus affect only later runs.
 */
#include "lumosa/QOX_Flattener.h"

#include <exception>
#include <optional>

#include "api/frame/Frame.h"
#include "api/pdfdoc/Doc.h"
#include "convert/paint/PagePaint.h"
#include "render/draw/PDFRasterizer.h"
#include "tools/flatten/PageFlattener.h"

using namespace qox;
using namespace qox::api;

namespace {

PDF::FlattenSettings& SettingsOf(QOX_Flattener handle) { return Unwrap<PDF::FlattenSettings>(handle); }

class Run {
public:
  // The settings are taken by value, so changes made for one mode don't reach the handle: a run in
  // full mode leaves nothing behind for the next run in another.
  Run(const PDF::PDFDoc& doc, PDF::FlattenSettings settings, QOX_FlattenerMode mode) {
    const bool is_full = mode == QOX_FlattenerMode_Full;
    settings.has_hard_blending = true;
    settings.overprints = PDF::Overprints(doc, PDF::PDFRasterizer::e_op_pdfx_on);
    settings.has_hard_paths = settings.has_hard_images = settings.has_hard_glyphs = settings.has_hard_patterns =
        is_full;
    // Without optional content or a configuration for it, no context is made and the flattener
    // gets a null pointer.
    if (doc.HasOC() && doc.GetOCGConfig()) m_layers.emplace(PDF::OCG::Config(doc.GetOCGConfig()));
    m_flattener.emplace(settings, m_layers ? &*m_layers : nullptr);
  }

  void Process(const PDF::Page& page) {
    // Pages that are already simple are left untouched.
    if (!m_flattener->IsSimple(page)) m_flattener->Flatten(page);
  }

private:
  // Must stay declared before the flattener, which is given a pointer to it: members are destroyed
  // in reverse order, so the context outlives its user.
  std::optional<PDF::OCG::Context> m_layers;
  std::optional<PDF::PageFlattener> m_flattener;
};

}  // namespace

QOX_Exception QOX_FlattenerCreate(QOX_Flattener* result) {
  return Guard([&] {
    // Settings not named here keep the defaults of FlattenSettings.
    auto* const settings = new PDF::FlattenSettings{.resolution = 140, .is_jpeg = true};
    *result = reinterpret_cast<QOX_Flattener>(settings);
  });
}
QOX_Exception QOX_FlattenerDestroy(QOX_Flattener flattener) {
  return Guard([&] { Take<PDF::FlattenSettings>(flattener); });
}

QOX_Exception QOX_FlattenerSetDPI(QOX_Flattener flattener, uint32_t dpi) {
  return Guard([&] { SettingsOf(flattener).resolution = dpi; });
}
QOX_Exception QOX_FlattenerSetThreshold(QOX_Flattener flattener, QOX_FlattenerThreshold threshold) {
  return Guard([&] { SettingsOf(flattener).SetThreshold(threshold); });
}
QOX_Exception QOX_FlattenerSetMaximumImagePixels(QOX_Flattener flattener, uint32_t pixels) {
  return Guard([&] { SettingsOf(flattener).most_pixels = pixels; });
}
QOX_Exception QOX_FlattenerSetPreferJPG(QOX_Flattener flattener, bool jpg) {
  return Guard([&] { SettingsOf(flattener).is_jpeg = jpg; });
}
QOX_Exception QOX_FlattenerSetJPGQuality(QOX_Flattener flattener, int32_t quality) {
  return Guard([&] { SettingsOf(flattener).jpeg_quality = quality; });
}
QOX_Exception QOX_FlattenerSetPathHinting(QOX_Flattener flattener, bool hinting) {
  return Guard([&] { SettingsOf(flattener).path_hinting = hinting; });
}

// A page that fails stays as it is, and the others are flattened all the same.
QOX_Exception QOX_FlattenerProcess(QOX_Flattener flattener, QOX_PDFDoc doc, QOX_FlattenerMode mode) {
  return Guard([&] {
    const PDF::PDFDoc document = Doc(doc);
    Run run(document, SettingsOf(flattener), mode);
    std::exception_ptr first_error;
    for (uint32_t number = 1, count = document.GetPageCount(); number <= count; ++number) {
      try {
        run.Process(document.GetPage(number));
      } catch (const Common::Exception&) {
        // Only the first error is kept. If pages 2 and 5 of 6 fail, the other four are still
        // processed and the caller gets the error of page 2. An exception of another type ends the
        // loop at once.
        if (!first_error) first_error = std::current_exception();
      }
    }
    if (first_error) std::rethrow_exception(first_error);
  });
}
QOX_Exception QOX_FlattenerProcessPage(QOX_Flattener flattener, QOX_Page page, QOX_FlattenerMode mode) {
  return Guard([&] {
    const PDF::Page target(ObjectOf(page));
    QOX_REQUIRE(target.IsValid(), "The page is not valid");
    // The caller gives no document here, so it is found through the page's object. Run needs it
    // for the overprint setting and the layers.
    const PDF::PDFDoc document(RefPtr<SDF::Document>(target.GetSDFObj()->GetDoc()));
    Run(document, SettingsOf(flattener), mode).Process(target);
  });
}
