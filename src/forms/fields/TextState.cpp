/*
 * Turns a field's default appearance into the font, size and colour for its new text. The
 * constructor parses it into the graphics state of the appearance's builder, then takes the font
 * out and keeps it aside. With the text known, FindFont gives a font that belongs to the document
 * of the appearance, which may be another one than the field's. The caller sets that font itself;
 * leading and colour stay in the builder, so resetting its state would lose them.
 */
#include "forms/fields/TextState.h"

#include "annots/shapes/ShapePaint.h"
#include "annots/text/AppearanceText.h"
#include "base/core/Exception.h"
#include "pdf/font/FontSubst.h"
#include "pdf/font/UnfinishedFonts.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kUsualFont[] = "Helvetica";

bool IsDeviceSpace(const ColorSpace& space) {
  const ColorSpace::Type type = space.GetType();
  return type == ColorSpace::e_device_gray || type == ColorSpace::e_device_rgb || type == ColorSpace::e_device_cmyk;
}

Obj* FindInherited(const Field& field, N key) {
  Obj* node = field.GetSDFObj();
  return acroforms::FindInheritableAttribute(node, key);
}

// A document gets a font of another one only once.
Font ImportFont(const Font& font, SDF::Document& doc) {
  Obj& source = *font.GetSDFObj();
  if (source.GetDoc() == &doc) return font;
  // Object numbers are unique within one document only, so the key has the identifier of the
  // source document as well. The copy is looked up under this key before anything is imported, and
  // imported again if it has been freed since.
  const auto& id = source.RequireDoc().GetUUID();
  const std::string key =
      "Imported_" + StringRef(id.data(), id.size()).ToStdString() + std::to_string(source.GetObjNum());
  Obj* copy = doc.Part<UnfinishedFonts>().Find(SDF::Key(key));
  if (!copy || copy->IsFree()) {
    copy = SDF::ImportObj(doc, &source, true);
    doc.Part<UnfinishedFonts>().Put(SDF::Key(key), *copy);
  }
  return Font(copy);
}

}  // namespace

void ReadTextState(const Field& field, ElementBuilderImpl& element, DAParser& parser) {
  // Comes before the first return: without a default appearance, the element has a fresh state and
  // not that of earlier drawing.
  element.Reset();
  const Obj* const text = field.GetDefaultAppearance();
  if (!text) return;
  try {
    parser.Parse(element, *text, {FindInherited(field, N::DR), SDF::FindDict(field.GetForm(), N::DR)});
  } catch (const Common::Exception&) {  // what stands before the damage counts
  }
}

TextState::TextState(const Field& field, AppearanceStream& appearance) : m_appearance(appearance), m_name(kUsualFont) {
  DAParser parser;
  ReadTextState(field, appearance.builder.Path(), parser);
  if (!parser.font_name.empty()) m_name = parser.font_name;
  // A negative size becomes 0 and so means an automatic one.
  m_size = std::max(parser.font_size, 0.);
  GState& state = appearance.builder.Path().State();
  m_font = state.GetFont();
  state.SetFont({}, 0);  // or else it would be written with all that comes before the text
  const ColorSpace space = state.GetFillColorSpace();
  // A device space is just a name and holds in any document. Other spaces may refer to objects of
  // the field's document, so in a different one their colour is turned into RGB.
  if (&appearance.GetDoc() == field.GetSDFObj()->GetDoc() || IsDeviceSpace(space)) return;
  ColorPt rgb;
  space.Convert2RGB(state.GetFillColor(), rgb);
  SetFillColor(state, rgb, 3);
}

double TextState::GetSize() const { return m_size; }
double TextState::GetLeading() const { return m_appearance.builder.Path().State().GetLeading(); }

Font TextState::FindFont(const UString& text) const {
  SDF::Document& doc = m_appearance.GetDoc();
  // Without a font object, the name alone decides: the one from the default appearance or, failing
  // that, the usual one.
  if (!m_font) return FindTextFont(doc, m_name, text);
  std::u16string letters(text.Body());
  std::erase_if(letters, [](char16_t unit) { return unit == u'\r' || unit == u'\n'; });  // no font draws line breaks
  // One missing letter is enough to replace the font for the whole text, so that a field never
  // mixes two.
  if (m_font.IsEmbedded() && m_font.IsSimple() && m_font.CanMapText(letters)) return ImportFont(m_font, doc);
  return Fnt::CreateSubstFont(doc, m_font, &text.Body());
}

void TextState::Begin() const { m_appearance.writer.WriteElement(m_appearance.builder.CreateTextBegin()); }

}  // namespace qox::PDF
