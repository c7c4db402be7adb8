// What the shell itself offers its extensions. It comes untyped, like the libraries.

declare module 'resource:///org/gnome/shell/ui/main.js' {
  // biome-ignore lint/suspicious/noExplicitAny: it has no types
  export const wm: any
  // biome-ignore lint/suspicious/noExplicitAny: it has no types
  export const inputMethod: any
}

declare module 'resource:///org/gnome/shell/misc/keyboardManager.js' {
  export function getKeyboardManager(): { currentLayout: { groupIndex: number } | null }
}

// biome-ignore lint/suspicious/noExplicitAny: it has no types
declare const global: any
