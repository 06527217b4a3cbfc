// The schemas of office files: which elements are known, which class a child has, and where it belongs. All of it is
// one constant table in the library, numbers and offsets only, packed by resources/schemas/make_schema.py:
//
//   8 counts, 9 offsets         of what follows
//   URIs        text 32, length 16, namespace 16             each a name of a namespace
//   namespaces  prefix 32, length 8, ignorable 8, URI 16     0: none
//   names       text 32, length 16, namespace 16             of elements and attributes; 0: none
//   literals    text 32, length 32                           of all enumerations; 0: none
//   children    class, name, child's class, position: 16 each; a hash table with open addresses
//   two hash tables, 16 bits each, that lead to names and literals; 0: free
//   marks       8 bits a class
//   texts
#pragma once

#include <cstdint>

#include "base/core/StringRef.h"
#include "io/schema/Value.h"

namespace qox::XML {
class Node;
}

namespace qox::XML::Schema {

enum Class : uint16_t { kNoClass, kDocument, kText, kUnknown };  // the classes of the schemas follow
enum Mark : uint8_t { kAny = 1, kOpen = 2, kSkip = 4 };          // takes any first element; see Walk

struct Child {
  uint16_t type = kNoClass;
  uint16_t position = 0;
};

uint16_t FindNamespace(StringRef uri);  // 0 when it isn't known
uint16_t CountNamespaces();
StringRef Prefix(uint16_t space);
StringRef Uri(uint16_t space, StringRef beginning = {});  // of its several names the first that begins so, if any
bool IsIgnorable(uint16_t space);

Name FindName(uint16_t space, StringRef local);  // 0 when it isn't known
uint16_t CountNames();
StringRef LocalName(Name name);
uint16_t NamespaceOf(Name name);

Token FindToken(StringRef literal);
StringRef Literal(Token token);

Child FindChild(uint16_t parent_type, Name name);
// The class that a child of this name gets, kUnknown for none. What lies in the branches of mc:AlternateContent counts
// as a child of what lies around that.
uint16_t FindClass(const Node& parent, Name name);
uint8_t Marks(uint16_t type);

uint32_t Hash(uint32_t space, StringRef text);

}  // namespace qox::XML::Schema
