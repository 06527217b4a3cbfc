// Images that are compressed with JBIG2 not before the document is saved, so that pages can share their letters.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "sdf/doc/DocPart.h"

namespace qox::PDF {

struct Jbig2Queue final : SDF::DocPart {
  explicit Jbig2Queue(SDF::Document& doc) : m_doc(doc) {}
  std::vector<uint32_t> images;  // the numbers that they were made with
  // For an image that took the place of another one: its number, and the number that it was made with, which stands for
  // the old image now. The smaller one of the two stays.
  std::map<uint32_t, uint32_t> alternatives;
  int32_t images_per_dictionary = 1;  // so many share their letters
  double threshold = 0.85;            // from 0.4 to 0.9: how much letters that one is drawn for have to correlate

  void BeforeSave(SDF::SaveStep step) override;

private:
  void Encode();

  SDF::Document& m_doc;
};

}  // namespace qox::PDF
