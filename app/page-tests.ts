// Runs before every file of tests: those of the page wait for what it shows as long as all others wait.
if ('document' in globalThis) {
  const { configure } = await import('@testing-library/react')
  configure({ asyncUtilTimeout: 10_000 })
}

export {}
