/*
 * Puts 1-bit images into a document's JBIG2 queue and checks what saving makes of them. The images
 * start as Flate streams, and the queue knows them by their object numbers, so an entry can
 * outlive its image or no longer suit it. The tests call nothing but the save to work the queue
 * off, then read filters and samples through the image pointers they kept. One test looks at
 * batches with shared dictionaries, the other at pairs of encodings of which the smaller one is
 * kept.
 */
#include <gtest/gtest.h>

#include <set>

#include "io/codecs/Codecs.h"
#include "io/streams/FilterRW.h"
#include "pdf/image/Jbig2Queue.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"

namespace qox::PDF {

using namespace SDF;

namespace {

constexpr uint32_t kSize = 64;

// Bars whose width tells the images apart.
std::string MakeSamples(uint32_t bar) {
  std::string samples;
  // Eight pixels share a byte, so an image has 64 * 64 / 8 = 512 bytes. With bar 1 the first row
  // starts with 0xFF >> 1 = 0x7F, with bar 2 it starts with 0x3F.
  for (uint32_t y = 0; y < kSize; ++y)
    for (uint32_t x = 0; x < kSize; x += 8)
      samples += static_cast<char>(y % 16 < 12 ? 0xFF >> (bar + x / 16) % 8 : 0xFF);
  return samples;
}

RefPtr<Document> MakeDocument() {
  const auto doc = MakeRef<Document>();
  (*doc->xref.GetEntry(0))->PutCopy(N::Root, *doc->CreateIndirectDict());
  return doc;
}

Obj* AddImage(Document& doc, const std::string& samples) {
  Obj* image =
      doc.CreateIndirectStream(samples.data(), samples.size(), std::make_unique<Filters::FlateEncode>(nullptr));
  image->PutName(N::Type, N::XObject);
  image->PutNumber(N::Width, kSize);
  image->PutNumber(N::Height, kSize);
  image->PutNumber(N::BitsPerComponent, 1);
  return image;
}

std::string Decode(const Obj& image) {
  const std::unique_ptr<Filters::Filter> source = image.GetDecodedStream();
  // One byte more than an image has, so that a decoder which yields too much makes the comparison
  // fail instead of being cut off.
  std::string samples(kSize * kSize / 8 + 1, '\0');
  samples.resize(Filters::FilterReader(*source).Read(reinterpret_cast<unsigned char*>(samples.data()), samples.size()));
  return samples;
}

}  // namespace

TEST(Jbig2Queue, IsEncodedInBatches) {
  const RefPtr<Document> doc = MakeDocument();
  auto& queue = doc->Part<Jbig2Queue>();
  queue.images_per_dictionary = 2;
  std::vector<Obj*> images;
  for (uint32_t i = 0; i < 5; ++i) {
    images.push_back(AddImage(*doc, MakeSamples(i)));
    queue.images.push_back(images[i]->GetObjNum());
  }
  // those that were deleted or changed meanwhile
  Obj* deleted = AddImage(*doc, "x");
  Obj* changed = AddImage(*doc, MakeSamples(0));
  // With 8 bits per component it is no longer a bilevel image, so the save must leave it as Flate.
  changed->PutNumber(N::BitsPerComponent, 8);
  for (const Obj* image : {deleted, changed}) queue.images.push_back(image->GetObjNum());
  doc->FreeObj(*deleted->GetIndirect());

  SDF::SaveToBuffer(*doc, 0, "%PDF-1.7");
  std::set<uint32_t> globals;
  for (uint32_t i = 0; i < 5; ++i) {
    EXPECT_TRUE(images[i]->FindObj(N::Filter)->IsName(N::JBIG2Decode));
    EXPECT_TRUE(images[i]->FindObj(N::Type)->IsName(N::XObject));
    EXPECT_EQ(Decode(*images[i]), MakeSamples(i));
    globals.insert(images[i]->FindObjWithPath("DecodeParms/JBIG2Globals")->GetObjNum());
  }
  // Five images with two to a dictionary make batches of 2, 2 and 1, hence three dictionaries.
  EXPECT_EQ(globals.size(), 3);
  EXPECT_TRUE(changed->FindObj(N::Filter)->IsName(N::FlateDecode));
  EXPECT_TRUE(queue.images.empty());
}

// Images that took the place of others, which stay when they are smaller.
TEST(Jbig2Queue, TheSmallerEncodingStays) {
  const RefPtr<Document> doc = MakeDocument();
  Document& impl = *doc;
  // 512 equal bytes are tiny as Flate, so the first old image wins. The second drags 100000 more
  // bytes along and loses to its replacement.
  const std::string old_samples[] = {std::string(512, '\0'), MakeSamples(1) + std::string(100000, 'x')};
  std::vector<Obj*> images;
  for (const std::string& samples : old_samples) {
    Obj* old = AddImage(*doc, samples);
    const uint32_t made_with = AddImage(*doc, MakeSamples(2))->GetObjNum();
    impl.Part<Jbig2Queue>().images.push_back(made_with);
    impl.Part<Jbig2Queue>().alternatives[old->GetObjNum()] = made_with;
    impl.Swap(old->GetObjNum(), made_with);
    images.push_back(old);
  }
  SDF::SaveToBuffer(impl, 0, "%PDF-1.7");
  EXPECT_EQ(Decode(*images[0]), old_samples[0]);
  EXPECT_EQ(Decode(*images[1]), MakeSamples(2));
}

}  // namespace qox::PDF
