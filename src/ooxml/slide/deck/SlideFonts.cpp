/*
 * Lists the fonts embedded in a presentation under their names and faces. Each face gets a
 * function that opens and decodes its file when called, so listing them decodes nothing.
 */
#include "ooxml/slide/deck/SlideFonts.h"

#include "io/packages/EmbeddedOpenTypeDecode.h"
#include "io/schema/office/a.h"
#include "io/schema/office/p.h"

namespace qox::Slides {

namespace {

namespace p = XML::p;
using XML::Node;

struct Face {
  XML::Name name;
  bool bold, italic;
};
constexpr Face kFaces[] = {{p::el::regular, false, false},
                           {p::el::bold, true, false},
                           {p::el::italic, false, true},
                           {p::el::boldItalic, true, true}};

// Null if the file can't be opened or doesn't decode to a good font.
std::shared_ptr<const FT::FontData> LoadFont(std::unique_ptr<Filters::Filter> file) {
  if (!file) return nullptr;
  Filters::EmbeddedOpenTypeDecode font(std::move(file));
  font.Process();
  return font.IsGood() ? std::make_shared<const FT::FontData>(font.GetFont()) : nullptr;
}

}  // namespace

std::shared_ptr<const Layout::EmbeddedFonts> ReadFonts(const Node& presentation, const opc::Part& part) {
  const Node* list = presentation.Child(p::el::embeddedFontLst);
  // Null means that the presentation has no list; a list without usable entries gives an empty set
  // instead.
  if (!list) return nullptr;
  auto fonts = std::make_shared<Layout::EmbeddedFonts>();
  for (XML::Walk walk(*list); const Node* entry = walk.Next();) {
    const Node* font = entry->Child(p::el::font);
    const StringRef name = font ? font->Get(XML::a::TextFont::typeface).value_or(StringRef()) : StringRef();
    // An entry has a child for each face it embeds. Faces that are missing, or whose id leads to
    // no part, are passed over.
    for (const Face& face : kFaces) {
      const Node* embedded = entry->Child(face.name);
      const opc::Part* data =
          embedded ? part.Related(embedded->Get(p::EmbeddedFontDataId::r_id).value_or(StringRef())) : nullptr;
      if (data) fonts->AddLater(name, face.bold, face.italic, [open = data->GetReader()] { return LoadFont(open()); });
    }
  }
  return fonts;
}

}  // namespace qox::Slides
