/*
 * Turns font names into an index from 0 to 13, and answers by that index for metrics, widths and
 * outlines. Names are reduced to small letters and digits with the style words at the end, then
 * looked up in a sorted table. Widths come from word tables and need no font program. Outlines
 * come from data built into the library when it is there, otherwise from programs that are opened
 * at first use and shared under one lock.
 */
#include "pdf/font/StandardFonts.h"

#include <algorithm>
#include <array>
#include <mutex>
#include <string>
#include <unordered_map>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/font/FontProgram.h"
#include "pdf/font/LumosaResources.h"
#include "pdf/font/StandardOutlines.h"
#include "pdf/font/WordList.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Fnt {
namespace {

#include "pdf/font/StandardWidths.inc"

// The place in the table is the index. In each text family bold adds 1 and italic adds 2, which
// WithStyle and SimpleFont::TakeStandardMetrics count on, so the order must stay.
constexpr StandardFont kFonts[kStandardFonts] = {
    {"Times-Roman", 683, -217, {-168, -218, 1000, 898}},
    {"Times-Bold", 683, -217, {-168, -218, 1000, 935}},
    {"Times-Italic", 683, -217, {-169, -217, 1010, 883}},
    {"Times-BoldItalic", 683, -217, {-200, -218, 996, 921}},
    {"Helvetica", 718, -207, {-166, -225, 1000, 931}},
    {"Helvetica-Bold", 718, -207, {-170, -228, 1003, 962}},
    {"Helvetica-Oblique", 718, -207, {-170, -225, 1116, 931}},
    {"Helvetica-BoldOblique", 718, -207, {-174, -228, 1114, 962}},
    {"Courier", 629, -157, {-23, -250, 715, 805}},
    {"Courier-Bold", 629, -157, {-113, -250, 749, 801}},
    {"Courier-Oblique", 629, -157, {-27, -250, 849, 805}},
    {"Courier-BoldOblique", 629, -157, {-57, -250, 869, 801}},
    {"Symbol", 1010, -293, {-180, -293, 1090, 1010}},
    {"ZapfDingbats", 820, -143, {-1, -143, 981, 820}},
};

// Other names of the fonts, as they are compared: in small letters, without marks.
struct Alias {
  const char* name;
  int index;
};
// Must stay sorted by name, since the lookup is a binary search. Style words stand at the end,
// bold before italic, as GetBase14IndexFromName puts them there.
constexpr Alias kAliases[] = {
    {"arial", 4},
    {"arialbold", 5},
    {"arialbolditalic", 7},
    {"arialitalic", 6},
    {"arialmt", 4},
    {"arialmtbold", 5},
    {"arialmtbolditalic", 7},
    {"arialmtitalic", 6},
    {"courier", 8},
    {"courierbold", 9},
    {"courierbolditalic", 11},
    {"courieritalic", 10},
    {"couriernew", 8},
    {"couriernewbold", 9},
    {"couriernewbolditalic", 11},
    {"couriernewitalic", 10},
    {"couriernewpsmt", 8},
    {"couriernewpsmtbold", 9},
    {"couriernewpsmtbolditalic", 11},
    {"couriernewpsmtitalic", 10},
    {"helvetica", 4},
    {"helveticabold", 5},
    {"helveticabolditalic", 7},
    {"helveticaitalic", 6},
    {"symbol", 12},
    {"symbolbold", 12},
    {"symbolbolditalic", 12},
    {"symbolitalic", 12},
    {"symbolmt", 12},
    {"timesbold", 1},
    {"timesbolditalic", 3},
    {"timesitalic", 2},
    {"timesnewroman", 0},
    {"timesnewromanbold", 1},
    {"timesnewromanbolditalic", 3},
    {"timesnewromanitalic", 2},
    {"timesnewromanps", 0},
    {"timesnewromanpsbold", 1},
    {"timesnewromanpsbolditalic", 3},
    {"timesnewromanpsitalic", 2},
    {"timesnewromanpsmt", 0},
    {"timesnewromanpsmtbold", 1},
    {"timesnewromanpsmtbolditalic", 3},
    {"timesnewromanpsmtitalic", 2},
    {"timesroman", 0},
    {"zapfdingbats", 13},
};

// Where the widths of a font stand: its column in a table that has a name, then a width for each column.
struct WidthTable {
  WordList words;
  size_t columns, column;
};
WidthTable GetWidthTable(int index) {
  if (index == Font::e_symbol) return {WordList::Of<kSymbolWidths>(), 1, 0};
  if (index == Font::e_zapf_dingbats) return {WordList::Of<kZapfDingbatsWidths>(), 1, 0};
  // The oblique Helveticas have the widths of the upright ones, so 6 and 7 point back to columns 4
  // and 5. Courier takes column 0 only to find out whether the name is known.
  constexpr size_t kColumns[] = {0, 1, 2, 3, 4, 5, 4, 5};
  return {WordList::Of<kTextWidths>(), 6, index < Font::e_courier ? kColumns[index] : 0};
}

bool IsLetterOrDigit(char c) { return IsLower(c) || IsDigit(c); }

bool Take(std::string& text, std::string_view word) {
  const size_t found = text.find(word);
  if (found == std::string::npos) return false;
  text.erase(found, word.size());
  return true;
}

Font::StandardType1Font WithStyle(int family, bool bold, bool italic) {
  return static_cast<Font::StandardType1Font>(family + (bold ? 1 : 0) + (italic ? 2 : 0));
}

std::mutex& ProgramLock() {
  // Never destroyed, nor is the array below, so both still work while other static objects are
  // torn down at exit.
  static std::mutex& lock = *new std::mutex;
  return lock;
}
using Programs = std::array<std::shared_ptr<const FontProgram>, kStandardFonts>;
// Call it only with ProgramLock held.
Programs& GetPrograms() {
  static Programs& programs = *new Programs;
  return programs;
}

// The programs of the slanted sans fonts stand further left than these fonts are known for.
double OffsetOf(int index) {
  return index == Font::e_helvetica_oblique ? 50 : index == Font::e_helvetica_bold_oblique ? 40 : 0;
}

}  // namespace

const StandardFont& GetBase14Font(int index) {
  QOX_REQUIRE(index >= 0 && index < kStandardFonts, "The font is not Standard Font");
  return kFonts[index];
}

BaseEncoding GetBuiltInEncoding(int index) {
  if (index == Font::e_symbol) return BaseEncoding::Symbol;
  return index == Font::e_zapf_dingbats ? BaseEncoding::ZapfDingbats : BaseEncoding::Standard;
}

std::optional<int> FindStandardWidth(int index, StringRef glyph_name) {
  const WidthTable table = GetWidthTable(index);
  const size_t found = table.words.Find(glyph_name.View(), table.columns + 1);
  if (found == table.words.size()) return std::nullopt;
  // For Helvetica-Oblique, column 4, the width stands five words after the name. Courier needs no
  // number from the table: each glyph it has is 600 wide.
  return index >= Font::e_courier && index < Font::e_symbol ? 600 : atoi(table.words[found + 1 + table.column]);
}

Font::StandardType1Font GetBase14IndexFromName(StringRef name, std::span<const char* const> dropped_words) {
  std::string left = ToLower(name.ToStdString());
  const bool is_bold = Take(left, "bold");
  // The single | is needed: with || the second word would stay in the name when the first was
  // found.
  const bool is_italic = Take(left, "italic") | Take(left, "oblique");
  for (const char* word : dropped_words) Take(left, word);
  // Tested before the marks go, so a name that starts with one, or is nothing but a style, means
  // no standard font.
  if (left.empty() || !IsLetterOrDigit(left[0])) return Font::e_null;
  std::erase_if(left, [](char c) { return !IsLetterOrDigit(c); });
  // TimesNewRoman,Bold has become timesnewroman by now and ends as timesnewromanbold, index 1. The
  // fixed order makes ItalicBold and BoldItalic the same.
  if (is_bold) left += "bold";
  if (is_italic) left += "italic";
  const auto* found =
      std::lower_bound(std::begin(kAliases), std::end(kAliases), left,
                       [](const Alias& alias, const std::string& wanted) { return alias.name < wanted; });
  return static_cast<Font::StandardType1Font>(found != std::end(kAliases) && found->name == left ? found->index
                                                                                                 : Font::e_null);
}

Font::StandardType1Font GetBase14Index(StringRef name) {
  // The word condensed has to come before cond, which would otherwise leave ensed behind.
  constexpr const char* kDropped[] = {"neue", "obl", "condensed", "cond", "medium", "regular"};
  const uint32_t tag_end = name.FindChar('+');
  // Whatever stands before the + counts as the tag, unless nothing follows it. ABCDEF+Arial-BoldMT
  // goes on as ArialBoldMT and ends as arialmtbold, index 5.
  if (tag_end != StringRef::kNotFound && tag_end + 1 < name.size())
    name = name.SubView(static_cast<int32_t>(tag_end) + 1);
  std::string left = name.ToStdString();
  std::erase_if(left, [](char c) { return c == ' ' || c == '-' || c == '+' || c == ','; });
  return GetBase14IndexFromName(left, kDropped);
}

Font::StandardType1Font StandardIndexForFamily(StringRef name, bool bold, bool italic) {
  const std::string lower = ToLower(name.ToStdString());
  const auto has = [&](const char* word) { return lower.find(word) != std::string::npos; };
  const auto is = [&](const char* word) { return lower == word; };
  // A name with sans serif in it contains serif, too, so it is ruled out here and left to the next
  // test.
  if (has("times") || is("georgia") || is("garamond") || is("cambria") || has("alatino") ||
      (has("serif") && !has("sans serif")))
    return WithStyle(Font::e_times_roman, bold, italic);
  if (has("helvetica") || has("arial") || is("calibri") || (has("akzidenz") && has("grotes")) || has("sans serif") ||
      lower.ends_with(" sans"))
    return WithStyle(Font::e_helvetica, bold, italic);
  if (is("courier") || is("courier new")) return WithStyle(Font::e_courier, bold, italic);
  return Font::e_null;
}

std::shared_ptr<const FontProgram> GetBase14Program(int index) {
  const StandardFont& font = GetBase14Font(index);
  // Held while the program is read, so that two threads don't open the same one. If reading
  // throws, the slot stays empty and the next call tries again.
  std::lock_guard lock(ProgramLock());
  std::shared_ptr<const FontProgram>& program = GetPrograms()[index];
  if (!program) {
    const SDF::Obj* stream = Resource::GetFontDict(font.name)->FindObjWithPath("FontDescriptor/FontFile");
    QOX_REQUIRE(stream && stream->IsStream(), "Cannot find or load Lumosa resources");
    program = std::make_shared<FontProgram>(ReadProgram(*stream));
  }
  return program;
}

void ReleaseBase14Fonts() noexcept {
  std::lock_guard lock(ProgramLock());
  // Only the references of this array go. Whoever holds a program keeps it, and the next
  // GetBase14Program opens a new one.
  GetPrograms() = {};
}

uint32_t GetBase14UnitsPerEm(int index) {
  // The built-in outlines are read in thousandths already, so no program has to be opened for the
  // answer.
  return Resource::IsBuiltIn() ? 1000 : GetBase14Program(index)->GetUnitsPerEm();
}

bool Base14HasGlyph(StringRef glyph_name, int index) {
  if (index < 0 || index >= kStandardFonts) return false;
  if (Resource::IsBuiltIn()) return StandardOutline::Find(index, glyph_name).has_value();
  return GetBase14Program(index)->GetGlyphByName(glyph_name.ToStdString().c_str()) != 0;
}

bool GetBase14GlyphPath(int index, StringRef glyph_name, double width, bool only_cubic, GlyphOutline& outline) {
  outline.Clear();
  // A space has nothing to draw, which is a success. Any other glyph without points fails below,
  // so that a caller can look elsewhere.
  if (glyph_name.empty() || glyph_name == "space") return true;
  double advance = 0;
  if (Resource::IsBuiltIn()) {
    const auto found = StandardOutline::Find(index, glyph_name);
    if (!found) return false;
    found->Read(outline);
    advance = found->GetAdvance();
  } else {
    const auto program = GetBase14Program(index);
    const uint32_t glyph = program->GetGlyphByName(glyph_name.ToStdString().c_str());
    if (!glyph || !program->GetOutline(glyph, only_cubic, outline)) return false;
    advance = program->GetAdvance(glyph).value_or(0) * 1000 / program->GetUnitsPerEm();
  }
  if (outline.points.empty()) return false;
  const double offset = OffsetOf(index);
  // Points are x and y in turn, so steps of 2 move only x. SqueezeOutline gets the outline after
  // the shift.
  for (size_t i = 0; i < outline.points.size(); i += 2) outline.points[i] += offset;
  SqueezeOutline(outline, width, advance);
  return true;
}

}  // namespace qox::PDF::Fnt
