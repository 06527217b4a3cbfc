// A frame of a medical scan, as the program for such files leaves it: bare samples, and what they are in JSON.
//
//   {"width": 512, "height": 512, "bits_per_sample": 16, "color_model": "MONOCHROME2", "Resolution": [96, 96],
//    "Frame_Info": [{"output_file": ..., ...}, ...]}
//
// What a frame doesn't tell itself stands with the whole.
#pragma once

#include "base/values/JSONValue.h"
#include "graphics/image/ImageFile.h"

namespace qox::Img {

class DICOMImage final : public ImageFile {
public:
  DICOMImage(Filters::Filter& samples, const JSONValue& whole, const JSONValue& frame);
  Type GetType() const override { return e_dicom; }
  std::unique_ptr<Filters::Filter> GetDecodedData() const override;

private:
  int m_stored_bits;
};

}  // namespace qox::Img
