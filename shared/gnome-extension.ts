/** The name of the extension by which GNOME's shell lets the application hear the talk key in every program. */
export const GNOME_EXTENSION = 'wembrix@ai.wembrix.voice'
