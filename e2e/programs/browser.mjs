#!/usr/bin/env node
// The browser of the virtual desktop. It does on the sign-in page what a person would: fills in the account that
// it was given and lets the page hand the sign-in over to the application. Other pages it only remembers.

import { execFileSync } from 'node:child_process'
import { appendFileSync } from 'node:fs'

const { E2E_BROWSER_LOG, E2E_EMAIL, E2E_PASSWORD } = process.env
const url = new URL(process.argv[2])
appendFileSync(E2E_BROWSER_LOG, `${url}\n`)

if (url.pathname === '/sign-in' && E2E_EMAIL) {
  const answer = await fetch(`${url.origin}/api/auth/sign-in/email${url.search}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', origin: url.origin },
    body: JSON.stringify({ email: E2E_EMAIL, password: E2E_PASSWORD }),
  })
  const { electron_authorization_code: identifier } = await answer.json()
  const code = JSON.stringify({ identifier, state: url.searchParams.get('state') })
  const token = encodeURIComponent(Buffer.from(code).toString('base64url'))
  const link = `ai.wembrix.voice://auth/callback#token=${token}`
  appendFileSync(E2E_BROWSER_LOG, `${link}\n`)
  execFileSync('gio', ['open', link])
}
