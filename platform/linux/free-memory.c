// Gives back to the system what the core has freed: now, and from now on as soon as KEPT_BYTES lie in one piece. Left
// to itself, the C library raises that limit to many megabytes for each thread, and keeps for hours what only the start
// needed. Node has no call for this, so it is loaded into the core as if it were a module.

#include <malloc.h>

#define KEPT_BYTES (128 * 1024)

void *napi_register_module_v1(void *env, void *exports) {
  (void)env;
  mallopt(M_TRIM_THRESHOLD, KEPT_BYTES);
  malloc_trim(KEPT_BYTES);
  return exports;
}
