// The little page from which the application's icon is dragged into the system's list. It has no way to the
// core but its title.

import { colors, motion } from '../../../shared/design/tokens'

/**
 * Sizes the window and the page's drawing alike. The arrow's path is written in fixed coordinates
 * for 220 by 200, so it must be redrawn when either number changes.
 */
export const HELPER_WIDTH = 220
/**
 * The hit box is counted up from this height, just as the icon is placed from the bottom, so the
 * two stay together when it changes.
 */
export const HELPER_HEIGHT = 200
/**
 * Used for the icon's size on the page and for the picture that follows the mouse.
 */
export const DRAG_ICON_SIZE = 88
/** The page asks for the drag by a title that begins so. */
export const DRAG_SIGNAL = 'wembrix-drag:'

/** The application's name must be escaped already. */
export function buildHelperHtml(iconDataUrl: string, name: string): string {
  // The page cancels its own drag and changes its title instead, which makes `startDrag` begin a
  // drag of the real bundle. The time after the signal makes each title new, so a second attempt
  // is noticed as well. The faded icon recovers when the mouse moves over it with no button down,
  // or after six seconds at the latest. The dashes repeat after 8 + 9 = 17 units, which is why the
  // flow shifts by 17 and loops without a jump.
  return `<!doctype html>
<html><head><meta charset="utf-8"><style>
  html, body { margin: 0; width: 100%; height: 100%; overflow: hidden; background: transparent; }
  #icon {
    position: absolute; left: 18px; bottom: 18px; width: ${DRAG_ICON_SIZE}px; height: ${DRAG_ICON_SIZE}px;
    cursor: grab; filter: drop-shadow(0 0 6px rgb(0 0 0 / 45%));
    animation: bob 2.4s cubic-bezier(${motion.easing}) infinite;
  }
  #icon:active { cursor: grabbing; }
  #icon.picked-up { opacity: 0.22; animation: none; }
  @keyframes bob { 0%, 60%, 100% { transform: none; } 25% { transform: translate(6px, -8px); } }
  svg { position: absolute; inset: 0; pointer-events: none; filter: drop-shadow(0 0 4px rgb(0 0 0 / 55%)); }
  path { fill: none; stroke: white; stroke-width: 3; stroke-linecap: round; stroke-linejoin: round; }
  #way { stroke-dasharray: 8 9; animation: flow 0.9s linear infinite; }
  @keyframes flow { to { stroke-dashoffset: -17; } }
  button {
    position: absolute; left: 8px; bottom: 90px; width: 22px; height: 22px; padding: 0; border: 0;
    border-radius: 50%; background: ${colors.ink}; color: white; font: 11px system-ui; opacity: 0;
    transition: opacity 0.15s;
  }
  #icon:hover ~ button, button:hover, button:focus-visible { opacity: 1; }
  @media (prefers-reduced-motion: reduce) { #icon, #way { animation: none; } }
</style></head><body>
<img id="icon" src="${iconDataUrl}" draggable="true" alt="${name}" title="Drag ${name} into the Accessibility list">
<svg width="${HELPER_WIDTH}" height="${HELPER_HEIGHT}">
  <path id="way" d="M116 108 C150 104 178 78 190 30"/><path d="M178 40 L190 30 L196 45"/>
</svg>
<button aria-label="Close" onclick="window.close()">✕</button>
<script>
  const icon = document.getElementById('icon')
  const putDown = () => icon.classList.remove('picked-up')
  icon.addEventListener('dragstart', (event) => {
    event.preventDefault()
    icon.classList.add('picked-up')
    setTimeout(putDown, 6000)
    document.title = '${DRAG_SIGNAL}' + Date.now()
  })
  icon.addEventListener('mousemove', (event) => { if (event.buttons === 0) putDown() })
</script>
</body></html>`
}
