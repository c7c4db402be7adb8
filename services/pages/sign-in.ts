import { escapeHtml } from '../../shared/text/html'
import { page } from './page'

/**
 * Signs a person in, or registers them. For the desktop application it then hands over a code that only the
 * program which began the sign-in can exchange for a session.
 */
export const signInPage = (signedInAs: string | null): string =>
  page({
    title: 'Sign in to Wembrix',
    text: 'Your styles, words and credits wait for you on every device.',
    body: `${
      signedInAs
        ? `<div class="stack" id="again"><button id="continue">Continue as ${escapeHtml(signedInAs)}</button></div>`
        : ''
    }
<form>
  <label id="name" hidden>Name<input name="name" autocomplete="name"></label>
  <label>E-mail<input name="email" type="email" autocomplete="email" required autofocus></label>
  <label>Password<input name="password" type="password" autocomplete="current-password" minlength="8" required></label>
  <label id="code" hidden>Code from the mail<input name="code" inputmode="numeric" autocomplete="one-time-code"></label>
  <div id="problem" role="alert"></div>
  <button id="submit">Sign in</button>
  <button type="button" class="quiet" id="other">Create an account</button>
  <button type="button" class="quiet" id="forgotten">I forgot my password</button>
</form>`,
    done: '<a class="button" id="open" hidden>Open Wembrix</a>',
    script: `
const query = new URLSearchParams(location.search)
const isDesktop = query.get('client_id') === 'wembrix-voice'
const invitation = query.get('ref')
let registering = false
function show(register) {
  registering = register
  $('name').hidden = !register
  $('name').querySelector('input').required = register
  $('submit').textContent = register ? 'Create account' : 'Sign in'
  $('other').textContent = register ? 'I have an account' : 'Create an account'
  $('title').textContent = register ? 'Create your account' : 'Sign in to Wembrix'
}
$('other').onclick = () => show(!registering)
onClick('forgotten', async () => {
  const field = document.querySelector('[name=email]')
  if (!field.reportValidity()) return
  await send('/api/auth/request-password-reset', { email: field.value, redirectTo: '/new-password' })
  finish('Look into your mailbox', 'If there is an account for ' + field.value + ', you get a link to choose a new password.')
})
if (invitation) show(true)
function handOver(answer) {
  const next = query.get('next')
  if (next && next.startsWith('/billing-records/')) return location.replace(next)
  if (!isDesktop || !answer.electron_authorization_code)
    return finish('You are signed in', 'You can close this page.')
  const code = JSON.stringify({ identifier: answer.electron_authorization_code, state: query.get('state') })
  const token = btoa(code).replace(/[+]/g, '-').replace(/[/]/g, '_').replace(/=+$/, '')
  const link = 'ai.wembrix.voice://auth/callback#token=' + encodeURIComponent(token)
  $('open').href = link
  $('open').hidden = false
  finish('Back to Wembrix', 'It opens by itself and finishes signing you in. You can close this page then.')
  location.href = link
}
let restoring = false
/** Somebody who asked to be deleted comes back: they need a code first, then the sign-in goes on. */
async function offerRestore({ email }) {
  const { data } = await (await fetch('/account/deletion-status?email=' + encodeURIComponent(email))).json()
  if (!data.restorable) throw new Error('This account has been deleted.')
  restoring = true
  $('title').textContent = 'Get your account back?'
  $('text').textContent = 'It is deleted on ' + new Date(data.scheduledDeletionAt).toLocaleDateString() +
    '. To keep it, type the code that we have just sent you.'
  $('code').hidden = false
  $('code').querySelector('input').required = true
  $('submit').textContent = 'Restore and sign in'
  $('other').hidden = true
  await send('/account/restore/request', { email })
}
onSubmit(async (fields) => {
  if (restoring) await send('/account/restore/confirm', { email: fields.email, otp: fields.code })
  restoring = false
  const answer = await send('/api/auth/sign-' + (registering ? 'up' : 'in') + '/email' + location.search, fields).catch((error) => {
    if (error.code !== 'DELETION_SCHEDULED') throw error
    return offerRestore(fields)
  })
  if (!answer) return
  if (registering && invitation) await send('/referrals/accept', { code: invitation }).catch(() => {})
  handOver(answer)
})
if ($('continue')) onClick('continue', async () => {
  handOver(isDesktop ? await send('/api/auth/electron/transfer-user' + location.search, {}) : {})
})`,
  })
