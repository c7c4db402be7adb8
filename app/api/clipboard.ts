/**
 * Puts plain text on the clipboard, by way of the core: the page's own way to it is closed, for frames of embedded films
 * would have it too.
 */
export async function copyText(text: string): Promise<void> {
  await window.conveyor.app.writeRichClipboard({ text, html: '' })
}
