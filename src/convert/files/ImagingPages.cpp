/*
 * Turns pictures that the imaging program can read into pages of a document. Both entry points
 * that add pages lead to one helper, which for a scan first takes the frames as separate images.
 * For other pictures, or when that fails, it has the program make a TIFF file and appends the
 * pages of this.
 */
#include "convert/files/ImagingPages.h"

#include "addons/bridges/Imaging.h"
#include "addons/bridges/Modules.h"
#include "base/core/Exception.h"
#include "convert/files/PicturePages.h"
#include "convert/flow/InputFile.h"
#include "pdf/image/ImageImport.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

// The usual program reads scans that those for medicine can't.
void Append(PDFDoc& doc, const UString& path, const SDF::Obj* options, bool is_scan) {
  ImagingRun run(path.ConvertToUtf8(), options);
  std::string reason;
  if (is_scan) {
    try {
      std::vector<SDF::Obj*> frames;
      // The pages wait until the scan is read to its end. If it breaks off at the third frame, the
      // first two have no pages yet that the TIFF file would repeat.
      run.ReadScan([&](const Img::ImageFile& frame) { frames.push_back(ImportImage(doc.GetDocument(), frame)); });
      for (SDF::Obj* const frame : frames)
        AppendPicturePage(doc, {frame}, GetPictureSize({frame}), GetPictureSize({frame}));
      return;
    } catch (const Common::Exception& error) {
      // Kept for the second attempt: if that fails too, the error tells both reasons, this one on
      // a line of its own.
      reason = error.GetMessage() + "\n";
    }
  }
  try {
    AppendTIFFPages(doc, OpenInputFile(UString(StringRef(run.MakeTiff()))));
  } catch (const Common::Exception& error) {
    QOX_FAIL("%s%s", reason.c_str(), error.GetMessage().c_str());
  }
}

}  // namespace

bool HasImagingProgram() { return !FindModule(Module::imaging).empty(); }

void AppendImagingPages(PDFDoc& doc, const UString& path) {
  try {
    Append(doc, path, nullptr, FindExtension(path, nullptr) == ".dcm");
  } catch (const Common::Exception& error) {
    QOX_FAIL("Error converting advanced image content using Advanced Imaging module Add-On. %s",
             error.GetMessage().c_str());
  }
}

void AppendScanPages(PDFDoc& doc, const UString& path, const SDF::Obj* options) {
  QOX_REQUIRE_AS("AdvancedImaging::AdvancedImagingModuleAvailable()", HasImagingProgram(),
                 "Advanced Imaging module is not available");
  try {
    Append(doc, path, options, true);
  } catch (const Common::Exception& error) {
    QOX_FAIL("Error converting DICOM content using Advanced Imaging module Add-On. %s", error.GetMessage().c_str());
  }
}

}  // namespace qox::PDF
