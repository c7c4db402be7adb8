import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import Gst from 'gi://Gst?version=1.0'
import System from 'system'
import { averagesIn, averagesInLog, blend, withAverages } from './averages'

const SETTINGS = 'feat.params'
const LOG_BYTES = 2 ** 24

interface VoiceMemory {
  /** The model to listen with: the system's, fitted to this voice if it is known. */
  model: string
  isKnown: boolean
  /** To be called at the end of a take, with the seconds that were heard. */
  learn(seconds: number): void
}

/**
 * Starts GStreamer, before anything else of it is used. The result reads the log of its speech library, which tells only
 * there what it learns.
 */
export function startLibrary(): () => string {
  try {
    const [fd, path] = GLib.file_open_tmp('speech-XXXXXX')
    GLib.setenv('GST_DEBUG', 'pocketsphinx:4', true)
    GLib.setenv('GST_DEBUG_FILE', path, true)
    GLib.setenv('GST_DEBUG_NO_COLOR', '1', true)
    Gst.init(null)
    // Both ends are open: nothing stays behind, however this program ends.
    GLib.unlink(path)
    const log = Gio.UnixInputStream.new(fd, true)
    return () => new TextDecoder().decode(log.read_bytes(LOG_BYTES, null).toArray())
  } catch {
    Gst.init(null)
    return () => ''
  }
}

/**
 * Remembers the averages of a voice from take to take, in the folder that the program is given. The library takes them
 * from a model's folder alone, so this keeps one that borrows everything else from the system's.
 */
export function recallVoice(systemModel: string, readLog: () => string): VoiceMemory {
  const folder = System.programArgs[0]!
  // Made now and not when something is learned: a sign-out removes it, and then nothing can be written down any more.
  GLib.mkdir_with_parents(folder, 0o700)
  const settings = join(folder, SETTINGS)
  const modelSettings = read(join(systemModel, SETTINGS))
  const known = averagesIn(read(settings), modelSettings)
  const isKnown = known !== null && borrow(systemModel, folder)

  function learn(seconds: number): void {
    try {
      const heard = averagesInLog(readLog())
      if (!heard) return
      const content = withAverages(modelSettings, blend(known, heard, seconds))
      // Another take may be about to read them. Nothing waits for the disk: what a power cut damages is not used.
      const draft = `${settings}.new`
      GLib.file_set_contents_full(draft, content, GLib.FileSetContentsFlags.NONE, 0o600)
      file(draft).move(file(settings), Gio.FileCopyFlags.OVERWRITE, null, null)
    } catch (error) {
      // This take is understood all the same.
      printerr(error)
    }
  }

  return { model: isKnown ? folder : systemModel, isKnown, learn }
}

const join = (...names: string[]): string => GLib.build_filenamev(names)
const file = (path: string) => Gio.File.new_for_path(path)

/** Empty when there is nothing to read. */
function read(path: string): string {
  try {
    return new TextDecoder().decode(GLib.file_get_contents(path)[1])
  } catch {
    return ''
  }
}

/** Links to all files of the model but its settings. An update of the system may have moved them. */
function borrow(model: string, folder: string): boolean {
  try {
    const files = file(model).enumerate_children('standard::name', Gio.FileQueryInfoFlags.NONE, null)
    for (let info = files.next_file(null); info; info = files.next_file(null)) {
      const name: string = info.get_name()
      const link = join(folder, name)
      if (name === SETTINGS || linkedFile(link) === join(model, name)) continue
      GLib.unlink(link)
      file(link).make_symbolic_link(join(model, name), null)
    }
    return true
  } catch {
    return false
  }
}

function linkedFile(link: string): string | null {
  try {
    return GLib.file_read_link(link)
  } catch {
    return null
  }
}
