// What the shell itself offers its extensions. It comes untyped, like the libraries.

declare module 'resource:///org/gnome/shell/ui/main.js' {
  // biome-ignore lint/suspicious/noExplicitAny: it has no types
  export const wm: any
  // biome-ignore lint/suspicious/noExplicitAny: it has no types
  export const inputMethod: any
}

// biome-ignore lint/suspicious/noExplicitAny: it has no types
declare const global: any
