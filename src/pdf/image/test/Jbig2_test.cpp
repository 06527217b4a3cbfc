/*
 * Decodes an image from each matching PDF file of a corpus and expects the same pixels from all,
 * so no reference picture is needed.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <map>

#include "io/streams/FilterRW.h"
#include "io/streams/StdFile.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/image/Image.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

// Takes the first entry of the page's XObject dictionary, which must be an image. Pixels beyond
// 100000 bytes are not compared.
std::string ReadFirstImage(const std::string& path) {
  const PDFDoc doc = PDFDoc::CreateFromMappedFile(UString(StringRef(path)));
  const SDF::Obj* images = SDF::FindDict(doc.GetPage(1).GetResourceDict(), SDF::N::XObject);
  const auto data = Image(images->DictBegin().Value()).GetImageData();
  std::string pixels(100000, 0);
  pixels.resize(Filters::FilterReader(*data).Read(reinterpret_cast<unsigned char*>(pixels.data()), pixels.size()));
  return pixels;
}

}  // namespace

// The files show the same picture, each coded in another way: regions of all kinds, refined, in stripes, with tables of
// their own.
TEST(Jbig2, EveryWayToCodeAPicture) {
  const char* corpus = std::getenv("LUMOSA_CORPUS");
  if (!corpus) GTEST_SKIP() << "needs LUMOSA_CORPUS";
  // The pixels are the key, so files that decode alike share an entry and a deviating one adds its
  // own.
  std::map<std::string, std::string> files_of_pictures;
  size_t count = 0;
  for (const auto& entry : std::filesystem::directory_iterator(std::string(corpus) + "/pdf/viewer")) {
    const std::string name = entry.path().filename();
    if (!name.starts_with("bitmap-")) continue;
    files_of_pictures[ReadFirstImage(entry.path())] += name + " ";
    ++count;
  }
  // Without this, a folder with a single matching file would pass.
  EXPECT_GT(count, 50u);
  EXPECT_EQ(files_of_pictures.size(), 1u) << testing::PrintToString(files_of_pictures).substr(0, 2000);
}

}  // namespace qox::PDF
