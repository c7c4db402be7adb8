/**
 * Animates an element by the clock. The web engine keeps every animation for as long as the page lives, and with it
 * the styles of what it moved, so one that is over lets go of them.
 */
export function animate(
  element: Element,
  keyframes: PropertyIndexedKeyframes,
  options: KeyframeAnimationOptions,
): Animation {
  const animation = element.animate(keyframes, options)
  const letGo = () => {
    animation.effect = null
  }
  animation.oncancel = letGo
  // An element that stays as the animation has left it still needs the animation.
  if (!options.fill) animation.onfinish = letGo
  return animation
}
