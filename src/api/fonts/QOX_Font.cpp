#include "lumosa/QOX_Font.h"

#include <algorithm>
#include <optional>

#include "api/fonts/Fonts.h"
#include "api/frame/Frame.h"
#include "api/frame/PolyIterator.h"
#include "api/frame/SameValues.h"
#include "api/values/Matrix.h"
#include "api/values/RectHandle.h"
#include "pdf/font/FontSubst.h"
#include "pdf/font/ShapedText.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;

static_assert(SameValues({QOX_FontGBKTrueType}, {PDF::Font::e_GBKTrueType}));
static_assert(SameValues({QOX_FontNoStandardFont}, {PDF::Font::e_null}));

namespace {

PDF::Font& Face(QOX_Font handle) { return Unwrap<PDF::Font>(handle); }
SDF::Document& Doc(QOX_PDFDoc doc) { return Unwrap<SDF::Document>(doc); }

PDF::Font::StandardType1Font ToStandardFont(uint32_t code) {
  return static_cast<PDF::Font::StandardType1Font>(std::min<uint32_t>(code, PDF::Font::e_null));
}

// The codes that a font's program knows
class PolyFontCharCodeIterator final : public PolyIterator {
public:
  explicit PolyFontCharCodeIterator(std::vector<uint32_t> codes) : m_codes(std::move(codes)) {}

  void Next() override { ++m_at; }
  bool HasNext() const override { return m_at < m_codes.size(); }
  void* Current() override { return &m_codes[m_at]; }
  void Assign(const PolyIterator& source) override {
    *this = SameKind<PolyFontCharCodeIterator>(source, "qox::PolyFontCharCodeIterator::Assign");
  }
  std::unique_ptr<PolyIterator> Clone() const override { return std::make_unique<PolyFontCharCodeIterator>(*this); }

private:
  std::vector<uint32_t> m_codes;
  size_t m_at = 0;
};

template <class Record>
PDF::Font MakeByDescription(QOX_PDFDoc doc, const Record* record) {
  QOX_REQUIRE(record, "The description is null");
  FontSupport::LogicalFont font;
  for (const auto unit : record->face_name) {
    if (!unit) break;
    font.name += static_cast<char16_t>(static_cast<std::make_unsigned_t<decltype(unit)>>(unit));
  }
  font.weight = record->weight;
  font.italic = record->italic;
  font.charset = record->char_set;
  return PDF::Fnt::CreateSubstFont(Doc(doc), font);
}

}  // namespace

// Creation

QOX_Exception QOX_FontCreateFromObj(QOX_Obj font_dict, QOX_Font* result) {
  return Guard([&] { *result = NewHandle(PDF::Font(ObjectOf(font_dict))); });
}
QOX_Exception QOX_FontCreate(QOX_PDFDoc doc, uint32_t standard_font, QOX_Font* result) {
  return Guard([&] { *result = NewHandle(PDF::Font::Create(Doc(doc), ToStandardFont(standard_font), false)); });
}
QOX_Exception QOX_FontCreateAndEmbed(QOX_PDFDoc doc, uint32_t standard_font, QOX_Font* result) {
  return Guard([&] { *result = NewHandle(PDF::Font::Create(Doc(doc), ToStandardFont(standard_font), true)); });
}
QOX_Exception QOX_FontCreateTrueTypeFont(QOX_PDFDoc doc, QOX_UString font_path, bool embed, bool subset,
                                         QOX_Font* result) {
  return Guard([&] { *result = NewHandle(PDF::Font::CreateTrueTypeFont(Doc(doc), Text(font_path), embed, subset)); });
}
QOX_Exception QOX_FontCreateCIDTrueTypeFont(QOX_PDFDoc doc, QOX_UString font_path, bool embed, bool subset,
                                            uint32_t encoding, uint32_t font_index, QOX_Font* result) {
  return Guard([&] {
    const auto codes = encoding == PDF::Font::e_glyph_codes ? PDF::Font::e_glyph_codes : PDF::Font::e_unicode_codes;
    *result = NewHandle(PDF::Font::CreateCIDTrueTypeFont(Doc(doc), Text(font_path), embed, subset, codes, font_index));
  });
}
QOX_Exception QOX_FontCreateTrueTypeFont2(QOX_PDFDoc doc, const QOX_LogicalFont* description, bool, bool,
                                          QOX_Font* result) {
  return Guard([&] { *result = NewHandle(MakeByDescription(doc, description)); });
}
QOX_Exception QOX_FontCreateCIDTrueTypeFont2(QOX_PDFDoc doc, const QOX_LogicalFont* description, bool, bool, uint32_t,
                                             QOX_Font* result) {
  return Guard([&] { *result = NewHandle(MakeByDescription(doc, description)); });
}
QOX_Exception QOX_FontCreateCIDTrueTypeFont2Unicode(QOX_PDFDoc doc, const QOX_LogicalFontUnicode* description, bool,
                                                    bool, uint32_t, QOX_Font* result) {
  return Guard([&] { *result = NewHandle(MakeByDescription(doc, description)); });
}
QOX_Exception QOX_FontCreateType1Font(QOX_PDFDoc doc, QOX_UString font_path, bool embed, QOX_Font* result) {
  return Guard([&] { *result = NewHandle(PDF::Font::CreateType1Font(Doc(doc), Text(font_path), embed)); });
}
QOX_Exception QOX_FontCreateFromFontDescriptor(QOX_PDFDoc doc, QOX_Font from, QOX_UString char_set, QOX_Font* result) {
  return Guard([&] {
    const auto* text = reinterpret_cast<const std::u16string*>(char_set);
    *result = NewHandle(PDF::Fnt::CreateSubstFont(Doc(doc), Face(from), text));
  });
}
QOX_Exception QOX_FontCreateFromName(QOX_PDFDoc doc, const char* name, QOX_UString char_set, QOX_Font* result) {
  return Guard([&] {
    const auto* text = reinterpret_cast<const std::u16string*>(char_set);
    *result = NewHandle(PDF::Fnt::CreateSubstFont(Doc(doc), StringRef(name), text));
  });
}
QOX_Exception QOX_FontAssign(QOX_Font left, QOX_Font right) {
  return Guard([&] { Face(left) = Face(right); });
}
QOX_Exception QOX_FontDestroy(QOX_Font font) {
  return Guard([&] { Take<PDF::Font>(font); });
}

// What a font is

QOX_Exception QOX_FontGetType(QOX_Font font, int32_t* result) {
  return Guard([&] { *result = Face(font).GetType(); });
}
QOX_Exception QOX_FontGetTypeFromObj(QOX_Obj font_dict, int32_t* result) {
  return Guard([&] { *result = PDF::Font::GetTypeFromObj(Unwrap<SDF::Obj>(font_dict)); });
}
QOX_Exception QOX_FontIsSimple(QOX_Font font, bool* result) {
  return Guard([&] { *result = Face(font).IsSimple(); });
}
QOX_Exception QOX_FontGetSDFObj(QOX_Font font, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Face(font).GetSDFObj()); });
}
QOX_Exception QOX_FontGetDescriptor(QOX_Font font, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Face(font).GetDescriptor()); });
}
QOX_Exception QOX_FontGetName(QOX_Font font, const char** result) {
  return Guard([&] { *result = Face(font).GetName().DataOrEmpty(); });
}
QOX_Exception QOX_FontGetFamilyName(QOX_Font font, const char** result) {
  return Guard([&] { *result = Face(font).GetFamilyName().DataOrEmpty(); });
}
QOX_Exception QOX_FontGetStandardType1FontType(QOX_Font font, int32_t* result) {
  return Guard([&] { *result = Face(font).GetStandardType1FontType(); });
}
QOX_Exception QOX_FontGetEncoding(QOX_Font font, const char* const** result) {
  return Guard([&] { *result = Face(font).GetEncoding().data(); });
}

QOX_Exception QOX_FontIsFixedWidth(QOX_Font font, bool* result) {
  return Guard([&] { *result = Face(font).IsFixedWidth(); });
}
QOX_Exception QOX_FontIsSerif(QOX_Font font, bool* result) {
  return Guard([&] { *result = Face(font).IsSerif(); });
}
QOX_Exception QOX_FontIsSymbolic(QOX_Font font, bool* result) {
  return Guard([&] { *result = Face(font).IsSymbolic(); });
}
QOX_Exception QOX_FontIsItalic(QOX_Font font, bool* result) {
  return Guard([&] { *result = Face(font).IsItalic(); });
}
QOX_Exception QOX_FontIsAllCap(QOX_Font font, bool* result) {
  return Guard([&] { *result = Face(font).IsAllCap(); });
}
QOX_Exception QOX_FontIsForceBold(QOX_Font font, bool* result) {
  return Guard([&] { *result = Face(font).IsForceBold(); });
}
QOX_Exception QOX_FontIsHorizontalMode(QOX_Font font, bool* result) {
  return Guard([&] { *result = Face(font).IsHorizontalMode(); });
}

// Measures

QOX_Exception QOX_FontGetWidth(QOX_Font font, uint32_t char_code, double* result) {
  return Guard([&] { *result = Face(font).GetWidth(char_code); });
}
QOX_Exception QOX_FontGetMaxWidth(QOX_Font font, double* result) {
  return Guard([&] { *result = Face(font).GetMaxWidth(); });
}
QOX_Exception QOX_FontGetMissingWidth(QOX_Font font, double* result) {
  return Guard([&] { *result = Face(font).GetMissingWidth(); });
}
QOX_Exception QOX_FontGetUnitsPerEm(QOX_Font font, uint16_t* result) {
  return Guard([&] { *result = static_cast<uint16_t>(Face(font).GetUnitsPerEm()); });
}
QOX_Exception QOX_FontGetBBox(QOX_Font font, QOX_Rect* result) {
  return Guard([&] { Value(result) = Face(font).GetBBox(); });
}
QOX_Exception QOX_FontGetAscent(QOX_Font font, double* result) {
  return Guard([&] { *result = Face(font).GetAscent(); });
}
QOX_Exception QOX_FontGetDescent(QOX_Font font, double* result) {
  return Guard([&] { *result = Face(font).GetDescent(); });
}

// The program

QOX_Exception QOX_FontIsEmbedded(QOX_Font font, bool* result) {
  return Guard([&] { *result = Face(font).IsEmbedded(); });
}
QOX_Exception QOX_FontGetEmbeddedFontName(QOX_Font font, const char** result) {
  return Guard([&] { *result = Face(font).GetEmbeddedFontName().DataOrEmpty(); });
}
QOX_Exception QOX_FontGetEmbeddedFont(QOX_Font font, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Face(font).GetEmbeddedFont()); });
}
QOX_Exception QOX_FontGetEmbeddedFontBufSize(QOX_Font font, int32_t* result) {
  return Guard([&] { *result = Face(font).GetEmbeddedFontBufSize(); });
}
QOX_Exception QOX_FontIsCFF(QOX_Font font, bool* result) {
  return Guard([&] { *result = Face(font).IsCFF(); });
}

// Characters

QOX_Exception QOX_FontGetCharCodeIterator(QOX_Font font, QOX_Iterator* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<PolyFontCharCodeIterator>(Face(font).GetCharCodes())); });
}
QOX_Exception QOX_FontGetGlyphPath(QOX_Font font, uint32_t char_code, uint8_t* operators, uint32_t* operator_count,
                                   double* points, uint32_t* point_count, uint32_t* glyph, bool conics2cubics,
                                   const QOX_Matrix2D* transform, bool* result) {
  return Guard([&] {
    GlyphOutline outline;
    const auto matrix = transform ? std::optional(ToMatrix(*transform)) : std::nullopt;
    *result = Face(font).GetGlyphPath(char_code, outline, conics2cubics, matrix ? &*matrix : nullptr, glyph);
    if (operators && points) {
      std::copy(outline.codes.begin(), outline.codes.end(), operators);
      std::copy(outline.points.begin(), outline.points.end(), points);
    }
    *operator_count = static_cast<uint32_t>(outline.codes.size());
    *point_count = static_cast<uint32_t>(outline.points.size());
  });
}
QOX_Exception QOX_FontMapToUnicode(QOX_Font font, uint32_t char_code, QOX_Unicode* units, int32_t size,
                                   uint32_t* unit_count, bool* result) {
  return Guard([&] {
    const auto room = Values(reinterpret_cast<char16_t*>(units), std::max(size, 0));
    int32_t count = 0;
    *result = Face(font).MapToUnicode(char_code, room, count);
    *unit_count = static_cast<uint32_t>(count);
  });
}
QOX_Exception QOX_FontGetType3GlyphStream(QOX_Font font, uint32_t char_code, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Face(font).GetType3GlyphStream(char_code)); });
}
QOX_Exception QOX_FontGetType3FontMatrix(QOX_Font font, QOX_Matrix2D* result) {
  return Guard([&] { *result = FromMatrix(Face(font).GetType3FontMatrix()); });
}

// Composite fonts

QOX_Exception QOX_FontGetDescendant(QOX_Font font, QOX_Font* result) {
  return Guard([&] { *result = NewHandle(Face(font).GetDescendant()); });
}
QOX_Exception QOX_FontMapToCID(QOX_Font font, uint32_t char_code, uint32_t* cid) {
  return Guard([&] { *cid = Face(font).MapToCID(char_code); });
}
QOX_Exception QOX_FontMapToCID2(QOX_Font font, const uint8_t* bytes, uint32_t size, uint32_t* char_code, uint32_t* cid,
                                uint32_t* result) {
  return Guard([&] { *result = static_cast<uint32_t>(Face(font).MapToCID(Bytes(bytes, size), *char_code, *cid)); });
}
QOX_Exception QOX_FontGetVerticalAdvance(QOX_Font font, uint32_t char_code, double* x, double* y, double* result) {
  return Guard([&] { *result = Face(font).GetVerticalAdvance(char_code, *x, *y); });
}
QOX_Exception QOX_FontGetShapedText(QOX_Font font, QOX_UString text, QOX_ShapedText* result) {
  return Guard(
      [&] { *result = reinterpret_cast<QOX_ShapedText>(PDF::ShapedText::Create(Face(font), Text(text)).release()); });
}
