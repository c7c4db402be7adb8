// Under which names the cache keeps what belongs to the user.

const key = (name: string) => () => ['user', name] as const
/**
 * The members made by `key` are functions: `usage()` gives `['user', 'usage']`. `all` is a plain
 * array and the prefix of them, so invalidating by it reaches every entry.
 */
export const userKeys = {
  all: ['user'] as const,
  accountInfo: key('accountInfo'),
  organizationAssociations: key('organizationAssociations'),
  stats: key('stats'),
  apps: key('apps'),
  subscription: key('subscription'),
  usage: key('usage'),
  currentWeekCreditSummary: key('currentWeekCreditSummary'),
  weeklyUsageBreakdown: key('weeklyUsageBreakdown'),
  referralCode: key('referralCode'),
  referredUsers: key('referredUsers'),
  referralProgramFlag: key('referralProgramFlag'),
  creditBannerFlag: key('creditBannerFlag'),
  bubbleWidgetFlag: key('bubbleWidgetFlag'),
}
