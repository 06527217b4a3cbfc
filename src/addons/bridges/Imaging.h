// Pictures that the library can't read itself, such as photos as cameras have them and medical scans: programs of
// others make TIFF files or bare samples of them.
#pragma once

#include <functional>
#include <string>

#include "addons/run/WorkFolder.h"
#include "graphics/image/ImageFile.h"
#include "sdf/objects/Obj.h"

namespace qox::PDF {

bool IsImagingExtension(StringRef extension);  // in small letters, with its "."

class ImagingRun {
public:
  ImagingRun(const std::string& picture, const SDF::Obj* options);  // which only the programs know; may be null

  void ReadScan(const std::function<void(const Img::ImageFile& frame)>& take);
  std::string MakeTiff();  // its path; it lasts as long as this

private:
  void ReadScan(const std::string& program, bool is_last, const std::function<void(const Img::ImageFile&)>& take);

  WorkFolder m_folder;
  std::string m_request, m_result;
};

}  // namespace qox::PDF
