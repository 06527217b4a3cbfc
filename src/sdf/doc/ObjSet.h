// A document that no file belongs to: a place for option dictionaries and other objects on their own.
#pragma once

#include <string>

#include "sdf/doc/Document.h"

namespace qox::SDF {

class ObjSet : public Document {
public:
  // The text of an option that is given as a string or as a name.
  static std::string GetOptionString(const Obj* value);

  // A dictionary or an array from JSON text, without members that are null; null for any other text.
  static ObjHolder ParseJson(const UString& text);
};

}  // namespace qox::SDF
