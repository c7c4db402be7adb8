/**
 * Checks the rough shape of an address, and compares two without regard to case or surrounding
 * spaces.
 */
export const isValidEmail = (text: string): boolean => /^\S+@\S+\.\S+$/.test(text.trim())
export const isSameEmail = (a: string, b: string): boolean =>
  a.trim().toLowerCase() === b.trim().toLowerCase()
