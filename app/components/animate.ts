/**
 * Animates an element by the clock. The web engine keeps every animation that has a timeline, and with it the styles
 * of what it moved, for as long as the page lives, so one that is over lets go of both.
 */
export function animate(
  element: Element,
  keyframes: PropertyIndexedKeyframes,
  options: KeyframeAnimationOptions,
): Animation {
  const animation = element.animate(keyframes, options)
  const letGo = () => {
    animation.effect = null
    animation.timeline = null
  }
  animation.oncancel = letGo
  // An element that stays as the animation has left it still needs the animation.
  if (!options.fill) animation.onfinish = letGo
  return animation
}
