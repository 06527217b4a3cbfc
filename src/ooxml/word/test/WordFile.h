// Word documents for tests, made of the XML that counts, and what has become of them.
#pragma once

#include <gtest/gtest.h>

#include "io/opc/test/SavedPackage.h"
#include "io/streams/ReadAllBytes.h"
#include "layout/elements/insets/Insets.h"
#include "ooxml/word/WordInput.h"

namespace qox::OOXML {

// Declares the prefixes w and r on each root. Content with other prefixes, such as w14 or wp, has
// to declare them itself.
inline const std::string kWord =
    "xmlns:w='http://schemas.openxmlformats.org/wordprocessingml/2006/main' "
    "xmlns:r='http://schemas.openxmlformats.org/officeDocument/2006/relationships'";

// A document in memory, part by part
class WordFile {
public:
  // The body goes in as it is, so properties of the last section belong at its end.
  explicit WordFile(const std::string& body) {
    m_main = &m_package.AddRelatedPart(
        m_package.GetRelationships(), "x/officeDocument", "word/document.xml",
        "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml", opc::PartConflict::fail);
    Set(*m_main, "<w:document " + kWord + "><w:body>" + body + "</w:body></w:document>");
  }

  // Relationships are numbered in the order of the calls, so a part that the body refers to as
  // rId1 has to be added first. The name also names the part; a second one of the same name is a
  // conflict.
  WordFile& Add(const std::string& name, const std::string& root, const std::string& content) {
    return AddRaw(name, "<w:" + root + " " + kWord + ">" + content + "</w:" + root + ">");
  }
  // And a part that this one points to
  WordFile& AddRaw(const std::string& name, const std::string& xml, const std::string& next = "",
                   const std::string& next_xml = "") {
    const auto add = [this](opc::Relationships& from, const std::string& kind,
                            const std::string& content) -> opc::Part& {
      opc::Part& part = m_package.AddRelatedPart(from, "x/" + kind, kind + ".xml", "", opc::PartConflict::fail);
      Set(part, content);
      return part;
    };
    opc::Part& part = add(m_main->GetRelationships(), name, xml);
    if (!next.empty()) add(part.GetRelationships(), next, next_xml);
    return *this;
  }

  // The id names the part but can't set the relationship, so the check fails if chunks are added
  // out of order.
  WordFile& AddChunk(const std::string& id, const std::string& content_type, const std::string& content) {
    std::string made_id;
    opc::Part& part = m_package.AddRelatedPart(m_main->GetRelationships(), "x/aFChunk", id, content_type,
                                               opc::PartConflict::fail, &made_id);
    EXPECT_EQ(made_id, id);
    Set(part, content);
    return *this;
  }

  // Saves the package anew each time, so a test may change the options and read again.
  std::shared_ptr<const Layout::FlowDocument> Read() {
    return ReadWordDocument(opc::SaveToMemory(m_package), options, info, change);
  }
  std::string Save() const {
    const auto saved = opc::SaveToMemory(m_package);
    // Reading begins where the stream stands, so go back to the start first.
    saved->Seek(0, Filters::Filter::e_begin);
    const std::vector<unsigned char> bytes = Filters::ReadAll(*saved);
    return {bytes.begin(), bytes.end()};
  }

  OfficeOptions options;
  ChangeText change;
  RunInfo info;

private:
  static void Set(opc::Part& part, const std::string& xml) { part.SetData(ByteSpan({xml.begin(), xml.end()})); }

  opc::Package m_package;
  // Belongs to m_package
  opc::Part* m_main;
};

// Writes the content as text: each node in brackets, runs with * if bold and / if italic, fields
// as # and a number. Other elements, such as anchors, leave no trace.
inline std::string Describe(const Layout::ContentNode& node) {
  std::string text;
  for (const Layout::Element* element = node.First(); element; element = element->Next()) {
    if (const auto* run = Layout::As<Layout::TextRun>(element)) {
      const uint32_t flags = run->style->GetFlags();
      text += run->text + (flags & Layout::e_bold ? "*" : "") + (flags & Layout::e_italic ? "/" : "");
    } else if (const auto* field = Layout::As<Layout::Field>(element)) {
      // The number follows the order of the enumeration, so a new value in the middle changes what
      // tests expect.
      text += '#' + std::to_string(static_cast<int>(field->shows));
    } else if (const auto* inner = Layout::AsNode(element)) {
      text += '[' + Describe(*inner) + ']';
    }
  }
  return text;
}

// The text isn't escaped: a < has to come as &lt;.
inline std::string MakeRun(const std::string& text, const std::string& properties = "") {
  return "<w:r><w:rPr>" + properties + "</w:rPr><w:t xml:space='preserve'>" + text + "</w:t></w:r>";
}

inline std::string Paragraph(const std::string& content, const std::string& properties = "") {
  return "<w:p><w:pPr>" + properties + "</w:pPr>" + content + "</w:p>";
}

}  // namespace qox::OOXML
