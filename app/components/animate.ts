/**
 * Moves an element by the clock. The web engine keeps every animation for as long as the page lives, and with it the
 * styles of what it moved: one that is over lets go of them.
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
  // Whatever stays as the animation has left it needs it until then.
  if (!options.fill) animation.onfinish = letGo
  return animation
}
