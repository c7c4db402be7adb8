/**
 * What the GNOME libraries hand over. They come untyped: this name shows where the compiler stops helping.
 */
// biome-ignore lint/suspicious/noExplicitAny: their own type packages are incomplete
export type Native = any
