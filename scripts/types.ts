// Checks the types of the three worlds side by side: Node, the page, and the programs under gjs.

import { spawn } from 'node:child_process'

const projects = ['tsconfig.json', 'app/tsconfig.json', 'native/tsconfig.json']
const codes = await Promise.all(
  projects.map(
    (project) =>
      new Promise<number>((done) => {
        spawn('tsc', ['-p', project], { stdio: 'inherit' }).on('exit', (code) => done(code ?? 1))
      }),
  ),
)
process.exitCode = codes.some((code) => code !== 0) ? 1 : 0
