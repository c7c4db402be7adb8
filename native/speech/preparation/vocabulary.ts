// The model that writes is published in a slow form: for each piece of a word that it writes it unpacks its whole
// vocabulary, and that takes longer than all the rest. It can do without, as it does with everything else it knows.

import { bytes, type Field, message, number, read, textsIn, write } from './message'

// What the numbers of the fields stand for.
const MODEL = { graph: 7 }
const GRAPH = { node: 1, tensor: 5 }
const NODE = { input: 1, output: 2, name: 3, operation: 4, attribute: 5 }
const ATTRIBUTE = { name: 1, integer: 3, graph: 6, integers: 8, type: 20 }
const TENSOR = { dimension: 1, type: 2, name: 8, data: 9 }
const TYPE = { float: 1, byte: 2, integer: 2, integers: 7 }

/** It has so many pieces of words, and of each piece it knows so many traits. */
const [PIECES, TRAITS] = [32_768, 288]
const PACKED = 'model.decoder.embed_tokens.weight_merged_0'
/** The same, but the other way round: each trait of all pieces. */
const VOCABULARY = 'vocabulary'

function node(operation: string, inputs: string[], outputs: string[], ...attributes: Field[]): Field {
  return message(
    GRAPH.node,
    ...inputs.map((name) => bytes(NODE.input, name)),
    ...outputs.map((name) => bytes(NODE.output, name)),
    bytes(NODE.name, `${outputs[0]} by ${operation}`),
    bytes(NODE.operation, operation),
    ...attributes,
  )
}
const attribute = (name: string, type: number, ...value: Field[]): Field =>
  message(NODE.attribute, bytes(ATTRIBUTE.name, name), ...value, number(ATTRIBUTE.type, type))
const integer = (name: string, value: number): Field =>
  attribute(name, TYPE.integer, number(ATTRIBUTE.integer, value))
const integers = (name: string, values: number[]): Field =>
  attribute(name, TYPE.integers, ...values.map((value) => number(ATTRIBUTE.integers, value)))

const lookUp = (pieces: string, traits: string): Field[] => [
  node('Gather', [VOCABULARY, pieces], ['found'], integer('axis', 1)),
  node('Transpose', ['found'], [traits], integers('perm', [1, 2, 0])),
]

/** How well each piece has the traits of what comes next. */
const compare = (traits: string, scores: string): Field[] => [
  node('DynamicQuantizeLinear', [traits], ['bytes', 'bytes_scale', 'bytes_zero_point']),
  node('MatMulInteger', ['bytes', VOCABULARY, 'bytes_zero_point', `${PACKED}_zero_point`], ['sums']),
  node('Cast', ['sums'], ['sums_as_float'], integer('to', TYPE.float)),
  node('Mul', ['bytes_scale', `${PACKED}_scale`], ['sums_scale']),
  node('Mul', ['sums_as_float', 'sums_scale'], [scores]),
]

function changeNode(field: Field): Field | Field[] {
  const fields = field.id === GRAPH.node ? read(field.bytes) : []
  const [input = '', other = ''] = textsIn(fields, NODE.input)
  const [output = ''] = textsIn(fields, NODE.output)
  if (output.startsWith('model.decoder.embed_tokens.weight_transposed')) return []
  if (output === 'logits') return compare(input, output)
  return input === `${PACKED}_quantized` ? lookUp(other, output) : field
}

function changeTensor(tensor: Buffer): Buffer {
  const fields = read(tensor)
  if (textsIn(fields, TENSOR.name)[0] !== `${PACKED}_quantized`) return tensor
  const packed = fields.find(({ id }) => id === TENSOR.data)!.bytes
  const turned = Buffer.alloc(packed.length)
  for (let piece = 0; piece < PIECES; piece++)
    for (let trait = 0; trait < TRAITS; trait++)
      turned[trait * PIECES + piece] = packed[piece * TRAITS + trait]!
  return write([
    number(TENSOR.dimension, TRAITS),
    number(TENSOR.dimension, PIECES),
    number(TENSOR.type, TYPE.byte),
    bytes(TENSOR.name, VOCABULARY),
    bytes(TENSOR.data, turned),
  ])
}

/** Changes what is in the fields with this number. */
const within =
  (id: number, change: (inner: Buffer) => Buffer) =>
  (outer: Buffer): Buffer =>
    write(read(outer).map((field) => (field.id === id ? { ...field, bytes: change(field.bytes) } : field)))

// The model has two branches: one for the first piece, and one for those that follow.
const changeBranches = within(
  GRAPH.node,
  within(
    NODE.attribute,
    within(ATTRIBUTE.graph, (branch) => write(read(branch).flatMap(changeNode))),
  ),
)

export const keepVocabularyPacked: (model: Buffer) => Buffer = within(MODEL.graph, (graph) =>
  changeBranches(within(GRAPH.tensor, changeTensor)(graph)),
)
