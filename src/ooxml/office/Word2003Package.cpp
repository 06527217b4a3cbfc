// The file is read once, from its beginning to its end. What was one file goes to several parts: each has a text that
// grows, and notes and headers go to those of theirs while the text around them waits.
#include "ooxml/office/Word2003Package.h"

#include <map>

#include "base/core/StringStream.h"
#include "base/text/XmlEscape.h"
#include "io/packages/XMLParser.h"
#include "ooxml/office/OfficeErrors.h"
#include "ooxml/office/Word2003Names.h"

namespace qox::OOXML {

namespace {

// This and kContentType are only beginnings. AddPart puts the kind of a part behind them, so
// "styles" gives a relationship type that ends in relationships/styles and a content type that
// ends in wordprocessingml.styles+xml.
constexpr const char* kRelationship = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/";
constexpr const char* kContentType = "application/vnd.openxmlformats-officedocument.wordprocessingml.";
// Goes into the root tag of each part. The prefixes that FindPrefix returns have to be declared
// here, except xml, which XML itself defines. The prefix r is for the ids that the Start methods
// write.
constexpr const char* kNamespaces =
    " xmlns:w=\"http://schemas.openxmlformats.org/wordprocessingml/2006/main\""
    " xmlns:r=\"http://schemas.openxmlformats.org/officeDocument/2006/relationships\""
    " xmlns:v=\"urn:schemas-microsoft-com:vml\" xmlns:o=\"urn:schemas-microsoft-com:office:office\""
    " xmlns:w10=\"urn:schemas-microsoft-com:office:word\"";
constexpr StringRef kAnnotations = "http://schemas.microsoft.com/aml/2001/core";

struct Attribute {
  StringRef uri, name, value;
};

// Names come as namespace, @ and local name. The last @ divides them, so one inside the namespace
// does no harm: "urn:schemas-microsoft-com:vml@shape" gives the uri up to vml and the name shape.
// A name without an @ gets an empty uri.
Attribute SplitName(StringRef name, StringRef value = {}) {
  const size_t at = name.View().rfind('@');
  if (at == std::string_view::npos) return {{}, name, value};
  const auto length = static_cast<uint32_t>(at);
  return {name.SubView(0, length), name.SubView(static_cast<int32_t>(at) + 1), value};
}

// Null for names that a document of today doesn't have
const char* FindPrefix(StringRef uri) {
  constexpr std::pair<StringRef, const char*> kPrefixes[] = {{kWord2003Namespace, "w:"},
                                                             {"urn:schemas-microsoft-com:vml", "v:"},
                                                             {"urn:schemas-microsoft-com:office:office", "o:"},
                                                             {"urn:schemas-microsoft-com:office:word", "w10:"},
                                                             {"http://www.w3.org/XML/1998/namespace", "xml:"}};
  for (const auto& [known, prefix] : kPrefixes)
    if (known == uri) return prefix;
  return nullptr;
}

// The text is only collected here. Finish adds the end and hands the whole to the package, so
// until then anything may still be appended.
struct PartText {
  opc::Part* part = nullptr;
  std::string xml = {}, end = {};  // and its last tag
};

// A damaged one counts as absent.
ByteSpan DecodePicture(StringRef text) {
  try {
    FlexStringStream<256> decoded;
    const StringRef bytes = text.Base64DecodedMultiline(decoded);
    return ByteSpan({bytes.begin(), bytes.end()});
  } catch (const Common::Exception&) {
    return {};
  }
}

// Writes each element as it comes, under its new name.
class Reader final : public XML::XMLParser {
public:
  Reader(Filters::FilterReader& source, opc::Package& package) : XMLParser(source, false), m_package(package) {}
  void Finish();

private:
  // One for each open element, dropped ones included. An empty end means that the element writes
  // no tag when it closes.
  struct Open {
    std::string end = {};       // the tag, if it has one
    PartText* outer = nullptr;  // where the text goes on behind this element
    bool keeps_text = false;
    std::string picture = {};  // the name of the picture that it holds
  };
  struct Picture {
    ByteSpan data = {};
    std::vector<opc::Part*> parts = {};
  };

  void OnStartElement(const char* name, const char** attributes) override;
  void OnEndElement(const char* name) override;
  void OnCharacterData(const char* text, int length) override;

  void StartWord(StringRef name, const std::vector<Attribute>& attributes);
  void StartTopLevel(StringRef name);
  void StartAnnotation(const std::vector<Attribute>& attributes);
  void StartLink(const std::vector<Attribute>& attributes);
  void StartPicture(std::vector<Attribute> attributes);
  void StartNote(StringRef name);
  void StartRepeated(StringRef name, const std::vector<Attribute>& attributes);
  void Write(const char* prefix, StringRef name, const std::vector<Attribute>& attributes, bool keeps_text);
  std::string WriteAttributes(StringRef element, const std::vector<Attribute>& attributes);
  PartText& AddPart(const std::string& kind, const std::string& root, std::string* id = nullptr);
  // Sends what follows to another part until the element in hand ends. A reference that belongs to
  // the text around it has to be written before this call.
  void Redirect(PartText& part) {
    m_open.back().outer = m_out;
    m_out = &part;
  }
  void Drop() { m_dropped = m_open.size(); }  // the element in hand, with all in it

  opc::Package& m_package;
  std::vector<Open> m_open;
  size_t m_dropped = 0;  // the level of an element that is left out; 0: none
  // m_out, m_main and the outer pointers point into this map. They stay valid because a std::map
  // leaves its entries in place when others are added.
  std::map<std::string, PartText> m_parts;
  PartText* m_main = nullptr;
  PartText* m_out = nullptr;
  std::map<std::string, Picture> m_pictures;
  std::string m_root_attributes, m_default_fonts;
  std::string m_binary;
  int32_t m_notes = 0, m_repeated = 0;
};

// With an id, each call makes a new part with a number in its name, and headers and footers share
// the count: header1, then footer2. Without one, a kind has a single part, and a second call
// returns it with the text it has so far. The main part has to come first, as the other parts hang
// on its relationships.
PartText& Reader::AddPart(const std::string& kind, const std::string& root, std::string* id) {
  const bool is_main = kind == "officeDocument";
  const auto [place, is_new] = m_parts.try_emplace(id ? kind + std::to_string(++m_repeated) : kind);
  PartText& part = place->second;
  if (!is_new) return part;
  const std::string file = (is_main ? "word/document" : place->first) + ".xml";
  part.part = &m_package.AddRelatedPart(
      is_main ? m_package.GetRelationships() : m_main->part->GetRelationships(), kRelationship + kind, file,
      kContentType + (is_main ? "document.main" : kind) + std::string("+xml"), opc::PartConflict::fail, id);
  // m_root_attributes is copied here, so it must be set before the first part is made.
  part.xml = "<w:" + root + kNamespaces + m_root_attributes + ">";
  part.end = "</w:" + root + ">";
  return part;
}

std::string Reader::WriteAttributes(StringRef element, const std::vector<Attribute>& attributes) {
  std::string text;
  for (const Attribute& attribute : attributes) {
    // An attribute without a namespace keeps its bare name. One whose namespace FindPrefix doesn't
    // know is left out, as its prefix would not be declared.
    const char* prefix = attribute.uri.empty() ? "" : FindPrefix(attribute.uri);
    if (!prefix) continue;
    const bool is_word = attribute.uri == kWord2003Namespace;
    text += ' ';
    text += prefix;
    text += is_word ? GetNewAttributeName(element, attribute.name) : attribute.name.ToStdString();
    text += "=\"";
    text += XMLEscapeAttribute(is_word ? GetNewValue(element, attribute.value) : attribute.value.ToStdString());
    text += '"';
  }
  return text;
}

// Needs m_out to be set and the element to be on top of m_open. The end tag is made here with the
// new name, so OnEndElement doesn't have to translate the old one again.
void Reader::Write(const char* prefix, StringRef name, const std::vector<Attribute>& attributes, bool keeps_text) {
  const bool is_word = std::string_view(prefix) == "w:";
  const std::string tag = prefix + (is_word ? GetNewElementName(name) : name.ToStdString());
  m_out->xml += '<' + tag + WriteAttributes(name, attributes) + '>';
  m_open.back().end = "</" + tag + ">";
  m_open.back().keeps_text = keeps_text;
}

// Compares local names only, whatever their namespace. A missing attribute and an empty one look
// the same to the caller.
StringRef Get(const std::vector<Attribute>& attributes, StringRef name) {
  for (const Attribute& attribute : attributes)
    if (attribute.name == name) return attribute.value;
  return {};
}

void Reader::OnStartElement(const char* name, const char** given) {
  // Dropped elements go on the stack too, because OnEndElement takes one off at each end and tells
  // by the size when the drop is over.
  m_open.emplace_back();
  if (m_dropped) return;
  const auto [uri, local, unused] = SplitName(name);
  std::vector<Attribute> attributes;
  for (; *given; given += 2) attributes.push_back(SplitName(given[0], given[1]));

  if (m_open.size() == 1) {
    if (Get(attributes, "space") == "preserve") m_root_attributes = " xml:space=\"preserve\"";
    m_main = &AddPart("officeDocument", "document");
    return;
  }
  if (m_open.size() == 2) return uri == kWord2003Namespace ? StartTopLevel(local) : Drop();
  if (uri == kWord2003Namespace) return StartWord(local, attributes);
  if (uri == kAnnotations && local == "annotation") return StartAnnotation(attributes);
  const char* prefix = FindPrefix(uri);
  // Only the tags are lost here. As nothing is dropped, a paragraph inside such an element is
  // still written, as if it stood there alone.
  if (!prefix || !m_out) return;  // hints around text, such as sections and marked names
  if (local == "imagedata") return StartPicture(std::move(attributes));
  Write(prefix, local, attributes, local == "textpath");
}

// Below the root
void Reader::StartTopLevel(StringRef name) {
  // Not dropped, so that StartWord still sees defaultFonts inside. Since m_out is null between the
  // top elements, the rest of the fonts writes nothing.
  if (name == "fonts") return;
  if (name == "body") {
    m_out = m_main;
    return Write("w:", name, {}, false);
  }
  constexpr std::pair<StringRef, const char*> kParts[] = {
      {"styles", "styles"}, {"lists", "numbering"}, {"docPr", "settings"}};
  // The element itself isn't written, because AddPart has already opened a root in its place. Its
  // children become those of the new root.
  for (const auto& [known, part] : kParts) {
    if (known != name) continue;
    Redirect(AddPart(part, part));
    return;
  }
  Drop();
}

void Reader::StartWord(StringRef name, const std::vector<Attribute>& attributes) {
  // Kept for Finish, which puts it into the default formats. It is taken before the test of m_out,
  // which is null among the fonts.
  if (name == "defaultFonts") m_default_fonts = "<w:rFonts" + WriteAttributes("rFonts", attributes) + "/>";
  if (name == "binData") {
    // One buffer serves all pictures, so it has to be emptied before the next one. OnEndElement
    // decodes it once the text is complete.
    m_binary.clear();
    m_open.back().picture = Get(attributes, "name").ToStdString();
    m_open.back().keeps_text = true;
    return;
  }
  if (!m_out) return;
  const bool is_list_style = name == "style" && Get(attributes, "type") == "list";
  // A footnote inside footnotePr would otherwise reach StartNote, which would number it and write
  // a reference to it.
  if (name == "footnotePr" || name == "endnotePr" || name == "latentStyles" || is_list_style) return Drop();
  if (name == "footnote" || name == "endnote") return StartNote(name);
  if (name == "hdr" || name == "ftr") return StartRepeated(name, attributes);
  if (name == "hlink") return StartLink(attributes);
  const bool is_in_endnote = m_out->end == "</w:endnotes>";  // some programs name the wrong mark there
  if (name == "footnoteRef" && is_in_endnote) return Write("w:", "endnoteRef", attributes, false);
  Write("w:", name, attributes, name == "t" || name == "delText" || name == "instrText");
}

void Reader::StartLink(const std::vector<Attribute>& attributes) {
  const StringRef address = Get(attributes, "dest"), anchor = Get(attributes, "bookmark");
  m_out->xml += "<w:hyperlink";
  if (!address.empty()) {
    // A relationship id counts only within its own part, so a link in a footnote has to use the
    // relationships of the footnotes, not those of the main text.
    opc::Relationships& links = m_out->part->GetRelationships();
    m_out->xml += " r:id=\"" + links.Add(address, kRelationship + std::string("hyperlink"), true).id + '"';
  }
  if (!anchor.empty()) m_out->xml += " w:anchor=\"" + XMLEscapeAttribute(anchor) + '"';
  m_out->xml += '>';
  m_open.back().end = "</w:hyperlink>";
}

// The bytes of a picture may come later in the file. So each picture gets a part at once, and the parts get their bytes
// at the end.
void Reader::StartPicture(std::vector<Attribute> attributes) {
  std::string id;
  opc::Part& part = m_package.AddRelatedPart(m_out->part->GetRelationships(), kRelationship + std::string("image"),
                                             "media/picture", "image/x", opc::PartConflict::number_new, &id);
  // The src is matched with the name of a binData element. Whichever comes first makes the entry,
  // and a picture shown twice has two parts that Finish fills with the same bytes.
  m_pictures[Get(attributes, "src").ToStdString()].parts.push_back(&part);
  std::erase_if(attributes, [](const Attribute& attribute) { return attribute.name == "src"; });
  m_out->xml += "<v:imagedata r:id=\"" + id + '"' + WriteAttributes("imagedata", attributes) + '>';
  m_open.back().end = "</v:imagedata>";
}

// Inserted text stays, deleted text goes, as do comments and earlier formats.
void Reader::StartAnnotation(const std::vector<Attribute>& attributes) {
  const StringRef type = Get(attributes, "type");
  // Returning without a Drop keeps what is inside. Other elements of this namespace lose their
  // tags in the same way, as FindPrefix has no prefix for it.
  if (type == "Word.Insertion") return;
  if (type == "Word.Bookmark.Start" && m_out)
    m_out->xml += "<w:bookmarkStart w:id=\"" + XMLEscapeAttribute(Get(attributes, "id")) + "\" w:name=\"" +
                  XMLEscapeAttribute(Get(attributes, "name")) + "\"/>";
  Drop();
}

void Reader::StartNote(StringRef name) {
  // Footnotes and endnotes share one count: a footnote, an endnote and another footnote get 1, 2
  // and 3. The reference and the note carry the same id, which joins them across the parts.
  const std::string kind = name.ToStdString(), id = " w:id=\"" + std::to_string(++m_notes) + '"';
  m_out->xml += "<w:" + kind + "Reference" + id + "/>";
  Redirect(AddPart(kind + "s", kind + "s"));
  m_out->xml += "<w:" + kind + id + '>';
  m_open.back().end = "</w:" + kind + ">";
}

void Reader::StartRepeated(StringRef name, const std::vector<Attribute>& attributes) {
  const std::string kind = name == "hdr" ? "header" : "footer";
  const StringRef type = Get(attributes, "type");
  std::string id;
  // The part is made first because the reference needs its id, but m_out changes only after the
  // reference stands in the text around. The element gets no end tag of its own: it is the root of
  // its part, and Finish closes that.
  PartText& part = AddPart(kind, name.ToStdString(), &id);
  // A type other than first and even becomes default, and so does a missing one.
  m_out->xml += "<w:" + kind + "Reference r:id=\"" + id + "\" w:type=\"" +
                (type == "first" || type == "even" ? type.ToStdString() : "default") + "\"/>";
  Redirect(part);
}

// Text counts only in elements that asked for it, so blanks between tags vanish. Pieces are
// appended, so one text may come in several calls. Those of a picture stay unescaped, as they are
// still to be decoded.
void Reader::OnCharacterData(const char* text, int length) {
  if (m_dropped || m_open.empty() || !m_open.back().keeps_text) return;
  const StringRef piece(text, static_cast<size_t>(length));
  if (!m_open.back().picture.empty())
    m_binary += piece.View();
  else if (m_out)
    m_out->xml += XMLEscape(piece);
}

void Reader::OnEndElement(const char*) {
  const Open open = std::move(m_open.back());
  m_open.pop_back();
  if (m_dropped) {
    // A drop at level 4 sets m_dropped to 4. The end of a child leaves 4 elements open and changes
    // nothing; the end of the dropped one leaves 3, and writing goes on.
    if (m_dropped > m_open.size()) m_dropped = 0;
    return;
  }
  if (!open.picture.empty()) m_pictures[open.picture].data = DecodePicture(m_binary);
  // The end tag has to be written before m_out changes, since it belongs to the part that the
  // element wrote to.
  if (m_out) m_out->xml += open.end;
  // Behind an element right below the root there is no outer text, so m_out becomes null and
  // nothing is written until the next part begins.
  if (open.outer || m_open.size() == 1) m_out = open.outer;
}

void Reader::Finish() {
  ParseAll();
  if (!m_main || m_main->xml.find("<w:body") == std::string::npos)
    QOX_FAIL_BAD_DOCUMENT("Invalid 2003 XML, missing document body.");
  // Without these, text would look as in newer documents.
  AddPart("styles", "styles").xml += "<w:docDefaults><w:rPrDefault><w:rPr>" + m_default_fonts +
                                     "</w:rPr></w:rPrDefault><w:pPrDefault/></w:docDefaults>";
  // Makes an empty part if the file had no docPr; otherwise this changes nothing.
  AddPart("settings", "settings");
  // Only now do the roots get their end tags, as the lines above may still have added to a part.
  for (auto& [name, part] : m_parts) {
    part.xml += part.end;
    part.part->SetData(ByteSpan({part.xml.begin(), part.xml.end()}));
  }
  // A picture whose bytes never came, or were damaged, gets empty data.
  for (const auto& [name, picture] : m_pictures)
    for (opc::Part* part : picture.parts) part->SetData(picture.data);
}

}  // namespace

std::unique_ptr<opc::Package> ReadWord2003(Filters::FilterReader& source) {
  auto package = std::make_unique<opc::Package>();
  Reader(source, *package).Finish();
  return package;
}

}  // namespace qox::OOXML
