// What links do, as elements of XFDF:
//
//   <OnActivation><Action Trigger="U"><URI Name="http://example.org"/></Action></OnActivation>
//
// Pages count from 1 there, and from 0 in FDF.
#pragma once

#include "forms/fdf/xfdf/XMLNode.h"
#include "io/streams/XMLTextWriter.h"
#include "sdf/objects/Objects.h"

namespace qox::FDF {

void WriteXFDFActions(XMLTextWriter& writer, const SDF::Obj& action);  // with those that follow it
// The elements of an action of any document, and of those that follow it, without what stands around them
std::string GetActionXFDF(const SDF::Obj& action);
// Gives the annotation the actions of an element that has some, is one, or is a place to go to. They follow those that
// the annotation has already.
void ReadXFDFActions(const XMLNode& element, SDF::Obj& annot);

}  // namespace qox::FDF
