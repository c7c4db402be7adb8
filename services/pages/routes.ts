/*
 * Serves the pages that a browser opens, from sign-in and new password to invitation, survey and
 * shared style. The handlers take a bare Call, so they work without an account; sign-in merely
 * offers to continue with one if it is there. What they look up or keep goes through the functions
 * in PageOptions, and page turns title, text and markup into the document. An invitation or style
 * that can't be found gets a page with status 404. Forms are sent as JSON by the page's script,
 * the survey to its own path.
 */
import { escapeHtml } from '../../shared/text/html'
import { type Account, type Call, html, ok, type Routes } from '../http/routes'
import { page } from './page'
import { signInPage } from './sign-in'

interface PageOptions {
  accountOf(call: Call): Promise<Account | null>
  nameOf(userId: string): string
  hostOf(code: string): string | null
  styleOf(shareId: string): string | undefined
  keepAnswer(answer: Record<string, unknown>): void
}

/** The web site, as far as the application opens it. */
export function pageRoutes({ accountOf, nameOf, hostOf, styleOf, keepAnswer }: PageOptions): Routes<Call> {
  return {
    'GET /sign-in': async (call) => html(signInPage((await accountOf(call))?.name ?? null)),

    'GET /new-password': ({ query }) => {
      // The link in the mail leads here without its token once it was used, or is too old.
      if (!query.has('token'))
        return html(
          page({
            title: 'This link is no longer valid',
            text: 'It works once, and for an hour. Choose “I forgot my password” to get a new one.',
            body: '<div class="stack"><a class="button" href="/sign-in">Sign in</a></div>',
          }),
          404,
        )
      // The token stays in the address, and the script sends it along with the new password. On
      // INVALID_TOKEN the script loads this path again without a token and so lands in the 404
      // branch above; other errors show in the form.
      return html(
        page({
          title: 'Choose a new password',
          body: `<form>
            <label>New password<input name="newPassword" type="password" autocomplete="new-password" minlength="8" required autofocus></label>
            <div id="problem" role="alert"></div><button>Save</button></form>`,
          script: `onSubmit(async (fields) => {
  const token = new URLSearchParams(location.search).get('token')
  try { await send('/api/auth/reset-password', { ...fields, token }) }
  catch (error) {
    if (error.code !== 'INVALID_TOKEN') throw error
    return location.replace('/new-password')
  }
  finish('Your password is changed', 'Sign in with the new one from now on.')
})`,
        }),
      )
    },

    'GET /r': ({ query }) => {
      // The code is the name of the first query parameter, not a value: "/r?abc123" gives
      // "abc123".
      const code = [...query.keys()][0] ?? ''
      const host = hostOf(code)
      if (!host)
        return html(page({ title: 'This invitation is not valid', text: 'Ask for a new link.' }), 404)
      // The title is escaped by page but the body is not, so the code is escaped on its own.
      return html(
        page({
          title: `${nameOf(host)} invites you to Wembrix`,
          text: 'Hold a key, speak, release: your words stand at the cursor. You both get credits once you have dictated a little.',
          body: `<div class="stack"><a class="button" href="/sign-in?ref=${escapeHtml(code)}">Create an account</a></div>`,
        }),
      )
    },

    'GET /survey/:name': ({ query }) => {
      // One shared name makes the five a single choice, and required keeps the form from being
      // sent without a score.
      const scores = [1, 2, 3, 4, 5].map(
        (score) =>
          `<label class="choice"><input type="radio" name="score" value="${score}" required>${score}</label>`,
      )
      const name = query.get('name')
      // In the script, fields of the form are spread after the parameters of the address and win
      // where names are the same. The score is sent as text, such as "4".
      return html(
        page({
          title: name ? `${name}, how is Wembrix for you?` : 'How is Wembrix for you?',
          text: 'One is poor, five is great. It takes a minute, and a person reads it.',
          body: `<form><fieldset class="scale">${scores.join('')}</fieldset>
            <label>What should be better?<textarea name="comment"></textarea></label>
            <div id="problem" role="alert"></div><button>Send</button></form>`,
          script: `onSubmit(async (fields) => {
  await send(location.pathname, { ...Object.fromEntries(new URLSearchParams(location.search)), ...fields })
  finish('Thank you', 'Your answer helps us choose what to do next.')
})`,
        }),
      )
    },

    'POST /survey/:name': ({ params, body }) => {
      keepAnswer({ survey: params.name, ...body })
      return ok(null)
    },

    'GET /style/:shareId': ({ params }) => {
      // The route only matches with a shareId that is not empty, which is why the ! holds.
      const label = styleOf(params.shareId!)
      if (!label) return html(page({ title: 'This style is no longer shared' }), 404)
      return html(
        page({
          title: `“${label}”`,
          text: 'Somebody shared this writing style with you.',
          body: `<div class="stack"><a class="button" href="ai.wembrix.voice://style/${escapeHtml(params.shareId!)}">
            Add it to Wembrix</a></div>`,
        }),
      )
    },

    'GET /products/wembrix-notes': () =>
      html(
        page({
          title: 'Wembrix Notes',
          text: 'Speak, and find your thoughts again. Here it would be downloaded.',
        }),
      ),

    'GET /terms': () =>
      html(page({ title: 'Terms of Service', text: 'This local test service comes without any promise.' })),
    'GET /privacy': () =>
      html(
        page({ title: 'Privacy Policy', text: 'What you send to this local service stays on this machine.' }),
      ),
  }
}
