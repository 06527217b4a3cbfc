// bench_codecs FILE: the byte codecs against zlib and brotli themselves, from memory to memory
#include <brotli/decode.h>
#include <brotli/encode.h>
#include <zlib.h>

#include <fstream>
#include <iterator>
#include <string>

#include "Ratio.h"
#include "io/codecs/Codecs.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MemoryFilter.h"

using namespace qox::Filters;
using Bytes = std::basic_string<unsigned char>;

// Times the library's Flate encoder and its Flate and Brotli decoders against zlib and brotli on
// the bytes of one file. Decode asks a decoder how much is ready and consumes it until there is
// nothing left, without copying the output. The order in main matters: the timed zlib runs also
// make the packed data that both Flate decoders read next.
template <class Decoder>
void Decode(const Bytes& packed) {
  Decoder decoder(std::make_unique<ExtBufInputFilter>(packed.data(), packed.size()));
  while (const size_t n = decoder.Size()) decoder.Consume(n);
}

int main(int argc, char** argv) {
  // Without an argument the program reads its own executable.
  std::ifstream file(argc > 1 ? argv[1] : argv[0], std::ios::binary);
  const Bytes data{std::istreambuf_iterator<char>(file), {}};
  Bytes plain(data.size(), 0);

  uLongf size = compressBound(data.size());
  Bytes deflated(size, 0);
  // compress takes the room in the buffer through size and leaves the packed length there. So size
  // is set back before each run; otherwise the next one would have only as much room as the last
  // one filled.
  const auto deflate_plain = [&] { compress(deflated.data(), &(size = deflated.size()), data.data(), data.size()); };
  PrintRatio(
      "FlateEncode",
      [&] {
        FlateEncode encoder(std::make_unique<MemoryFilter>(deflated.size(), false));
        FilterWriter writer(encoder);
        writer.WriteBuffer(data.data(), data.size());
        writer.Flush();
      },
      deflate_plain);
  // Cuts the buffer to the length that the last run left in size, so this must wait until the
  // timing is over.
  deflated.resize(size);
  PrintRatio(
      "FlateDecode", [&] { Decode<FlateDecode>(deflated); },
      [&] { uncompress(plain.data(), &(size = plain.size()), deflated.data(), deflated.size()); });

  size_t length = BrotliEncoderMaxCompressedSize(data.size());
  Bytes packed(length, 0);
  // Here, too, length goes in as the room and comes out as the packed length. 5 is the quality and
  // 22 the window bits.
  BrotliEncoderCompress(5, 22, BROTLI_MODE_GENERIC, data.size(), data.data(), &length, packed.data());
  packed.resize(length);
  PrintRatio(
      "BrotliDecode", [&] { Decode<BrotliDecode>(packed); },
      [&] { BrotliDecoderDecompress(packed.size(), packed.data(), &(length = plain.size()), plain.data()); });
}
