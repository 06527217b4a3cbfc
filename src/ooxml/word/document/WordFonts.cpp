/*
 * Collects embedded fonts from two sources, a document with resources and the document itself, in
 * one EmbeddedFonts. Both go through AddFonts, which walks the font table and registers a function
 * for each face that has data; LoadFont reads and unveils the bytes only when that function is
 * called. An error in one source becomes a warning and doesn't keep the other from being read.
 */
#include "ooxml/word/document/WordFonts.h"

#include "base/sys/PathOps.h"
#include "base/sys/Settings.h"
#include "io/opc/VeiledFont.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/StdFile.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
using XML::Node;

constexpr const char* kUsualResources = "kavello_convert_resources.docx";  // installers put it there

struct Face {
  XML::Name name;
  bool bold, italic;
};
// A font may embed up to four faces, each as an element of its own.
constexpr Face kFaces[] = {{w::el::embedRegular, false, false},
                           {w::el::embedBold, true, false},
                           {w::el::embedItalic, false, true},
                           {w::el::embedBoldItalic, true, true}};

using Reader = std::function<std::unique_ptr<Filters::Filter>()>;

std::shared_ptr<const FT::FontData> LoadFont(const Reader& open, const std::string& key) {
  const std::unique_ptr<Filters::Filter> stream = open();
  std::vector<unsigned char> bytes = stream ? Filters::ReadAll(*stream) : std::vector<unsigned char>();
  // Also covers a missing stream, which leaves no bytes. The check stands before UnveilFont, so
  // that this always gets more than kVeiledBytes.
  if (bytes.size() <= opc::kVeiledBytes) return nullptr;
  opc::UnveilFont(bytes, key);
  return std::make_shared<const FT::FontData>(std::move(bytes));
}

// Gives the first font, from which callers go on with Next(); null when there is no font table or
// it is empty.
const Node* FindFonts(const opc::Part& main) {
  opc::Part* part = main.Related("/fontTable");
  const Node* fonts = part ? part->Content().Root().Child(w::el::fonts) : nullptr;
  return fonts ? fonts->First() : nullptr;
}

void AddFonts(const opc::Part& main, Layout::EmbeddedFonts& into) {
  for (const Node* font = FindFonts(main); font; font = font->Next())
    for (const Face& face : kFaces) {
      const Node* embedded = font->Child(face.name);
      const StringRef id = embedded ? embedded->Get(w::FontRel::r_id).value_or(StringRef()) : StringRef();
      // The id is one of the font table's own relationships, not of the main part's. The table is
      // there, or FindFonts would have given no font.
      const opc::Part* data = id.empty() ? nullptr : main.Related("/fontTable")->Related(id);
      if (!data) continue;
      const std::string key = embedded->Get(w::FontRel::fontKey).value_or(StringRef()).ToStdString();
      // The function holds the reader and a copy of the key, not the node or the part, since the
      // document with resources is gone by the time it may run.
      into.AddLater(font->Get(w::Font::name).value_or(StringRef()), face.bold, face.italic,
                    [open = data->GetReader(), key] { return LoadFont(open, key); });
    }
}

void AddOtherNames(const opc::Part& main, Layout::EmbeddedFonts& into) {
  for (const Node* font = FindFonts(main); font; font = font->Next()) {
    const Node* other = font->Child(w::el::altName);
    const StringRef names = other ? other->Get(w::String::val).value_or(StringRef()) : StringRef();
    // The attribute may list several names with commas between them; of "A,B" only "A" is taken.
    if (!names.empty()) into.AddOtherName(font->Get(w::Font::name).value_or(StringRef()), names.SplitAtChar(',').first);
  }
}

// A path from the options is taken without a look whether it exists, and no folder is searched
// then. An empty result means that there are no resources, which gives no warning.
std::string FindResources(const std::string& given) {
  if (!given.empty()) return given;
  for (const std::string& folder : Lumosa::GetResourceSearchPaths()) {
    const std::string path = JoinPath(folder, kUsualResources).GetStringRef().ToStdString();
    if (PathOps::Exists(path)) return path;
  }
  return {};
}

}  // namespace

// The document's own fonts go before those that are there for all documents.
std::shared_ptr<const Layout::EmbeddedFonts> ReadFonts(const WordDocument& document, RunInfo& info) {
  auto fonts = std::make_shared<Layout::EmbeddedFonts>();
  // Fonts that were added before an error stay in the collection.
  const auto attempt = [&info](const auto& add) {
    try {
      add();
    } catch (const Common::Exception& error) {
      info.Warn("Some embedded fonts can't be read: " + std::string(error.GetMessage()));
    }
  };
  const std::string resources = FindResources(document.options.fonts);
  if (!resources.empty())
    attempt([&] {
      auto file = std::make_unique<Filters::StdFile>(UString(StringRef(resources)), Filters::StdFile::e_read_mode);
      // The opened file is a temporary that lives until the end of this statement, long enough for
      // AddFonts to walk its nodes.
      AddFonts(*OpenOfficeFile(std::move(file), {}, info).main, *fonts);
    });
  attempt([&] {
    AddFonts(*document.file.main, *fonts);
    AddOtherNames(*document.file.main, *fonts);
  });
  return fonts;
}

}  // namespace qox::OOXML
