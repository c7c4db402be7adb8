import Atspi from 'gi://Atspi?version=2.0'
import { childrenOf, isSameProcess } from '../../../gjs/accessibility/window'
import { type Element, request } from './element'
import type { Program } from './program'

/** The button is there in every language, also when the tool bar isn't shown. */
const NAME = 'Paste'
const MOST_BUTTONS = 60

/** gvim has no key that pastes in all its modes unless people set one up, but a button that does. False without it. */
export function pressPasteButton(program: Program): boolean {
  const { ALL, ANY } = Atspi.CollectionMatchType
  const states = Atspi.StateSet.new([])
  const rule = Atspi.MatchRule.new(states, ALL, {}, ALL, [Atspi.Role.PUSH_BUTTON], ANY, [], ALL, false)
  const order = Atspi.CollectionSortOrder.CANONICAL
  // It has one window, which doesn't tell when it is in front.
  const application = childrenOf(Atspi.get_desktop(0)).find((one) =>
    isSameProcess(one.get_process_id(), program.pid),
  )
  const window: Element = application?.get_child_at_index(0)
  const buttons: Element[] = window?.get_matches(rule, order, MOST_BUTTONS, true) ?? []
  const paste = buttons.find((button) => button.get_name() === NAME)
  if (paste) request(() => paste.do_action(0))
  return paste !== undefined
}
