import { describe, expect, it, vi } from 'vitest'
import { END_WITHIN_MS } from '../hosted/quit'
import { createMemoryPlatform } from './index'

const look = { title: 'Test', width: 800, height: 600, frame: 'controls' } as const

describe('windows', () => {
  it('closes only when nobody refuses', () => {
    const desktop = createMemoryPlatform()
    const window = desktop.windows.create(look)
    const closed = vi.fn()
    const allClosed = vi.fn()
    window.onClosed(closed)
    desktop.app.onAllWindowsClosed(allClosed)
    const letGo = window.onCloseRequest((refuse) => refuse())

    desktop.user.closesWindow()
    expect(window.isDestroyed()).toBe(false)

    letGo()
    desktop.user.closesWindow()
    expect(window.isDestroyed()).toBe(true)
    expect(closed).toHaveBeenCalledOnce()
    expect(allClosed).toHaveBeenCalledOnce()
  })

  it('destroys a window whose close is refused, and leaves it answering', async () => {
    const desktop = createMemoryPlatform()
    const window = desktop.windows.create(look)
    window.onCloseRequest((refuse) => refuse())
    window.show()
    window.destroy()

    expect(desktop.windows.all()).toEqual([])
    expect([window.isVisible(), window.getBounds().width]).toEqual([false, 0])
    window.show()
    expect(window.isVisible()).toBe(false)
    await expect(window.page.evaluate('1')).rejects.toThrow('closed')
  })

  it('reports each change of visibility once', () => {
    const window = createMemoryPlatform().windows.create(look)
    const seen: string[] = []
    window.onShow(() => seen.push('show'))
    window.onHide(() => seen.push('hide'))
    window.onMinimize(() => seen.push('minimize'))
    window.onRestore(() => seen.push('restore'))

    for (const act of [window.show, window.show, window.minimize, window.restore, window.hide, window.hide])
      act()
    expect(seen).toEqual(['show', 'minimize', 'restore', 'hide'])
  })

  it('gives every load of a page bridge data of its own, after saying that the last one is over', () => {
    const desktop = createMemoryPlatform()
    const order: string[] = []
    let loads = 0
    const window = desktop.windows.create({
      ...look,
      bridge: { script: '', data: () => order.push('data') && ++loads },
    })
    window.page.onNavigated(() => order.push('navigated'))
    window.load({ page: 'index.html' })
    expect(desktop.page()?.bridgeData).toBe(1)

    window.page.reload()
    expect(desktop.page()?.bridgeData).toBe(2)
    expect(order).toEqual(['data', 'navigated', 'data'])
  })
})

describe('quit', () => {
  it('lets everybody act before the windows close, and again after', () => {
    const desktop = createMemoryPlatform()
    const order: string[] = []
    desktop.app.onBeforeQuit(() => order.push('first'))
    desktop.app.onBeforeQuit(() => order.push('second'))
    desktop.app.onWillQuit(() => order.push('last'))
    desktop.windows.create(look).onClosed(() => order.push('closed'))
    desktop.windows.create(look).onClosed(() => order.push('closed'))

    desktop.app.quit()
    expect(order).toEqual(['first', 'second', 'closed', 'closed', 'last'])
    expect(desktop.ended).toEqual([0])
  })

  it('waits for a window that stays open and for the last work, but no longer than for both together', async () => {
    vi.useFakeTimers()
    const desktop = createMemoryPlatform()
    const window = desktop.windows.create(look)
    window.onCloseRequest((refuse) => refuse())
    desktop.app.onWillQuit(() => new Promise(() => {}))
    desktop.app.quit()
    await vi.advanceTimersByTimeAsync(END_WITHIN_MS / 2)
    expect(window.isVisible()).toBe(false)
    window.destroy()
    await vi.advanceTimersByTimeAsync(END_WITHIN_MS / 2 - 1)
    expect(desktop.ended).toEqual([])
    await vi.advanceTimersByTimeAsync(1)
    expect(desktop.ended).toEqual([0])
    vi.useRealTimers()
  })
})
