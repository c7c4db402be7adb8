// Web browsers by the class of their windows, and the page's own title inside a window's.

const BROWSERS: [RegExp, string][] = [
  [/^(firefox|firefox-esr|navigator|org\.mozilla\.firefox)$/i, 'Firefox'],
  [/^(librewolf|io\.gitlab\.librewolf-community)$/i, 'LibreWolf'],
  [/^(google-chrome|com\.google\.chrome)/i, 'Google Chrome'],
  [/^(chromium|chromium-browser|org\.chromium\.chromium)$/i, 'Chromium'],
  [/^(brave-browser|com\.brave\.browser)/i, 'Brave'],
  [/^(microsoft-edge|com\.microsoft\.edge)/i, 'Microsoft Edge'],
  [/^(opera|com\.opera\.opera)/i, 'Opera'],
  [/^(vivaldi|com\.vivaldi\.vivaldi)/i, 'Vivaldi'],
  [/^(epiphany|org\.gnome\.epiphany)$/i, 'Web'],
  [/^(falkon|org\.kde\.falkon)$/i, 'Falkon'],
  [/^(zen|zen-browser|app\.zen_browser\.zen)$/i, 'Zen'],
]

export function browserName(windowClass: string): string | null {
  return BROWSERS.find(([pattern]) => pattern.test(windowClass))?.[1] ?? null
}

/** "Inbox (3) - Mail — Mozilla Firefox" is the page "Inbox (3) - Mail". */
export function tabTitle(windowTitle: string, browser: string): string {
  const end = Math.max(windowTitle.lastIndexOf(' - '), windowTitle.lastIndexOf(' — '))
  return end > 0 && windowTitle.slice(end).includes(browser) ? windowTitle.slice(0, end) : windowTitle
}

export function hostnameOf(url: string | null): string | null {
  return url?.match(/^[a-z][a-z0-9+.-]*:\/\/(?:[^/?#@]*@)?(\[[^\]]*\]|[^/:?#]+)/i)?.[1]?.toLowerCase() ?? null
}
