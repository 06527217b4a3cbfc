// What the script runtime learns about a form: all fields with their values and scripts, as JSON.
//
//   {"fields": [{"name", "value", "defaultValue", "type", "options": [{"value"}], "flags": [names],
//                "actions": {"C", "V", "K", "F": [{"name": "JavaScript", "javascript"}]}}],
//    "widgets": [{"fieldName", "appearances": {state: {}}}],    of check boxes and radio buttons
//    "calculationOrder": [names]}
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::SDF {
class Document;
class Obj;
}  // namespace qox::SDF

namespace qox::js {

std::string DescribeForm(SDF::Document& doc);

// The script of an action in UTF-8; empty when it has none.
std::string GetActionScript(const SDF::Obj* action);

}  // namespace qox::js
