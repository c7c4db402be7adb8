// Lets two folders change places in one step, which no power cut can halve. Node has no call for it.

#define _GNU_SOURCE
#include <fcntl.h>
#include <stdio.h>

int main(int count, char **names) {
  if (count != 3) return 2;
  if (renameat2(AT_FDCWD, names[1], AT_FDCWD, names[2], RENAME_EXCHANGE) == 0) return 0;
  perror("exchange");
  return 1;
}
