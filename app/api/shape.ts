// Small tests for what the backend sends, where one wrong field makes the whole answer unusable.

import { asRecord, type Fields } from '../../shared/backend/read'

type Test = (value: unknown) => boolean

export const isText: Test = (value) => typeof value === 'string'
export const isNumber: Test = (value) => typeof value === 'number'
export const optional =
  (test: Test): Test =>
  (value) =>
    value === undefined || test(value)
export const nullable =
  (test: Test): Test =>
  (value) =>
    value === undefined || value === null || test(value)
export const oneOf =
  (...values: unknown[]): Test =>
  (value) =>
    values.includes(value)
export const listOf =
  (test: Test): Test =>
  (value) =>
    Array.isArray(value) && value.every(test)
export const recordOf =
  (tests: Record<string, Test>): Test =>
  (value) => {
    const fields: Fields | null = asRecord(value)
    return fields !== null && Object.entries(tests).every(([name, test]) => test(fields[name]))
  }
