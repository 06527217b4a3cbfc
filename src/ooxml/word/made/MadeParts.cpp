/*
 * Adds pictures and links to a part, together with the relationships that they refer to.
 * AddPicture stores the file as a part of its own, then builds the inline drawing that names it by
 * relationship id. AddLink wraps either a bookmark or an outside target. Both take their
 * relationship types from MakeRelationshipType, so that new entries match the package, and ToEmu
 * turns layout lengths into the unit of drawings.
 */
#include "ooxml/word/made/MadeParts.h"

#include <cmath>

#include "base/text/UString.h"
#include "base/text/XmlEscape.h"
#include "graphics/image/ImageFile.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/pic.h"
#include "io/schema/office/w.h"
#include "io/schema/office/wp.h"
#include "ooxml/values/Lengths.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace wp = XML::wp;
namespace a = XML::a;
namespace pic = XML::pic;
using XML::Node;

constexpr const char* kUsualTypes = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/";
constexpr const char* kPictureUri = "http://schemas.openxmlformats.org/drawingml/2006/picture";

void SetName(XML::Tree& tree, const Node& properties, const MadePicture& picture, uint32_t id) {
  tree.Set(properties, a::NonVisualDrawingProps::id, id);
  tree.Set(properties, a::NonVisualDrawingProps::name, StringRef("Picture " + std::to_string(id)));
  if (!picture.text.empty()) tree.Set(properties, a::NonVisualDrawingProps::descr, StringRef(picture.text));
}

void SetSize(XML::Tree& tree, const Node& extent, Layout::Vec size) {
  tree.Set(extent, a::PositiveSize2D::cx, ToEmu(size.x));
  tree.Set(extent, a::PositiveSize2D::cy, ToEmu(size.y));
}

}  // namespace

// Rounds to whole units. At 12700 to the point, 72 points become 914400, which is one inch.
XML::Emu ToEmu(Layout::Unit length) { return std::llround(Layout::ToPoints(length) * kEmuPerPoint); }

std::string MakeRelationshipType(const opc::Package& package, StringRef kind) {
  // Only a lookup, though it needs the package without const. The type found is cut behind its
  // last slash: one that ends in "relationships/officeDocument" gives "relationships/image" for
  // the kind "image". A package without a main document gets the usual prefix.
  const auto* main =
      const_cast<opc::Package&>(package).GetRelationships().Find({.type = "/officeDocument", .type_is_suffix = true});
  std::string type = main ? main->type.substr(0, main->type.rfind('/') + 1) : kUsualTypes;
  return type + kind.ToStdString();
}

bool AddPicture(opc::Part& part, const Node& run, const MadePicture& picture, uint32_t id) {
  // The format is read from the bytes, and before anything is changed, so a refusal leaves both
  // package and run untouched.
  const auto format = Img::ImageFile::DetectFormat(picture.file.bytes.data(), picture.file.bytes.size());
  const std::string extension = Img::ImageFile::GetTypeExtension(format);
  if (extension.empty()) return false;
  std::string relationship;
  // The relationship belongs to the part that holds the run, because ids are looked up among the
  // relationships of the part that uses them.
  opc::Part& file =
      part.GetPackage().AddRelatedPart(part.GetRelationships(), MakeRelationshipType(part.GetPackage(), "image"),
                                       "media/image1." + extension, {}, opc::PartConflict::number_new, &relationship);
  file.SetData(picture.file);

  XML::Tree& tree = part.Edit();
  const Node& line = tree.Insert(tree.Insert(run, w::el::drawing), wp::el::inline_);
  for (const auto& distance : {wp::Inline::distT, wp::Inline::distB, wp::Inline::distL, wp::Inline::distR})
    tree.Set(line, distance, 0);  // some programs leave room otherwise
  SetSize(tree, tree.Insert(line, wp::el::extent), picture.size);
  // The caller has to choose an id that no other drawing in the document has. The picture's inner
  // properties repeat it below.
  SetName(tree, tree.Insert(line, wp::el::docPr), picture, id);
  const Node& data = tree.Insert(tree.Insert(line, a::el::graphic), a::el::graphicData);
  tree.Set(data, a::GraphicalObjectData::uri, StringRef(kPictureUri));
  const Node& made = tree.Insert(data, pic::el::pic);
  const Node& names = tree.Insert(made, pic::el::nvPicPr);
  SetName(tree, tree.Insert(names, pic::el::cNvPr), picture, id);
  tree.Insert(names, pic::el::cNvPicPr);
  const Node& fill = tree.Insert(made, pic::el::blipFill);
  tree.Set(tree.Insert(fill, a::el::blip), a::Blip::r_embed, StringRef(relationship));
  // Stretches the picture over the whole shape, so a size with other proportions distorts it
  // rather than cropping it.
  tree.Insert(tree.Insert(fill, a::el::stretch), a::el::fillRect);
  const Node& shape = tree.Insert(made, pic::el::spPr);
  const Node& place = tree.Insert(shape, a::el::xfrm);
  const Node& corner = tree.Insert(place, a::el::off);
  tree.Set(corner, a::Point2D::x, 0);
  tree.Set(corner, a::Point2D::y, 0);
  // The same size as the extent above: that one reserves room in the line, this one sizes the
  // shape.
  SetSize(tree, tree.Insert(place, a::el::ext), picture.size);
  const Node& outline = tree.Insert(shape, a::el::prstGeom);
  tree.Set(outline, a::PresetGeometry2D::prst, XML::tok::rect);
  tree.Insert(outline, a::el::avLst);
  return true;
}

const Node& AddLink(opc::Part& part, const Node& parent, StringRef target) {
  XML::Tree& tree = part.Edit();
  const Node& link = tree.Insert(parent, w::el::hyperlink);
  // Takes the sign off as well, so "@intro" leads to the bookmark "intro" and needs no
  // relationship.
  if (target.ConsumePrefix("@")) {
    tree.Set(link, w::Hyperlink::anchor, target);
  } else {
    const std::string type = MakeRelationshipType(part.GetPackage(), "hyperlink");
    tree.Set(link, w::Hyperlink::r_id,
             StringRef(part.GetRelationships().Add(ToXMLSafeUtf8(UString(target).View()), type, true).id));
  }
  return link;
}

}  // namespace qox::OOXML
