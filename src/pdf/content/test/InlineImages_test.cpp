/*
 * Reads images that stand in the content itself and checks that their data ends at the right byte.
 * The samples are encoded with several filters and ended in several ways; a path behind the image
 * shows whether the reader found its way back to the operators.
 */
#include <gtest/gtest.h>

#include "ContentTrace.h"
#include "io/codecs/Codecs.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

constexpr unsigned char kSamples[] = {10, 20, 30, 40};

template <class Encoder, class... Parameters>
std::string Encode(Parameters... parameters) {
  auto memory = std::make_unique<Filters::MemoryFilter>(256, false);
  // Stays valid after the move below, which hands over the pointer but leaves the filter where it
  // is.
  Filters::MemoryFilter& encoded = *memory;
  Encoder encoder(std::move(memory), parameters...);
  Filters::FilterWriter out(encoder);
  out.WriteBuffer(kSamples, sizeof kSamples);
  // Must come before the buffer is read, so that what the encoder still holds back has arrived
  // there.
  out.Flush();
  return std::string(reinterpret_cast<const char*>(encoded.GetBuffer()), encoded.Count());
}

// Whatever encodes the data, and however it ends, the samples are there, and so is what follows.
TEST(InlineImages, DataOfAllFilters) {
  const std::string flate = Encode<Filters::FlateEncode>();
  const std::string plain(reinterpret_cast<const char*>(kSamples), sizeof kSamples);
  const struct {
    // Data may be followed by garbage, or lack its EI. In the last case the short keys win: AHx is
    // used and not A85, W is 2 and not 9.
    std::string entries, data;
  } kCases[] = {
      {"", plain + " EI"},
      {"", plain + "EI"},
      {"", plain},
      {"/F /AHx", "0a141e28> EI"},
      {"/F /AHx", "0a141e28 EI"},
      {"/F /A85", Encode<Filters::ASCII85Encode>() + "\nEI"},
      {"/F /Fl", flate + "\nEI"},
      {"/F /Fl", flate + "EI"},
      {"/F /Fl", flate + "?endEI"},
      {"/F [/Fl]", flate + "?garbage ETC EI"},
      {"/F [/AHx /RL] /DP [null null]", "030a141e2880> EI"},
      {"/F /RL", std::string("\3") + plain + "\x80 EI"},
      {"/F /LZW", std::string("\x80\x02\x82\x81\xE1\x44\x04", 7) + " EI"},
      {"/F /AHx /Filter /A85 /W 2 /Width 9", "0a141e28> EI"},
  };
  ContentDoc doc;
  for (const auto& c : kCases) {
    const std::string content = "BI /W 2 /H 2 /BPC 8 /CS /G " + c.entries + " ID " + c.data + "\n0 0 1 1 re f";
    ElementReaderImpl reader;
    reader.Begin(*doc.Stream(content), doc.resources);
    Element* image = reader.Next();
    ASSERT_TRUE(image) << c.entries;
    ASSERT_EQ(image->GetType(), Element::e_inline_image) << c.entries;
    // Larger than the four samples, so that data running on too far would show in the count.
    unsigned char samples[8];
    const auto data = image->GetImageData();
    EXPECT_EQ(Filters::FilterReader(*data).Read(samples, sizeof samples), sizeof kSamples) << c.entries;
    EXPECT_TRUE(std::equal(std::begin(kSamples), std::end(kSamples), samples)) << c.entries;
    EXPECT_EQ(ReadOn(reader), "r:f") << c.entries;
  }
}

TEST(InlineImages, ColoursAndFaults) {
  ContentDoc doc;
  SDF::Obj* lab = doc.Add("ColorSpace", "Lab3", doc.doc->CreateIndirectArray());
  lab->PushBackName("Lab");
  SDF::Obj* white = lab->PushBackDict()->PutArray("WhitePoint");
  for (int i = 0; i < 3; ++i) white->PushBackNumber(1);
  const struct {
    // The number behind inline is the size of the data: 2 x 2 pixels of RGB take 12 bytes, and a
    // mask 9 wide takes 2 bytes a row, 4 in two rows. After an error the data is skipped, and its
    // open bracket and q must not count as content.
    const char *content, *elements;
  } kCases[] = {
      {"BI /W 2 /H 2 /BPC 8 /CS /RGB ID 123456789012 EI f", "inline12 :f"},
      {"BI /W 9 /H 2 /IM true /D [1 0] ID 1234 EI f", "inline4 :f"},
      {"BI /W 1 /H 2 /BPC 8 /CS /Lab3 ID 123456 EI f", "inline6 :f"},
      {"BI /W 1 /H 2 /BPC 8 /CS /Missing ID 123456 EI f", "inline6 :f"},
      {"BI /W 1 /H 2 /BPC 8 /CS /Missing ID 123", "inline3"},
      {"BI /H 2 /BPC 8 ID ( q EI f", "<Inline image is missing W> :f"},
      {"BI /W 2 /H 2 /BPC 8 /F /JBIG2Decode ID ( q EI f", "<JBIG2 filter is not allowed for inline images.> :f"},
      {"BI /W 2 /H 2 /BPC 8 /F [/AHx /Fl] /DP [null] ID ( q EI f", "<DP doesn't match filters> :f"},
      // Sizes that wrap around, or that would need all memory
      {"BI /W 65536 /H 65536 /BPC 8 /CS /CMYK ID ( q EI f", "<Inline image is too large> :f"},
      {"BI /W 2147483647 /H 2147483647 /BPC 2147483647 ID ( q EI f", "<Inline image is too large> :f"},
  };
  for (const auto& c : kCases) EXPECT_EQ(Read(doc, c.content), c.elements) << c.content;
}

}  // namespace
}  // namespace qox::PDF
