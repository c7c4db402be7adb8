// The GNOME libraries come untyped. What they hand over is called Native here, so that it shows where the
// compiler stops helping.
// biome-ignore lint/suspicious/noExplicitAny: see above
export type Native = any
