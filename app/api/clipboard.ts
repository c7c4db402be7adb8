/**
 * Puts plain text on the clipboard, by way of the core. The page may not do it itself: then the frames of embedded
 * films could, too.
 */
export async function copyText(text: string): Promise<void> {
  await window.conveyor.app.writeRichClipboard({ text, html: '' })
}
