import type { Conveyor } from '../../bridge'

export type { Conveyor }

/** The core's operations, one group of them or all. A page on its own lacks some groups. */
export function useConveyor(): Partial<Conveyor>
export function useConveyor<Group extends keyof Conveyor>(group: Group): Conveyor[Group] | undefined
export function useConveyor(group?: keyof Conveyor): unknown {
  return group ? window.conveyor[group] : window.conveyor
}
