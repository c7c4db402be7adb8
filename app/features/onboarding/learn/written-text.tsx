/** How long it takes until the whole text stands there, however long it is. */
const WRITING_MS = 450

/** Writes a text before the user's eyes, word by word. */
export function WrittenText({ text }: { text: string }) {
  const words = text.split(/(?<=\s)(?=\S)/)
  return (
    <p dir="auto" className="whitespace-pre-wrap text-ink-strong select-text">
      {words.map((word, index) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: a word is known by its place.
          key={index}
          className="animate-appear"
          style={{ animationDelay: `${(index / words.length) * WRITING_MS}ms` }}
        >
          {word}
        </span>
      ))}
    </p>
  )
}
