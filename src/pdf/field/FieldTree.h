// The fields of a document's form by their names: finds them and makes new ones.
//
// The names below each node are read once, so that thousands of fields can come in one after the other. Nobody else may
// change the tree of fields while one of these is in use.
#pragma once

#include <map>
#include <string>
#include <unordered_map>

#include "pdf/field/Field.h"

namespace qox::PDF::acroforms {

class FieldTree {
public:
  explicit FieldTree(SDF::DocImpl& doc) noexcept : m_doc(doc) {}

  // The deepest node on the way to a name, and what remains of the name below it. Null when there is none.
  SDF::Obj* FindDeepest(const UString& name, UString& remaining);
  // The node for a field or widget of this name, made with all that is missing above it. `joins_other` tells that it
  // became a widget of a field that was there before in another form.
  Field Create(const UString& name, Field::Type type, bool& joins_other);

private:
  struct Named {
    SDF::Obj* node;
    size_t order;  // among those below the same node
  };
  using Names = std::unordered_map<std::string, Named>;

  Named* Find(const UString& name, UString& remaining);
  Names& NamesBelow(const SDF::Obj* parent);  // null: those at the top
  bool IsTerminal(const SDF::Obj& node) { return NamesBelow(&node).empty(); }
  void Add(const SDF::Obj* parent, const UString& name, SDF::Obj* node);
  SDF::Obj* CreateNodes(SDF::Obj& root, UString name, Field::Type type);
  SDF::Obj* Join(Named& known, Field::Type type, bool& joins_other);
  SDF::Obj* AddWidget(SDF::Obj& field);
  SDF::Obj* SplitWidgetFromField(SDF::Obj& node);

  SDF::DocImpl& m_doc;
  std::map<const SDF::Obj*, Names> m_names;
};

}  // namespace qox::PDF::acroforms
