// The GNOME libraries come in untyped: each program keeps its calls to them at its border, behind small
// typed functions of its own.

declare module 'gi://*' {
  // biome-ignore lint/suspicious/noExplicitAny: the libraries' own type packages are incomplete
  const namespace: any
  export default namespace
}

declare module 'system' {
  const system: {
    programArgs: string[]
    exit(code: number): never
    gc(): void
  }
  export default system
}
