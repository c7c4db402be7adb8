/** The names under which the cache keeps what the shell itself reads. */
export const shellKeys = {
  desktopUpdatePolicy: ['shell', 'desktop-update-policy'],
  announcement: ['shell', 'announcement'],
} as const
