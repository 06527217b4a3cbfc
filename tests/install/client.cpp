// The smallest program in C++: prints the library's version.
#include <iostream>

#include "lumosa/lumosa.h"

int main() {
  const char* version = nullptr;
  if (QOX_LumosaGetVersionString(&version)) return 1;
  std::cout << version << '\n';
}
