// Starts the programs of the windows and of the desktop, then becomes the core. Both sides take a good part of a
// second to load, and this way neither waits for the other.
//
// head-start PROGRAM [ARGUMENT…]: runs the core's program under the name that this one was called by.

#define _GNU_SOURCE
#include <fcntl.h>
#include <limits.h>
#include <stdbool.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

/** The descriptor on which the programs look for their line to the core. */
#define LINE_TO_CORE 3

/**
 * Starts a program and gives the core's end of the line to it; -1 leaves it to the core to start the program. A
 * terminal ends what was started in it, but neither a program that runs apart nor what that one opens.
 */
static int start(const char *script, bool apart) {
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) return -1;
  // The core knows of no child that it didn't start: this one is left to the system.
  pid_t child = fork();
  if (child == 0) {
    if (fork() != 0) _exit(0);
    if (apart) setsid();
    int nothing = open("/dev/null", O_RDWR);
    dup2(nothing, STDIN_FILENO);
    dup2(nothing, STDOUT_FILENO);
    dup2(ends[1], LINE_TO_CORE);
    execlp("gjs", "gjs", "-m", script, NULL);
    _exit(127);
  }
  waitpid(child, NULL, 0);
  close(ends[1]);
  return ends[0];
}

int main(int count, char **arguments) {
  const struct { const char *script, *variable; bool apart; } programs[] = {
    {"index.js", "WEMBRIX_LINE_TO_INDEX", false},
    {"desktop.js", "WEMBRIX_LINE_TO_DESKTOP", true},
  };
  int lines[2];
  char path[PATH_MAX + 16] = "", number[16];
  if (count < 2 || readlink("/proc/self/exe", path, PATH_MAX) < 0) return 2;
  char *name = strrchr(path, '/') + 1;

  for (int i = 0; i < 2; i++) {
    strcpy(name, programs[i].script);
    lines[i] = start(path, programs[i].apart);
  }
  // Only the core inherits its ends of the lines: a program ends when nobody holds the other end any more.
  for (int i = 0; i < 2; i++) {
    if (lines[i] < 0) continue;
    fcntl(lines[i], F_SETFD, 0);
    snprintf(number, sizeof number, "%d", lines[i]);
    setenv(programs[i].variable, number, 1);
  }
  const char *program = arguments[1];
  arguments[1] = arguments[0];
  execvp(program, arguments + 1);
  perror(program);
  return 127;
}
