import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['{main,shared,platform,services,bridge,native,app}/**/*.test.{ts,tsx}'],
    // Tests that touch the page say so themselves: // @vitest-environment happy-dom
    environment: 'node',
    pool: 'threads',
    clearMocks: true,
    restoreMocks: true,
  },
})
