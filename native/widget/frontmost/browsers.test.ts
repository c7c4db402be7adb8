import { expect, test } from 'vitest'
import { browserName, hostnameOf, tabTitle } from './browsers'

test.each([
  ['firefox-esr', 'Inbox (3) - Mail — Mozilla Firefox', 'Firefox', 'Inbox (3) - Mail'],
  ['Google-chrome', 'Plan - Docs - Google Chrome', 'Google Chrome', 'Plan - Docs'],
  ['Epiphany', 'Web', 'Web', 'Web'],
])('%s shows the page in "%s"', (windowClass, title, browser, page) => {
  expect(browserName(windowClass)).toBe(browser)
  expect(tabTitle(title, browser)).toBe(page)
})

test('other programs are no browsers', () => {
  expect(browserName('Gnome-terminal')).toBeNull()
  expect(browserName('Firefox-notes')).toBeNull()
})

test.each([
  ['https://user:pw@Docs.Example.com:8443/d?x=1', 'docs.example.com'],
  ['http://[::1]:80/', '[::1]'],
  ['about:blank', null],
  [null, null],
])('the host of %s is %s', (url, host) => expect(hostnameOf(url)).toBe(host))
