/*
 * Turns the tree of objects under an appearance into Base64 text of XML and back again. Writing
 * lets the objects describe themselves into a buffer in memory, makes sure of UTF-8 and encodes
 * the result. Reading strips blanks, decodes, parses the XML into nodes and hands the root to
 * Builder, whose two methods call each other down the tree. Library exceptions on the way in end
 * in ReadAppearances, which turns them into null.
 */
#include "forms/fdf/xfdf/AppearanceXML.h"

#include <charconv>

#include "base/core/Exception.h"
#include "base/text/Base64Text.h"
#include "base/text/Unicode.h"
#include "forms/fdf/xfdf/EntryAttributes.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "forms/fdf/xfdf/XFDFData.h"
#include "io/codecs/Codecs.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::FDF {

using SDF::N;
using SDF::Obj;
using SDF::ObjHolder;

namespace {

const std::string& GetValue(const XMLNode& node) {
  const std::string* const value = node.FindAttribute("VAL");
  QOX_REQUIRE(value, "An element of the look has no value");
  return *value;
}

bool HasAttribute(const XMLNode& node, const char* name, std::string_view value) {
  const std::string* const found = node.FindAttribute(name);
  return found && *found == value;
}

class Builder {
public:
  explicit Builder(SDF::Document& doc) : m_doc(doc) {}

  void Add(const XMLNode& node, Obj& parent) {
    if (node.name.empty()) return;  // blanks between the elements
    Obj* const object = Build(node);
    // Until the parent has taken a direct object, the holder frees it if something throws. An
    // indirect one is a stream that the document owns, so the holder stays empty for it.
    ObjHolder holder(object->IsIndirect() ? nullptr : object);
    if (parent.IsArray()) {
      parent.PushBack(object);
    } else {
      const std::string* const key = node.FindAttribute("KEY");
      parent.Put(SDF::Key(key ? *key : std::string()), object);
    }
    static_cast<void>(holder.release());
  }

  // A stream belongs to the document, anything else to the caller.
  Obj* Build(const XMLNode& node) {
    const std::string& name = node.name;
    if (name == "NULL") return new SDF::Null;
    if (name == "NAME") return new SDF::Name(SDF::Key(GetValue(node)));
    if (name == "BOOL") return new SDF::Bool(GetValue(node) == "true");
    if (name == "INT" || name == "FIXED") return new SDF::Number(ReadNumber(GetValue(node)));
    if (name == "STRING") return BuildString(node);
    if (name == "STREAM") return BuildStream(node);
    QOX_REQUIRE(name == "ARRAY" || name == "DICT", "Unknown SDF element or corrupt custom AP object");
    // The container is held while its children are built, so an exception from a deep child frees
    // the containers around it.
    ObjHolder container(name == "ARRAY" ? static_cast<Obj*>(new SDF::Array) : new SDF::Dict);
    for (const XMLNode& child : node.children) Add(child, *container);
    return container.release();
  }

private:
  static Obj* BuildString(const XMLNode& node) {
    const std::string text = node.GetText();
    // Without HEX the content is Unicode text; with it the digits are the exact bytes of the
    // string, which need not be text at all.
    if (!HasAttribute(node, "ENCODING", "HEX")) return new SDF::Str(UString(StringRef(text)));
    const std::vector<unsigned char> bytes = ReadHex(text);
    return new SDF::Str(StringRef(bytes.data(), bytes.size()));
  }

  Obj* BuildStream(const XMLNode& node) {
    const XMLNode* const data = node.FindChild("DATA");
    const std::string text = data ? data->GetText() : std::string();
    const bool is_plain = data && HasAttribute(*data, "ENCODING", "ASCII");
    // Bytes count as decoded when they come as ASCII or are marked as FILTERED; these are
    // compressed anew with Flate. With MODE RAW and ENCODING HEX, digits such as 789C are stored
    // as the bytes they stand for, and no encoder is used.
    const bool is_decoded = is_plain || (data && HasAttribute(*data, "MODE", "FILTERED"));
    const std::vector<unsigned char> bytes =
        is_plain ? std::vector<unsigned char>(text.begin(), text.end()) : ReadHex(text);
    auto encoder = is_decoded ? std::make_unique<Filters::FlateEncode>(nullptr) : nullptr;
    Obj& stream = *m_doc.CreateIndirectStream(bytes.data(), bytes.size(), std::move(encoder));
    for (const XMLNode& child : node.children) {
      const std::string* const key = child.FindAttribute("KEY");
      // Filter and DecodeParms tell how the source had its bytes encoded, so they are dropped once
      // the data are decoded and stay for raw ones. Length goes in both cases.
      const bool is_of_data = key && (*key == "Length" || (is_decoded && (*key == "Filter" || *key == "DecodeParms")));
      if (child.name != "DATA" && !is_of_data) Add(child, stream);
    }
    return &stream;
  }

  SDF::Document& m_doc;
};

using A = EntryAttribute;
constexpr A kAppearance[] = {{"objnum", "ObjNum", A::number, nullptr},
                             {"gennum", "GenNum", A::number, nullptr},
                             {"x", "X", A::number, nullptr},
                             {"y", "Y", A::number, nullptr},
                             {"annotation-state", "AnnotState", A::name},
                             {"appearance-state", "AppearanceState", A::name},
                             {"blend-mode", "BlendMode", A::name},
                             {"file-name", "FileName", A::text}};

}  // namespace

std::string WriteAppearances(const Obj& appearances) {
  Filters::MemoryFilter text(32 * 1024, false);
  Filters::FilterWriter out(text);
  XMLTextWriter writer(out, false, true);
  std::set<const Obj*> active;
  appearances.WriteTree(writer, "AP", active);
  writer.EndAllElements();
  // The output has to be flushed into the buffer before its address and length are taken, or the
  // end of the XML could be missing.
  out.Flush();
  const StringRef xml(text.GetBuffer(), text.Count());
  if (Uni::IsStrictUTF8(xml)) return Common::Base64EncodeText(xml.data(), xml.size());
  const std::string utf8 = UString(xml, UString::e_src_ascii).ConvertToUtf8();  // old names have other bytes
  return Common::Base64EncodeText(utf8.data(), utf8.size());
}

ObjHolder ReadAppearances(StringRef text, SDF::Document& doc) try {
  std::string digits = text.ToStdString();
  // Line breaks and other blanks may stand between the digits. The cast matters where char is
  // signed: a byte 0xE9 would be -23 there and be dropped as a blank.
  std::erase_if(digits, [](char c) { return static_cast<unsigned char>(c) <= ' '; });
  const std::string xml = Common::Base64DecodeText(digits);
  Filters::ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(xml.data()), xml.size());
  Filters::FilterReader reader(source);
  const XMLNode root = ParseXML(reader);
  // A root of another name gives null without an exception. A dictionary is built as a direct
  // object that the caller owns.
  return ObjHolder(root.name == "DICT" ? Builder(doc).Build(root) : nullptr);
} catch (const Common::Exception&) {  // the annotation stands without it
  return nullptr;
}

void WriteAppearanceReferences(XMLTextWriter& writer, const Obj& dict) {
  const Obj* const references = SDF::FindArray(&dict, "Aprefs");
  for (size_t i = 0; references && i < references->Size(); ++i)
    if (references->GetAt(i)->IsDict()) WriteEmpty(writer, "apref", references->GetAt(i), kAppearance);
}
void ReadAppearanceReference(const XMLNode& element, Obj& dict) {
  ReadEntries(element, *SDF::GetOrCreateArray(dict, "Aprefs").PushBackDict(), kAppearance);
}

}  // namespace qox::FDF
