#include "addons/bridges/Imaging.h"

#include <algorithm>
#include <filesystem>

#include "addons/bridges/Modules.h"
#include "addons/run/AddOn.h"
#include "base/core/Exception.h"
#include "base/core/StringStream.h"
#include "base/sys/Settings.h"
#include "base/values/JSONValue.h"
#include "graphics/image/DICOMImage.h"
#include "io/streams/StdFile.h"

namespace qox::PDF {

namespace {

namespace fs = std::filesystem;

// The samples of the frames of a scan. They go with this object, unless they lie where the library has no business.
class SampleFiles {
public:
  explicit SampleFiles(const JSONValue& frames) {
    for (uint32_t i = 0; i < frames.ArraySize(); ++i) m_paths.push_back(frames.GetAt(i).Get("output_file").GetString());
  }
  SampleFiles(const SampleFiles&) = delete;
  ~SampleFiles() {
    std::error_code error;
    const fs::path ours = fs::canonical(Lumosa::GetTempFilesFolder(), error);
    for (const fs::path path : m_paths) {
      const fs::path place = fs::canonical(path.parent_path(), error);
      if (!error && !ours.empty() && std::ranges::mismatch(ours, place).in1 == ours.end())
        fs::remove(place / path.filename(), error);
    }
  }

  const std::string& GetPath(uint32_t frame) const { return m_paths[frame]; }

private:
  std::vector<std::string> m_paths;
};

std::string WriteRequest(const std::string& picture, const std::string& result, const SDF::Obj* options) {
  JSONValue request = JSONValue::NewDict();
  if (options) {
    JSONValue wishes;
    constexpr SDF::VariantExport kPlain{.plain_names = true};
    options->ToVariant(wishes, &kPlain);
    request.Put("User-options", wishes);
  }
  request.Put("Input-file", picture);
  request.Put("Output-file", result);
  StdStringStream text;
  return request.ToPrettyJSON(text).ToStdString();
}

}  // namespace

bool IsImagingExtension(StringRef extension) {
  constexpr StringRef kExtensions[] = {".aai",  ".arw", ".cals", ".cr2", ".crw",  ".cur",  ".cut",  ".dcm",
                                       ".dcr",  ".dds", ".flif", ".gif", ".heic", ".heif", ".ico",  ".jng",
                                       ".jpeg", ".mat", ".mrw",  ".mtv", ".nef",  ".orf",  ".pfm",  ".pict",
                                       ".pix",  ".png", ".psb",  ".psd", ".raf",  ".tif",  ".tiff", ".webp"};
  return std::ranges::find(kExtensions, extension) != std::end(kExtensions);
}

ImagingRun::ImagingRun(const std::string& picture, const SDF::Obj* options) : m_result(m_folder.MakePath({})) {
  m_request = m_folder.Write(".json", WriteRequest(picture, m_result, options));
}

void ImagingRun::ReadScan(const std::function<void(const Img::ImageFile&)>& take) {
  ReadScan(RequireModule(Module::first_scans), false, take);
}

void ImagingRun::ReadScan(const std::string& program, bool is_last,
                          const std::function<void(const Img::ImageFile&)>& take) {
  const AddOnResult run = RunAddOn({.program = program, .arguments = {"+Fa", m_request}});  // its result tells failures
  const std::string text = fs::exists(m_result) ? ReadResult(m_result) : std::string();
  QOX_REQUIRE_AS("temp_buffer.size() == 0", !text.empty(), "%soutput file either does not exist or is empty",
                 run.output.c_str());
  const JSONValue scan = JSONValue::ParseJSON(text);
  if (scan.Contains("Error")) {
    if (scan.Contains("Transfer_Syntax") && !is_last) return ReadScan(RequireModule(Module::second_scans), true, take);
    QOX_FAIL("Error from DICOM module is :%s", scan.Get("Error").GetString().c_str());
  }
  const JSONValue frames = scan.Get("Frame_Info");
  QOX_REQUIRE(frames.ArraySize() != 0, "The DICOM module found no frames");
  const SampleFiles files(frames);
  for (uint32_t i = 0; i < frames.ArraySize(); ++i) {
    Filters::StdFile samples(UString(StringRef(files.GetPath(i))), Filters::StdFile::e_read_mode);
    take(Img::DICOMImage(samples, scan, frames.GetAt(i)));
  }
}

std::string ImagingRun::MakeTiff() {
  fs::remove(m_result);
  const AddOnResult run = RunAddOn({.program = RequireModule(Module::imaging), .arguments = {"convert", m_request}});
  QOX_REQUIRE(fs::is_regular_file(m_result), "%sThe program left no result (%s)", run.output.c_str(), m_result.c_str());
  return m_result;
}

}  // namespace qox::PDF
