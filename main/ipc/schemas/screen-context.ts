import * as z from 'zod'

/** One element of the focused window. */
const screenContextNodeSchema = z.object({
  depth: z.number(),
  role: z.string(),
  subrole: z.string().optional(),
  text: z.string(),
  focused: z.boolean().optional(),
})
export type ScreenContextNode = z.output<typeof screenContextNodeSchema>

const nodes = z.array(screenContextNodeSchema)

/** An accessibility snapshot of the focused app's window. */
export const screenContextSchema = z.object({
  success: z.boolean(),
  source: z.literal('macos-accessibility'),
  quality: z.enum(['none', 'partial', 'good']).optional(),
  error: z.object({ code: z.string(), message: z.string() }).optional(),
  application: z
    .object({ name: z.string().optional(), bundleId: z.string().optional(), pid: z.number() })
    .optional(),
  window: z.object({ title: z.string().optional() }).optional(),
  focusedElement: z
    .object({
      role: z.string().optional(),
      roleDescription: z.string().optional(),
      subrole: z.string().optional(),
      title: z.string().optional(),
      value: z.string().optional(),
      description: z.string().optional(),
      placeholder: z.string().optional(),
      focused: z.boolean(),
      editable: z.boolean(),
      selection: z.object({ location: z.number(), length: z.number() }).optional(),
    })
    .nullish(),
  /** The nearest list-like collection around the caret, one item a row. */
  content: z
    .object({
      role: z.string(),
      subrole: z.string().optional(),
      label: z.string().optional(),
      /** "visible": the rows that the app reports as visible; "children": a capped slice of all of them. */
      source: z.enum(['visible', 'children']),
      items: nodes,
    })
    .nullish(),
  ancestorRoles: z.array(z.string()).optional(),
  nearbyElements: nodes.optional(),
  tree: nodes.optional(),
  stats: z.object({ nodesVisited: z.number(), truncated: z.boolean(), elapsedMs: z.number() }).optional(),
})
export type ScreenContext = z.output<typeof screenContextSchema>

/** Limits of the walk; the reader has its own for those left out. */
export const screenContextOptionsSchema = z.object({
  maxDepth: z.number().optional(),
  maxNodes: z.number().optional(),
  maxTextLength: z.number().optional(),
  maxTotalChars: z.number().optional(),
  ancestorClimb: z.number().optional(),
  contentScanDepth: z.number().optional(),
  contentScanNodes: z.number().optional(),
  maxContentItems: z.number().optional(),
  budgetMs: z.number().optional(),
  includeTree: z.boolean().optional(),
})
export type ScreenContextOptions = z.output<typeof screenContextOptionsSchema>
