import { execFileSync } from 'node:child_process'

/** Once, before all tests: several of them start these programs, and none may find one half written. */
export default function buildForTests(): void {
  execFileSync('npx', ['tsx', 'scripts/build.ts', 'recognizer', 'speech'], {
    cwd: `${import.meta.dirname}/..`,
    stdio: 'inherit',
  })
}
