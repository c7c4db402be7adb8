/** The numbers of a version, without what is said of a preview ("-beta.1") or a build ("+7"). */
function semverNumericParts(version: string): number[] {
  const numbers = version.trim().split('-')[0]!.split('+')[0]!
  return numbers.split('.').map((part) => Number.parseInt(part, 10) || 0)
}

export function isSemverLessThan(current: string, other: string): boolean {
  const [a, b] = [semverNumericParts(current), semverNumericParts(other)]
  for (let i = 0; i < Math.max(a.length, b.length); i++) {
    const difference = (a[i] ?? 0) - (b[i] ?? 0)
    if (difference !== 0) return difference < 0
  }
  return false
}
