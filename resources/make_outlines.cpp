// make_outlines PROGRAMS OUTPUT: the glyphs of the standard fonts as FreeType draws them at 1280 pixels to the em. The
// library shows text without ever opening the programs, which takes longer than a page of text.
//
// Numbers have 7 bits a byte, the lowest first; all but the last byte are marked with the highest bit. Places have 4
// bytes, the lowest first, and count from the start of the file.
//
//   place of each font, in the order of the programs
//   font   number of its glyphs, 4 bytes; place of each glyph, in the order of their names
//   glyph  name, 0, advance in thousandths of the em, number of operators, operators (PathCode), then x and y of each
//          point in 1/64 pixel, less those of the point before: 2d, or -2d - 1 for d below 0
#include <ft2build.h>
#include FT_FREETYPE_H

#include <cstdio>
#include <fstream>
#include <map>
#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "graphics/font/GlyphPath.h"

namespace {

#include "pdf/font/StandardWidths.inc"

using Bytes = std::string;

void AddNumber(Bytes& bytes, uint32_t number) {
  for (; number > 127; number >>= 7) bytes += static_cast<char>(number | 128);
  bytes += static_cast<char>(number);
}

void AddPlace(Bytes& bytes, size_t place) {
  for (int shift = 0; shift < 32; shift += 8) bytes += static_cast<char>(place >> shift);
}

// The fonts for text have programs with many more glyphs than they need.
std::set<std::string> GetWantedNames() {
  std::set<std::string> names;
  for (const char* const table : {kTextWidths, kSymbolWidths, kZapfDingbatsWidths}) {
    std::istringstream words(table);
    for (std::string word; words >> word;)
      if (!std::isdigit(static_cast<unsigned char>(word[0]))) names.insert(word);
  }
  return names;
}

Bytes DrawGlyph(FT_Face face, FT_UInt glyph) {
  Bytes bytes;
  if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE)) return {};
  AddNumber(bytes, static_cast<uint32_t>(face->glyph->metrics.horiAdvance));
  qox::GlyphOutline outline;
  if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_BITMAP) || !AppendOutline(face->glyph->outline, true, outline)) return {};
  AddNumber(bytes, static_cast<uint32_t>(outline.codes.size()));
  bytes.append(outline.codes.begin(), outline.codes.end());
  int32_t last[2] = {};
  for (size_t i = 0; i < outline.points.size(); ++i) {
    const auto at = static_cast<int32_t>(outline.points[i]), way = at - last[i % 2];
    AddNumber(bytes, static_cast<uint32_t>(way < 0 ? -2 * way - 1 : 2 * way));
    last[i % 2] = at;
  }
  return bytes;
}

Bytes DrawFont(FT_Library library, const Bytes& program, size_t start) {
  FT_Face face;
  FT_Size_RequestRec size{FT_SIZE_REQUEST_TYPE_NOMINAL, 72, 72, 81920, 81920};
  if (FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(program.data()),
                         static_cast<FT_Long>(program.size()), 0, &face) ||
      face->units_per_EM != 1000 || FT_Request_Size(face, &size)) {
    return {};
  }
  const std::set<std::string> wanted = GetWantedNames();
  std::map<std::string, Bytes> glyphs;
  for (FT_UInt i = 0; i < static_cast<FT_UInt>(face->num_glyphs); ++i) {
    char name[64];
    if (!FT_Get_Glyph_Name(face, i, name, sizeof name) && wanted.count(name)) glyphs.emplace(name, DrawGlyph(face, i));
  }
  FT_Done_Face(face);
  Bytes index, all;
  AddPlace(index, glyphs.size());
  for (const auto& [name, bytes] : glyphs) {
    AddPlace(index, start + 4 * (glyphs.size() + 1) + all.size());
    all += name + '\0' + bytes;
  }
  return index + all;
}

}  // namespace

int main(int argc, char** argv) {
  FT_Library library;
  if (argc != 3 || FT_Init_FreeType(&library)) return 2;
  std::ifstream in(argv[1], std::ios::binary);
  std::vector<Bytes> programs;
  for (size_t size; in >> size && in.get() == '\n';) {
    programs.emplace_back(size, '\0');
    in.read(programs.back().data(), static_cast<std::streamsize>(size));
  }
  Bytes index, fonts;
  for (const Bytes& program : programs) {
    const size_t start = 4 * programs.size() + fonts.size();
    const Bytes font = DrawFont(library, program, start);
    if (font.empty()) return 1;
    AddPlace(index, start);
    fonts += font;
  }
  FT_Done_FreeType(library);
  std::ofstream out(argv[2], std::ios::binary);
  out << index << fonts;
  return programs.empty() || !out.flush();
}
