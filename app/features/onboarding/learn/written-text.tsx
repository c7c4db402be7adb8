/** However long the text is, it stands there after this time. */
const WRITING_MS = 450

/** A text that is written in front of one's eyes, word by word. */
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
