#include <cstdio>

int main() {
  std::puts("There is no plug-in to load yet.");
  return 0;
}
