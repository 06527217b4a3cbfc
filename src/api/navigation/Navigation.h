// Handles of bookmarks, destinations and actions: each is the object itself, which may be null.
#pragma once

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/Bookmark.h"

namespace qox::api {

inline QOX_Obj Lend(PDF::Bookmark bookmark) noexcept { return Lend(bookmark.GetSDFObj()); }
inline QOX_Obj Lend(const PDF::Destination& destination) noexcept { return Lend(destination.GetSDFObj()); }
inline QOX_Obj Lend(const PDF::Action& action) noexcept { return Lend(action.GetSDFObj()); }

}  // namespace qox::api
