// Runs inside the process of each page, the only place where the requests of embedded players can be given
// headers. The page's process has every library loaded that is called here, so nothing is linked or included:
// the few functions are declared as they are.

#include <stddef.h>
#include <string.h>

typedef struct _GVariant GVariant;
typedef struct _GVariantIter GVariantIter;

extern unsigned long g_signal_connect_data(void *, const char *, void (*)(void), void *, void *, int);
extern GVariant *g_variant_ref(GVariant *);
extern void g_variant_unref(GVariant *);
extern GVariantIter *g_variant_iter_new(GVariant *);
extern int g_variant_iter_next(GVariantIter *, const char *, ...);
extern void g_variant_iter_free(GVariantIter *);
extern void g_free(void *);
extern void *g_uri_parse(const char *, int, void *);
extern const char *g_uri_get_scheme(void *);
extern const char *g_uri_get_host(void *);
extern void g_uri_unref(void *);
extern const char *webkit_uri_request_get_uri(void *);
extern void *webkit_uri_request_get_http_headers(void *);
extern GVariant *webkit_user_message_get_parameters(void *);
extern const char *soup_message_headers_get_one(void *, const char *);
extern void soup_message_headers_append(void *, const char *, const char *);

/** A list of (host, header, value); a host that begins with "*." stands for all below it. */
static GVariant *rules;

static void set_rules(GVariant *next)
{
  if (!next) return;
  if (rules) g_variant_unref(rules);
  rules = g_variant_ref(next);
}

static int host_matches(const char *pattern, const char *host)
{
  if (strncmp(pattern, "*.", 2) != 0) return strcmp(pattern, host) == 0;
  size_t ending = strlen(pattern + 1), length = strlen(host);
  return length > ending && strcmp(host + length - ending, pattern + 1) == 0;
}

static int on_send_request(void *page, void *request, void *redirected, void *data)
{
  void *uri = rules ? g_uri_parse(webkit_uri_request_get_uri(request), 0, NULL) : NULL;
  if (!uri) return 0;
  const char *host = g_uri_get_host(uri);
  void *headers = webkit_uri_request_get_http_headers(request);
  if (host && headers && strcmp(g_uri_get_scheme(uri), "https") == 0) {
    GVariantIter *iter = g_variant_iter_new(rules);
    const char *pattern, *name, *value;
    while (g_variant_iter_next(iter, "(&s&s&s)", &pattern, &name, &value)) {
      if (host_matches(pattern, host) && !soup_message_headers_get_one(headers, name))
        soup_message_headers_append(headers, name, value);
    }
    g_variant_iter_free(iter);
  }
  g_uri_unref(uri);
  return 0;
}

static void on_page_created(void *extension, void *page, void *data)
{
  g_signal_connect_data(page, "send-request", (void (*)(void))on_send_request, NULL, NULL, 0);
}

static void on_message(void *extension, void *message, void *data)
{
  set_rules(webkit_user_message_get_parameters(message));
}

void webkit_web_extension_initialize_with_user_data(void *extension, GVariant *data)
{
  set_rules(data);
  g_signal_connect_data(extension, "page-created", (void (*)(void))on_page_created, NULL, NULL, 0);
  g_signal_connect_data(extension, "user-message-received", (void (*)(void))on_message, NULL, NULL, 0);
}
