/** Pictures as PNG data URLs; null for what is missing, unreadable or no picture. */
export interface Images {
  /** The picture in a file, scaled to fit a square of this many pixels. */
  fromFile(file: string, size: number): Promise<string | null>
  /** The icon that the system shows for a file or an application. */
  ofFile(file: string, size: number): Promise<string | null>
}
