// Runs codecs over strings, through windows of any size.
#pragma once

#include <string>
#include <string_view>

#include "io/codecs/Codecs.h"
#include "io/streams/test/SmallWindows.h"

namespace qox::Filters {

inline std::string ReadAll(Filter& filter) {
  std::string all;
  // A size of 0 means the end. The window is copied before Consume, which may replace it.
  for (size_t n; (n = filter.Size()); filter.Consume(n)) all.append(filter.Begin(), filter.Begin() + n);
  return all;
}

template <class Decoder, class... Arguments>
std::string Decode(const std::string& data, size_t window, Arguments... arguments) {
  Decoder decoder(std::make_unique<SmallSource>(data, window), arguments...);
  return ReadAll(decoder);
}

template <class Encoder, class... Arguments>
std::string Encode(const std::string& data, size_t window, Arguments... arguments) {
  std::string out;
  Encoder encoder(std::make_unique<SmallSink>(out, window), arguments...);
  FilterWriter writer(encoder);
  writer.WriteBuffer(reinterpret_cast<const unsigned char*>(data.data()), data.size());
  // Has to come before the return: what the encoder wrote on its destruction could be too late for
  // the result.
  writer.FlushAll();
  return out;
}

inline std::string FromHex(const std::string& digits) { return Decode<ASCIIHexDecode>(digits, 4096); }

// Bytes that compress, but not too well.
inline std::string Sample(size_t size) {
  std::string sample(size, '\0');
  uint32_t state = 1;
  // The top 4 bits choose one of 16 digits, as the low bits of such a generator repeat soon. The
  // seed is fixed, so a shorter sample is the beginning of a longer one.
  for (char& c : sample) c = "0123456789abcdef"[(state = state * 1664525 + 1013904223) >> 28];
  return sample;
}

}  // namespace qox::Filters
