#pragma once

#include <sys/wait.h>
#include <unistd.h>

/// Runs `body` in a process of its own and returns its id.
template <class Body>
pid_t Fork(Body&& body) {
  const pid_t child = fork();
  if (child != 0) return child;
  try {
    body();
    _exit(0);
  } catch (...) {
    _exit(1);
  }
}

/// Waits for its end. The answer is 0 when the body has come to its own.
inline int WaitFor(pid_t child) {
  int status = -1;
  waitpid(child, &status, 0);
  return status;
}
