// The actions of fields, widgets and pages in the description of a form (see ActionEntries.h), as XFDF:
//
//   <actions><action trigger="U"><goto><dest page="1" fit="Fit"/></goto> <hide><fields><ffield
//   name="a"/></fields></hide>
//   </action></actions>
#pragma once

#include "forms/fdf/xfdf/XMLNode.h"
#include "io/streams/XMLTextWriter.h"
#include "sdf/objects/Objects.h"

namespace qox::FDF {

void WriteTriggers(XMLTextWriter& writer, const char* element, const SDF::Obj* triggers);  // may be null
void ReadTriggers(const XMLNode& element, SDF::Obj& triggers);

void WriteFieldNames(XMLTextWriter& writer, const char* element, const SDF::Obj& names);
void ReadFieldNames(const XMLNode& element, SDF::Obj& names);

}  // namespace qox::FDF
