/** Names of what the shell itself reads from the outside. */
export const shellKeys = {
  desktopUpdatePolicy: ['shell', 'desktop-update-policy'],
  announcement: ['shell', 'announcement'],
} as const
