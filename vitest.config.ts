import { defineConfig } from 'vitest/config'

export default defineConfig({
  // Vite warns of each source map that a package ships without its sources.
  logLevel: 'error',
  test: {
    include: ['{main,shared,platform,services,bridge,gjs,native,app,scripts}/**/*.test.{ts,tsx}'],
    // Tests that touch the page say so themselves: // @vitest-environment happy-dom
    environment: 'node',
    globalSetup: 'scripts/build-for-tests.ts',
    setupFiles: 'app/page-tests.ts',
    pool: 'threads',
    // A busy machine is slow, not wrong. What is waited for is asked again and again, so that nobody waits in vain.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 10_000 } },
    // From version 25 on, Node has a `localStorage` of its own, which would take the place of the page's.
    execArgv: Number.parseInt(process.versions.node, 10) < 25 ? [] : ['--no-experimental-webstorage'],
    clearMocks: true,
    restoreMocks: true,
  },
})
