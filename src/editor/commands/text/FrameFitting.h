// What may change so that the text of a frame fills it, as "Set Text Align" has said it
#pragma once

#include "editor/reflow/Reflow.h"

namespace qox::PDF::Editor {

Fitting GetFrameFitting(const Frame& frame);
bool MayLeaveRoom(const Frame& frame);  // text only changes when it has too little

}  // namespace qox::PDF::Editor
