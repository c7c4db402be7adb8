import { describe, expect, it } from 'vitest'
import { windowClass } from './window-class'

describe('the class of an application’s windows', () => {
  const entry = (id: string, executable = '', startupClass: string | null = null) => ({
    entry: `${id}.desktop`,
    executable,
    startupClass,
  })
  it.each([
    [entry('code', '/usr/bin/code', 'Code'), [], 'code'],
    [entry('org.gnome.TextEditor', 'gnome-text-editor'), [], 'org.gnome.texteditor'],
    [entry('zenity', '/usr/bin/zenity'), [], 'zenity'],
    [entry('debian-xterm', 'xterm'), ['code', 'xterm'], 'xterm'],
    [entry('bare'), [], 'bare'],
  ])('follows from %j while windows of %j are open', (facts, open, expected) => {
    expect(windowClass(facts, open)).toBe(expected)
  })
})
