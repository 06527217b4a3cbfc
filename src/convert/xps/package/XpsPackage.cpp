/*
 * Follows a package from its relationships to the sequence, from there to the documents and on to
 * their pages. The constructor does this walk and keeps only names and marks of pages, so the
 * markup of the sequence and of the documents is gone afterwards. Bookmarks and dictionaries are
 * read when they are asked for. A dictionary then stays in memory together with its markup,
 * because its entries point into it.
 */
#include "convert/xps/package/XpsPackage.h"

#include "base/core/Exception.h"
#include "convert/xps/package/XpsValues.h"
#include "io/opc/LinkedPart.h"
#include "io/packages/ZipFile.h"
#include "io/schema/office/xps.h"
#include "io/schema/office/xpsd.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"

namespace qox::XPS {
namespace {

namespace xps = XML::xps;
namespace xpsd = XML::xpsd;
using XML::Node;

// 256 MiB, counted after unpacking.
constexpr size_t kLargestMarkup = 256 << 20;

// XPS comes first: some files can be read as either.
constexpr const char* kStarts[] = {"http://schemas.microsoft.com/xps/2005/06/fixedrepresentation",
                                   "http://schemas.openxps.org/oxps/v1.0/fixedrepresentation"};

// A type counts only when exactly one relationship has it. With none or several, the next type is
// tried, and in the end the result is null.
opc::Part* FindSequence(opc::Package& parts) {
  for (const char* const type : kStarts) {
    const auto found = parts.GetRelationships().FindAll({.type = type});
    if (found.size() == 1) return parts.GetTarget(parts.GetRelationships(), *found[0]);
  }
  return nullptr;
}

// Null both for an empty tree and for another root; each caller decides whether that is an error.
const Node* FindRoot(const XML::Tree& markup, XML::Name name) {
  const Node* const root = markup.Root().First();
  return root && root->GetName() == name ? root : nullptr;
}

StringRef RequireSource(std::optional<StringRef> source, const char* element) {
  QOX_REQUIRE(source, "%s missing required attribute Source.", element);
  return *source;
}

// Levels come from an attribute and not from nesting, so the result is a flat list in the order of
// the markup.
void AddBookmarks(const Node& structure, StringRef part, std::vector<XpsBookmark>& bookmarks) {
  const Node* const property = structure.Child(xpsd::el::DocumentStructure_Outline);
  if (!property) return;
  for (XML::Walk outlines(*property); const Node* outline = outlines.Next();)
    for (XML::Walk entries(*outline); const Node* entry = entries.Next();) {
      if (entry->GetName() != xpsd::el::OutlineEntry) continue;
      const double level = ReadNumber(entry->Get(xpsd::Entry::OutlineLevel), 1);
      const StringRef target = entry->Get(xpsd::Entry::OutlineTarget).value_or(StringRef());
      // A target without '#' is all mark and names no document. "a.fdoc#Intro" is split into a
      // document, resolved from the structure's part, and the mark "Intro"; "#Intro" leaves the
      // document empty too.
      const bool is_mark = target.FindChar('#') == StringRef::kNotFound;
      const auto [document, mark] = is_mark ? std::pair(StringRef(), target) : target.SplitAtChar('#');
      // Clamped while it is still a double, as converting a negative or huge one to an unsigned
      // integer is undefined. A level of 0 becomes 1.
      bookmarks.push_back({static_cast<uint32_t>(std::clamp(level, 1., 1000.)),
                           entry->Get(xpsd::Entry::Description).value_or(StringRef()).ToStdString(),
                           document.empty() ? std::string() : opc::ResolveTarget(part, document), mark.ToStdString()});
    }
}

}  // namespace

XML::Tree ReadMarkup(const opc::Part& part) {
  const auto stream = part.Open();
  QOX_REQUIRE(stream, "%s is empty.", part.Name().ToStdString().c_str());
  const std::vector<unsigned char> bytes = Filters::ReadAll(*stream, kLargestMarkup);
  Filters::ExtBufInputFilter memory(bytes.data(), bytes.size());
  Filters::FilterReader reader(memory);
  return XML::Tree(reader);
}

XpsPackage::XpsPackage(std::unique_ptr<Filters::Filter> file, RunInfo& info)
    : m_info(info), m_parts(std::make_shared<Filters::zip::ZipFile>(std::move(file))) {
  opc::Part* const sequence = FindSequence(m_parts);
  QOX_REQUIRE_AS("rels.size() == 1", sequence, "Unable to read the document.");
  const XML::Tree markup = ReadMarkup(*sequence);
  const Node* const root = FindRoot(markup, xps::el::FixedDocumentSequence);
  QOX_REQUIRE(root, "Document does not contain a FixedDocumentSequence.");
  for (XML::Walk walk(*root); const Node* reference = walk.Next();) {
    if (reference->GetName() != xps::el::DocumentReference) continue;
    // A reference without a Source ends the whole reading, while one that leads to no part costs
    // just a warning.
    const StringRef source = RequireSource(reference->Get(xps::Reference::Source), "DocumentReference");
    if (opc::Part* const document = opc::FindLinked(m_parts, sequence->Name(), source))
      ReadDocument(*document);
    else
      info.Warn("The document " + source.ToStdString() + " is missing");
  }
}

void XpsPackage::ReadDocument(opc::Part& document) {
  // Listed before its root is looked at: a document with a wrong root has no pages here, but
  // ReadBookmarks still visits it.
  m_documents.push_back(&document);
  const XML::Tree markup = ReadMarkup(document);
  const Node* const root = FindRoot(markup, xps::el::FixedDocument);
  if (!root) return;
  for (XML::Walk walk(*root); const Node* content = walk.Next();) {
    if (content->GetName() != xps::el::PageContent) continue;
    const StringRef source = RequireSource(content->Get(xps::PageContent::Source), "PageContent");
    // The reference holds until the next page is added, so the loop below must not add to m_pages.
    XpsPageEntry& page = m_pages.emplace_back();
    // Only the name is worked out. Whether the part exists shows when the page is drawn, so that
    // one missing page doesn't stop the others.
    page.part = opc::ResolveTarget(document.Name(), source);
    page.document = document.Name().ToStdString();
    const Node* const targets = content->Child(xps::el::PageContent_LinkTargets);
    if (!targets) continue;
    for (XML::Walk marks(*targets); const Node* mark = marks.Next();)
      if (const auto name = mark->Get(xps::LinkTarget::Name_)) page.targets.push_back(name->ToStdString());
  }
}

std::vector<XpsBookmark> XpsPackage::ReadBookmarks() const {
  std::vector<XpsBookmark> bookmarks;
  for (const opc::Part* const document : m_documents) {
    opc::Part* const structure = document->Related("/documentstructure");
    if (!structure) continue;
    // Lives for one round only, which is enough because AddBookmarks copies the texts into
    // strings.
    const XML::Tree markup = ReadMarkup(*structure);
    if (const Node* const root = FindRoot(markup, xpsd::el::DocumentStructure))
      AddBookmarks(*root, structure->Name(), bookmarks);
  }
  return bookmarks;
}

opc::Part& XpsPackage::GetLinked(StringRef from, StringRef link) const {
  opc::Part* const part = opc::FindLinked(m_parts, from, link);
  QOX_REQUIRE(part, "%s does not exist.", link.ToStdString().c_str());
  return *part;
}

const XpsResources* XpsPackage::FindDictionary(StringRef from, StringRef link) {
  try {
    return &ReadDictionary(GetLinked(from, link));
  } catch (const Common::BadAllocException&) {
    // Running out of memory says nothing about the dictionary, so it isn't turned into a warning.
    throw;
  } catch (const Common::Exception& error) {
    m_info.Warn("A dictionary is missing: " + error.GetMessage());
    return nullptr;
  }
}

const XpsResources& XpsPackage::ReadDictionary(const opc::Part& part) {
  // Nested dictionaries may add entries while this one is being read; a std::map keeps the
  // reference valid meanwhile.
  std::unique_ptr<Dictionary>& known = m_dictionaries[&part];
  if (known) return known->resources;
  // The entry must exist before the markup is read: a dictionary whose source leads back to it
  // then gets the unfinished object in place of an endless recursion. If reading fails the entry
  // stays, and later calls return it empty without another try.
  known = std::make_unique<Dictionary>(part.Name());  // it may refer to itself
  // The tree is kept beside the resources, which hold pointers to its nodes.
  const XML::Tree& markup = known->markup.emplace(ReadMarkup(part));
  if (const Node* const root = FindRoot(markup, xps::el::ResourceDictionary)) known->resources.Read(*root, *this);
  return known->resources;
}

}  // namespace qox::XPS
