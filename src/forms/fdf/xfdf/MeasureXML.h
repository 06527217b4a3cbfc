// How lengths and areas on a page are told in units of the real world, as XFDF:
//
//   <viewport rect="0,0,612,792"> <measure scale="1 in = 1 ft"> <axis><numberformat unit="ft" factor="0.0139"/></axis>
//     <distance/> <area/> ... </measure> </viewport>
#pragma once

#include "forms/fdf/xfdf/XMLNode.h"
#include "io/streams/XMLTextWriter.h"
#include "sdf/objects/Objects.h"

namespace qox::FDF {

void WriteMeasure(XMLTextWriter& writer, const SDF::Obj& measure);
void ReadMeasure(const XMLNode& element, SDF::Obj& measure);
void WriteViewports(XMLTextWriter& writer, const SDF::Obj* viewports);  // may be null
void ReadViewport(const XMLNode& element, SDF::Obj& viewport);

}  // namespace qox::FDF
