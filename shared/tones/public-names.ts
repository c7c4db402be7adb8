// Which names of styles the makers have given: to those that come with an account, and to the templates. They are learnt
// as styles are read. Whatever else a style is called, somebody has written.

const names = new Set<string>()

export const isPublicName = (name: string): boolean => names.has(name.trim())

export function notePublicNames(labels: readonly string[]): void {
  for (const label of labels) names.add(label.trim())
}
