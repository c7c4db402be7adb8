import { toBackendUserUid } from '../../shared/account/uid'
import { type Account, type Call, ok, type Routes, refuse } from '../http/routes'
import { languages } from './languages'
import type { Organizations } from './organizations'

const apps = [
  { appId: 'voice', packageId: 'ai.wembrix.voice', name: 'Wembrix Durur', hasAccount: true },
  { appId: 'notes', packageId: 'ai.wembrix.notes', name: 'Wembrix Notes', hasAccount: false },
]

const flags: Record<string, Record<string, unknown>> = {
  referralProgram: { description: 'Invite friends for credits', enabled: true },
  creditBanner: { description: 'Tell about ending trial credits', enabled: true, graceDaysAfterExpiry: 3 },
  bubbleWidget: { description: 'Offer styles where text is selected', enabled: true, domains: [] },
}

const subscriptionOf = ({ id, fields }: Account) => ({
  userUid: toBackendUserUid(id),
  subscription: fields.plan ?? 'free',
  subscriptionStartDate: null,
  subscriptionEndDate: null,
  createdAt: fields.createdAt,
  updatedAt: fields.updatedAt,
})

export const accountRoutes = (organizations: Organizations): Routes => ({
  'GET /subscription': ({ account }) => ok(subscriptionOf(account)),

  'GET /languages': () =>
    ok(Object.entries(languages).map(([label, flag]) => ({ label, value: label, flag }))),

  'GET /user/apps': ({ account }) =>
    ok({
      userUid: toBackendUserUid(account.id),
      currentAppId: apps[0]!.appId,
      apps: apps.map((app) => ({ ...app, packageIds: [app.packageId], providers: ['email'] })),
      appIds: apps.map(({ appId }) => appId),
      packageIds: apps.map(({ packageId }) => packageId),
    }),

  'GET /api/auth/organization-associations': ({ account }) => {
    const { id, email, name } = account
    const associations = organizations.associationsOf(account)
    return ok({ user: { uid: toBackendUserUid(id), email, name }, associations, verified: true })
  },
})

/** The window reads these before anybody has signed in. */
export const flagRoutes = (): Routes<Call> => ({
  'GET /admin/feature-flags/:name': ({ params }) => {
    const flag = flags[params.name!]
    return flag ? ok({ key: params.name, updatedAt: null, ...flag }) : refuse(404, 'There is no such flag.')
  },
})
