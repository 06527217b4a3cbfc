// Where documents keep what later edits need: a dictionary in their catalog. Stored files have it.
#pragma once

namespace qox::PDF::Editor {

constexpr char kEditorData[] = "Ulvex";

}  // namespace qox::PDF::Editor
