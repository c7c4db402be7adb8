export const AGE_MIN = 18
export const AGE_MAX = 100
/** The age from which an empty dial begins to count. */
export const AGE_DEFAULT = '20'

export function isValidAge(text: string): boolean {
  const age = Number(text)
  return text.trim() !== '' && age >= AGE_MIN && age <= AGE_MAX
}
