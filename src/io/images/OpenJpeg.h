// OpenJPEG's objects, and a decoder of it that reads from memory.
#pragma once

#include <openjpeg.h>

#include <memory>
#include <vector>

#include "io/images/NumberReader.h"

namespace qox::Filters::JPX {

template <auto destroy>
struct Destroy {
  void operator()(auto* object) const { destroy(object); }
};
using StreamPtr = std::unique_ptr<opj_stream_t, Destroy<opj_stream_destroy>>;
using CodecPtr = std::unique_ptr<opj_codec_t, Destroy<opj_destroy_codec>>;
using ImagePtr = std::unique_ptr<opj_image_t, Destroy<opj_image_destroy>>;

// One decoder serves for one picture, or for one tile.
struct OpenedCodestream {
  // False when the main header cannot be read. The data must outlive this.
  bool Open(Bytes codestream);
  void KeepData();  // from now on it needn't outlive this any more
  bool Decode();

  Bytes data;
  std::vector<unsigned char> kept_data;
  size_t position = 0;
  StreamPtr stream;
  CodecPtr codec;
  ImagePtr image;
};

}  // namespace qox::Filters::JPX
