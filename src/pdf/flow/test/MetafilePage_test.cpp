/*
 * Builds small metafiles from lists of 32-bit words, imports them as forms and inspects the
 * result. One test compares the font objects of two pictures, the other the order of clip and
 * paint operators in the content of one.
 */
#include "pdf/flow/MetafilePage.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "io/streams/ReadAllBytes.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

// 96 by 96 dots on a screen where an inch has as many
std::vector<uint8_t> MakeMetafile(std::initializer_list<std::vector<int32_t>> records) {
  std::vector<int32_t> words{1, 108, 0, 0, 95, 95, 0, 0, 2540, 2540, 0x464D4520, 0x10000};
  // The header has 27 words, the 108 bytes that its second word announces. Those not set stay
  // zero.
  words.resize(27);
  // 960 dots on 254 millimetres, which are 10 inches, make 96 dots to the inch.
  words[18] = words[19] = 960, words[20] = words[21] = 254;
  for (const std::vector<int32_t>& record : records) words.insert(words.end(), record.begin(), record.end());
  const auto* bytes = reinterpret_cast<const uint8_t*>(words.data());
  return {bytes, bytes + words.size() * 4};
}

// `fonts` is built from `doc` and therefore has to be declared after it. The forms that Add
// returns live in `doc` and must not be used once it is gone.
struct Pictures {
  PDFDoc doc;
  FlowFontCache fonts{doc.GetDocument()};

  SDF::Obj& Add(std::initializer_list<std::vector<int32_t>> records) {
    return ImportMetafile(doc.GetDocument(), MakeMetafile(records), fonts, *FT::GetFontLibrary()).form;
  }
};

std::string GetContent(const SDF::Obj& form) {
  const std::vector<unsigned char> bytes = Filters::ReadAll(*form.GetDecodedStream());
  return {bytes.begin(), bytes.end()};
}

TEST(MetafilePage, PicturesShareFonts) {
  Pictures pictures;
  // 20 words are the 80 bytes of the record. The two characters lie at byte 76, in the last word,
  // with the first in its lower half.
  const std::vector<int32_t> text{84, 80, 0, 0, 0, 0, 1, 0, 0, 0, 0, 2, 76, 0, 0, 0, 0, 0, 0, 'i' << 16 | 'H'};
  const auto get_font = [](const SDF::Obj& form) {
    const SDF::Obj* const fonts = SDF::FindDict(form.FindObj(SDF::N::Resources), SDF::N::Font);
    return (*fonts->Entries().begin()).value;
  };
  SDF::Obj &first = pictures.Add({text}), &second = pictures.Add({text});
  // Equal object numbers mean that both forms refer to one font object, not to two equal copies.
  EXPECT_EQ(get_font(first)->GetObjNum(), get_font(second)->GetObjNum());
}

// A clip that gets smaller is added to; for a wider one, all begins anew.
TEST(MetafilePage, ClipsAreWrittenWhereTheyChange) {
  const std::vector<int32_t> rectangle{43, 24, 0, 0, 96, 96};
  // The temporary Pictures lives until the end of this statement, long enough for GetContent to
  // read the form.
  std::string content = GetContent(Pictures().Add({rectangle,
                                                   {30, 24, 0, 0, 48, 96},
                                                   rectangle,
                                                   rectangle,
                                                   {33, 8},
                                                   {29, 24, 0, 0, 12, 96},
                                                   rectangle,
                                                   {34, 12, -1},
                                                   rectangle}));
  std::string operators;
  for (size_t at = 0, end; (end = content.find('\n', at)) != std::string::npos; at = end + 1) {
    // In a line without a space, rfind gives npos, and adding 1 wraps to 0, so the whole line is
    // taken.
    const std::string line = content.substr(at, end - at), last = line.substr(line.rfind(' ') + 1);
    if (last == "q" || last == "Q" || last == "n" || last == "B*") operators += last + ' ';
  }
  // The first rectangle has no clip. "q n" sets one, which serves two rectangles without being
  // repeated. Saving writes nothing, and the excluded part is added with another "n". Restoring
  // widens the clip, so "Q" drops both parts and "q n" writes the first again. The last "Q" closes
  // it.
  EXPECT_EQ(operators, "B* q n B* B* n B* Q q n B* Q ");
}

}  // namespace
}  // namespace qox::PDF
