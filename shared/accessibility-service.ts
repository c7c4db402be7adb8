// What to tell somebody whom no setting can help: a Linux desktop lacks the service by which the text of other
// programs is reached.

export const NO_ACCESSIBILITY_SERVICE =
  "Your desktop's accessibility service doesn't run. Install at-spi2-core, then sign in to your desktop again."

/** The same for somebody who has said something. */
export const NO_SERVICE_TO_INSERT_WITH = `${NO_ACCESSIBILITY_SERVICE} Until then your words wait on the clipboard: press Ctrl+V.`
