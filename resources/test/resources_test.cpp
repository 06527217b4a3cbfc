// The built-in resource file as a stranger sees it: found by its text, unpacked with zlib, opened with FreeType.
#include <ft2build.h>
#include FT_FREETYPE_H
#include <gtest/gtest.h>
#include <zlib.h>

#include <charconv>
#include <string>
#include <string_view>

#include "base/core/BuiltinData.h"

namespace {

// The tests walk through the resource file by plain text search: from the trailer to a dictionary,
// from an entry to the object that it refers to, and from a stream to its unpacked bytes. The
// views that the helpers return point into the built-in data and so outlive each test; only
// unpacked streams are copies.
std::string_view ResourceFile() {
  const auto data = qox::BuiltinResourceFile();
  return {reinterpret_cast<const char*>(data.data()), data.size()};
}

// The object that `reference`, "12 0 R...", names
std::string_view Object(std::string_view reference) {
  // The line break in front keeps object 2 from being found inside "12 0 obj".
  const std::string head = "\n" + std::string(reference.substr(0, reference.find(' '))) + " 0 obj\n";
  const size_t start = ResourceFile().find(head) + head.size();
  return ResourceFile().substr(start, ResourceFile().find("\nendobj\n", start) - start);
}

// The space after the name keeps "F" from matching "/FontFile". What comes back starts at the
// value but runs on to the end of the dictionary, so callers cut it themselves; it is empty if
// there is no such entry.
std::string_view Entry(std::string_view dictionary, const std::string& name) {
  const size_t at = dictionary.find("/" + name + " ");
  return at == std::string_view::npos ? std::string_view() : dictionary.substr(at + name.size() + 2);
}

std::string StreamData(std::string_view stream) {
  size_t size = 0;
  const std::string_view length = Entry(stream, "Length");
  std::from_chars(length.data(), length.data() + 10, size);
  // uncompress needs the room in advance and fails with more than these two million bytes; the
  // string then shrinks to what was unpacked.
  std::string data(2'000'000, '\0');
  uLongf unpacked = data.size();
  const size_t start = stream.find("stream\n") + 7;
  EXPECT_EQ(uncompress(reinterpret_cast<Bytef*>(data.data()), &unpacked,
                       reinterpret_cast<const Bytef*>(stream.data() + start), size),
            Z_OK);
  data.resize(unpacked);
  return data;
}

std::string_view Trailer() { return ResourceFile().substr(ResourceFile().rfind("trailer")); }

TEST(Resources, FreeTypeOpensTheStandardFonts) {
  FT_Library library;
  ASSERT_EQ(FT_Init_FreeType(&library), 0);
  for (const char* name : {"Times-Roman", "Times-Bold", "Times-Italic", "Times-BoldItalic", "Helvetica",
                           "Helvetica-Bold", "Helvetica-Oblique", "Helvetica-BoldOblique", "Courier", "Courier-Bold",
                           "Courier-Oblique", "Courier-BoldOblique", "Symbol", "ZapfDingbats"}) {
    const std::string_view font = Object(Entry(Object(Entry(Trailer(), "F")), name));
    const std::string program = StreamData(Object(Entry(Object(Entry(font, "FontDescriptor")), "FontFile")));
    FT_Face face;
    // FreeType reads from this memory without copying it, so the program has to live until
    // FT_Done_Face.
    ASSERT_EQ(FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(program.data()), program.size(), 0, &face),
              0)
        << name;
    const bool is_text = font.find("WinAnsiEncoding") != std::string_view::npos;
    for (const char* glyph : {is_text ? "Euro" : "space", is_text ? "twosuperior" : "space"}) {
      const FT_UInt index = FT_Get_Name_Index(face, const_cast<char*>(glyph));
      // Index 0 is the glyph for missing characters, which FreeType also returns for an unknown
      // name.
      EXPECT_NE(index, 0u) << name << " lacks " << glyph;
      EXPECT_EQ(FT_Load_Glyph(face, index, FT_LOAD_NO_SCALE), 0);
    }
    FT_Done_Face(face);
  }
  FT_Done_FreeType(library);
}

TEST(Resources, CMapsAreThereWithWhatTheyUse) {
  const std::string_view cmaps = Object(Entry(Trailer(), "C"));
  for (const char* name : {"Identity-H", "Identity-V", "GBK2K-V", "HKscs-B5-H", "90ms-RKSJ-H", "V", "UniKS-UTF16-V",
                           "Adobe-Japan1-UCS2", "GBK-EUC-UCS2"}) {
    std::string program = StreamData(Object(Entry(cmaps, name)));
    EXPECT_NE(program.find("/CMapName /" + std::string(name)), std::string::npos);
    // A CMap may build on another: in "/H usecmap" the search back from the space finds the slash,
    // which leaves "H", and that must be an entry of the same dictionary.
    if (const size_t used = program.find(" usecmap"); used != std::string::npos) {
      const size_t start = program.rfind('/', used) + 1;
      EXPECT_FALSE(Entry(cmaps, program.substr(start, used - start)).empty()) << name;
    }
  }
}

}  // namespace
