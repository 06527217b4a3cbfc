#include "sdf/doc/SecurityHandler.h"

namespace qox::SDF {

bool SecurityHandler::GetPermission(uint32_t permission) {
  if (Authorize(permission)) return true;
  for (int attempt = 0; attempt < 3 && GetAuthorizationData(permission); ++attempt) {
    if (Authorize(permission)) return true;
    AuthorizeFailed();
  }
  return false;
}

}  // namespace qox::SDF
