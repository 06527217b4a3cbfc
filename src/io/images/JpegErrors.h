// libjpeg's error manager: a fatal error ends the guarded call, nothing is printed.
#pragma once

#include <cstdio>

#include <jpeglib.h>

#include "io/images/GuardedCall.h"

namespace qox::Filters {

struct JpegErrors : GuardedCall {
  // The compressor's or decompressor's client_data must point here.
  jpeg_error_mgr* Install() {
    jpeg_std_error(&manager);
    manager.error_exit = [](j_common_ptr info) {
      JpegErrors& errors = *static_cast<JpegErrors*>(info->client_data);
      info->err->format_message(info, errors.message);
      errors.Fail();
    };
    manager.output_message = [](j_common_ptr) {};
    return &manager;
  }

  jpeg_error_mgr manager;
  char message[JMSG_LENGTH_MAX] = "";
};

}  // namespace qox::Filters
