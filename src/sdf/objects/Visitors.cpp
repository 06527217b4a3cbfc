#include "sdf/objects/Visitors.h"

#include "base/core/Exception.h"
#include "base/core/FlexVector.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Nesting.h"
#include "sdf/streams/FileStream.h"
#include "sdf/streams/Indirect.h"

namespace qox::SDF {

void ObjVisitor::VisitBool(Bool& object) { VisitObj(object); }
void ObjVisitor::VisitNumber(Number& object) { VisitObj(object); }
void ObjVisitor::VisitNull(Null& object) { VisitObj(object); }
void ObjVisitor::VisitStr(Str& object) { VisitObj(object); }
void ObjVisitor::VisitName(Name& object) { VisitObj(object); }
void ObjVisitor::VisitArray(Array& object) { VisitObj(object); }
void ObjVisitor::VisitDict(Dict& object) { VisitObj(object); }
void ObjVisitor::VisitStream(FileStream& object) { VisitObj(object); }
void ObjVisitor::VisitIndirect(Indirect& object) { object.GetDirect()->Accept(*this); }

void Obj::Accept(ObjVisitor& visitor) {
  switch (GetKind()) {
    case Kind::Indirect:
      return visitor.VisitIndirect(static_cast<Indirect&>(*this));
    case Kind::Null:
      return visitor.VisitNull(static_cast<Null&>(*this));
    case Kind::Bool:
      return visitor.VisitBool(static_cast<Bool&>(*this));
    case Kind::Number:
    case Kind::StoredNumber:
    case Kind::OriginalNumber:
      return visitor.VisitNumber(static_cast<Number&>(*this));
    case Kind::String:
      return visitor.VisitStr(static_cast<Str&>(*this));
    case Kind::Dict:
      return visitor.VisitDict(static_cast<Dict&>(*this));
    case Kind::Array:
      return visitor.VisitArray(static_cast<Array&>(*this));
    case Kind::Stream:
      return visitor.VisitStream(static_cast<FileStream&>(*this));
    default:
      return visitor.VisitName(static_cast<Name&>(*this));
  }
}

void ContainerVisitor::VisitArray(Array& array) {
  const Nesting level(array);
  VisitContainer(array);
  for (size_t i = 0; i < array.Size(); ++i) array[i]->Accept(*this);
}

void ContainerVisitor::VisitDict(Dict& dict) {
  VisitContainer(dict);
  VisitEntries(dict);
}

void ContainerVisitor::VisitStream(FileStream& stream) {
  VisitContainer(stream);
  VisitEntries(stream.GetStreamDict());
}

void ContainerVisitor::VisitEntries(Dict& dict) {
  const Nesting level(dict);
  for (auto [key, value] : dict) {
    key->Accept(*this);
    value->Accept(*this);
  }
}

void AssocIndirectVst::Visit(Obj& value) {
  if (!m_owner) return;
  FlexVector<Obj*, 64> containers;  // most values have few: no memory is taken for them
  auto own = [&](Obj* object) {
    switch (object->GetKind()) {
      case Obj::Kind::Indirect:
        QOX_REQUIRE(!m_is_new || object->GetDoc() == m_owner->GetDoc(), "Objects cannot belong to different documents");
        return;
      case Obj::Kind::BuiltInKey:
        return;
      case Obj::Kind::Dict:
      case Obj::Kind::Array:
      case Obj::Kind::Stream:
        containers.push_back(object);
        return object->SetLink(m_owner);
      case Obj::Kind::Null:
        if (object->IsShared()) return;
        [[fallthrough]];
      default:
        object->SetLink(m_owner);
    }
  };
  own(&value);
  while (!containers.empty()) {
    Obj* container = containers.back();
    containers.pop_back();
    if (container->GetKind() == Obj::Kind::Stream) {
      own(&static_cast<FileStream*>(container)->GetStreamDict());
    } else if (container->GetKind() == Obj::Kind::Array) {
      for (Obj* element : static_cast<Array*>(container)->Elements()) own(element);
    } else {
      static_cast<Dict*>(container)->ForEach([&](Name& key, Obj& member) {
        own(&key);
        own(&member);
      });
    }
  }
}

}  // namespace qox::SDF
