/* Everything that the library offers. A program may also include just the headers of the families that it uses. */
#ifndef LUMOSA_H
#define LUMOSA_H

#include "lumosa/QOX_ByteRange.h"
#include "lumosa/QOX_Date.h"
#include "lumosa/QOX_DocSnapshot.h"
#include "lumosa/QOX_Error.h"
#include "lumosa/QOX_FileSpec.h"
#include "lumosa/QOX_Filter.h"
#include "lumosa/QOX_FilterReader.h"
#include "lumosa/QOX_FilterWriter.h"
#include "lumosa/QOX_Iterator.h"
#include "lumosa/QOX_Lumosa.h"
#include "lumosa/QOX_LumosaInternalTools.h"
#include "lumosa/QOX_Matrix2D.h"
#include "lumosa/QOX_NameTree.h"
#include "lumosa/QOX_NumberTree.h"
#include "lumosa/QOX_Obj.h"
#include "lumosa/QOX_ObjSet.h"
#include "lumosa/QOX_OwnedBitmap.h"
#include "lumosa/QOX_PDFDocInfo.h"
#include "lumosa/QOX_ResultSnapshot.h"
#include "lumosa/QOX_SDFDoc.h"
#include "lumosa/QOX_SecurityHandler.h"
#include "lumosa/QOX_SignatureHandler.h"
#include "lumosa/QOX_Types.h"
#include "lumosa/QOX_UString.h"
#include "lumosa/QOX_UndoManager.h"
#include "lumosa/QOX_Vector.h"

#endif
