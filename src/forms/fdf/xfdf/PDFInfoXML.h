// The description of a form (see FormDescriber.h) as an element of XFDF, and back.
//
//   <pdf-info version="2" import-version="4">
//     <calculation-order><ffield name="a"/></calculation-order>
//     <document-actions/>  <pages><page number="1"><actions/><viewport/></page></pages>   as below
//     <ffield type="Tx" name="a" flags="Required"> <actions><action trigger="K"><javascript>...</javascript></action>
//       </actions> <default-value/> <font name="Helvetica" size="12"><fill-color r="255"/></font> <options/> </ffield>
//     <widget field="a" page="1"> <rect x1="" .../> <border/> <background-color/> <actions/> <captions/> ... </widget>
//   </pdf-info>
//
// Annotations of kinds that XFDF has no element for stand there, too, as <custom>.
#pragma once

#include "forms/fdf/xfdf/XFDFExportOptions.h"
#include "forms/fdf/xfdf/XMLNode.h"
#include "io/streams/XMLTextWriter.h"
#include "sdf/objects/Objects.h"

namespace qox::FDF {

void WritePDFInfo(XMLTextWriter& writer, const SDF::Obj& fdf, const XFDFExportOptions& options);
// Brings the widgets into the list of annotations, too.
void ReadPDFInfo(const XMLNode& element, SDF::Obj& fdf);

}  // namespace qox::FDF
