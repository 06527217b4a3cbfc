/*
 * Feeds OpenJPEG a codestream from memory through three callbacks that share the position kept in
 * OpenedCodestream. Open sets up stream and decoder and reads the main header into the image;
 * Decode then fills that same image, so it needs an Open that succeeded. The stream keeps the
 * address of the object, which must therefore not move after Open.
 */
#include "io/images/OpenJpeg.h"

#include <algorithm>
#include <cstring>
#include <new>

namespace qox::Filters::JPX {
namespace {

OPJ_SIZE_T Read(void* to, OPJ_SIZE_T n, void* user) {
  OpenedCodestream& input = *static_cast<OpenedCodestream*>(user);
  n = std::min(n, input.data.size() - input.position);
  // OpenJPEG takes -1, converted to the largest OPJ_SIZE_T, for the end of the data.
  if (n == 0) return -1;
  std::memcpy(to, input.data.data() + input.position, n);
  input.position += n;
  return n;
}

OPJ_OFF_T Skip(OPJ_OFF_T n, void* user) {
  OpenedCodestream& input = *static_cast<OpenedCodestream*>(user);
  n = std::clamp<OPJ_OFF_T>(n, -static_cast<OPJ_OFF_T>(input.position), input.data.size() - input.position);
  input.position += n;
  return n;
}

OPJ_BOOL Seek(OPJ_OFF_T position, void* user) {
  OpenedCodestream& input = *static_cast<OpenedCodestream*>(user);
  if (position < 0 || static_cast<size_t>(position) > input.data.size()) return OPJ_FALSE;
  input.position = position;
  return OPJ_TRUE;
}

}  // namespace

bool OpenedCodestream::Open(Bytes codestream) {
  data = codestream;
  position = 0;
  stream.reset(opj_stream_default_create(OPJ_TRUE));
  codec.reset(opj_create_decompress(OPJ_CODEC_J2K));
  if (!stream || !codec) throw std::bad_alloc();
  opj_stream_set_user_data(stream.get(), this, nullptr);
  opj_stream_set_user_data_length(stream.get(), data.size());
  opj_stream_set_read_function(stream.get(), Read);
  opj_stream_set_skip_function(stream.get(), Skip);
  opj_stream_set_seek_function(stream.get(), Seek);

  opj_dparameters_t parameters;
  opj_set_default_decoder_parameters(&parameters);
  opj_image_t* header = nullptr;
  const bool ok =
      opj_setup_decoder(codec.get(), &parameters) && opj_read_header(stream.get(), codec.get(), &header) && header;
  image.reset(header);
  return ok && image->numcomps > 0;
}

void OpenedCodestream::KeepData() {
  kept_data.assign(data.begin(), data.end());
  // The callbacks look at data anew each time, so pointing it at the copy is enough, and position
  // stays valid.
  data = kept_data;
}

bool OpenedCodestream::Decode() { return opj_decode(codec.get(), stream.get(), image.get()); }

}  // namespace qox::Filters::JPX
