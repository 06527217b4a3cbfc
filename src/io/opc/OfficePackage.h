// Office files as packages: named parts that point to each other, in a ZIP archive. Opening reads only what the package
// says of itself; a part is read when somebody asks for it.
//
//   opc::Package package(std::make_unique<Filters::zip::ZipFile>(std::move(stream)));
//   opc::Part* document = package.Related("/officeDocument");
//   for (XML::Walk walk(document->Content().Root()); const XML::Node* child = walk.Next();) ...
//
// A part may also be made when somebody asks for it, as converters of other formats do: of a thousand slides only those
// in use take memory, and the rows of a sheet come one by one.
//
// Parts never move while they are in the package. One thread uses a package and its copies at a time.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "base/core/ByteSpan.h"
#include "io/opc/ContentTypes.h"
#include "io/opc/Relationships.h"
#include "io/packages/Package.h"
#include "io/schema/Tree.h"

namespace qox::opc {

class Package;

class Part {
public:
  StringRef Name() const { return m_name; }
  StringRef ContentType() const;
  Package& GetPackage() const { return m_package; }
  Relationships& GetRelationships() { return m_relationships; }
  const Relationships& GetRelationships() const { return m_relationships; }
  bool LacksRelationships() const { return m_lacks_relationships; }  // as they were damaged

  // Where a relationship leads, by its id or the end of its type ("/styles"); null when there is no such part.
  Part* Related(StringRef id_or_type) const;
  StringRef Link(StringRef id) const;  // a target outside of the package

  std::unique_ptr<Filters::Filter> Open() const;  // a reader of the bytes, which may outlive the package; null: none
  std::function<std::unique_ptr<Filters::Filter>()> GetReader() const;  // opens the bytes, and may outlive the package
  ByteSpan Data() const;

  // Parsed at the first call; what failed fails again. The texts of the tree stay until it is released.
  const XML::Tree& Content();
  bool LacksContent() const { return m_tree && !m_tree->IsWhole(); }  // what lies too deep to be read
  bool IsDamaged() const { return m_is_damaged; }  // the content read isn't what was stored, as its checksum tells
  XML::Tree& Edit();  // as Content, but saved from now on as the tree says; an error when that would lose something
  void Release();     // lets go of a tree that wasn't edited
  using Take = XML::Tree::Take;
  // Each whole element of this name, then its nodes go. Returns all else.
  XML::Tree Read(XML::Name each, const Take& take) const;

  void SetData(ByteSpan data);
  void SetStream(std::unique_ptr<Filters::Filter> stream);  // one that gives independent readers
  void SetTree(XML::Tree tree);
  // Makes the tree when somebody asks, and again after Release. Copies of the part have it, too. It must not add parts
  // or relationships: saved packages and copies would lack them.
  void SetMaker(std::function<XML::Tree()> make);
  // Hands on, one by one, what the first `parent` of a made tree holds besides. All names are those of the schemas.
  // Rows by the million are made in one tree that is cleared for each.
  void SetElements(XML::Name parent, XML::Name each, std::function<void(const Take&)> make);
  bool HasSameContent(const Part& other) const;

private:
  friend class Package;
  using Source = std::function<std::unique_ptr<Filters::Filter>()>;
  struct Maker {
    std::function<XML::Tree()> make;
    XML::Name each{};
    XML::Tree::MadeElements elements;  // may make none
    void Write(Filters::FilterWriter& out) const { make().Write(out, elements.make ? &elements : nullptr); }
  };

  Part(Package& package, StringRef name) : m_package(package), m_name(name.ToStdString()), m_relationships(m_name) {}
  void Write(Filters::FilterWriter& out) const;
  XML::Tree MakeTree() const;
  void ReadTree();
  void Forget();

  Package& m_package;
  std::string m_name;
  Relationships m_relationships;
  std::shared_ptr<const Source> m_source;  // copies of a part share it, or
  std::shared_ptr<const Maker> m_maker;    // this; neither: the part is empty
  std::shared_ptr<XML::Tree> m_tree;
  bool m_edited = false;
  bool m_lacks_relationships = false;
  uint32_t m_checksum = 0;  // of the bytes in the archive; 0: not known
  bool m_is_damaged = false;
  std::exception_ptr m_failure;  // of parsing or making
};

enum class PartConflict : uint8_t { return_existing, fail, number_new, replace_existing, number_existing };

class Package {
public:
  Package() = default;
  explicit Package(std::shared_ptr<Filters::AbstractPackage> archive);
  Package(const Package& other);
  Package& operator=(const Package&) = delete;

  Part* Find(StringRef name) const;  // "/word/document.xml", whatever its case
  std::vector<Part*> GetParts() const;
  Part* Related(StringRef id_or_type) const { return FindTarget(m_relationships, id_or_type); }
  Relationships& GetRelationships() { return m_relationships; }
  ContentTypes& GetContentTypes() { return m_types; }
  Part* GetTarget(const Relationships& from, const Relationship& relationship) const;
  Part* FindTarget(const Relationships& from, StringRef id_or_type) const;

  // An error changes nothing. With `replace_folders`, a part whose name is a folder of the new one's gives way.
  Part& AddPart(StringRef name, StringRef content_type, PartConflict conflict, bool replace_folders = false);
  // Adds a part whose name is seen from the part that will point to it, and the relationship.
  Part& AddRelatedPart(Relationships& from, StringRef type, StringRef name, StringRef content_type,
                       PartConflict conflict, std::string* id = nullptr);
  void RemovePart(Part& part);  // with all that points to it
  // Takes a free name when this one is taken; without a name, the next number after the part's own.
  Part& RenamePart(Part& part, StringRef name = {});
  // Brings along what the part reaches in another package.
  Part& CopyPart(StringRef name, const Part& source, PartConflict conflict);
  // Whether two relationships lead to the same content, perhaps in two copies of a package.
  bool IsSameTarget(const Relationships& from, const Relationship& one, const Package& other_package,
                    const Relationships& other_from, const Relationship& other) const;
  // The id of the new relationship; empty when it leads to no part.
  std::string CopyRelationship(Relationships& into, const Package& package, const Relationships& from,
                               const Relationship& relationship, PartConflict conflict, bool keep_id);
  void RemoveUnreachableParts();

  void Save(std::unique_ptr<Filters::Filter> out) const;

private:
  struct PendingCopy {
    Part* copy;
    const Part* source;
  };

  void ReadParts(const std::shared_ptr<Filters::AbstractPackage>& archive);
  std::string GetFreeName(StringRef name) const;
  Part* FindFolder(StringRef name) const;
  Part& CopyAlone(StringRef name, const Part& source, PartConflict conflict, std::vector<PendingCopy>& pending);
  std::string CopyOne(Relationships& into, const Package& package, const Relationships& from,
                      const Relationship& relationship, PartConflict conflict, bool keep_id,
                      std::vector<PendingCopy>& pending);
  void CopyReached(std::vector<PendingCopy>& pending);

  ContentTypes m_types;
  Relationships m_relationships{std::string()};
  std::map<std::string, std::unique_ptr<Part>, PartNameLess> m_parts;
};

}  // namespace qox::opc
