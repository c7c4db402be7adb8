// Offers a text to the native programs of a desktop on Wayland. A program without a window in front can only do so by the
// protocol for clipboard managers. That brings a file for each reading, which gjs can't take. GTK brings the library but not
// its headers: what is needed of it, and of the protocol, is declared here.
//
// native-clipboard FORMAT SIZE [FORMAT SIZE…]: reads the text, in one format after the other, from standard input. Says
// "offered" once it is there, at each reading which format was asked for, and "replaced" when something else is copied,
// which is its end.

#include <signal.h>
#include <stdint.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/prctl.h>
#include <unistd.h>

typedef struct wl_proxy object;
typedef struct wl_interface kind;
typedef struct wl_message { const char *name, *types; const kind **kinds; } message;
struct wl_interface {
  const char *name;
  int version, request_count;
  const message *requests;
  int event_count;
  const message *events;
};

extern const kind wl_registry_interface, wl_seat_interface;
extern object *wl_display_connect(const char *);
extern int wl_display_get_fd(object *), wl_display_roundtrip(object *), wl_display_dispatch(object *);
extern object *wl_proxy_marshal_constructor(object *, uint32_t, const kind *, ...);
extern void wl_proxy_marshal(object *, uint32_t, ...);
extern int wl_proxy_add_listener(object *, const void *, void *);

enum { GET_REGISTRY = 1, BIND = 0, CREATE_SOURCE = 0, GET_DEVICE = 1, OFFER = 0, SET_SELECTION = 0 };
static const kind source_kind, device_kind, offer_kind, *nothing[1];
static const kind *a_source[] = {&source_kind}, *an_offer[] = {&offer_kind};
static const kind *a_device[] = {&device_kind, &wl_seat_interface};
static const message
  manager_requests[] = {{"create_data_source", "n", a_source}, {"get_data_device", "no", a_device}},
  device_requests[] = {{"set_selection", "?o", a_source}},
  device_events[] = {{"data_offer", "n", an_offer}, {"selection", "?o", an_offer}, {"finished", "", nothing}},
  text_format[] = {{"offer", "s", nothing}},
  source_events[] = {{"send", "sh", nothing}, {"cancelled", "", nothing}};
static const kind
  manager_kind = {"zwlr_data_control_manager_v1", 1, 2, manager_requests, 0, NULL},
  device_kind = {"zwlr_data_control_device_v1", 1, 1, device_requests, 3, device_events},
  source_kind = {"zwlr_data_control_source_v1", 1, 1, text_format, 2, source_events},
  offer_kind = {"zwlr_data_control_offer_v1", 1, 0, NULL, 1, text_format};

static object *display, *seat, *manager;
static char **formats, *contents;

static void on_global(void *data, object *registry, uint32_t number, const char *name, uint32_t version) {
  if (!seat && strcmp(name, wl_seat_interface.name) == 0)
    seat = wl_proxy_marshal_constructor(registry, BIND, &wl_seat_interface, number, name, 1, NULL);
  if (strcmp(name, manager_kind.name) == 0)
    manager = wl_proxy_marshal_constructor(registry, BIND, &manager_kind, number, name, 1, NULL);
}

static void on_global_gone(void *data, object *registry, uint32_t number) {}

static void on_send(void *data, object *source, const char *wanted, int file) {
  puts(wanted);
  // In a process of its own: a program that hangs halfway through a long text keeps nobody else waiting.
  if (fork() == 0) {
    close(wl_display_get_fd(display));
    const char *text = contents;
    char **format = formats;
    for (; *format && strcmp(*format, wanted) != 0; format += 2) text += atol(format[1]);
    long left = *format ? atol(format[1]) : 0;
    for (ssize_t written; left > 0 && (written = write(file, text, left)) > 0; left -= written) text += written;
    _exit(0);
  }
  close(file);
}

static void on_cancelled(void *data, object *source) {
  puts("replaced");
  exit(0);
}

int main(int count, char **arguments) {
  prctl(PR_SET_PDEATHSIG, SIGTERM);
  signal(SIGCHLD, SIG_IGN);
  setvbuf(stdout, NULL, _IOLBF, 0);
  formats = arguments + 1;
  size_t size = 0;
  for (int i = 2; i < count; i += 2) size += atol(arguments[i]);
  contents = malloc(size);
  if (fread(contents, 1, size, stdin) != size || !(display = wl_display_connect(NULL))) return 1;

  object *registry = wl_proxy_marshal_constructor(display, GET_REGISTRY, &wl_registry_interface, NULL);
  wl_proxy_add_listener(registry, (void *[]){on_global, on_global_gone}, NULL);
  wl_display_roundtrip(display);
  if (!seat || !manager) return 1;

  object *source = wl_proxy_marshal_constructor(manager, CREATE_SOURCE, &source_kind, NULL);
  wl_proxy_add_listener(source, (void *[]){on_send, on_cancelled}, NULL);
  for (char **format = formats; *format; format += 2) wl_proxy_marshal(source, OFFER, *format);
  object *device = wl_proxy_marshal_constructor(manager, GET_DEVICE, &device_kind, NULL, seat);
  wl_proxy_marshal(device, SET_SELECTION, source);
  wl_display_roundtrip(display);
  puts("offered");
  while (wl_display_dispatch(display) >= 0);
  return 1;
}
